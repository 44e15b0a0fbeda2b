/*
 * Draws the ticks and numbers of one axis along the view, in pixels of the page. Each draw
 * measures the view and the marks layer, finds the ticks that fall inside the view, and rebuilds
 * one path and the row of numbers. The marks layer leaves out the padding of the page, so places
 * in the padding before zero are negative. A ruler listens to nothing: its owner calls draw after
 * a scroll or zoom.
 */
import { h } from '../../../widgets/base/h';
import type { Stage } from './Stage';

const SVG = 'http://www.w3.org/2000/svg';
/** How wide the strip is, in pixels. */
const WIDTH = 20;

const svg = <Tag extends 'svg' | 'path' | 'text'>(tag: Tag): SVGElementTagNameMap[Tag] =>
  document.createElementNS(SVG, tag);

/** The distance between two numbers, in pixels of the page. */
export const unitOf = (scale: number): number => (scale < 1 ? 100 : 50);

/** The strip above or beside the view that tells the pixels of the page. */
export class Ruler {
  readonly el = h('div', 'lm-canvas_ruler');
  readonly #drawing = svg('svg');
  readonly #ticks = svg('path');
  #labels: SVGTextElement[] = [];
  #drawn = '';

  constructor(
    private readonly stage: Stage,
    private readonly axis: 'x' | 'y',
  ) {
    this.el.addClass(`is-${axis}`);
    this.#drawing.append(this.#ticks);
    this.el.el.append(this.#drawing);
  }

  /** Follows scroll and zoom. */
  draw(): void {
    const { scale, view, marks } = this.stage;
    const [own, page] = [view.box(), marks.box()];
    const [origin, length] = this.axis === 'x' ? [page.left - own.left, own.width] : [page.top - own.top, own.height];
    const state = [scale, origin, length].join();
    // A scroll along the other axis leaves this state as it was, and the drawing is kept.
    if (state === this.#drawn) return;
    this.#drawn = state;
    const unit = unitOf(scale);
    const step = unit / 10;
    const ticks: string[] = [];
    const labels: [text: string, place: number][] = [];
    const last = (length - origin) / scale;
    // At scale 0.5 with origin 70 and length 800, a step is 10 and the numbers run from -14 to
    // 146. Number 10 is the label 100, drawn at 120.5.
    for (let number = Math.ceil(-origin / scale / step); number * step <= last; number++) {
      const place = Math.round(origin + number * step * scale) + 0.5;
      const isUnit = number % 10 === 0;
      const from = isUnit ? 0 : number % 5 === 0 ? WIDTH - 7 : WIDTH - 4;
      ticks.push(this.axis === 'x' ? `M${place} ${from}V${WIDTH}` : `M${from} ${place}H${WIDTH}`);
      if (isUnit) labels.push([String(number * step), place]);
    }
    this.#ticks.setAttribute('d', ticks.join(''));
    // Text elements are reused between draws. Surplus ones stay in the array and are left out of
    // the drawing.
    while (this.#labels.length < labels.length) this.#labels.push(svg('text'));
    const shown = labels.map(([text, place], position) => {
      const label = this.#labels[position]!;
      label.textContent = text;
      const at = this.axis === 'x' ? `translate(${place + 3} 10)` : `translate(10 ${place + 3}) rotate(90)`;
      label.setAttribute('transform', at);
      return label;
    });
    this.#drawing.replaceChildren(this.#ticks, ...shown);
  }
}
