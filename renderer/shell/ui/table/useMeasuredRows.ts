import { type Key, type RefCallback, useMemo, useState } from 'react';

const NONE: ReadonlyMap<Key, number> = new Map();

/** The heights of the rows that are higher or lower than usual, by their keys, and the `ref` of each row. */
export function useMeasuredRows(usual: number): [ReadonlyMap<Key, number>, (key: Key) => RefCallback<HTMLElement>] {
  const [measured, setMeasured] = useState(NONE);
  const followRow = useMemo(() => {
    const keys = new WeakMap<Element, Key>();
    const observer = new ResizeObserver((entries) => {
      setMeasured((before) => {
        const next = new Map(before);
        for (const { target, borderBoxSize } of entries) {
          const key = keys.get(target);
          const height = borderBoxSize[0]?.blockSize;
          if (key === undefined || !height) continue;
          if (Math.abs(height - usual) < 1) next.delete(key);
          else next.set(key, height);
        }
        const isSame = next.size === before.size && [...next].every(([key, height]) => before.get(key) === height);
        return isSame ? before : next;
      });
    });
    return (key: Key) => (row: HTMLElement | null) => {
      if (!row) return undefined;
      keys.set(row, key);
      observer.observe(row);
      return () => observer.unobserve(row);
    };
  }, [usual]);
  return [measured, followRow];
}
