import { h } from '../../../widgets/base/h';

/** A cell as it stands in a table, wherever its element lies. */
export interface ReadCell {
  el: HTMLElement;
  row: number;
  column: number;
}

/** So long must a table stand still before its order is told: nobody reads it while it moves. */
const AT_REST_MS = 150;

let lastId = 0;

export function idOf(element: HTMLElement): string {
  if (!element.id) {
    lastId += 1;
    element.id = `lm-table-cell-${lastId}`;
  }
  return element.id;
}

/**
 * Tells screen readers which cells stand beside each other. The elements can't: they lie in four panes, and take each
 * other's places when the table is scrolled.
 */
export class ReadingOrder {
  readonly el = h('div', 'lm-table-v2__reading').attr('role', 'rowgroup').el;
  readonly #rows: HTMLElement[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** @param cells in view, in any order, those of the header with the first row numbers */
  constructor(private readonly cells: () => readonly ReadCell[]) {}

  follow(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#tell(), AT_REST_MS);
  }

  #tell(): void {
    const rows = new Map<number, ReadCell[]>();
    for (const cell of this.cells()) rows.set(cell.row, [...(rows.get(cell.row) ?? []), cell]);
    const order = [...rows.keys()].toSorted((a, b) => a - b);
    for (const [place, row] of order.entries()) {
      const cells = rows.get(row)!.toSorted((a, b) => a.column - b.column);
      const own = cells.map(({ el }) => idOf(el)).join(' ');
      this.#rows[place] ??= h('div').attr('role', 'row').el;
      const element = h(this.#rows[place]).attr({ 'aria-owns': own, 'aria-rowindex': row + 1 }).el;
      if (element.parentNode !== this.el) this.el.append(element);
    }
    for (const element of this.#rows.splice(order.length)) element.remove();
  }

  destroy(): void {
    clearTimeout(this.#timer);
  }
}
