/*
 * Shows three trees of data as tabs and reports the ticked sheets and forms as a selection of
 * matching keys and nodes. It asks for the trees when it appears and again on refresh, and keeps
 * no choice of its own: `value` comes from the parent and each change goes back whole through
 * `onChange`.
 */
import { Spin } from 'antd';
import { useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DataNode } from '../../shell/ui/data/dataNodes';
import type { DataTrees } from '../../shell/ui/data/useDataTrees';
import { DataTransfer, type TransferTab } from '../../shell/ui/transfer/DataTransfer';
import type { DataSelection } from './dataSelection';

interface DataSelectorProps {
  trees: DataTrees;
  value: DataSelection;
  onChange(selection: DataSelection): void;
  treeHeight: number;
}

/** Data sheets and forms to send along as context. */
export function DataSelector({ trees, value, onChange, treeHeight }: DataSelectorProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { center, mine, forms, isLoading, load } = trees;
  // `void` hides the promise from React, which takes an effect's return value for its cleanup.
  useEffect(() => void load(), [load]);

  const tabs = useMemo(
    (): TransferTab[] => [
      { key: 'center', label: t('aiAgent.dataCenter'), data: center },
      { key: 'mine', label: t('aiAgent.myData'), data: mine },
      { key: 'forms', label: t('aiAgent.forms'), data: forms },
    ],
    [center, mine, forms, t],
  );
  const isEmpty = !center.length && !mine.length && !forms.length;
  // Only the first load shows the spinner; during a refresh the old trees stay usable.
  if (isLoading && isEmpty) return <Spin className="chat-sdk-picker-loading" style={{ height: treeHeight }} />;
  return (
    <DataTransfer
      tabs={tabs}
      value={value.keys}
      config={{
        enableTabs: true,
        mode: 'tree',
        showSelectAll: true,
        hideRightPanel: true,
        leftTitle: t('aiAgent.chooseData'),
      }}
      TreeHeight={treeHeight}
      leftStyle={{ padding: 0, border: 0 }}
      refreshLoading={isLoading}
      onRefresh={() => void load()}
      onChange={(keys, ticked) => {
        // Ticked nodes by key, to be looked up before the earlier selection, so fresh data wins
        // over what was kept.
        const loaded = new Map((ticked as DataNode[]).map((node) => [node.key, node]));
        // What was chosen earlier may stand in no tree any more.
        const nodes = keys
          .map((key) => loaded.get(String(key)) ?? value.nodes.find((node) => node.key === key))
          .filter((node): node is DataNode => node !== undefined && node.type !== 'folder');
        // Keys are taken from the nodes that remain: ticking a folder and two sheets in it reports
        // two keys, not three.
        onChange({ keys: nodes.map(({ key }) => key), nodes });
      }}
    />
  );
}
