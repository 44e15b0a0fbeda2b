import type { CleanHtml } from '../../kernel/html/markup';
import './calendar.css';
import { cls } from '../base/cls';
import { type ElementWrapper, h } from '../base/h';
import { DOUBLE_LEFT_OUTLINED_SVG, DOUBLE_RIGHT_OUTLINED_SVG, icon, NEXT_SVG, PREVIOUS_SVG } from '../base/icons';
import { daysAround } from './calendar';
import { calendarTexts } from './calendarText';

/** Moves the view by so many years or months, forwards or backwards. */
type Turn = (step: 1 | -1) => void;

interface HeaderOptions {
  title: (ElementWrapper | string)[];
  /** What the double arrows do. */
  turnYears: Turn;
  /** What the single arrows do, where there are any. */
  turnMonths?: Turn;
  /** Of two calendars side by side each has the arrows on its outer side. */
  side?: 'left' | 'right';
}

/** Draws the parts of a calendar, with class names that begin as given ("lm-date-picker"). */
export class CalendarParts {
  constructor(private readonly prefix: string) {}

  header({ title, turnYears, turnMonths, side }: HeaderOptions): ElementWrapper {
    const back = [
      this.button('super-prev', DOUBLE_LEFT_OUTLINED_SVG, () => turnYears(-1)),
      turnMonths && this.button('prev', PREVIOUS_SVG, () => turnMonths(-1)),
    ];
    const forward = [
      turnMonths && this.button('next', NEXT_SVG, () => turnMonths(1)),
      this.button('super-next', DOUBLE_RIGHT_OUTLINED_SVG, () => turnYears(1)),
    ];
    return h('div', `${this.prefix}-header`).children(
      ...(side === 'right' ? [] : back),
      h('div', `${this.prefix}-header-title`).children(...title),
      ...(side === 'left' ? [] : forward),
    );
  }

  /** A part of the title that leads to another panel. */
  link(text: string, onClick: () => void): ElementWrapper {
    return h('button', `${this.prefix}-header-title-link`)
      .attr({ type: 'button', tabindex: -1 })
      .innerText(text)
      .on('click.stop', onClick);
  }

  /** States are ends of class names, such as "-today". A cell without an action can't be chosen. */
  cell(text: string | number, states: Record<string, unknown>, onClick?: () => void): ElementWrapper {
    const names = Object.keys(states).filter((name) => states[name]);
    const cell = h(
      'div',
      cls(
        `${this.prefix}-cell`,
        names.map((name) => `${this.prefix}-cell${name}`),
      ),
    );
    return cell
      .attr({
        role: 'option',
        'aria-selected': Boolean(states['-selected']),
        'aria-current': states['-today'] ? true : null,
        'aria-disabled': onClick ? null : true,
      })
      .child(h('div', `${this.prefix}-cell-inner`).innerText(text))
      .on('click.stop', () => onClick?.());
  }

  /** The weeks of a month below the names of the weekdays. */
  days(year: number, month: number, createCell: (date: Date, isOther: boolean) => ElementWrapper): ElementWrapper {
    const first = new Date(year, month, 1);
    return h('div', `${this.prefix}-body ${this.prefix}-date-body`).children(
      ...calendarTexts().weekdays.map((name) => h('div', `${this.prefix}-weekday`).innerText(name)),
      ...daysAround(year, month).map((date) => createCell(date, date.getMonth() !== first.getMonth())),
    );
  }

  /** Twelve larger cells, for months or years. */
  dozen(name: 'month' | 'year', createCell: (place: number) => ElementWrapper): ElementWrapper {
    return h('div', `${this.prefix}-body ${this.prefix}-${name}-body`).children(
      ...Array.from({ length: 12 }, (_, place) => createCell(place)),
    );
  }

  /** Page up and page down do what the single arrows do, with Shift what the double ones do. */
  turnPage(panel: HTMLElement, { key, shiftKey }: KeyboardEvent): boolean {
    const name = { PageUp: 'prev', PageDown: 'next' }[key];
    if (!name) return false;
    const arrow = (full: string) => panel.querySelector<HTMLElement>(`.${this.prefix}-${full}`);
    ((!shiftKey && arrow(name)) || arrow(`super-${name}`))?.click();
    return true;
  }

  private button(name: string, drawing: CleanHtml, onClick: () => void): ElementWrapper {
    return h('button', `${this.prefix}-header-btn ${this.prefix}-${name}`)
      .attr({ type: 'button', tabindex: -1 })
      .child(icon(drawing))
      .on('click.stop', onClick);
  }
}
