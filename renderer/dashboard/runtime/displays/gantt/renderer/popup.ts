import { h } from '../../../../../widgets/base/h';
import { BAR_HEIGHT, type Bar, HEADER_HEIGHT } from './geometry';
import type { Task } from './tasks';
import { textOfTime } from './time';

const DISTANCE = 10;
const SECOND = 1000;

const DAY_TEXT = { month: 'short', day: 'numeric' } as const;

/** The days of a task, as people say them: its last one is the one before midnight. */
export const daysOf = ({ start, end }: Pick<Task, 'start' | 'end'>): string =>
  `${textOfTime(start, DAY_TEXT)} - ${textOfTime(end - SECOND, DAY_TEXT)}`;

/** What part of the chart is in view, in its own pixels. */
export interface Viewport {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Tells more about a task, beside its bar. */
export class Popup {
  readonly el = h('div', 'popup-wrapper').attr('role', 'status');
  readonly #title = h('div', 'title');
  readonly #subtitle = h('div', 'subtitle');
  readonly #pointer = h('div', 'pointer');

  constructor() {
    this.el.children(this.#title, this.#subtitle, this.#pointer);
    this.hide();
  }

  /** Right of the bar; where that is out of view, below it. */
  show(task: Task, { x, y, width }: Bar, view: Viewport): void {
    this.#title.innerText(task.name);
    this.#subtitle.innerText(daysOf(task));
    this.el.css({ visibility: 'visible', width: '' });
    const { offsetWidth, offsetHeight } = this.el.el;
    const beside = x + width + DISTANCE;
    const isBeside = beside + offsetWidth <= view.right && beside >= view.left;
    const left = isBeside ? beside : Math.max(view.left + DISTANCE, Math.min(x, view.right - offsetWidth - DISTANCE));
    const below = y + BAR_HEIGHT + DISTANCE;
    const top = isBeside ? y : below + offsetHeight <= view.bottom ? below : y - offsetHeight - DISTANCE;
    this.#pointer.is_show(isBeside);
    this.el.css({ left: `${left}px`, top: `${HEADER_HEIGHT + top}px` });
  }

  /** Out of the way, or it would make the chart larger. */
  hide(): void {
    this.el.css({ visibility: 'hidden', left: '0', top: '0' });
  }
}
