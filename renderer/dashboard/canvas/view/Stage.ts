import '../canvas.css';
import { h } from '../../../widgets/base/h';
import { passOver } from '../../../widgets/base/singleStop';
import type { PageSize } from '../edits/page';
import { say } from '../texts';

/** Around the page, in pixels of the screen. */
const MARGIN = 50;

export interface Point {
  x: number;
  y: number;
}

/** The page in its scrolling view, and the layer of marks over it: handles, lines and frames in pixels of the screen. */
export class Stage {
  readonly el = h('div', 'lm-canvas');
  /** The one stop of the Tab key. Its arrow keys move what is selected. */
  readonly view = h('div', 'lm-canvas_view').attr({ tabindex: 0, role: 'application', 'aria-label': say('画布') });
  /** Where the dashboard runs. It is scaled, the marks are not. */
  readonly page = h('div', 'lm-canvas_page');
  readonly marks = h('div', 'lm-canvas_marks');
  /** All that can be scrolled to. */
  readonly content = h('div', 'lm-canvas_content');
  readonly #stage = h('div', 'lm-canvas_stage');
  readonly #releaseTab = passOver(this.page.el);
  #size: PageSize = { width: 1920, height: 1080, singleHeight: 1080, padding: 0 };
  #scale = 1;

  constructor(host: HTMLElement) {
    this.#stage.children(this.page, this.marks);
    this.content.css('padding', `${MARGIN}px`).child(this.#stage);
    this.el.child(this.view.child(this.content));
    host.append(this.el.el);
  }

  /** The upper edge of the page stays where it is, however high the page gets, until it is scaled. */
  holdTop(): void {
    const top = this.#stage.box().top - this.content.box().top;
    this.#stage.css({ marginTop: `${top - MARGIN}px`, marginBottom: '0' });
  }

  /** Shows the middle of a page that is wider than the view, and the beginning of one that is higher. */
  centre(): void {
    const { el } = this.view;
    el.scrollLeft = (el.scrollWidth - el.clientWidth) / 2;
    if (this.room.page.height * this.#scale <= el.clientHeight) el.scrollTop = (el.scrollHeight - el.clientHeight) / 2;
  }

  /** 1 is as the page is stored. */
  get scale(): number {
    return this.#scale;
  }

  get size(): PageSize {
    return this.#size;
  }

  /** The size of the view, and of the whole page as it is stored. */
  get room(): { view: { width: number; height: number }; page: { width: number; height: number } } {
    const { clientWidth: width, clientHeight: height } = this.view.el;
    const { padding } = this.#size;
    const page = { width: this.#size.width + 2 * padding, height: this.#size.height + 2 * padding };
    return { view: { width, height }, page };
  }

  setSize(size: PageSize): void {
    this.#size = size;
    this.#layOut();
  }

  /** What is in the middle of the view stays there. */
  setScale(scale: number): void {
    const { left, top, width, height } = this.view.box();
    const middle = { x: left + width / 2, y: top + height / 2 };
    const before = this.pointAt(middle.x, middle.y);
    this.#scale = scale;
    this.#stage.css({ marginTop: '', marginBottom: '' });
    this.#layOut();
    const now = this.marks.box();
    this.view.el.scrollBy({
      left: now.left + before.x * scale - middle.x,
      top: now.top + before.y * scale - middle.y,
      behavior: 'instant',
    });
  }

  #layOut(): void {
    const { width, height, padding } = this.#size;
    const scale = this.#scale;
    const pixels = (size: number) => `${size * scale}px`;
    const [outerWidth, outerHeight] = [width + 2 * padding, height + 2 * padding];
    this.#stage.css({ width: pixels(outerWidth), height: pixels(outerHeight) });
    this.page.css({ width: `${outerWidth}px`, height: `${outerHeight}px`, transform: `scale(${scale})` });
    this.page.el.style.setProperty('--lm-canvas-scale', String(scale));
    this.marks.css({ left: pixels(padding), top: pixels(padding), width: pixels(width), height: pixels(height) });
  }

  /** The point of the page under one of the screen, also beside the page. */
  pointAt(clientX: number, clientY: number): Point {
    const { left, top } = this.marks.box();
    return { x: (clientX - left) / this.#scale, y: (clientY - top) / this.#scale };
  }

  /** Where a point of the page is seen on the screen. */
  screenPoint({ x, y }: Point): Point {
    const { left, top } = this.marks.box();
    return { x: left + x * this.#scale, y: top + y * this.#scale };
  }

  destroy(): void {
    this.#releaseTab();
    this.el.el.remove();
  }
}
