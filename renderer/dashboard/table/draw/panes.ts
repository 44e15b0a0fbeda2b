import { h } from '../../../widgets/base/h';
import type { TableModel, TableRow } from '../model/contracts';
import { type CellSpan, mergedCell, type Range } from '../model/spans';
import { CellView } from './cells';
import type { AxisGeometry } from './geometry';
import type { ReadCell } from './ReadingOrder';

/** What a pane shows of a table. */
export interface PaneView {
  model: TableModel;
  rowGeometry: AxisGeometry;
  columnGeometry: AxisGeometry;
  rows: Range;
  columns: Range;
  /** The part of the table that lies under the pane, in pixels. */
  window: { left: number; top: number; width: number; height: number };
  /** Whether the cells themselves may have changed, and not only what is in view. */
  isNew: boolean;
}

/** The row under the pointer, and the key of the selected one. */
export interface Marks {
  hovered: number;
  selected: string | null;
}

interface RowView {
  el: HTMLElement;
  row: number;
  top: number;
  height: number;
  cells: CellView[];
}

/** Drawing far from the origin gets coarse, so the layer begins anew every so many pixels. */
const LAYER_HEIGHT = 1_000_000;

/**
 * The cells of some columns, as far as they are in view. Row n always stands in the element n modulo the count of
 * elements, and the same goes for columns. So a row keeps its element as long as it is in view, and the one that comes
 * takes over that of the one that goes.
 */
export class BodyPane {
  readonly el: HTMLElement;
  readonly #layer = h('div', 'lm-table-v2__layer').el;
  readonly #rows: RowView[] = [];
  #slots = 0;
  #origin = 0;
  #inView: Range = { start: 0, end: 0 };
  #columns: Range = { start: 0, end: 0 };
  readonly #merged = new Map<string, CellView>();
  readonly #views = new WeakMap<Element, CellView>();
  #marks: Marks = { hovered: -1, selected: null };

  constructor(private readonly name: 'left' | 'body') {
    this.el = h('div', `lm-table-v2__pane lm-table-v2__pane--${name}`).child(this.#layer).el;
  }

  /** The cell that an element shows, or lies in. */
  cellOf(target: Element): CellView | undefined {
    const cell = target.closest('.lm-table-v2__cell');
    return cell ? this.#views.get(cell) : undefined;
  }

  /** The cell that shows this place of the table, if it is in view. */
  cellAt(row: number, column: number, { spans }: TableModel): CellView | undefined {
    const span = spans.get(row, column);
    if (span) return this.#merged.get(`${span.row}:${span.column}`);
    return this.#rows.find((own) => own.row === row)?.cells.find((cell) => cell.column === column);
  }

  /** All cells that are drawn, with those that reach into view at its top. */
  cells({ frozenColumnCount }: TableModel): ReadCell[] {
    const { start, end } = this.#inView;
    const rows = this.#rows.filter(({ row }) => row >= start && row < end);
    const plain = rows.flatMap(({ cells }) => cells.filter(({ column }) => column >= 0));
    const merged = [...this.#merged.values()]
      .filter(({ column }) => this.name === 'left' || column >= frozenColumnCount)
      .map(({ el, row, column }) => ({ el, row: Math.max(row, start), column }));
    return [...plain, ...merged];
  }

  /** Shows where the pointer is and what was clicked last. */
  mark(marks: Marks, { rows }: TableModel): void {
    this.#marks = marks;
    for (const { el, row } of this.#rows) if (row >= 0) this.#markRow(el, row, rows[row]!);
  }

  #markRow(el: HTMLElement, place: number, row: TableRow): void {
    const { hovered, selected } = this.#marks;
    el.classList.toggle('lm-table-v2__row--hovered', place === hovered);
    el.classList.toggle('lm-table-v2__row--selected', selected !== null && row.key === selected);
  }

  show(view: PaneView): void {
    const { rows, columns, window } = view;
    const origin = Math.floor(window.top / LAYER_HEIGHT) * LAYER_HEIGHT;
    this.#layer.style.transform = `translate(${-window.left}px, ${origin - window.top}px)`;
    // Those out of view may stay where they are, as long as that is out of view.
    const isMoved = view.isNew || origin !== this.#origin;
    this.#origin = origin;
    this.#inView = rows;
    const isWider = this.#grow(rows.end - rows.start, columns.end - columns.start);
    const hasColumns = !isWider && columns.start === this.#columns.start && columns.end === this.#columns.end;
    this.#columns = columns;
    const count = this.#rows.length;
    for (let slot = 0; slot < count; slot++) {
      const row = rows.start + ((slot - (rows.start % count) + count) % count);
      const own = this.#rows[slot]!;
      if (row < rows.end) this.#showRow(own, row, view, origin, hasColumns);
      else if (isMoved) this.#hideRow(own);
    }
    this.#showMerged(view, origin);
  }

  #grow(rows: number, columns: number): boolean {
    const isWider = columns > this.#slots;
    const isHigher = rows > this.#rows.length;
    this.#slots = Math.max(this.#slots, columns);
    while (this.#rows.length < rows) {
      const el = h('div', 'lm-table-v2__row').el;
      this.#rows.push({ el, row: -1, top: -1, height: -1, cells: [] });
      this.#layer.append(el);
    }
    if (isWider || isHigher) {
      for (const view of this.#rows) {
        view.row = -1;
        while (view.cells.length < this.#slots) view.cells.push(this.#createCell(view.el));
      }
    }
    return isWider;
  }

  #createCell(parent: Element): CellView {
    const cell = new CellView();
    this.#views.set(cell.el, cell);
    parent.append(cell.el);
    return cell;
  }

  #hideRow(view: RowView): void {
    if (view.row < 0) return;
    view.row = -1;
    view.el.style.display = 'none';
  }

  #showRow(own: RowView, row: number, view: PaneView, origin: number, hasColumns: boolean): void {
    const { model, rowGeometry, columnGeometry, columns, isNew } = view;
    const { el } = own;
    const isOther = own.row !== row || isNew;
    const source = model.rows[row]!;
    if (isOther) {
      if (own.row < 0) el.style.display = '';
      el.dataset.row = String(row);
      el.classList.toggle('lm-table-v2__row--odd', row % 2 === 0);
      own.row = row;
      this.#markRow(el, row, source);
    }
    const top = rowGeometry.getOffset(row) - origin;
    const height = rowGeometry.getSize(row);
    if (top !== own.top) el.style.top = `${top}px`;
    if (height !== own.height) el.style.height = `${height}px`;
    own.top = top;
    own.height = height;
    if (!isOther && hasColumns) return;
    const count = this.#slots;
    for (let slot = 0; slot < count; slot++) {
      const column = columns.start + ((slot - (columns.start % count) + count) % count);
      const cell = own.cells[slot]!;
      if (column >= columns.end || model.spans.get(row, column)) cell.hide();
      else {
        if (isOther || cell.column !== column) cell.show(source.cell(column), row, column);
        cell.place(columnGeometry.getOffset(column), columnGeometry.getSize(column));
      }
    }
  }

  /** Merged cells take only the room that is in view, so that their text stays in sight. */
  #showMerged(view: PaneView, origin: number): void {
    const { model, rows, columns, isNew } = view;
    const seen = new Set<string>();
    for (const span of model.spans.query(rows, columns)) {
      const key = `${span.row}:${span.column}`;
      seen.add(key);
      let cell = this.#merged.get(key);
      if (!cell) {
        cell = this.#createCell(this.#layer);
        cell.el.classList.add('lm-table-v2__cell--merged');
        this.#merged.set(key, cell);
      }
      if (isNew || cell.row < 0) {
        const own = mergedCell(model.rows, span);
        // One that begins in the frozen columns says its text there.
        const isContinued = this.name === 'body' && span.column < model.frozenColumnCount;
        cell.show(isContinued ? { ...own, text: '', writing: undefined } : own, span.row, span.column);
        cell.el.classList.toggle('lm-table-v2__cell--even', span.rowSpan === 1 && span.row % 2 === 1);
      }
      this.#placeMerged(cell, span, view, origin);
    }
    for (const [key, cell] of this.#merged) {
      if (seen.has(key)) continue;
      cell.el.remove();
      this.#merged.delete(key);
    }
  }

  #placeMerged(cell: CellView, span: CellSpan, view: PaneView, origin: number): void {
    const { rowGeometry, columnGeometry, window } = view;
    const clip = (start: number, end: number, from: number, size: number): [number, number] => {
      const first = Math.max(start, Math.min(from, end) - 1);
      return [first, Math.min(end, from + size + 1) - first];
    };
    const rowEnd = rowGeometry.getOffset(span.row + span.rowSpan);
    const [top, height] = clip(rowGeometry.getOffset(span.row), rowEnd, window.top, window.height);
    const columnEnd = columnGeometry.getOffset(span.column + span.colSpan);
    const [left, width] = clip(columnGeometry.getOffset(span.column), columnEnd, window.left, window.width);
    cell.place(left, width);
    cell.el.style.top = `${top - origin}px`;
    cell.el.style.height = `${height}px`;
  }
}
