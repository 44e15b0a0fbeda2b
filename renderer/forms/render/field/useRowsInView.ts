import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { RowPositions } from '../../../shell/ui/table/RowPositions';
import { useMeasuredRows } from '../../../shell/ui/table/useMeasuredRows';
import type { ListRow } from '../registry';

/** Up to so many rows are all drawn, and need no box that scrolls. */
const FEW = 30;
const SPARE = 4;

interface RowsInView {
  box: RefObject<HTMLDivElement | null>;
  /** Those that are drawn. */
  rows: ListRow[];
  isLong: boolean;
  /** The room of the rows above them, and below. */
  before: number;
  after: number;
  followRow: ReturnType<typeof useMeasuredRows>[1];
  scrollTo(position: number): void;
}

/** Draws of a long list only what its box shows. */
export function useRowsInView(all: ListRow[], rowHeight: number): RowsInView {
  const box = useRef<HTMLDivElement>(null);
  const [view, setView] = useState({ top: 0, height: 600 });
  const [measured, followRow] = useMeasuredRows(rowHeight, 'standard');
  const isLong = all.length > FEW;
  const positions = useMemo(
    () =>
      new RowPositions(
        all.map(({ key }) => key),
        rowHeight,
        measured,
      ),
    [all, rowHeight, measured],
  );

  useLayoutEffect(() => {
    const scroller = box.current;
    if (!scroller || !isLong) return undefined;
    const look = () => setView({ top: scroller.scrollTop, height: scroller.clientHeight });
    const drawAtOnce = () => flushSync(look); // in the frame that shows the new place
    look();
    scroller.addEventListener('scroll', drawAtOnce, { passive: true });
    return () => scroller.removeEventListener('scroll', drawAtOnce);
  }, [isLong]);

  const scrollTo = (position: number) => box.current?.scrollTo({ top: positions.top(position) });
  const count = useRef(all.length);
  useLayoutEffect(() => {
    // The user has added a row, and goes on in it.
    if (isLong && all.length === count.current + 1) scrollTo(all.length - 1);
    count.current = all.length;
  }, [all.length]);
  if (!isLong) return { box, rows: all, isLong, before: 0, after: 0, followRow, scrollTo };
  const first = Math.max(positions.at(view.top) - SPARE, 0);
  const end = Math.min(positions.at(view.top + view.height) + 1 + SPARE, all.length);
  return {
    box,
    rows: all.slice(first, end),
    isLong,
    before: positions.top(first),
    after: positions.top(all.length) - positions.top(end),
    followRow,
    scrollTo,
  };
}
