import type { Rect } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';

/**
 * Answers which merge holds a cell, however many there are. Merges never overlap, so that those that begin in one column
 * follow one another from top to bottom.
 */
export class MergeIntervalIndex {
  readonly #columns: readonly (readonly Rect[])[];

  constructor(readonly ranges: readonly Rect[]) {
    const columns = new Map<number, Rect[]>();
    for (const merge of ranges) {
      const column = columns.get(merge.sc);
      if (column) column.push(merge);
      else columns.set(merge.sc, [merge]);
    }
    for (const column of columns.values()) column.sort((left, right) => left.sr - right.sr);
    this.#columns = [...columns.values()];
  }

  get size(): number {
    return this.ranges.length;
  }

  find(row: number, col: number): Rect | undefined {
    for (const column of this.#columns) {
      const merge = column[firstReaching(column, row)];
      if (merge && holdsCell(merge, row, col)) return merge;
    }
    return undefined;
  }

  /** The merges that begin in a row. */
  startingIn(row: number): Rect[] {
    return this.#columns.flatMap((column) => {
      const merge = column[firstReaching(column, row)];
      return merge?.sr === row ? [merge] : [];
    });
  }

  /** The merges that share cells with a range. */
  *query({ sr, sc, er, ec }: Rect): Generator<Rect, void> {
    for (const column of this.#columns) {
      for (let place = firstReaching(column, sr); place < column.length && column[place]!.sr <= er; place++) {
        const merge = column[place]!;
        if (merge.sc <= ec && merge.ec >= sc) yield merge;
      }
    }
  }
}

/** The first merge of a column that ends in the given row or below it. */
function firstReaching(column: readonly Rect[], row: number): number {
  let [low, high] = [0, column.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (column[middle]!.er >= row) high = middle;
    else low = middle + 1;
  }
  return low;
}
