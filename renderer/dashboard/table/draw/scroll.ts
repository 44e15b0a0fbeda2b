import { listenDrag } from '../../../widgets/base/drag';
import { h } from '../../../widgets/base/h';

const LEAST_THUMB = 24;

/** Where a table stands along one axis, in pixels. */
export interface ScrollState {
  /** How much of it is in view: the length of the bar. */
  track: number;
  content: number;
  position: number;
}

/** A slim bar over the edge of the table. A press beside its thumb goes there, one on the thumb drags it. */
export class Scrollbar {
  readonly el: HTMLElement;
  readonly #thumb = h('div', 'lm-table-v2__scrollbar-thumb').el;
  readonly #stop: () => void;
  #state: ScrollState = { track: 0, content: 0, position: 0 };

  constructor(
    private readonly axis: 'vertical' | 'horizontal',
    private readonly scrollTo: (position: number) => void,
  ) {
    this.el = h('div', `lm-table-v2__scrollbar lm-table-v2__scrollbar--${axis}`).child(this.#thumb).el;
    let startPointer = 0;
    let startPosition = 0;
    this.#stop = listenDrag(this.el, {
      start: (event) => {
        const { track } = this.#state;
        const pointer = this.#pointer(event);
        if (event.target !== this.#thumb) this.scrollTo((Math.max(0, Math.min(pointer, track)) / track) * this.#range);
        startPointer = pointer;
        startPosition = this.#state.position;
        return event.target === this.#thumb;
      },
      move: (event) => {
        const free = this.#state.track - this.#length;
        const travel = this.#pointer(event) - startPointer;
        if (free > 0) this.scrollTo(Math.max(0, startPosition + (travel * this.#range) / free));
      },
    });
  }

  get #length(): number {
    const { track, content } = this.#state;
    return content > track ? Math.min(track, Math.max(LEAST_THUMB, (track * track) / content)) : 0;
  }

  get #range(): number {
    return this.#state.content - this.#state.track;
  }

  /** Along the bar, however large the canvas is shown. */
  #pointer({ clientX, clientY }: PointerEvent): number {
    const { left, top, width, height } = this.el.getBoundingClientRect();
    const [distance, size] = this.axis === 'vertical' ? [clientY - top, height] : [clientX - left, width];
    return (distance * this.#state.track) / size;
  }

  show(state: ScrollState): void {
    this.#state = state;
    const length = this.#length;
    this.el.hidden = length === 0;
    if (length === 0) return;
    const place = ((state.track - length) * state.position) / Math.max(1, this.#range);
    const isVertical = this.axis === 'vertical';
    this.#thumb.style[isVertical ? 'height' : 'width'] = `${length}px`;
    this.#thumb.style.transform = `translate${isVertical ? 'Y' : 'X'}(${place}px)`;
  }

  destroy(): void {
    this.#stop();
  }
}
