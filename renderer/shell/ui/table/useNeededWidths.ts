import { type RefObject, useEffectEvent, useLayoutEffect, useMemo, useState } from 'react';
import type { GridColumn } from './gridColumns';

const NONE: readonly number[] = [];

/**
 * How wide each column must be for what it says, by place, as long as `isShort`. The widest text seen so far counts, so
 * that columns don't move with each page of the list. Others come with scrolling: `lastInView` is a row's place.
 */
export function useNeededWidths<Row extends object>(
  table: RefObject<HTMLTableElement | null>,
  leaves: readonly GridColumn<Row>[],
  rows: readonly Row[],
  isShort: boolean,
  lastInView: number,
): readonly number[] {
  const [seen, setSeen] = useState<ReadonlyMap<string, number>>(new Map());
  const learn = useEffectEvent(() => {
    if (!isShort || !table.current) return;
    const widths = measure(table.current);
    setSeen((before) => {
      const next = new Map(before);
      for (const [place, column] of leaves.entries()) {
        const key = keyOf(column, place);
        next.set(key, Math.max(next.get(key) ?? 0, widths[place] ?? 0));
      }
      return [...next].every(([key, width]) => before.get(key) === width) ? before : next;
    });
  });
  const needed = useMemo(
    () => (isShort ? leaves.map((column, place) => seen.get(keyOf(column, place)) ?? Number.POSITIVE_INFINITY) : NONE),
    [leaves, seen, isShort],
  );
  const learnMore = useEffectEvent(() => {
    if (isShort && table.current && cutsAnew(table.current, needed)) learn();
  });
  useLayoutEffect(() => learn(), [leaves, rows, isShort]);
  useLayoutEffect(() => learnMore(), [lastInView]);
  return needed;
}

/** Whether a column that had room for all it said cuts a text now. */
function cutsAnew({ rows, tBodies }: HTMLTableElement, needed: readonly number[]): boolean {
  const isWhole = [...(rows[0]?.cells ?? [])].map((cell, place) => cell.offsetWidth >= needed[place]!);
  return [...(tBodies[0]?.rows ?? [])].some(({ cells }) =>
    [...cells].some((cell, place) => isWhole[place] && cell.scrollWidth > cell.clientWidth),
  );
}

const keyOf = <Row extends object>({ key }: GridColumn<Row>, place: number) => String(key ?? place);

/** The browser lays the table out by its texts, for this moment alone. */
function measure(table: HTMLTableElement): number[] {
  const scroller = table.parentElement as HTMLElement;
  const { scrollLeft, scrollTop } = scroller;
  table.dataset.byContent = '';
  const widths = [...(table.rows[0]?.cells ?? [])].map((cell) => Math.ceil(cell.getBoundingClientRect().width));
  delete table.dataset.byContent;
  scroller.scrollTo({ left: scrollLeft, top: scrollTop, behavior: 'instant' });
  return widths;
}
