import type { Interactions } from '../../../contracts/widget';

/** How a table moves by itself. */
type CarouselSettings = NonNullable<Interactions['tooltipCarousel']> & {
  /** 1 without a pause, 2 row by row, 3 page by page. */
  scrollType?: unknown;
  speed?: unknown;
  /** A code for the time that a page stays. */
  pageSpeed?: unknown;
  /** Waits while the pointer is over the table. */
  mouseHover?: unknown;
};

/** What moves: the rows of a table, or a sheet. */
export interface ScrolledRows {
  readonly scrollTop: number;
  readonly maxScrollTop: number;
  scrollTo(place: { top: number }): void;
  readonly rowGeometry: { findIndex(offset: number): number; getOffset(index: number): number };
}

export interface CarouselHost {
  readonly renderer: ScrolledRows;
  readonly pages: { current: number; total: number };
  changePage(page: number): void;
  /** Another row has come to the top; `isForced` also when it has the same place. */
  linkTopRow(isForced: boolean): void;
  /** At speed 1; without it the usual one of dashboards. */
  pixelsPerSecond?: number;
  /** It has shown everything, and begins anew. */
  finished?(): void;
}

const DEFAULT_INTERVAL = 1000;
const LEAST_INTERVAL = 300;
const PAGE_INTERVALS: Readonly<Record<number, number>> = { 1: 5000, 2: 10_000, 3: 15_000, 4: 30_000 };
/** At speed 1 the table moves a pixel in this time. */
const PIXEL_MS = 48;
/** A page that was out of sight goes on where it was. */
const LONGEST_FRAME_MS = 250;

/** Moves a table by itself. New data leave a running one alone, or it would never get on. */
export class Carousel {
  isPaused = false;
  #settings = '';
  #stop: (() => void) | null = null;

  constructor(private readonly host: CarouselHost) {}

  update(interactions: Interactions): void {
    const settings = interactions.tooltipCarousel as CarouselSettings | undefined;
    const isOn = settings !== undefined && settings !== null && settings.open !== false;
    const key = isOn ? JSON.stringify(settings) : '';
    if (key === this.#settings && this.#stop) return;
    this.stop();
    this.#settings = key;
    if (isOn) this.#start(settings);
  }

  stop(): void {
    this.#stop?.();
    this.#stop = null;
  }

  #start(settings: CarouselSettings): void {
    const mode = Number(settings.scrollType) || 1;
    const interval = PAGE_INTERVALS[Number(settings.pageSpeed)] ?? PAGE_INTERVALS[1]!;
    const { finished } = this.host;
    if (!this.#canMove(mode)) {
      // A page that waits for the end goes on.
      if (finished) this.#every(interval, () => (this.#canMove(mode) ? this.#restart(settings) : finished()));
    } else if (mode === 3) this.#every(interval, () => this.#turn(settings));
    else if (mode === 1) this.#glide(settings);
    else
      this.#every(Math.max(LEAST_INTERVAL, Number(settings.interval) || DEFAULT_INTERVAL), () => this.#step(settings));
  }

  #canMove(mode: number): boolean {
    return mode === 3 ? this.host.pages.total > 1 : this.host.renderer.maxScrollTop > 0;
  }

  /** New rows or another size have made a table that moves of one that stands still, or the other way round. */
  #restart(settings: CarouselSettings): void {
    this.stop();
    this.#start(settings);
  }

  #every(interval: number, step: () => void): void {
    const timer = setInterval(() => {
      if (!this.isPaused) step();
    }, interval);
    this.#stop = () => clearInterval(timer);
  }

  #turn(settings: CarouselSettings): void {
    const { current, total } = this.host.pages;
    if (total <= 1) {
      this.#restart(settings);
      return;
    }
    if (current >= total) this.host.finished?.();
    this.host.changePage(current < total ? current + 1 : 1);
    if (settings.triggerLinkage) this.host.linkTopRow(true);
  }

  #step(settings: CarouselSettings): void {
    const { renderer } = this.host;
    const { scrollTop: top, maxScrollTop, rowGeometry } = renderer;
    if (maxScrollTop <= 0) {
      this.#restart(settings);
      return;
    }
    const next = rowGeometry.getOffset(rowGeometry.findIndex(top + 1) + 1);
    const isAtEnd = top >= maxScrollTop - 1;
    if (isAtEnd) this.host.finished?.();
    renderer.scrollTo({ top: isAtEnd ? 0 : next });
    if (settings.triggerLinkage) this.host.linkTopRow(false);
  }

  /** The page keeps whole pixels only, so the exact place is kept here. Readers may scroll meanwhile. */
  #glide(settings: CarouselSettings): void {
    const { speed, triggerLinkage } = settings;
    const { renderer } = this.host;
    const pixelMs = this.host.pixelsPerSecond ? 1000 / this.host.pixelsPerSecond : PIXEL_MS;
    const perMs = Math.max(0.2, Number(speed) || 1) / pixelMs;
    let exact = renderer.scrollTop;
    let shown = exact;
    let last: number | undefined;
    const move = (time: number) => {
      frame = requestAnimationFrame(move);
      const elapsed = Math.min(time - (last ?? time), LONGEST_FRAME_MS);
      last = time;
      if (this.isPaused) return;
      if (renderer.maxScrollTop <= 0) {
        this.#restart(settings);
        return;
      }
      const top = renderer.scrollTop;
      if (Math.abs(top - shown) > 1) exact = top;
      const isAtEnd = exact >= renderer.maxScrollTop;
      if (isAtEnd) this.host.finished?.();
      exact = isAtEnd ? 0 : exact + elapsed * perMs;
      renderer.scrollTo({ top: exact });
      shown = renderer.scrollTop;
      if (triggerLinkage) this.host.linkTopRow(false);
    };
    let frame = requestAnimationFrame(move);
    this.#stop = () => cancelAnimationFrame(frame);
  }
}
