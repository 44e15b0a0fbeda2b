import { useRef, useState } from 'react';

/** The actions under way, by key, and how to start one: a double click doesn't start it twice. */
export function useSingleRuns() {
  const [running, setRunning] = useState<ReadonlySet<string>>(new Set());
  const latest = useRef(running); // known before the page is drawn again
  const update = (next: Set<string>) => {
    latest.current = next;
    setRunning(next);
  };
  async function run(key: string, action: () => unknown): Promise<void> {
    if (latest.current.has(key)) return;
    update(new Set([...latest.current, key]));
    try {
      await action();
    } finally {
      update(new Set([...latest.current].filter((one) => one !== key)));
    }
  }
  return [running, run] as const;
}

/** Whether an action is under way, and the action itself, which a double click doesn't start twice. */
export function useSingleRun(action: () => unknown): [isRunning: boolean, run: () => Promise<void>] {
  const [running, run] = useSingleRuns();
  return [running.size > 0, () => run('', action)];
}
