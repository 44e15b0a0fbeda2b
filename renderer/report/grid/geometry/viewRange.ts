import type { Axis, SizedArea } from '../contracts';
import { sized } from './rects';
import type { ScrollState } from './scroll';

export interface ViewSize {
  width: number;
  height: number;
}

/** The cells in view behind the frozen ones, the first and last row and column perhaps in part. */
export function rangeInView(
  rows: Axis,
  cols: Axis,
  [frozenRows, frozenColumns]: readonly [rows: number, columns: number],
  { x, y }: Pick<ScrollState, 'x' | 'y'>,
  { width, height }: ViewSize,
): SizedArea {
  const [sri, eri] = linesInView(rows, frozenRows, y, height);
  const [sci, eci] = linesInView(cols, frozenColumns, x, width);
  return sized(rows, cols, { sri, sci, eri, eci });
}

function linesInView(axis: Axis, frozen: number, distance: number, length: number): [first: number, last: number] {
  const start = axis.start(frozen) + distance;
  const first = Math.max(axis.at(start).index, frozen);
  return [first, Math.max(axis.at(start + length).index, first)];
}
