import { useCallback, useEffect, useRef, useState } from 'react';
import type { Id } from '../../../contracts/widget';
import { onBackOnline } from '../../core/networkStatus';

interface Loaded<Value> {
  of?: Id;
  value?: Value;
  hasFailed?: boolean;
}

/**
 * The record of what is selected. A late answer for something else is dropped, and reading it again keeps what is shown.
 *
 *   const { value: sheet, reload } = useLoaded(selectedId, getColmunById);
 */
export function useLoaded<Value>(subject: Id | undefined, load: (subject: Id) => Promise<Value>) {
  const [loaded, setLoaded] = useState<Loaded<Value>>({});
  const [busy, setBusy] = useState(false);
  const turn = useRef(0);
  const source = useRef(load);
  useEffect(() => {
    source.current = load;
  });

  const reload = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    if (subject === undefined) return setBusy(false);
    setBusy(true);
    try {
      const value = await source.current(subject);
      if (own === turn.current) setLoaded({ of: subject, value });
    } catch {
      // the HTTP client has told the user
      if (own === turn.current) setLoaded((shown) => (shown.of === subject ? shown : { of: subject, hasFailed: true }));
    } finally {
      if (own === turn.current) setBusy(false);
    }
  }, [subject]);
  useEffect(() => {
    void reload();
    return () => {
      turn.current += 1;
    };
  }, [reload]);
  useEffect(() => onBackOnline(() => void reload()), [reload]);

  const isCurrent = loaded.of === subject;
  return {
    value: isCurrent ? loaded.value : undefined,
    hasFailed: isCurrent && Boolean(loaded.hasFailed),
    loading: busy,
    reload,
    /** Shows what a save has answered, without reading it again. */
    update: useCallback(
      (change: (value: Value) => Value) =>
        setLoaded((shown) =>
          shown.of === subject && shown.value !== undefined ? { ...shown, value: change(shown.value) } : shown,
        ),
      [subject],
    ),
  };
}
