/*
 * Reads the sheet trees when the component appears and shapes them for an antd tree select. The
 * result has two halves: `treeProps` to spread on the control, and `sheets` to look up the full
 * node behind a chosen key. Both use the same keys, so the value of a selectable choice finds its
 * sheet in the map.
 */
import { type ReactNode, useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { SvgAssFolder } from '../icons';
import { DATA_SOURCE, type DataNode, type DataSource, indexLeaves } from './dataNodes';
import { sheetIcon } from './icons';
import { useDataTrees } from './useDataTrees';
import './data.css';

interface Choice {
  value: string;
  title: string;
  label: ReactNode;
  selectable: boolean;
  children?: Choice[];
}

/**
 * Forms are left out, as only these two trees are turned into choices.
 */
const SHEETS = [DATA_SOURCE.dataCenter, DATA_SOURCE.myData] as const;

/**
 * The label is an element, so `title` carries the plain text for searching and for display in the
 * closed field. Folders can't be selected; a click opens them instead.
 */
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

/** The data sheets that a tree select offers, from the data centre and the user's own, with what all such selects share. */
export function useSheetChoices(sources: readonly DataSource[] = SHEETS) {
  const { t } = useTranslation(['components/data', 'pages/dataApplication']);
  const { center, mine, isLoading, load } = useDataTrees(sources);
  // `void` drops the promise, since an effect may return only a cleanup function or nothing.
  useEffect(() => void load(), [load]);
  /** By their keys in the tree. */
  const sheets = useMemo(() => indexLeaves([...center, ...mine]), [center, mine]);
  const treeData = useMemo(() => {
    // A tree without nodes gives no branch at all. The keys `center` and `mine` must match
    // `treeDefaultExpandedKeys` below, or the branches start closed.
    const branch = (key: string, title: string, nodes: DataNode[]) =>
      nodes.length ? [toChoice({ key, title, type: 'folder', children: nodes })] : [];
    return [
      ...branch('center', t('pages/dataApplication:aiAgent.dataCenter'), center),
      ...branch('mine', t('pages/dataApplication:aiAgent.myData'), mine),
    ];
  }, [center, mine, t]);
  // With `labelInValue` the control takes and reports objects with `value` and `label`, not bare
  // keys, and its users have to pass the value in that form.
  const treeProps = {
    allowClear: true,
    labelInValue: true,
    showSearch: { treeNodeFilterProp: 'title' },
    treeNodeLabelProp: 'title',
    treeExpandAction: 'click' as const,
    treeDefaultExpandedKeys: ['center', 'mine'],
    loading: isLoading,
    placeholder: t('chooseSheet'),
    treeData,
  };
  return { sheets, treeProps };
}
