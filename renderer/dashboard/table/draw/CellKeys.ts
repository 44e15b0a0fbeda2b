/*
 * Moves a chosen cell about with the keys and marks it, while the scrolling element keeps the
 * focus. The choice is held as row and column, since the element drawn for it changes with
 * scrolling. A key sets the place and has the table reveal it, and then `show` looks up the
 * element and marks it. The table has to call `show` again whenever it has drawn.
 */
import { listen, type Release } from '../../../widgets/base/events';
import type { CellView } from './cells';
import type { AxisGeometry } from './geometry';
import { idOf } from './ReadingOrder';

/** What the keys need of a drawn table. */
interface KeyedTable {
  readonly scroller: HTMLElement;
  readonly rowGeometry: AxisGeometry;
  readonly columnGeometry: AxisGeometry;
  /** The first cell that is in sight. */
  readonly firstInView: { row: number; column: number };
  cellAt(row: number, column: number): CellView | undefined;
  reveal(row: number, column: number): void;
  click(row: number, column: number): void;
}

const MOVES: Record<string, [rows: number, columns: number] | undefined> = {
  ArrowDown: [1, 0],
  ArrowUp: [-1, 0],
  ArrowRight: [0, 1],
  ArrowLeft: [0, -1],
  PageDown: [10, 0],
  PageUp: [-10, 0],
  Home: [0, Number.NEGATIVE_INFINITY],
  End: [0, Number.POSITIVE_INFINITY],
};

const ACTIVE = 'lm-table-v2__cell--active';
/**
 * A count of 0 gives 0 and not -1. In ten rows, 12 becomes 9, and the minus infinity of Home
 * becomes 0.
 */
const within = (place: number, count: number) => Math.max(0, Math.min(place, count - 1));

/** Lets the keyboard choose a cell and click it, in tables where a click does something. In others, the same keys scroll. */
export class CellKeys {
  isOn = false;
  #place: { row: number; column: number } | null = null;
  #marked: HTMLElement | null = null;
  readonly #releases: Release[];

  constructor(private readonly table: KeyedTable) {
    this.#releases = [
      listen(table.scroller, 'keydown', (event) => this.#press(event)),
      listen(table.scroller, 'blur', () => this.show()),
    ];
  }

  #press(event: KeyboardEvent): void {
    const { table } = this;
    // Keys pressed in a control inside the table have another target and stay with it.
    if (!this.isOn || event.target !== table.scroller || table.rowGeometry.count === 0) return;
    const move = MOVES[event.key];
    const isPress = event.key === 'Enter' || event.key === ' ';
    // Keys without a use here keep what the browser does with them, and so do Enter and space
    // until a cell is chosen.
    if (!move && !(isPress && this.#place)) return;
    event.preventDefault();
    if (move) this.#move(move);
    else this.table.click(this.#place!.row, this.#place!.column);
  }

  #move([rows, columns]: [number, number]): void {
    const { table } = this;
    const from = this.#place;
    // The first move only picks the first cell in view, whichever key it was.
    const next = from ? { row: from.row + rows, column: from.column + columns } : table.firstInView;
    this.#place = {
      row: within(next.row, table.rowGeometry.count),
      column: within(next.column, table.columnGeometry.count),
    };
    // Revealing comes first, as it draws the cell, and `show` can mark only a drawn one.
    table.reveal(this.#place.row, this.#place.column);
    this.show();
  }

  /** Marks the chosen cell where it stands now: a scroll gives it another element. */
  show(): void {
    const { scroller } = this.table;
    // Without the focus nothing is marked, but the place is kept for when the reader comes back.
    const place = this.isOn && scroller === document.activeElement ? this.#place : null;
    const cell = place ? this.table.cellAt(place.row, place.column)?.el : undefined;
    if (cell !== this.#marked) this.#marked?.classList.remove(ACTIVE);
    this.#marked = cell ?? null;
    if (cell) {
      cell.classList.add(ACTIVE);
      scroller.setAttribute('aria-activedescendant', idOf(cell));
    } else scroller.removeAttribute('aria-activedescendant');
  }

  destroy(): void {
    for (const release of this.#releases) release();
  }
}
