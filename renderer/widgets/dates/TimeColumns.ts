import './time-picker.css';
import { h } from '../base/h';
import { displayText } from '../base/texts';
import { LmButton } from '../button/LmButton';
import { CustomScrollbar } from '../layout/CustomScrollbar';
import { twoDigits } from './dateText';

export interface TimeValue {
  h: number;
  m: number;
  s: number;
}

export interface TimeSteps {
  hourStep?: number;
  minuteStep?: number;
  secondStep?: number;
}

export const TIME_PARTS = [
  { part: 'h', token: 'HH', count: 24, step: 'hourStep' },
  { part: 'm', token: 'mm', count: 60, step: 'minuteStep' },
  { part: 's', token: 'ss', count: 60, step: 'secondStep' },
] as const;

export const timeOf = (date: Date): TimeValue => ({ h: date.getHours(), m: date.getMinutes(), s: date.getSeconds() });

/** The moment of a day at a time. */
export const atTime = (day: Date, { h, m, s }: TimeValue): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate(), h, m, s);

interface TimeColumnsOptions {
  /** The class names' beginning, "lm-time-picker". */
  prefix: string;
  /** "HH", "mm" and "ss": what there is to choose. */
  format: string;
  steps?: TimeSteps;
  onChoose: (time: TimeValue) => void;
}

/** One list each for hours, minutes and seconds. */
export class TimeColumns {
  readonly el: HTMLElement;
  private time: TimeValue | null = null;

  constructor(private readonly options: TimeColumnsOptions) {
    const parts = TIME_PARTS.filter(({ token }) => options.format.includes(token));
    this.el = h('div', `${options.prefix}-columns`).children(...parts.map((part) => this.createColumn(part))).el;
  }

  /** Marks the chosen cells and brings them to the middle of their columns. */
  show(time: TimeValue | null, behavior: ScrollBehavior): void {
    this.time = time;
    for (const column of this.el.children) {
      for (const cell of column.children as HTMLCollectionOf<HTMLElement>) {
        const isSelected = String(time?.[cell.dataset.part as keyof TimeValue]) === cell.dataset.value;
        cell.classList.toggle(`${this.options.prefix}-cell-selected`, isSelected);
        cell.setAttribute('aria-selected', String(isSelected));
        const top = cell.offsetTop - (column.clientHeight - cell.offsetHeight) / 2;
        if (isSelected) column.scrollTo({ top, behavior });
      }
    }
  }

  private createColumn({ part, count, step }: (typeof TIME_PARTS)[number]): HTMLElement {
    const { prefix, steps, onChoose } = this.options;
    // A step of 0 would offer the same value for ever.
    const distance = Math.max(1, Math.floor(Number(steps?.[step])) || 1);
    const column = h('ul', `${prefix}-column`);
    for (let value = 0; value < count; value += distance) {
      const cell = h('li', `${prefix}-cell`)
        .innerText(twoDigits(value))
        .attr({ role: 'option', 'aria-selected': false, 'data-part': part, 'data-value': value })
        .on('click.stop', () => onChoose({ h: 0, m: 0, s: 0, ...this.time, [part]: value }));
      column.child(cell);
    }
    new CustomScrollbar(column.el);
    return column.el;
  }
}

/** The last line of a panel in which a time is chosen, which therefore doesn't close by a choice. */
export function createTimeFooter(prefix: string, onNow: (() => void) | null, onOk: () => void) {
  const footer = h('div', `${prefix}-footer`);
  const button = (type: 'link' | 'primary', name: string, text: string, onClick: () => void) =>
    new LmButton(footer.el, {
      type,
      size: 'small',
      children: text,
      classNames: { root: `${prefix}-${name}` },
      onClick: (event) => {
        event.stopPropagation();
        onClick();
      },
    });
  const buttons = onNow ? [button('link', 'now-btn', displayText('此刻'), onNow)] : [];
  buttons.push(button('primary', 'ok-btn', displayText('确定'), onOk));
  return {
    el: footer.el,
    destroy() {
      for (const made of buttons) made.destroy();
    },
  };
}
