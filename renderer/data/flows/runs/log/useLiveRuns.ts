import { useEffect, useRef, useState } from 'react';
import type { DagRun } from '../../../../contracts/flowRun';
import { isUnderWay } from '../runs';

const NEXT_MS = 2000;

/** The rows of a list, those under way as they stand now. `read` asks for the page that is shown. */
export function useLiveRuns(rows: DagRun[], read: () => Promise<DagRun[]>): DagRun[] {
  const [live, setLive] = useState({ of: rows, rows });
  const shown = live.of === rows ? live.rows : rows;
  const latest = useRef({ shown, read });
  latest.current = { shown, read };
  const isWaiting = shown.some(({ state }) => isUnderWay(state));

  useEffect(() => {
    if (!isWaiting) return undefined;
    let isCurrent = true;
    let isAsking = false;
    const ask = async () => {
      if (isAsking || document.visibilityState !== 'visible') return;
      isAsking = true;
      const runs = await latest.current.read().catch((): DagRun[] => []); // the next question comes soon
      isAsking = false;
      if (!isCurrent) return; // another page or filter is shown
      const now = new Map(runs.map((run) => [run.dag_run_id, run]));
      const next = latest.current.shown.map((row) => (isUnderWay(row.state) && now.get(row.dag_run_id)) || row);
      setLive({ of: rows, rows: next });
    };
    const timer = setInterval(() => void ask(), NEXT_MS);
    return () => {
      isCurrent = false;
      clearInterval(timer);
    };
  }, [rows, isWaiting]);
  return shown;
}
