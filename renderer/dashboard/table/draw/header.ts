/*
 * Draws the header over the columns in view and keeps its cells between draws. The pane moves one
 * layer with the scroll offset, and holds each cell under its row and column, building those that
 * come into view and destroying those that leave. Contents are written for cells that are new or
 * when the view is marked as new; plain scrolling only places again the cells that span several
 * columns. Dragging a handle changes nothing here but reports the wanted width to the owner, who
 * has to show the pane again.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { listenDrag } from '../../../widgets/base/drag';
import { h } from '../../../widgets/base/h';
import { icon } from '../../../widgets/base/icons';
import { scaleOf } from '../../../widgets/base/scale';
import type { TableColumn } from '../model/contracts';
import type { Range } from '../model/spans';
import { createBranchToggleButton, createHeaderActionButton, HEADER_ICONS, showBranch } from './buttons';
import type { AxisGeometry } from './geometry';
import type { PlacedHeaderCell } from './plan';
import type { ReadCell } from './ReadingOrder';

export interface SortEntry {
  columnKey: string;
  direction: 'asc' | 'desc';
}

/** What readers can do in the header, and what they have done. */
export interface HeaderActions {
  sort: boolean;
  filter: boolean;
  /**
   * The order counts: with several entries, the position of each is shown as a number on its
   * button.
   */
  sortState: readonly SortEntry[];
  isFiltered(column: TableColumn): boolean;
  isFilterable(column: TableColumn): boolean;
}

export interface HeaderView {
  cells: readonly PlacedHeaderCell[];
  columns: readonly TableColumn[];
  geometry: AxisGeometry;
  rowHeight: number;
  actions: HeaderActions;
  /** The columns in view, and the part of the table that lies under the pane. */
  range: Range;
  window: { left: number; width: number };
  /**
   * Must be true when texts, widths, sorting or filters may have changed; otherwise cells that are
   * already drawn keep what they show, apart from the place of those over several columns.
   */
  isNew: boolean;
}

/** One cell of the header. It keeps its elements, so that nobody loses the focus when new data arrive. */
class HeaderCellView {
  readonly el = h('div', 'lm-table-v2__header-cell').attr('role', 'columnheader').el;
  readonly #text = h('span', 'lm-table-v2__header-text').el;
  readonly #toggles: HTMLButtonElement[] = [];
  readonly #buttons = h('span', 'lm-table-v2__header-actions').el;
  #sort: HTMLButtonElement | null = null;
  #filter: HTMLButtonElement | null = null;
  readonly #handle = h('span', 'lm-table-v2__resize').attr('aria-hidden', true).el;
  readonly #stop: () => void;

  constructor(onResize: (column: number, width: number) => void, onEnd: () => void) {
    this.el.append(this.#text, this.#buttons, this.#handle);
    let start = { x: 0, width: 0, scale: 1 };
    this.#stop = listenDrag(this.#handle, {
      start: ({ clientX }) => {
        // The width is taken once, at the start, from what `place` left on the handle. Each move
        // then counts from there, so that widths written during the drag don't add up.
        start = { x: clientX, width: Number(this.#handle.dataset.lmTableColumnWidth), scale: scaleOf(this.el) };
      },
      // Pointer distances are divided by the scale: at a scale of 1.5, a column of 100 pixels
      // dragged by 30 becomes 120 wide.
      move: ({ clientX }) =>
        onResize(Number(this.#handle.dataset.lmTableResizeColumn), start.width + (clientX - start.x) / start.scale),
      end: onEnd,
    });
  }

  show(cell: PlacedHeaderCell, { columns, actions }: HeaderView): void {
    // A header cell without a column key belongs to no single column, and so gets no sorting,
    // filter or handle.
    const column = cell.columnKey === undefined ? undefined : columns[cell.columnIndex];
    if (this.#text.textContent !== cell.text) this.#text.textContent = cell.text;
    h(this.el).attr({ 'aria-colindex': cell.columnIndex + 1, 'aria-colspan': cell.colSpan > 1 ? cell.colSpan : null });
    this.#showBranches(cell);
    this.#showSort(column && !column.isNumber && actions.sort ? column : undefined, actions.sortState);
    const isFilterable = column && actions.filter && actions.isFilterable(column);
    this.#showFilter(isFilterable ? column : undefined, isFilterable ? actions.isFiltered(column) : false);
    this.#handle.hidden = !column;
    this.#handle.dataset.lmTableResizeColumn = String(cell.columnIndex);
  }

  #showBranches({ branches = [] }: PlacedHeaderCell): void {
    // Buttons are reused by position: the surplus goes from the end, the rest take over the
    // branches that now stand at their places.
    while (this.#toggles.length > branches.length) this.#toggles.pop()!.remove();
    for (const [place, branch] of branches.entries()) {
      const known = this.#toggles[place];
      if (known) showBranch(known, branch);
      else {
        const toggle = createBranchToggleButton(branch);
        toggle.classList.add('lm-table-v2__branch-toggle--header');
        this.#toggles.push(toggle);
        this.#text.before(toggle);
      }
    }
  }

  #showSort(column: TableColumn | undefined, sortState: readonly SortEntry[]): void {
    const place = column ? sortState.findIndex(({ columnKey }) => columnKey === column.key) : -1;
    // A column that isn't sorted has place -1, where the array holds nothing, so the direction is
    // undefined.
    const direction = sortState[place]?.direction;
    const words = { asc: 'ascending', desc: 'descending' } as const;
    if (direction) this.el.setAttribute('aria-sort', words[direction]);
    else this.el.removeAttribute('aria-sort');
    if (!column) {
      this.#sort?.remove();
      // Forgetting the button also drops its stored state, so one made later gets its icon drawn
      // anew.
      this.#sort = null;
      return;
    }
    this.#sort ??= createHeaderActionButton('sort', column.index, chartshow.t('paixu'));
    const button = this.#sort;
    if (button.parentNode !== this.#buttons) this.#buttons.prepend(button);
    button.dataset.lmTableHeaderColumnIndex = String(column.index);
    // The second of two entries gives "asc2", a single one just "asc". The digits left after
    // stripping the letters become the number beside the icon.
    const state = direction ? `${direction}${sortState.length > 1 ? place + 1 : ''}` : 'none';
    // Leaves the icon alone while direction and number are the same. A new button has no state
    // yet, so it passes even for "none".
    if (button.dataset.state === state) return;
    button.dataset.state = state;
    button.classList.toggle('active', direction !== undefined);
    button.replaceChildren(icon(HEADER_ICONS[direction ?? 'none']), state.replace(/\D/g, ''));
  }

  #showFilter(column: TableColumn | undefined, isFiltered: boolean): void {
    if (!column) {
      this.#filter?.remove();
      this.#filter = null;
      return;
    }
    this.#filter ??= createHeaderActionButton('filter', column.index, chartshow.t('shaixuan'));
    if (this.#filter.parentNode !== this.#buttons) this.#buttons.append(this.#filter);
    this.#filter.dataset.lmTableHeaderColumnIndex = String(column.index);
    this.#filter.classList.toggle('active', isFiltered);
  }

  /** A cell over several columns only takes the room in view, so that its text stays in sight. */
  place({ rowIndex, columnIndex, rowSpan, colSpan }: PlacedHeaderCell, view: HeaderView): void {
    const { geometry, rowHeight, window } = view;
    const [start, end] = [geometry.getOffset(columnIndex), geometry.getOffset(columnIndex + colSpan)];
    // A cell from 0 to 600 under a window from 250 to 550 is drawn from 249 to 551, one pixel past
    // each side. Once the window has passed its end, the left edge stops one pixel before that
    // end.
    const left = colSpan > 1 ? Math.max(start, Math.min(end, window.left) - 1) : start;
    const right = colSpan > 1 ? Math.min(end, window.left + window.width + 1) : end;
    h(this.el).css({
      left: `${left}px`,
      width: `${right - left}px`,
      top: `${rowIndex * rowHeight}px`,
      height: `${rowSpan * rowHeight}px`,
    });
    // The full width and not the clipped one, since a drag starts from it.
    this.#handle.dataset.lmTableColumnWidth = String(end - start);
  }

  destroy(): void {
    this.#stop();
    this.el.remove();
  }
}

/** The header over some columns, as far as they are in view. */
export class HeaderPane {
  readonly el: HTMLElement;
  readonly #layer = h('div', 'lm-table-v2__layer').el;
  readonly #cells = new Map<string, HeaderCellView>();

  constructor(
    name: string,
    private readonly onResize: (column: number, width: number) => void,
    private readonly onResizeEnd: () => void,
  ) {
    this.el = h('div', `lm-table-v2__pane lm-table-v2__pane--${name}`).child(this.#layer).el;
  }

  show(view: HeaderView): void {
    const { cells, range, window, isNew } = view;
    this.#layer.style.transform = `translateX(${-window.left}px)`;
    const seen = new Set<string>();
    for (const cell of cells) {
      // The range's end is exclusive: a cell at column 2 over three columns is still in view when
      // the range starts at 4, but not at 5.
      const isInView = cell.columnIndex < range.end && cell.columnIndex + cell.colSpan > range.start;
      if (!isInView) continue;
      // `cells` splits this key again to get row and column, so both must keep the same form.
      const place = `${cell.rowIndex}:${cell.columnIndex}`;
      seen.add(place);
      const known = this.#cells.get(place);
      const own = known ?? new HeaderCellView(this.onResize, this.onResizeEnd);
      if (!known) {
        this.#cells.set(place, own);
        this.#layer.append(own.el);
      }
      if (!known || isNew) own.show(cell, view);
      // Cells over one column have fixed places in the layer and move along with it. Wider ones
      // are cut to the window, so they must be placed on each scroll too.
      if (!known || isNew || cell.colSpan > 1) own.place(cell, view);
    }
    for (const [place, cell] of this.#cells) {
      if (seen.has(place)) continue;
      // Ends the drag listening as well as removing the element; a cell that comes back into view
      // is built from scratch.
      cell.destroy();
      this.#cells.delete(place);
    }
  }

  /** By their rows of the header. */
  cells(): ReadCell[] {
    return Array.from(this.#cells, ([place, { el }]) => {
      const [row, column] = place.split(':').map(Number);
      return { el, row: row!, column: column! };
    });
  }

  destroy(): void {
    for (const cell of this.#cells.values()) cell.destroy();
  }
}
