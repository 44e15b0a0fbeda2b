import type { Rect } from '../../../contracts/sheet';
import { growsRight, lastColumn } from '../analyze/groups';
import type { ModelRow } from '../read/model';

/**
 * Where the columns of a cross table stand in the output. Those that grow to the right form one block, which is written
 * once for each column key, the copies side by side. What stands right of it moves on.
 */
export class ColumnPlaces {
  /** The template column of each output column, from the region's first one. */
  readonly templateColumns: readonly number[];
  readonly #repeated: readonly number[];
  readonly #start: number;
  readonly #first: number;

  constructor(
    rows: readonly ModelRow[],
    { sc, ec }: Rect,
    readonly copies: number,
  ) {
    const repeated = repeatedColumns(rows, ec);
    const all = Array.from({ length: ec - sc + 1 }, (_, place) => sc + place);
    const others = all.filter((column) => !repeated.has(column));
    this.#repeated = all.filter((column) => repeated.has(column));
    this.#first = this.#repeated[0] ?? ec + 1;
    this.templateColumns = [
      ...others.filter((column) => column < this.#first),
      ...Array.from({ length: copies }, () => this.#repeated).flat(),
      ...others.filter((column) => column > this.#first),
    ];
    this.#start = sc;
  }

  /** The first and the last column of the block, as the template has them. */
  get block(): readonly [first: number | undefined, last: number | undefined] {
    return [this.#repeated[0], this.#repeated.at(-1)];
  }

  isRepeated(column: number): boolean {
    return this.#repeated.includes(column);
  }

  /** The output column of a template column, for one that repeats that of the given copy. */
  place(column: number, copy = 0): number {
    const rank = this.#repeated.indexOf(column);
    return rank < 0
      ? this.#start + this.templateColumns.indexOf(column)
      : this.#first + copy * this.#repeated.length + rank;
  }
}

/** A column repeats when a cell in it grows to the right, or when such a cell reaches over it. */
function repeatedColumns(rows: readonly ModelRow[], end: number): Set<number> {
  const columns = new Set<number>();
  for (const cell of rows.flatMap(({ cells }) => cells.filter(growsRight))) {
    for (let column = cell.col; column <= Math.min(end, lastColumn(cell)); column++) columns.add(column);
  }
  return columns;
}
