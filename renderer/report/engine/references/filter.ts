import type { CellValue, Rect } from '../../../contracts/sheet';
import { comparedNumber } from '../../../kernel/conditions';
import { textOf } from '../../../kernel/frame/Column';
import type { CellRef } from '../../formula/syntax/index';
import { cellsOf, type OutputCell, type RuntimeIndexes, rangesOfCells } from './instances';
import type { ReferenceFilter } from './selectors';

/** Cells among which the conditions of formulas choose. What one formula has chosen is there for the next. */
export class Candidates {
  readonly #cells: readonly OutputCell[];
  readonly #chosen = new Map<string, readonly Rect[]>();
  /** The cells by what stands in a column beside them: thousands of formulas may each look for one. */
  readonly #byNeighbour = new Map<string, ReadonlyMap<string, readonly OutputCell[]>>();

  constructor(
    readonly indexes: RuntimeIndexes,
    ranges: readonly Rect[],
  ) {
    this.#cells = cellsOf(ranges);
  }

  /** The cells that meet all conditions, which compare with these values. */
  choose(filters: readonly ReferenceFilter[], targets: readonly CellValue[]): readonly Rect[] {
    const key = JSON.stringify(filters.map(({ left, operator }, place) => [left, operator, targets[place] ?? null]));
    let chosen = this.#chosen.get(key);
    if (!chosen) {
      const equal = filters.findIndex(({ operator }) => operator === '=');
      const cells = equal < 0 ? this.#cells : this.#withNeighbour(filters[equal]!.left, textOf(targets[equal]));
      chosen = rangesOfCells(
        cells.filter((cell) =>
          filters.every(({ left, operator }, place) =>
            compareValues(this.#valueBeside(left, cell), operator, targets[place]),
          ),
        ),
      );
      this.#chosen.set(key, chosen);
    }
    return chosen;
  }

  #withNeighbour(ref: CellRef, text: string): readonly OutputCell[] {
    const column = `${ref.row},${ref.col}`;
    let cells = this.#byNeighbour.get(column);
    if (!cells) {
      const found = new Map<string, OutputCell[]>();
      for (const cell of this.#cells) {
        const value = textOf(this.#valueBeside(ref, cell));
        const known = found.get(value);
        if (known) known.push(cell);
        else found.set(value, [cell]);
      }
      cells = found;
      this.#byNeighbour.set(column, cells);
    }
    return cells.get(text) ?? [];
  }

  /** What a condition looks at for one of the cells. */
  #valueBeside(ref: CellRef, { row }: OutputCell): CellValue {
    const [neighbour] = this.indexes.of(ref)?.onRow(row) ?? [];
    return neighbour && this.indexes.valueAt(neighbour);
  }
}

/** A missing value meets no condition, and what is compared by size must be a number. */
export function compareValues(left: CellValue, operator: string, right: CellValue): boolean {
  if (left === undefined || left === null) return false;
  const isSame = right !== undefined && right !== null && textOf(left) === textOf(right);
  const [one, other] = [comparedNumber(left), comparedNumber(right)];
  switch (operator) {
    case '=':
      return isSame;
    case '<>':
      return !isSame;
    case '>':
      return one > other;
    case '<':
      return one < other;
    case '>=':
      return one >= other;
    case '<=':
      return one <= other;
    default:
      return false;
  }
}
