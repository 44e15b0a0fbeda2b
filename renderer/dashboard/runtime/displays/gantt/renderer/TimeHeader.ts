import { makeSVG } from '../../../../../platform/output/watermarkTile';
import { widthOfText } from './draw';
import { HEADER_HEIGHT } from './geometry';
import type { Column, TimeScale } from './TimeScale';

/** Free space beside the names of months, in pixels. */
const MARGIN = 4;
const UPPER_LINE = 18;
const LOWER_LINE = 44;

interface UpperLabel {
  element: SVGElement;
  /** Where its time begins. */
  x: number;
  shownAt: number;
  width: number;
}

/** The names of the columns, and above them those of the days, months or years to which they belong. */
export class TimeHeader {
  readonly el = makeSVG('svg', { class: 'gantt_header', height: HEADER_HEIGHT });
  readonly #layer = makeSVG('g', { class: 'date' });
  #upper: UpperLabel[] = [];

  constructor() {
    this.el.append(makeSVG('rect', { class: 'grid-header', width: '100%', height: HEADER_HEIGHT }), this.#layer);
  }

  show(scale: TimeScale, columns: readonly Column[]): void {
    this.#upper = [];
    const labels = columns.flatMap((column, place) => {
      const { lower, upper, isBegin } = scale.labelsOf(column);
      const { x, width } = column;
      const below = labelOf('lower-text', lower, x + width / 2, LOWER_LINE);
      // The first column also tells what has begun before it.
      if (!upper || !(isBegin || place === 0)) return [below];
      const element = labelOf('upper-text', upper, x + MARGIN, UPPER_LINE);
      this.#upper.push({ element, x, shownAt: x, width: 0 });
      return [below, element];
    });
    this.#layer.replaceChildren(...labels);
    const [first] = this.#upper;
    const font = first && getComputedStyle(first.element).font;
    for (const label of this.#upper) label.width = widthOfText(label.element.textContent, font!) + 2 * MARGIN;
  }

  /** The month in which the reader is stays in view, until the next one pushes it out. */
  pin(left: number, end: number): void {
    this.#upper.forEach((label, place) => {
      const until = this.#upper[place + 1]?.x ?? end;
      const isCurrent = label.x <= left && left < until;
      const x = isCurrent ? Math.max(label.x, Math.min(left, until - label.width)) : label.x;
      if (x === label.shownAt) return;
      label.shownAt = x;
      label.element.setAttribute('x', String(x + MARGIN));
    });
  }
}

function labelOf(name: string, text: string, x: number, y: number): SVGElement {
  const element = makeSVG('text', { class: name, x, y });
  element.textContent = text;
  return element;
}
