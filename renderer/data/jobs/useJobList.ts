import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { Job } from '../../contracts/jobs';
import type { Id } from '../../contracts/widget';
import { isUnanswered } from '../../shell/core/failures';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import type { ListDataLayer } from '../../shell/ui/list/useTableData';
import { useChangingRows } from '../parts/useChangingRows';
import { isUnderWay, useRunStates } from './useRunStates';

interface JobRuns {
  read(ids: Id[]): Promise<{ id: Id; status: number }[]>;
  /** Milliseconds until the first question after a start. */
  first: number;
  /** What a row shows at once when its run was started. */
  startsAs: 1 | 2;
  /** What the user hears when the runs that were started together have ended. */
  endText(count: number): string;
}

/** A list of jobs whose rows show the state of their runs, of those that the user starts here and of all others. */
export function useJobList<Row extends Job>(layer: ListDataLayer<Row>, { startsAs, endText, ...runs }: JobRuns) {
  const message = useMessage();
  const { rows, changeRows } = useChangingRows(layer.dataSource);
  const started = useRef(new Set<Id[]>());
  const followed = useRef(new Set<string>());

  const { follow } = useRunStates({
    ...runs,
    onState: (id, status) => changeRows([id], { status } as Partial<Row>),
    onEnd(ids) {
      for (const id of ids) followed.current.delete(String(id));
      if (started.current.delete(ids)) message.info(endText(ids.length));
      void layer.refresh();
    },
  });

  const followOthers = useCallback(
    (jobs: readonly Row[]) => {
      const others = jobs.filter(({ id, status }) => isUnderWay(status) && !followed.current.has(String(id)));
      for (const { id } of others) followed.current.add(String(id));
      follow(others.map(({ id }) => id));
    },
    [follow],
  );
  useEffect(() => followOthers(layer.dataSource), [followOthers, layer.dataSource]);

  const { refresh } = layer;
  /** Rows show a run at once. They get their state back when the server refuses it. */
  const start = useCallback(
    async (jobs: readonly Row[], run: (ids: Id[]) => Promise<unknown>): Promise<void> => {
      const ids = jobs.map(({ id }) => id);
      changeRows(ids, { status: startsAs } as Partial<Row>);
      try {
        await run(ids);
      } catch (failure) {
        for (const { id, status } of jobs) changeRows([id], { status } as Partial<Row>);
        if (isUnanswered(failure)) void refresh(); // it may have begun
        throw failure;
      }
      for (const id of ids) followed.current.add(String(id));
      started.current.add(ids);
      follow(ids);
    },
    [changeRows, follow, startsAs, refresh],
  );

  const dataLayer = useMemo(() => ({ ...layer, dataSource: rows }), [layer, rows]);
  return { dataLayer, changeRows, start };
}
