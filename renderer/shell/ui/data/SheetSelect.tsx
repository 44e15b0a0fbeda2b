import { TreeSelect } from 'antd';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { SvgAssFolder } from '../icons';
import { DATA_SOURCE, type DataNode, type DataSource, getDataSelectionKey, indexLeaves } from './dataNodes';
import { sheetIcon } from './icons';
import { useDataTrees } from './useDataTrees';
import './data.css';

interface SheetSelectProps {
  id?: string;
  value?: Id | null;
  onChange?(id: Id | undefined, sheet: DataNode | undefined): void;
  /** The name of the chosen sheet, for one that the user doesn't find in the trees. */
  name?: string;
  sources?: readonly DataSource[];
  placeholder?: string;
  disabled?: boolean;
}

interface Choice {
  value: string;
  title: string;
  label: ReactNode;
  selectable: boolean;
  children?: Choice[];
}

const SHEETS = [DATA_SOURCE.dataCenter, DATA_SOURCE.myData] as const;

const toChoice = (node: DataNode): Choice => ({
  value: node.key,
  title: node.title,
  selectable: node.type !== 'folder',
  label: (
    <span className="yqt-data-option">
      {node.type === 'folder' ? <SvgAssFolder width={16} height={16} /> : sheetIcon(node.datasetType)}
      {node.title}
    </span>
  ),
  children: node.children?.map(toChoice),
});

/** One data sheet, from the data centre or the user's own. */
export function SheetSelect({ value, onChange, name, sources = SHEETS, placeholder, ...select }: SheetSelectProps) {
  const { t } = useTranslation(['components/data', 'pages/dataApplication']);
  const { center, mine, isLoading, load } = useDataTrees(sources);
  useEffect(() => void load(), [load]);
  const sheets = useMemo(() => indexLeaves([...center, ...mine]), [center, mine]);
  const choices = useMemo(() => {
    const branch = (key: string, title: string, nodes: DataNode[]) =>
      nodes.length ? [toChoice({ key, title, type: 'folder', children: nodes })] : [];
    return [
      ...branch('center', t('pages/dataApplication:aiAgent.dataCenter'), center),
      ...branch('mine', t('pages/dataApplication:aiAgent.myData'), mine),
    ];
  }, [center, mine, t]);

  const key = value === undefined || value === null || value === '' ? undefined : getDataSelectionKey('table', value);
  const shown = key && { value: key, label: sheets.get(key)?.title ?? name ?? String(value) };
  return (
    <TreeSelect
      {...select}
      allowClear
      labelInValue
      showSearch={{ treeNodeFilterProp: 'title' }}
      treeNodeLabelProp="title"
      treeDefaultExpandedKeys={['center', 'mine']}
      loading={isLoading}
      placeholder={placeholder ?? t('chooseSheet')}
      treeData={choices}
      value={shown || undefined}
      onChange={(next?: { value: string }) => {
        const sheet = next && sheets.get(next.value);
        onChange?.(sheet?.id, sheet);
      }}
    />
  );
}
