import type { Rect } from '../../contracts/sheet';

/**
 * Rows or columns that came ("ir", "ic") or went ("dr", "dc"). `index` is the first one that came, or the last one that
 * went.
 */
export interface StructureChange {
  type: 'ir' | 'dr' | 'ic' | 'dc';
  index: number;
  n: number;
}

export const changesRows = ({ type }: StructureChange): boolean => type === 'ir' || type === 'dr';

/** Where a run of rows or columns stands afterwards; nothing when none of it is left. */
export function shiftRun(
  first: number,
  last: number,
  { type, index, n }: StructureChange,
): [first: number, last: number] | undefined {
  if (type === 'ir' || type === 'ic') return [first < index ? first : first + n, last < index ? last : last + n];
  const firstGone = index - n + 1;
  const start = first < firstGone ? first : Math.max(first - n, firstGone);
  const end = last < firstGone ? last : Math.max(last - n, firstGone - 1);
  return start <= end ? [start, end] : undefined;
}

/**
 * What a change of rows or columns does to a range, for all that names cells: merges, groups, formulas, warnings. A
 * range grows by what comes between its ends, and shrinks to what is left of it.
 */
export function shift(range: Rect, change: StructureChange): Rect | undefined {
  if (changesRows(change)) {
    const rows = shiftRun(range.sr, range.er, change);
    return rows && { ...range, sr: rows[0], er: rows[1] };
  }
  const columns = shiftRun(range.sc, range.ec, change);
  return columns && { ...range, sc: columns[0], ec: columns[1] };
}
