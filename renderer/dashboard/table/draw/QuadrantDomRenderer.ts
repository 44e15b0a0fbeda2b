/*
 * Draws a table model into a root element and turns clicks, drags and keys into events about
 * cells, groups and columns. `update` takes a whole request, works out the geometry of rows and
 * columns and draws anew. Scrolling calls `render`, which plans the visible part from the present
 * position and hands it to panes and scrollbars. These steps share `#request`, the two geometries
 * and `#size`. Nothing is drawn before the first `update` or while the root has no size.
 */
import './table.css';
import { chartshow } from '../../../charts/core/base/chartshow';
import { EventRegistry, listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import type { BranchAxis, TableCell, TableModel, TableRow } from '../model/contracts';
import type { TableTokens } from '../theme/tokens';
import type { HeaderAction } from './buttons';
import { CellKeys } from './CellKeys';
import type { CellView } from './cells';
import { AxisGeometry } from './geometry';
import { type HeaderActions, HeaderPane } from './header';
import { BodyPane, type Marks } from './panes';
import {
  createRenderPlan,
  DEFAULT_ROW_HEIGHT,
  fitFrozenColumns,
  type PlacedHeaderCell,
  placeHeader,
  type RenderPlan,
} from './plan';
import { type ReadCell, ReadingOrder } from './ReadingOrder';
import { resizedWidths } from './resize';
import { Scrollbar } from './scroll';
import { tokenVariables } from './tokenVariables';

export interface RenderRequest {
  model: TableModel;
  tokens: TableTokens;
  /** In pixels, by column. */
  columnWidths: readonly number[];
  /** 2: the table keeps its width when readers drag a column. */
  columnWidthMode: number;
  /** Of each row, or of all. */
  rowHeights: ArrayLike<number> | number;
  /** Of one row of the header. */
  headerHeight: number;
  headerActions: HeaderActions;
  /** Whether a click on a cell does something. */
  answersClicks?: boolean;
}

interface RendererEvents {
  'column-resize'(change: { index: number; width: number }): void;
  /** The reader has let go of the column. */
  'column-resized'(): void;
  'cell-selected'(cell: TableCell, rowIndex: number, columnIndex: number, event: MouseEvent): void;
  'group-toggle'(cell: TableCell, row: TableRow, rowIndex: number, event: Event): void;
  'group-toggle-all'(request: { expanded: boolean; axis: BranchAxis; event: Event }): void;
  'header-action'(request: { action: HeaderAction; columnIndex: number; event: Event }): void;
  /** The table has another size, or one at last. */
  resize(): void;
}

const OVERSCAN = { overscanRows: 3, overscanColumns: 1 };
/** Browsers cut off elements that are much higher. */
const HIGHEST_ELEMENT = 30_000_000;

/**
 * Draws a table in four panes: the corner, the header, the frozen columns, and all the rest.
 *
 * A plain scrolling element, as large as the table, takes wheel, keys and touch. What shows is a window that sticks to
 * its corner, and in which the panes are moved together. So header and frozen columns never stand beside the wrong rows,
 * nothing scrolled shows through them, and tables may be higher than any element.
 */
export class QuadrantDomRenderer extends EventRegistry<RendererEvents> {
  readonly scroller = h('div', 'lm-table-v2__scroller').attr({ role: 'grid', tabindex: 0 }).el;
  rowGeometry = new AxisGeometry(0, DEFAULT_ROW_HEIGHT);
  columnGeometry = new AxisGeometry(0, 0);
  readonly #spacer = h('div', 'lm-table-v2__spacer').el;
  readonly #window = h('div', 'lm-table-v2__window').el;
  readonly #empty = h('div', 'lm-table-v2__empty').el;
  readonly #left = new BodyPane('left');
  readonly #body = new BodyPane('body');
  readonly #corner: HeaderPane;
  readonly #top: HeaderPane;
  /**
   * The scrollbars only move the scrolling element. Its scroll event then draws, so wheel and bars
   * take the same way.
   */
  readonly #vertical = new Scrollbar('vertical', (position) => this.scrollTo({ top: position }));
  readonly #horizontal = new Scrollbar('horizontal', (position) => this.scrollTo({ left: position }));
  readonly #reading = new ReadingOrder(() => this.#cellsInView());
  /**
   * Must stand after `scroller`: `CellKeys` listens to that element in its constructor, and fields
   * are set in order.
   */
  readonly #keys = new CellKeys(this);
  readonly #releases: Release[];
  readonly #observer: ResizeObserver;
  #request: RenderRequest | null = null;
  #headerCells: PlacedHeaderCell[] = [];
  #size = { width: 0, height: 0 };
  /**
   * The hovered row is held by index, with -1 for none, and the selected one by key, so a
   * selection can follow its row when the rows change order.
   */
  #marks: Marks = { hovered: -1, selected: null };
  /** Where a press began: its cell may have moved on by the time it ends. */
  #pressed: { cell: CellView; row: number; column: number } | null = null;

  constructor(readonly root: HTMLElement) {
    super();
    const resize = (column: number, width: number) => this.#resize(column, width);
    const resized = () => this.trigger('column-resized');
    this.#corner = new HeaderPane('corner', resize, resized);
    this.#top = new HeaderPane('top', resize, resized);
    const panes = [this.#body, this.#left, this.#top, this.#corner].map(({ el }) => el);
    this.#window.append(...panes, this.#empty, this.#reading.el);
    this.#spacer.append(this.#window);
    this.scroller.append(this.#spacer);
    root.classList.add('lm-table-v2');
    root.append(this.scroller, this.#vertical.el, this.#horizontal.el);
    // Listening on the root instead of on single cells lets the panes swap and reuse cells without
    // losing a listener.
    this.#releases = [
      listen(this.scroller, 'scroll', () => this.render(), { passive: true }),
      listen(root, 'pointerdown', (event) => this.#press(event)),
      listen(root, 'click', (event) => this.#click(event)),
      listen(root, 'pointerover', (event) => this.#hover(event.target as Element)),
      listen(root, 'pointerleave', () => this.#mark({ hovered: -1 })),
    ];
    this.#observer = new ResizeObserver(([entry]) => this.#resized(entry!.contentRect));
    this.#observer.observe(root);
  }

  /** Of the whole table in pixels; nothing while its place is not shown. */
  get size(): { width: number; height: number } {
    // The first picture doesn't wait for the observer.
    if (this.#size.width === 0) this.#setSize(this.root.clientWidth, this.root.clientHeight);
    return this.#size;
  }

  /** Answers whether the size is another one. */
  #setSize(width: number, height: number): boolean {
    if (width === this.#size.width && height === this.#size.height) return false;
    this.#size = { width, height };
    h(this.#window).css({ width: `${width}px`, height: `${height}px` });
    return true;
  }

  /** A fraction of a pixel more would be something to scroll. */
  #resized({ width, height }: DOMRectReadOnly): void {
    // A width of 640.6 becomes 640. Nothing is drawn here, so whoever listens to `resize` has to
    // call `update` with what fits the new size.
    if (this.#setSize(Math.floor(width), Math.floor(height))) this.trigger('resize');
  }

  update(request: RenderRequest): void {
    const { model, tokens, columnWidths, rowHeights } = request;
    // Compared by identity, and before `#request` is replaced. Header rows changed inside the same
    // array would go unnoticed and keep their old places.
    const isOtherHeader = model.headerRows !== this.#request?.model.headerRows;
    this.#request = request;
    if (isOtherHeader) this.#headerCells = placeHeader(model.headerRows, model.columns.length);
    this.columnGeometry = AxisGeometry.of(columnWidths);
    this.rowGeometry =
      typeof rowHeights === 'number' ? new AxisGeometry(model.rows.length, rowHeights) : AxisGeometry.of(rowHeights);
    h(this.root).css(tokenVariables(tokens));
    h(this.scroller).attr({
      'aria-rowcount': model.rows.length + model.headerRows.length,
      'aria-colcount': model.columns.length,
    });
    // Set before the drawing, which marks the chosen cell and asks for `isOn`.
    this.#keys.isOn = request.answersClicks ?? false;
    this.#empty.textContent = model.rows.length === 0 ? chartshow.t('wushuju') : '';
    this.render(true);
  }

  get #headerHeight(): number {
    return this.#request ? this.#request.headerHeight * this.#request.model.headerRows.length : 0;
  }

  get #bodyHeight(): number {
    return Math.max(0, this.#size.height - this.#headerHeight);
  }

  /** How many pixels of the table go by for one of the scrolling element. */
  get #scale(): number {
    // With 60,000,000 pixels of rows, a height of 600 and a header of 40, the range is 59,999,440
    // and the element can scroll 29,999,400, so the scale is about 2. Taking the ranges instead of
    // the full heights lets the table reach its end just when the element does. Lower tables have
    // a scale of 1.
    const range = this.rowGeometry.totalSize - this.#bodyHeight;
    const most = HIGHEST_ELEMENT - this.#size.height;
    return range > most ? range / most : 1;
  }

  get scrollTop(): number {
    return this.scroller.scrollTop * this.#scale;
  }

  get maxScrollTop(): number {
    return Math.max(0, this.rowGeometry.totalSize - this.#bodyHeight);
  }

  scrollTo({ left, top }: { left?: number; top?: number }): void {
    if (left !== undefined) this.scroller.scrollLeft = left;
    // `top` is in pixels of the table, so it is divided by the scale, while columns are not
    // scaled. The browser cuts off values that are out of range.
    if (top !== undefined) this.scroller.scrollTop = top / this.#scale;
  }

  /** Draws what is in view; `isNew` when the table itself has changed. */
  render(isNew = false): void {
    if (!this.#request || this.size.width === 0 || this.size.height === 0) return;
    const { rowGeometry, columnGeometry, scroller } = this;
    const { model } = this.#request;
    const [{ width }, bodyHeight, headerHeight] = [this.#size, this.#bodyHeight, this.#headerHeight];
    // The spacer comes before the positions are read below. When a table has become smaller, the
    // browser pulls the scroll position back, and the plan must see the new one.
    if (isNew) {
      h(this.#spacer).css({
        width: `${columnGeometry.totalSize}px`,
        height: `${Math.min(HIGHEST_ELEMENT, rowGeometry.totalSize + headerHeight)}px`,
      });
    }
    const plan = createRenderPlan({
      rowGeometry,
      columnGeometry,
      viewportWidth: width,
      viewportHeight: bodyHeight,
      scrollLeft: scroller.scrollLeft,
      scrollTop: this.scrollTop,
      frozenColumnCount: model.frozenColumnCount,
      ...OVERSCAN,
    });
    // The panes are laid out only for a new table. A plain `render` leaves them where they are, so
    // a change of column widths or of the header's height needs `render(true)`.
    if (isNew) this.#place(plan, headerHeight);
    this.#showPanes(plan, isNew);
    const { scrollLeft, scrollTop } = plan;
    this.#vertical.show({ track: bodyHeight, content: rowGeometry.totalSize, position: scrollTop });
    this.#horizontal.show({ track: width, content: columnGeometry.totalSize, position: scrollLeft });
    // After the panes, because a place may have another element by now. The reading order follows
    // for the same reason.
    this.#keys.show();
    this.#reading.follow();
  }

  #cellsInView(): ReadCell[] {
    const { model } = this.#request!;
    // Body rows count on from the header: under two header rows, row 0 becomes 2. The row count
    // set in `update` includes the header to match.
    const below = model.headerRows.length;
    const body = [...this.#left.cells(model), ...this.#body.cells(model)];
    return [
      ...this.#corner.cells(),
      ...this.#top.cells(),
      ...body.map(({ el, row, column }) => ({ el, row: row + below, column })),
    ];
  }

  #place({ frozenWidth }: RenderPlan, headerHeight: number): void {
    const [left, top] = [`${frozenWidth}px`, `${headerHeight}px`];
    h(this.#corner.el).css({ width: left, height: top });
    h(this.#top.el).css({ left, height: top });
    h(this.#left.el).css({ top, width: left });
    h(this.#body.el).css({ top, left });
    this.#empty.style.top = top;
    this.#vertical.el.style.top = top;
  }

  #showPanes(plan: RenderPlan, isNew: boolean): void {
    const { model, headerActions: actions, headerHeight: rowHeight } = this.#request!;
    const { rowGeometry, columnGeometry } = this;
    const { frozenWidth, frozenColumnCount, scrollLeft, scrollTop: top, scrollRows: rows, scrollColumns } = plan;
    // The frozen window stays at 0 however far the table is scrolled, while the other one starts
    // behind the frozen columns. With 150 frozen pixels of 800 and a scroll of 200, that one
    // covers 650 pixels from 350.
    const frozen = { range: { start: 0, end: frozenColumnCount }, window: { left: 0, width: frozenWidth } };
    const others = {
      range: scrollColumns,
      window: { left: scrollLeft + frozenWidth, width: this.#size.width - frozenWidth },
    };
    const height = this.#bodyHeight;
    for (const [pane, { range, window }] of [
      [this.#left, frozen],
      [this.#body, others],
    ] as const) {
      pane.show({
        model,
        rowGeometry,
        columnGeometry,
        rows,
        columns: range,
        window: { ...window, top, height },
        isNew,
      });
    }
    const header = { cells: this.#headerCells, columns: model.columns, geometry: columnGeometry, rowHeight, actions };
    // The corner shares columns and window with the left pane, and the top with the body, so
    // headers and cells move sideways together.
    this.#corner.show({ ...header, ...frozen, isNew });
    this.#top.show({ ...header, ...others, isNew });
  }

  getWidthCols(): number[] {
    return this.columnGeometry.sizes;
  }

  #resize(column: number, wanted: number): void {
    const keepsTotal = this.#request?.columnWidthMode === 2;
    // The new widths last only until the next `update`, which takes them from `columnWidths`
    // again. Whoever wants to keep them has to read `getWidthCols` and pass them in.
    this.columnGeometry = AxisGeometry.of(resizedWidths(this.columnGeometry.sizes, column, wanted, keepsTotal));
    this.render(true);
    this.trigger('column-resize', { index: column, width: wanted });
  }

  // Keyboard.

  get firstInView(): { row: number; column: number } {
    return { row: this.rowGeometry.findIndex(this.scrollTop), column: 0 };
  }

  cellAt(row: number, column: number): CellView | undefined {
    const { model } = this.#request!;
    return this.#left.cellAt(row, column, model) ?? this.#body.cellAt(row, column, model);
  }

  /** Scrolls no further than it takes to see the whole cell. */
  reveal(row: number, column: number): void {
    const { rowGeometry: rows, columnGeometry: columns, scrollTop, scroller } = this;
    const frozen = fitFrozenColumns(columns, this.#request!.model.frozenColumnCount, this.#size.width);
    // Moves only when the cell sticks out. With a start of 100 and a room of 300, a cell of 25 at
    // 500 gives 225, so its end meets the edge. One at 50 gives 50, and one at 200 leaves the 100.
    const nearest = (from: number, size: number, start: number, room: number) =>
      Math.max(Math.min(start, from), from + size - room);
    this.scrollTo({ top: nearest(rows.getOffset(row), rows.getSize(row), scrollTop, this.#bodyHeight) });
    // Frozen columns stay in view at any scroll. For the others, offsets are counted from the end
    // of the frozen ones, as only the room beside those scrolls.
    if (column >= frozen) {
      const before = columns.getOffset(frozen);
      const from = columns.getOffset(column) - before;
      const room = this.#size.width - before;
      this.scrollTo({ left: nearest(from, columns.getSize(column), scroller.scrollLeft, room) });
    }
    // The scroll event comes later, but `CellKeys` asks for the cell right after this.
    this.render();
  }

  /** A click in the middle of the cell. */
  click(row: number, column: number): void {
    const { left = 0, top = 0, width = 0, height = 0 } = this.cellAt(row, column)?.el.getBoundingClientRect() ?? {};
    // This event is not sent through the page. It only gives listeners of `cell-selected` a
    // position, as a real click does.
    const event = new MouseEvent('click', { clientX: left + width / 2, clientY: top + height / 2 });
    this.#select(row, column, event);
  }

  // Pointer.

  #cellOf(target: Element): CellView | undefined {
    return this.#body.cellOf(target) ?? this.#left.cellOf(target);
  }

  #press({ target }: Event): void {
    const cell = this.#cellOf(target as Element);
    // A press outside the body cells clears the last one, so that a click on the header selects
    // nothing.
    this.#pressed = cell ? { cell, row: cell.row, column: cell.column } : null;
  }

  #click(event: MouseEvent): void {
    const target = event.target as Element;
    const toggle = target.closest<HTMLElement>('.lm-table-v2__branch-toggle');
    const action = target.closest<HTMLElement>('.lm-table-v2__header-action');
    // Buttons and toggles go before the selection, so a click on one inside a cell doesn't also
    // select the row.
    if (action) {
      const { lmTableHeaderAction, lmTableHeaderColumnIndex } = action.dataset;
      const columnIndex = Number(lmTableHeaderColumnIndex);
      this.trigger('header-action', { action: lmTableHeaderAction as HeaderAction, columnIndex, event });
    } else if (toggle) this.#toggle(toggle, event);
    else if (this.#pressed && !this.#hasMarkedText) this.#select(this.#pressed.row, this.#pressed.column, event);
  }

  #toggle(toggle: HTMLElement, event: Event): void {
    const { lmTableBranchAxis, lmTableBranchKey, lmTableBranchAll } = toggle.dataset;
    const axis = lmTableBranchAxis as BranchAxis;
    if (lmTableBranchAll !== undefined) {
      this.trigger('group-toggle-all', { expanded: lmTableBranchAll === 'true', axis, event });
      return;
    }
    // A toggle outside the body cells has no row: the index is -1, the row is undefined and the
    // cell a blank one. Listeners then have only the branch key and axis to go by.
    const place = this.#cellOf(toggle);
    const rowIndex = place?.row ?? -1;
    const row = this.#request!.model.rows[rowIndex]!;
    const cell = place ? row.cell(place.column) : { value: null, text: '', style: {} };
    this.trigger('group-toggle', { ...cell, branchKey: lmTableBranchKey, branchAxis: axis }, row, rowIndex, event);
  }

  #select(rowIndex: number, column: number, event: MouseEvent): void {
    // The rows may have changed between press and click. When the row is gone, nothing is
    // selected.
    const row = this.#request?.model.rows[rowIndex];
    if (!row) return;
    this.#mark({ selected: row.key });
    this.trigger('cell-selected', row.cell(column), rowIndex, column, event);
  }

  /** Marks no row any longer. */
  unselect(): void {
    this.#mark({ selected: null });
  }

  /** Who marks a text wants to copy it, and asks for nothing else. */
  get #hasMarkedText(): boolean {
    const marked = getSelection();
    return marked !== null && !marked.isCollapsed && this.root.contains(marked.anchorNode);
  }

  #hover(target: Element): void {
    const cell = this.#cellOf(target);
    this.#mark({ hovered: cell?.row ?? -1 });
    // A cell gets its full text as a title once, when it is cut off. The title of a header is set
    // anew each time, as its text may fit after a column is dragged.
    if (cell && !cell.el.title && cell.el.scrollWidth > cell.el.clientWidth) cell.el.title = cell.el.textContent ?? '';
    const header = target.closest<HTMLElement>('.lm-table-v2__header-text');
    if (header) header.title = header.scrollWidth > header.clientWidth ? header.textContent : '';
  }

  #mark(change: Partial<Marks>): void {
    const marks = { ...this.#marks, ...change };
    // The pointer passes over many elements of the same row, and without this check each would
    // have the panes marked again.
    const isSame = marks.hovered === this.#marks.hovered && marks.selected === this.#marks.selected;
    if (isSame || !this.#request) return;
    this.#marks = marks;
    for (const pane of [this.#left, this.#body]) pane.mark(marks, this.#request.model);
  }

  destroy(): void {
    // The root is handed in and can outlive the table, so the observer and the listeners on it
    // must go too.
    this.#observer.disconnect();
    for (const release of this.#releases) release();
    const parts = [this.#corner, this.#top, this.#vertical, this.#horizontal, this.#reading, this.#keys];
    for (const part of parts) part.destroy();
    this.root.replaceChildren();
    this.root.classList.remove('lm-table-v2');
  }
}
