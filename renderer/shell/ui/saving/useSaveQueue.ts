import isEqual from 'lodash/isEqual';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

/**
 * How an editor with Ctrl+S saves: one write at a time. Whoever saves while one is under way has gone on since, so one more
 * follows it, with the page as it is by then.
 *
 *   const [isSaving, save] = useSaveQueue(async (task: 'save' | 'preview') => { … });
 *
 * Nothing follows one that gives false: its author has called it off, or hears what he has to do first. An editor that closes
 * after a save holds its fields meanwhile: `HeldFields`.
 */
export function useSaveQueue<Task = void>(
  store: (task: Task) => Promise<unknown>,
): [isSaving: boolean, save: (task: Task) => void] {
  /** The first one is under way. */
  const tasks = useRef<Task[]>([]);
  const [isSaving, setSaving] = useState(false);
  const [ended, setEnded] = useState<object>();

  async function start(): Promise<void> {
    try {
      const isMeant = await store(tasks.current[0] as Task);
      if (isMeant === false) tasks.current.length = 1;
    } finally {
      setEnded({});
    }
  }
  const goOn = useEffectEvent(() => {
    tasks.current.shift();
    if (tasks.current.length > 0) void start();
    else setSaving(false);
  });
  useEffect(() => {
    if (ended) goOn(); // the page has been drawn with what the last one has changed
  }, [ended]);

  function save(task: Task): void {
    if (tasks.current.slice(1).some((one) => isEqual(one, task))) return;
    tasks.current.push(task);
    if (tasks.current.length > 1) return;
    setSaving(true);
    void start();
  }
  return [isSaving, save];
}
