import { useCallback, useMemo, useRef, useState } from 'react';
import { getDataAssetMyTree, getDataAssetTree } from '../../services/dataAsset';
import { getFormMyListAPI } from '../../services/form';
import { collectSheetNames, type DataNode, formatFormData, formatMyData, formatTreeData } from './dataSelection';

/** What the user can send along as context. It is read when somebody asks for it. */
export function useDataTrees() {
  const [center, setCenter] = useState<DataNode[]>([]);
  const [mine, setMine] = useState<DataNode[]>([]);
  const [forms, setForms] = useState<DataNode[]>([]);
  /** Also before the first reading. */
  const [isLoading, setLoading] = useState(true);
  const loading = useRef<Promise<DataNode[]>>(undefined);

  /** Settles with the data centre's tree. */
  const load = useCallback(() => {
    const read = async (
      request: () => Promise<DataNode[]>,
      show: (nodes: DataNode[]) => void,
      failure: string,
    ): Promise<DataNode[]> => {
      try {
        const nodes = await request();
        show(nodes);
        return nodes;
      } catch (error) {
        console.error(failure, error);
        return [];
      }
    };
    loading.current ??= (async () => {
      setLoading(true);
      const [tree] = await Promise.all([
        read(
          async () => formatTreeData([await getDataAssetMyTree()])[0]?.children ?? [],
          setCenter,
          '获取数据中心数据失败:',
        ),
        read(async () => formatMyData([await getDataAssetTree()])[0]?.children ?? [], setMine, '获取我的数据失败:'),
        read(async () => formatFormData(await getFormMyListAPI()), setForms, '获取填报表单失败:'),
      ]);
      loading.current = undefined;
      setLoading(false);
      return tree;
    })();
    return loading.current;
  }, []);

  const sheetNames = useMemo(() => collectSheetNames([...center, ...mine]), [center, mine]);
  return useMemo(
    () => ({ center, mine, forms, sheetNames, isLoading, load }),
    [center, mine, forms, sheetNames, isLoading, load],
  );
}

export type DataTrees = ReturnType<typeof useDataTrees>;
