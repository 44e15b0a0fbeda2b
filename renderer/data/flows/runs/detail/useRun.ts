/*
 * Two hooks that read a run and the data of its steps, and return what is known so far together
 * with a way to read again. useRun replaces its whole state with each good answer, and lets just
 * the latest reading write. useStepData keeps answers by step and attempt for as long as its
 * component is mounted. Both ask quietly and return a failure as `problem` for the caller to show.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import type { DagRun, RunData, RunStep } from '../../../../contracts/flowRun';
import type { Id } from '../../../../contracts/widget';
import { getRunDetailAPI, getRunTaskDataAPI, postRunInfoAPI } from '../../../../services/flowRun';
import { failureText } from '../../../../shell/core/failures';
import { onBackOnline } from '../../../../shell/core/networkStatus';
import { flowOf, isUnderWay } from '../runs';

export type RunCard = Pick<DagRun, 'dag_id' | 'dag_run_id'> & Partial<DagRun>;

const NEXT_MS = 2000;
const quiet = { skipErrorMessage: true };

interface RunNow {
  card: RunCard;
  entries?: RunStep[];
  problem?: string;
}

/** A run as it stands, read again every two seconds until it has ended. */
export function useRun(opened: RunCard) {
  const [now, setNow] = useState<RunNow>({ card: opened });
  // The number of the latest reading. If reading 3 starts while 2 is on its way, the answer to 2
  // finds 3 here and is dropped, so an old state can't overwrite a newer one.
  const turn = useRef(0);
  const key = { dag_id: opened.dag_id, dag_run_id: opened.dag_run_id };
  const flow = flowOf(opened.dag_id);

  // Both answers are needed: if one request fails, neither is taken, so the card and the steps
  // come from the same reading.
  const read = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    try {
      const [info, { entries }] = await Promise.all([
        postRunInfoAPI({ id: flow, data: key }, quiet),
        getRunDetailAPI({ id: flow, data: { ...key, skip_data: false } }, quiet),
      ]);
      if (own === turn.current) setNow({ card: { ...key, ...info }, entries }); // a run that was started again has no end
    } catch (failure) {
      const problem = await failureText(failure);
      // Keeps the last good card and steps beside the problem; the next good answer clears it.
      if (own === turn.current) setNow((before) => ({ ...before, problem }));
    }
  }, [flow, key.dag_id, key.dag_run_id]);

  useEffect(() => {
    void read();
    const end = onBackOnline(() => void read());
    return () => {
      end();
      // Makes an answer that is still on its way come too late for a run that has been left.
      turn.current += 1;
    };
  }, [read]);

  useEffect(() => {
    // Nothing is repeated before the first good answer or after the end. Once a retry has been
    // read as under way, the timer starts again.
    if (!now.entries || !isUnderWay(now.card.state)) return undefined;
    // A hidden window skips its turns but keeps the timer.
    const timer = setInterval(() => document.visibilityState === 'visible' && void read(), NEXT_MS);
    // `Boolean` in the list below keeps the timer running when a reading brings a new array of
    // steps.
    return () => clearInterval(timer);
  }, [read, now.card.state, Boolean(now.entries)]);

  return { ...now, read };
}

type StepData = { value?: RunData; problem?: string };

/** The data of one step: read when it is looked at, and once. */
export function useStepData(run: RunCard, step: RunStep | undefined) {
  // A ref, so filling it draws nothing by itself; `redraw` does that.
  const known = useRef(new Map<string, StepData>());
  const [, redraw] = useState(0);
  const id = step?.task_id;
  // A step that is still at work, or works again, will have other data.
  const key = step && `${id} ${step.state} ${step.start_date}`;

  const read = useCallback(
    async (node_id: Id, name: string) => {
      // Forgetting the old answer first brings the spinner back on a retry.
      known.current.delete(name);
      redraw((count) => count + 1);
      const { dag_id, dag_run_id } = run;
      try {
        const request = { flowId: flowOf(dag_id), data: { dag_id, dag_run_id, node_id } };
        const { value } = await getRunTaskDataAPI(request, quiet);
        // An empty record counts as read; undefined would leave the spinner turning.
        known.current.set(name, { value: value ?? {} });
      } catch (failure) {
        known.current.set(name, { problem: await failureText(failure) });
      }
      redraw((count) => count + 1);
    },
    [run.dag_id, run.dag_run_id],
  );
  useEffect(() => {
    // A failure is an entry too, so it isn't asked again until `retry` is called.
    if (id !== undefined && key && !known.current.has(key)) void read(id, key);
  }, [read, id, key]);

  return {
    ...(key ? known.current.get(key) : undefined),
    retry: () => id !== undefined && key && void read(id, key),
  };
}
