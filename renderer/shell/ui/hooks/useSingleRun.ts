import { useRef, useState } from 'react';

/** Whether an action is under way, and the action itself, which a double click doesn't start twice. */
export function useSingleRun(action: () => unknown): [isRunning: boolean, run: () => Promise<void>] {
  const [isRunning, setRunning] = useState(false);
  const running = useRef(false); // known before the page is drawn again
  async function run(): Promise<void> {
    if (running.current) return;
    running.current = true;
    setRunning(true);
    try {
      await action();
    } finally {
      running.current = false;
      setRunning(false);
    }
  }
  return [isRunning, run];
}
