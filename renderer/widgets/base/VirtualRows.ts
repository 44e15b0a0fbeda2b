import { h } from './h';

interface VirtualRowsOptions {
  listClass: string;
  holderClass: string;
  /** Builds the row at a place of the list. */
  render: (place: number) => HTMLElement;
  /** The row at a place has left the list. */
  release?: (place: number) => void;
}

/** Of longer lists only the rows in view exist. */
export const MOST_DRAWN_ROWS = 100;

const ROW_HEIGHT = 32;
const VISIBLE_ROWS = 8;
/** Rows that exist above the view, and as many below it. */
const SPARE_ROWS = 2;

/** A scrolling list. The rows of a long one are equally high; those of a short one may hold several lines. */
export class VirtualRows {
  readonly el: HTMLElement;
  private readonly spacer = h('div').el;
  private readonly holder: HTMLElement;
  private count = 0;
  /** The rows that exist, by their places. */
  private readonly rows = new Map<number, HTMLElement>();

  constructor(private readonly options: VirtualRowsOptions) {
    this.holder = h('div', options.holderClass).el;
    this.el = h('div', options.listClass)
      .css({ position: 'relative', maxHeight: `${ROW_HEIGHT * VISIBLE_ROWS}px` })
      .css({ overflowY: 'auto', overscrollBehavior: 'contain' })
      .on('scroll', () => this.render())
      .children(this.spacer, this.holder).el;
  }

  /** Draws the list anew with so many rows. */
  setCount(count: number): void {
    this.count = count;
    this.spacer.style.height = this.isLong ? `${count * ROW_HEIGHT}px` : '';
    this.holder.style.cssText = this.isLong ? 'position: absolute; left: 0; right: 0; white-space: nowrap' : '';
    this.holder.replaceChildren();
    this.rows.clear();
    this.render();
  }

  /** The row at a place, when it exists. */
  rowAt(place: number): HTMLElement | undefined {
    return this.rows.get(place);
  }

  /** Scrolls just so far that the row is in view. */
  reveal(place: number): void {
    const row = this.isLong ? undefined : this.rows.get(place);
    const top = row?.offsetTop ?? place * ROW_HEIGHT;
    const lowest = top + (row?.offsetHeight ?? ROW_HEIGHT) - this.el.clientHeight;
    this.el.scrollTop = Math.max(lowest, Math.min(top, this.el.scrollTop));
    this.render();
  }

  private get isLong(): boolean {
    return this.count > MOST_DRAWN_ROWS;
  }

  /** Rows that stay in reach are kept as they are. */
  private render(): void {
    const first = this.isLong ? Math.max(0, Math.floor(this.el.scrollTop / ROW_HEIGHT) - SPARE_ROWS) : 0;
    const end = this.isLong ? Math.min(this.count, first + VISIBLE_ROWS + 2 * SPARE_ROWS) : this.count;
    for (const [place, row] of this.rows) {
      if (place >= first && place < end) continue;
      row.remove();
      this.rows.delete(place);
      this.options.release?.(place);
    }
    for (let place = first; place < end; place++) {
      if (this.rows.has(place)) continue;
      const row = this.options.render(place);
      row.style[this.isLong ? 'height' : 'minHeight'] = `${ROW_HEIGHT}px`;
      this.holder.insertBefore(row, this.holder.children[place - first] ?? null);
      this.rows.set(place, row);
    }
    this.holder.style.top = `${first * ROW_HEIGHT}px`;
  }
}
