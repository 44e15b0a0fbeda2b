import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DataTransfer } from '../transfer/DataTransfer';
import { DATA_SOURCE, type DataNode, type DataSource, indexLeaves } from './dataNodes';
import { type ChosenData, nextChoice } from './picked';
import type { DataTrees } from './useDataTrees';

interface DataChoiceProps {
  /** With forms in folders. They are read again whenever this appears. */
  trees: DataTrees;
  /** Offers these kinds of data only. */
  sources?: readonly DataSource[];
  value?: readonly ChosenData[];
  onChange?(chosen: ChosenData[]): void;
  treeHeight?: number;
}

const ALL_SOURCES = Object.values(DATA_SOURCE);
const NOTHING: readonly ChosenData[] = [];

/** Datasets out of the data centre, the user's own sheets and forms, as a control of a form or a dialog. */
export function DataChoice(props: DataChoiceProps) {
  const { trees, sources = ALL_SOURCES, value = NOTHING, onChange, treeHeight } = props;
  const { t } = useTranslation('pages/dataApplication');
  const { center, mine, forms, isLoading, load } = trees;
  const [first] = useState(value);
  /** All that was chosen since this appeared, so that a second thought keeps its name. */
  const known = useRef(new Map(first.map((entry) => [entry.key, entry])));
  const [activeSource, setActiveSource] = useState<DataSource>(sources[0] ?? DATA_SOURCE.dataCenter);
  useEffect(() => void load(), [load]);

  const tabs = useMemo(() => {
    const all: { key: DataSource; label: string; data: DataNode[] }[] = [
      { key: 'table', label: t('aiAgent.dataCenter'), data: center },
      { key: 'datasheet', label: t('aiAgent.myData'), data: mine },
      { key: 'form', label: t('aiAgent.forms'), data: forms },
    ];
    const here = indexLeaves([...center, ...mine, ...forms]);
    // A dataset whose sheet has gone, or is not for this user, can be seen and taken out all the same.
    const lost = (source: DataSource): DataNode[] =>
      first
        .filter((entry) => entry.source === source && !here.has(entry.key))
        .map(({ key, id, title }) => ({ key, id, title, type: source }));
    return all
      .filter(({ key }) => sources.includes(key))
      .map((tab) => (isLoading ? tab : { ...tab, data: [...tab.data, ...lost(tab.key)] }));
  }, [t, center, mine, forms, sources, first, isLoading]);
  const leaves = useMemo(() => indexLeaves(tabs.flatMap(({ data }) => data)), [tabs]);

  return (
    <DataTransfer
      tabs={tabs}
      value={value.map(({ key }) => key)}
      config={{ enableTabs: true, mode: 'tree', showSelectAll: true }}
      tabConfig={{ activeKey: activeSource, onTabChange: (key) => setActiveSource(key as DataSource) }}
      TreeHeight={treeHeight}
      refreshLoading={isLoading}
      onRefresh={() => void load()}
      onChange={(keys) => {
        const next = nextChoice(keys.map(String), leaves, known.current, activeSource);
        for (const entry of next) known.current.set(entry.key, entry);
        onChange?.(next);
      }}
    />
  );
}
