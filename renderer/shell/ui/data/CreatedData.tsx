import { type Ref, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PickedData } from '../../../contracts/data';
import { BasicModal } from '../dialog/BasicModal';
import { useBasicModal } from '../dialog/useBasicModal';
import { DataTransfer } from '../transfer/DataTransfer';
import { UniqueCodeGenerator } from '../UniqueCodeGenerator';
import { DATA_SOURCE, type DataNode, type DataSource, indexLeaves } from './dataNodes';
import { type ChosenData, type KnownData, nextChoice, splitKnown, toPicked } from './picked';
import { useDataTrees } from './useDataTrees';

export interface CreatedDataHandle {
  open(request: {
    /** Gets the whole choice. The dialog waits for it, and stays open when it gives false or fails. */
    lmBIDataSetSubmit(data: (PickedData | KnownData)[]): unknown;
    /** The opener's datasets. */
    select?: unknown;
  }): void;
}

interface CreatedDataProps {
  /** Gives each new dataset a short name of its own, beside its title. */
  rename?: boolean;
  /** Offers these kinds of data only. */
  sources?: readonly DataSource[];
  ref?: Ref<CreatedDataHandle>;
}

const ALL_SOURCES = Object.values(DATA_SOURCE);

interface Opening {
  submit: Parameters<CreatedDataHandle['open']>[0]['lmBIDataSetSubmit'];
  select: KnownData[];
  others: KnownData[];
}

/**
 * The one dialog in which datasets are picked:
 *
 *   const picker = useRef<CreatedDataHandle>(null);
 *   picker.current?.open({ select: datasets, lmBIDataSetSubmit: setDatasets });
 *   <CreatedData ref={picker} rename />
 */
export function CreatedData({ rename = false, sources = ALL_SOURCES, ref }: CreatedDataProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [opening, setOpening] = useState<Opening>();
  const [chosen, setChosen] = useState<ChosenData[]>([]);
  /** All that was chosen since the dialog opened, so that a second thought keeps its name. */
  const known = useRef(new Map<string, ChosenData>());
  const [activeSource, setActiveSource] = useState<DataSource>(sources[0] ?? DATA_SOURCE.dataCenter);
  const [codes] = useState(() => new UniqueCodeGenerator());
  const { center, mine, forms, isLoading, load } = useDataTrees(sources, true);

  const dialog = useBasicModal({
    async onOk() {
      if (!opening) return false;
      const { submit, select, others } = opening;
      codes.setCodes(select.flatMap(({ name }) => name ?? []));
      const picked = toPicked(chosen, rename ? () => codes.generate() : undefined);
      return submit([...picked, ...others]);
    },
  });

  useImperativeHandle(ref, () => ({
    open({ lmBIDataSetSubmit, select }) {
      const list: KnownData[] = Array.isArray(select) ? select : [];
      const split = splitKnown(list, sources);
      known.current = new Map(split.chosen.map((entry) => [entry.key, entry]));
      setChosen(split.chosen);
      setOpening({ submit: lmBIDataSetSubmit, select: list, others: split.others });
      setActiveSource(sources[0] ?? DATA_SOURCE.dataCenter);
      void load();
      dialog.show();
    },
  }));

  const tabs = useMemo(() => {
    const all: { key: DataSource; label: string; data: DataNode[] }[] = [
      { key: 'table', label: t('aiAgent.dataCenter'), data: center },
      { key: 'datasheet', label: t('aiAgent.myData'), data: mine },
      { key: 'form', label: t('aiAgent.forms'), data: forms },
    ];
    const here = indexLeaves([...center, ...mine, ...forms]);
    // A dataset whose sheet has gone, or is not for this user, can be seen and taken out all the same.
    const lost = (source: DataSource): DataNode[] =>
      splitKnown(opening?.select ?? [], sources)
        .chosen.filter((entry) => entry.source === source && !here.has(entry.key))
        .map(({ key, id, title }) => ({ key, id, title, type: source }));
    return all
      .filter(({ key }) => sources.includes(key))
      .map((tab) => (isLoading ? tab : { ...tab, data: [...tab.data, ...lost(tab.key)] }));
  }, [t, center, mine, forms, sources, opening, isLoading]);
  const leaves = useMemo(() => indexLeaves(tabs.flatMap(({ data }) => data)), [tabs]);

  return (
    <BasicModal title={t('aiAgent.chooseData')} width={760} {...dialog.modalProps}>
      <DataTransfer
        tabs={tabs}
        value={chosen.map(({ key }) => key)}
        config={{ enableTabs: true, mode: 'tree', showSelectAll: true }}
        tabConfig={{ activeKey: activeSource, onTabChange: (key) => setActiveSource(key as DataSource) }}
        refreshLoading={isLoading}
        onRefresh={() => void load()}
        onChange={(keys) => {
          const next = nextChoice(keys.map(String), leaves, known.current, activeSource);
          for (const entry of next) known.current.set(entry.key, entry);
          setChosen(next);
        }}
      />
    </BasicModal>
  );
}
