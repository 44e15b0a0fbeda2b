import type { Axis, SizedArea } from '../contracts';
import { sized } from './rects';
import type { ScrollState } from './scroll';

export interface ViewSize {
  width: number;
  height: number;
}

/** The cells in view behind the frozen ones, the last row and column perhaps in part. */
export function rangeInView(
  rows: Axis,
  cols: Axis,
  [frozenRows, frozenColumns]: readonly [rows: number, columns: number],
  { ri, ci, subOffsetX, subOffsetY }: ScrollState,
  { width, height }: ViewSize,
): SizedArea {
  const sri = ri > 0 ? ri : frozenRows;
  const sci = ci > 0 ? ci : frozenColumns;
  const eri = Math.max(sri, rows.at(rows.start(sri) + height - subOffsetY).index);
  const eci = Math.max(sci, cols.at(cols.start(sci) + width - subOffsetX).index);
  return sized(rows, cols, { sri, sci, eri, eci });
}
