import { TreeSelect } from 'antd';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../services/agent/request';
import { DATA_SOURCE, type DataNode, getDataSelectionKey, indexLeaves } from '../../shell/ui/data/dataNodes';
import { useDataTrees } from '../../shell/ui/data/useDataTrees';

export interface ChosenSheet {
  id: Id;
  name: string;
}

interface SheetsSelectProps {
  id?: string;
  /** Older records hold ids alone. */
  value?: readonly (ChosenSheet | Id)[];
  onChange?(sheets: ChosenSheet[]): void;
  placeholder?: string;
  disabled?: boolean;
}

interface Choice {
  value: string;
  title: string;
  selectable: boolean;
  checkable: boolean;
  children?: Choice[];
}

const SHEETS = [DATA_SOURCE.dataCenter, DATA_SOURCE.myData] as const;

const toChoice = ({ key, title, type, children }: DataNode): Choice => ({
  value: key,
  title,
  selectable: type !== 'folder',
  checkable: type !== 'folder',
  children: children?.map(toChoice),
});

export const sheetOf = (sheet: ChosenSheet | Id): ChosenSheet =>
  typeof sheet === 'object' ? sheet : { id: sheet, name: String(sheet) };

/** Several data sheets, of the data centre and the user's own. */
export function SheetsSelect({ value = [], onChange, placeholder, ...select }: SheetsSelectProps) {
  const { t } = useTranslation(['components/data', 'pages/dataApplication']);
  const { center, mine, isLoading, load } = useDataTrees(SHEETS);
  useEffect(() => void load(), [load]);
  const sheets = useMemo(() => indexLeaves([...center, ...mine]), [center, mine]);
  const treeData = useMemo(() => {
    const branch = (key: string, title: string, nodes: DataNode[]) =>
      nodes.length ? [toChoice({ key, title, type: 'folder', children: nodes })] : [];
    return [
      ...branch('center', t('pages/dataApplication:aiAgent.dataCenter'), center),
      ...branch('mine', t('pages/dataApplication:aiAgent.myData'), mine),
    ];
  }, [center, mine, t]);
  const chosen = value.map(sheetOf).map(({ id, name }) => {
    const key = getDataSelectionKey('table', id);
    return { value: key, label: sheets.get(key)?.title ?? name };
  });
  return (
    <TreeSelect
      {...select}
      allowClear
      multiple
      labelInValue
      showSearch={{ treeNodeFilterProp: 'title' }}
      treeNodeLabelProp="title"
      treeDefaultExpandedKeys={['center', 'mine']}
      loading={isLoading}
      placeholder={placeholder ?? t('chooseSheet')}
      treeData={treeData}
      value={chosen}
      onChange={(next: { value: string; label?: unknown }[]) => {
        const known = new Map(value.map(sheetOf).map((sheet) => [getDataSelectionKey('table', sheet.id), sheet]));
        onChange?.(
          next.flatMap(({ value: key }) => {
            const sheet = sheets.get(key);
            const found = sheet?.id === undefined ? known.get(key) : { id: sheet.id, name: sheet.title };
            return found ? [found] : [];
          }),
        );
      }}
    />
  );
}
