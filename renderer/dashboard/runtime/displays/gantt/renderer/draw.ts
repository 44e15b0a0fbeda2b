/*
 * Builds the SVG group for one task and redraws it from a span. The constructor creates the shapes
 * and measures the label, but sets no x or width; those come with the first `place`, which stores
 * the span and derives the row, the done part and the label side from it. Handles are added on
 * demand and from then on move with each `place`. A drag calls `place` repeatedly and reads `span`
 * and `doneWidth` back as its starting values.
 */
import { makeSVG } from '../../../../../platform/output/watermarkTile';
import { BAR_HEIGHT, type Bar, barOf, CORNER, handleOf, progressHandleOf, type Span } from './geometry';
import type { Task } from './tasks';

/** The free space between a bar and a label beside it, in pixels. */
const LABEL_GAP = 5;
const LABEL_PADDING = 8;

/**
 * One context does all the measuring and keeps the last font it was given, so the font is set
 * before each measurement.
 */
const pen = document.createElement('canvas').getContext('2d')!;

/** How wide a text is, also where nothing is laid out. */
export function widthOfText(text: string, font: string): number {
  pen.font = font;
  return pen.measureText(text).width;
}

function setAttributes(element: SVGElement, attributes: Readonly<Record<string, string | number>>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}

/** The drawing of one task. */
export class TaskBar {
  readonly el = makeSVG('g', { class: 'bar-wrapper', tabindex: 0, role: 'button' });
  span: Span = { x: 0, width: 0 };
  readonly #bar = makeSVG('rect', { class: 'bar', height: BAR_HEIGHT, rx: CORNER });
  readonly #label = makeSVG('text', { class: 'bar-label' });
  readonly #labelWidth: number;
  /** An invalid task has neither. */
  readonly #done = makeSVG('rect', { class: 'bar-progress', height: BAR_HEIGHT, rx: CORNER });
  #handles?: Record<'right' | 'left' | 'progress', SVGElement>;

  constructor(
    readonly task: Task,
    font: string,
  ) {
    const { id, name, custom_class, isInvalid } = task;
    // An empty class string splits into one empty name, and `classList.add` throws on that, hence
    // the filter.
    if (custom_class) this.el.classList.add(...custom_class.split(' ').filter(Boolean));
    setAttributes(this.el, { 'data-id': id, 'aria-label': name });
    this.#bar.classList.toggle('bar-invalid', isInvalid);
    this.#label.textContent = name;
    this.#labelWidth = widthOfText(name, font) + LABEL_PADDING;
    // Later elements paint over earlier ones: the done part covers the bar, and the label covers
    // both. For an invalid task the done part stays outside the tree, so `place` can still set its
    // attributes without anything showing.
    this.el.append(this.#bar, ...(isInvalid ? [] : [this.#done]), this.#label);
  }

  /** What the pointer can take hold of. Most bars are never touched. */
  addHandles(): void {
    if (this.#handles || this.task.isInvalid) return;
    this.#handles = {
      right: makeSVG('rect', { class: 'handle right' }),
      left: makeSVG('rect', { class: 'handle left' }),
      progress: makeSVG('polygon', { class: 'handle progress' }),
    };
    const group = makeSVG('g', { class: 'handle-group' });
    group.append(...Object.values(this.#handles));
    this.el.append(group);
    // New handles have no position yet; drawing again at the current span gives them one.
    this.place(this.span);
  }

  get box(): Bar {
    return barOf(this.span, this.task.index);
  }

  /**
   * Unknown progress counts as 0. A width of 200 at 45 percent gives 90.
   */
  get doneWidth(): number {
    return (this.span.width * (this.task.progress ?? 0)) / 100;
  }

  /** Draws the bar where it stands now. */
  place(span: Span, doneWidth?: number): void {
    // The object itself is kept, because the end of a drag compares spans by identity. Dragging
    // the done part passes the same object back and so doesn't count as a move.
    this.span = span;
    const { box } = this;
    const { x, y, width } = box;
    const done = doneWidth ?? this.doneWidth;
    setAttributes(this.#bar, { x, y, width });
    setAttributes(this.#done, { x, y, width: done });
    // A label of 60 doesn't fit a bar of 50 at x 100, so it goes outside, at 155. In a bar of 80
    // it is centred at 140, and counts as lying on the done part once that is wider than 40.
    const isBig = this.#labelWidth > width;
    this.#label.classList.toggle('big', isBig);
    this.#label.classList.toggle('done', !isBig && done > width / 2);
    setAttributes(this.#label, { x: isBig ? x + width + LABEL_GAP : x + width / 2, y: y + BAR_HEIGHT / 2 });
    if (!this.#handles) return;
    const { left, right, progress } = this.#handles;
    setAttributes(left, handleOf(box, 'left'));
    setAttributes(right, handleOf(box, 'right'));
    setAttributes(progress, { points: progressHandleOf(x + done, box) });
    const isWithin = done > 0 && done < width;
    // At nothing or all done the handle is hidden, except while a done width is passed in: a
    // handle being dragged must stay visible at both ends.
    progress.classList.toggle('gantt-hidden', doneWidth === undefined && !isWithin);
  }
}
