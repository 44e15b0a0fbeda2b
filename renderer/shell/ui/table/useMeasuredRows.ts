/*
 * Keeps the heights of rows that differ from the usual one, as the browser reports them. The
 * returned function gives each row a `ref` that starts observing it and stops when it goes; its
 * height stays known under its key, so a row that is scrolled away keeps its place.
 */
import { type Key, type RefCallback, useMemo, useState } from 'react';
import type { RowHeightMode } from '../../core/theme';

type Heights = ReadonlyMap<Key, number>;

const NONE: Heights = new Map();

/** The heights of the rows that are higher or lower than usual, by their keys, and the `ref` of each row. */
export function useMeasuredRows(
  usual: number,
  density: RowHeightMode,
): [Heights, (key: Key) => RefCallback<HTMLElement>] {
  const [measured, setMeasured] = useState({ density, heights: NONE });
  const followRow = useMemo(() => {
    const keys = new WeakMap<Element, Key>();
    const observer = new ResizeObserver((entries) => {
      setMeasured((before) => {
        const known = before.density === density ? before.heights : NONE;
        const heights = new Map(known);
        for (const { target, borderBoxSize } of entries) {
          const key = keys.get(target);
          const height = borderBoxSize[0]?.blockSize;
          // A row without a box reports 0, which must not replace its known height.
          if (key === undefined || !height) continue;
          if (Math.abs(height - usual) < 1) heights.delete(key);
          else heights.set(key, height);
        }
        // Giving back the same state spares a render when nothing has changed.
        const isSame = heights.size === known.size && [...heights].every(([key, height]) => known.get(key) === height);
        return isSame ? before : { density, heights };
      });
    });
    return (key: Key) => (row: HTMLElement | null) => {
      if (!row) return undefined;
      keys.set(row, key);
      observer.observe(row);
      return () => observer.unobserve(row);
    };
  }, [usual, density]);
  return [measured.density === density ? measured.heights : NONE, followRow];
}
