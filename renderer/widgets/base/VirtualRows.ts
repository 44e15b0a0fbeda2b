import { h } from './h';

interface VirtualRowsOptions {
  listClass?: string;
  holderClass: string;
  /** What scrolls, where it isn't a list of its own: it has its height from elsewhere. */
  scroller?: HTMLElement;
  /** In pixels. */
  rowHeight?: number;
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
  private readonly rowHeight: number;
  private readonly spacer = h('div').el;
  private readonly holder: HTMLElement;
  private count = 0;
  /** The rows that exist, by their places. */
  private readonly rows = new Map<number, HTMLElement>();

  constructor(private readonly options: VirtualRowsOptions) {
    const { scroller, listClass, holderClass, rowHeight = ROW_HEIGHT } = options;
    this.rowHeight = rowHeight;
    this.holder = h('div', holderClass).el;
    const list = scroller ? h(scroller) : h('div', listClass).css({ position: 'relative', overflowY: 'auto' });
    if (!scroller) list.css({ maxHeight: `${rowHeight * VISIBLE_ROWS}px`, overscrollBehavior: 'contain' });
    this.el = list.on('scroll', () => this.render()).children(this.spacer, this.holder).el;
    // Arrow keys may be faster than the pictures, and a list tells only with the next one that it was scrolled.
    this.el.addEventListener('point', () => this.render(), { capture: true });
  }

  /** Whether only the rows in view exist. */
  get isLong(): boolean {
    return this.count > MOST_DRAWN_ROWS;
  }

  /** Draws the list anew with so many rows. */
  setCount(count: number): void {
    this.count = count;
    this.spacer.style.height = this.isLong ? `${count * this.rowHeight}px` : '';
    this.holder.style.cssText = this.isLong ? 'position: absolute; left: 0; right: 0; white-space: nowrap' : '';
    this.holder.replaceChildren();
    for (const place of this.rows.keys()) this.options.release?.(place);
    this.rows.clear();
    this.render();
  }

  /** The row at a place, when it exists. */
  rowAt(place: number): HTMLElement | undefined {
    return this.rows.get(place);
  }

  /** The place of the row that holds a node, or -1. */
  placeOf(node: Node | null): number {
    for (const [place, row] of this.rows) if (row.contains(node)) return place;
    return -1;
  }

  /** Scrolls just so far that the row is in view. */
  reveal(place: number): void {
    const row = this.isLong ? undefined : this.rows.get(place);
    const top = row?.offsetTop ?? place * this.rowHeight;
    const lowest = top + (row?.offsetHeight ?? this.rowHeight) - this.el.clientHeight;
    this.el.scrollTop = Math.max(lowest, Math.min(top, this.el.scrollTop));
    this.render();
  }

  /** As many as can be in view. How high a scroller of the caller's is may change at any time. */
  private get visibleRows(): number {
    return this.options.scroller ? Math.ceil(window.innerHeight / this.rowHeight) : VISIBLE_ROWS;
  }

  /** Rows that stay in reach are kept as they are. */
  private render(): void {
    const first = this.isLong ? Math.max(0, Math.floor(this.el.scrollTop / this.rowHeight) - SPARE_ROWS) : 0;
    const end = this.isLong ? Math.min(this.count, first + this.visibleRows + 2 * SPARE_ROWS) : this.count;
    for (const [place, row] of this.rows) {
      if (place >= first && place < end) continue;
      row.remove();
      this.rows.delete(place);
      this.options.release?.(place);
    }
    for (let place = first; place < end; place++) {
      if (this.rows.has(place)) continue;
      const row = this.options.render(place);
      row.style[this.isLong ? 'height' : 'minHeight'] = `${this.rowHeight}px`;
      this.holder.insertBefore(row, this.holder.children[place - first] ?? null);
      this.rows.set(place, row);
    }
    this.holder.style.top = `${first * this.rowHeight}px`;
  }
}
