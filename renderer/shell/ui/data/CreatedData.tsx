import { type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PickedData } from '../../../contracts/data';
import { BasicModal } from '../dialog/BasicModal';
import { useBasicModal } from '../dialog/useBasicModal';
import { UniqueCodeGenerator } from '../UniqueCodeGenerator';
import { DataChoice } from './DataChoice';
import { DATA_SOURCE, type DataSource } from './dataNodes';
import { type ChosenData, type KnownData, splitKnown, toPicked } from './picked';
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
  count: number;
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
  const [codes] = useState(() => new UniqueCodeGenerator());
  const trees = useDataTrees(sources, true);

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
      setChosen(split.chosen);
      setOpening((last) => ({
        ...{ submit: lmBIDataSetSubmit, select: list, others: split.others },
        count: (last?.count ?? 0) + 1,
      }));
      dialog.show();
    },
  }));

  return (
    <BasicModal title={t('aiAgent.chooseData')} width={760} {...dialog.modalProps}>
      <DataChoice key={opening?.count} trees={trees} sources={sources} value={chosen} onChange={setChosen} />
    </BasicModal>
  );
}
