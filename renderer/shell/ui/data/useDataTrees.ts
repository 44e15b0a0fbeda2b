/*
 * Reads the trees of sheets and forms on request and keeps them as state for pickers. `load`
 * starts one request per wanted source, and each tree is shown as soon as it arrives. Calls made
 * during a reading share its promise. A source that fails is logged and leaves the others
 * untouched.
 */
import { useCallback, useMemo, useRef, useState } from 'react';
import { getDataAssetMyTree, getDataAssetTree } from '../../../services/dataAsset';
import { getFormMyListAPI, getFormTree } from '../../../services/form';
import {
  collectSheetNames,
  DATA_SOURCE,
  type DataNode,
  type DataSource,
  formatFormData,
  formatFormTree,
  formatMyData,
  formatTreeData,
} from './dataNodes';

const READERS: Record<DataSource, { read(hasFormFolders: boolean): Promise<DataNode[]>; failure: string }> = {
  table: {
    // The formatter takes a list of roots, so the single root is wrapped and then dropped again:
    // only its children are offered.
    read: async () => formatTreeData([await getDataAssetMyTree()])[0]?.children ?? [],
    failure: '获取数据中心数据失败:',
  },
  datasheet: {
    read: async () => formatMyData([await getDataAssetTree()])[0]?.children ?? [],
    failure: '获取我的数据失败:',
  },
  form: {
    read: async (hasFormFolders) =>
      hasFormFolders ? formatFormTree(await getFormTree()) : formatFormData(await getFormMyListAPI()),
    failure: '获取填报表单失败:',
  },
};
const ALL_SOURCES = Object.values(DATA_SOURCE);
/**
 * One shared empty list, so that a tree not yet read keeps its identity between renders and memos
 * that depend on it don't run again.
 */
const NO_NODES: DataNode[] = [];

/** Data sheets and forms to choose from. They are read when somebody asks for them. Forms come as a list, or in folders. */
export function useDataTrees(sources: readonly DataSource[] = ALL_SOURCES, hasFormFolders = false) {
  const [trees, setTrees] = useState<Partial<Record<DataSource, DataNode[]>>>({});
  /** Also before the first reading. */
  const [isLoading, setLoading] = useState(true);
  const loading = useRef<Promise<DataNode[]>>(undefined);
  // Compared as text, such as `table,datasheet`, so a caller that passes a new array with the same
  // sources on each render still gets the same `load`. Otherwise an effect that depends on `load`
  // would read again after every render.
  const wanted = sources.join();

  /** Settles with the data centre's tree. */
  const load = useCallback(() => {
    const read = async (source: DataSource): Promise<void> => {
      const { read: request, failure } = READERS[source];
      try {
        const nodes = await request(hasFormFolders);
        // Kept beside the state because this run must return the data centre's tree, and its
        // closure can't see the updated state.
        known[source] = nodes;
        // Requests finish in any order, so each one merges into the latest state instead of
        // replacing it.
        setTrees((shown) => ({ ...shown, [source]: nodes }));
      } catch (error) {
        // Caught per source, so `Promise.all` doesn't reject and the loading flag is still
        // cleared. Nodes from an earlier reading stay in view.
        console.error(failure, error);
      }
    };
    const known: Partial<Record<DataSource, DataNode[]>> = {};
    // The await inside yields even with no sources to read, so the promise is stored here before
    // the run clears it.
    loading.current ??= (async () => {
      setLoading(true);
      await Promise.all(ALL_SOURCES.filter((source) => wanted.split(',').includes(source)).map(read));
      loading.current = undefined;
      setLoading(false);
      return known.table ?? NO_NODES;
    })();
    return loading.current;
  }, [wanted, hasFormFolders]);

  return useMemo(() => {
    const { table: center = NO_NODES, datasheet: mine = NO_NODES, form: forms = NO_NODES } = trees;
    return { center, mine, forms, sheetNames: collectSheetNames([...center, ...mine]), isLoading, load };
  }, [trees, isLoading, load]);
}

export type DataTrees = ReturnType<typeof useDataTrees>;
