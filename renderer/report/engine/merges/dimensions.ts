import type { Rect } from '../../../contracts/sheet';
import { isRowDimension } from '../data/regionRows';
import type { ReadonlyDataFrame } from '../data/store';
import type { FieldRef, RegionPlan } from '../records';

/**
 * The runs of rows that agree in the last of the given dimensions and in all before it. A run of empty values is none,
 * and neither is one whose outer values are empty where `whole` says that all must be there.
 */
export function* runsOf(
  frame: ReadonlyDataFrame,
  dimensions: readonly FieldRef[],
  { mayBeEmpty = false, whole = false } = {},
): Iterable<[first: number, last: number]> {
  const keys = dimensions.map(({ field, source }) => {
    const { codes, texts } = frame.column(field, source)?.codes ?? {};
    // Of a field that no row has every row is as empty as the next.
    return { codes: codes ?? NO_CODES, empty: texts?.indexOf('') };
  });
  const needed = mayBeEmpty ? [] : whole ? keys : keys.slice(-1);
  const lists = keys.map(({ codes }) => codes);
  for (let first = 0, end = 0; first < frame.rowCount; first = end) {
    end = endOfRun(lists, first, frame.rowCount);
    if (!needed.some(({ codes, empty }) => codes[first] === empty)) yield [first, end - 1];
  }
}

const NO_CODES: ArrayLike<number> = [];

/** The first row after the given one with other codes. */
function endOfRun(lists: readonly ArrayLike<number>[], first: number, rowCount: number): number {
  for (let row = first + 1; row < rowCount; row++) {
    for (const codes of lists) if (codes[row] !== codes[first]) return row;
  }
  return rowCount;
}

export interface DimensionRows {
  frame: ReadonlyDataFrame;
  dimensions: readonly FieldRef[];
  /** The template rows that repeat for each row of the frame, and where their first copy stands. */
  templateRows: readonly [first: number, last: number];
  startRow: number;
  /** The output column of a template column. */
  place(column: number): number;
}

/** The fields of a list whose equal values may be merged: its dimensions, and what it lists where that asks for it. */
export const mergingFields = ({ dimensions, details }: Pick<RegionPlan, 'dimensions' | 'details'>): FieldRef[] => [
  ...dimensions,
  ...details.filter(({ merge }) => merge),
];

/** The merges of equal values that follow one another. A run never crosses a change of an outer dimension. */
export function* buildDimensionMerges(
  { frame, dimensions, templateRows: [top, bottom], startRow, place }: DimensionRows,
  modelMerges: readonly Rect[],
): Iterable<Rect> {
  const height = bottom - top + 1;
  const rowDimensions = dimensions.filter(isRowDimension);
  for (const [level, { row, col, merge }] of rowDimensions.entries()) {
    const own = modelMerges.find(({ sr, sc }) => sr === row && sc === col) ?? { er: row, ec: col };
    const asksForMerge = merge || (own.er > bottom && own.ec === col);
    // Where several rows repeat together, only a value that spans them all has no other cells between its copies.
    if (!asksForMerge || row !== top || own.er < bottom) continue;
    for (const [first, last] of runsOf(frame, rowDimensions.slice(0, level + 1))) {
      if (first === last) continue;
      yield {
        sr: startRow + first * height,
        sc: place(col),
        er: startRow + (last + 1) * height - 1,
        ec: place(own.ec),
      };
    }
  }
}
