import { h } from '../../../widgets/base/h';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { REPORT_PREFIX } from '../../../widgets/report/dom';

export const BAR_SIZE = 10;
/** Browsers end an element at some 17 million pixels: the bar of a longer sheet stands for it in proportion. */
const LONGEST = 10_000_000;

/** A scroll bar that speaks in sheet pixels, however long the sheet is. */
export class Scrollbar {
  readonly el: HTMLElement;
  private readonly content = h('div').el;
  private readonly name: 'scrollTop' | 'scrollLeft';
  private distance = 0;
  /** The farthest that the sheet can be scrolled, and its bar. */
  private longest = 0;
  private barLongest = 0;
  /** Where the bar was put last; what it reports from there is no news. */
  private written = 0;

  constructor(
    private readonly isUpright: boolean,
    private readonly moved: (distance: number) => void,
  ) {
    this.name = isUpright ? 'scrollTop' : 'scrollLeft';
    const bar = h(
      'div',
      `${REPORT_PREFIX}-scrollbar ${REPORT_PREFIX}-scrollbar-${isUpright ? 'vertical' : 'horizontal'}`,
    );
    this.el = bar.child(this.content).el;
    new CustomScrollbar(this.el);
    bar.on('scroll', () => this.follow());
    // The sheet keeps the focus.
    bar.on('mousedown', (event) => event.stopPropagation());
  }

  /** `view` of `total` sheet pixels are seen; the bar is as long on the page as `length` says. */
  setSize(view: number, total: number, length: number): void {
    this.longest = Math.max(0, total - view);
    this.el.hidden = this.isHidden;
    const whole = Math.min(Math.max(length * (total / Math.max(view, 1)), length), LONGEST);
    this.barLongest = whole - length;
    this.content.style.cssText = this.isUpright ? `width: 1px; height: ${whole}px` : `height: 1px; width: ${whole}px`;
    this.write();
  }

  get isHidden(): boolean {
    return this.longest <= 0.5;
  }

  /** The farthest distance. */
  get end(): number {
    return this.longest;
  }

  move({ top, left }: { top?: number; left?: number }): void {
    const distance = (this.isUpright ? top : left) ?? this.distance;
    const next = Math.min(Math.max(distance, 0), this.longest);
    if (next === this.distance) return;
    this.distance = next;
    this.write();
    this.moved(next);
  }

  scroll(): { top: number; left: number } {
    return { top: this.isUpright ? this.distance : 0, left: this.isUpright ? 0 : this.distance };
  }

  /** Goes to a place without telling anybody. */
  reset(distance: number): void {
    this.distance = Math.min(Math.max(distance, 0), this.longest);
    this.write();
  }

  private write(): void {
    this.el[this.name] = this.longest > 0 ? (this.distance / this.longest) * this.barLongest : 0;
    this.written = this.el[this.name];
  }

  private follow(): void {
    const place = this.el[this.name];
    if (Math.abs(place - this.written) < 1) return;
    this.written = place;
    this.distance = this.barLongest > 0 ? Math.min(place / this.barLongest, 1) * this.longest : 0;
    this.moved(this.distance);
  }
}
