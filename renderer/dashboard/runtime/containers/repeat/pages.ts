/*
 * Draws the arrows and page numbers of a grid and passes clicks on to its owner. A click changes
 * nothing here: the owner gets the wanted page, checks it and calls show, which redraws the bar.
 * The arrows step from the page last shown, so the owner must call show after each turn.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import { icon, NEXT_SVG, PREVIOUS_SVG } from '../../../../widgets/base/icons';

/** More of them would not fit beside each other. */
const MOST_NUMBERS = 7;

/** The page numbers that are offered: as many as fit, around the current one. */
export function numbersAround(current: number, count: number): number[] {
  const shown = Math.min(count, MOST_NUMBERS);
  // The window is centred, then pushed back inside the range. Of 10 pages, 7 are shown: page 1
  // gives 1 to 7, page 5 gives 2 to 8, page 9 gives 4 to 10.
  const first = Math.min(Math.max(1, current - Math.floor(shown / 2)), count - shown + 1);
  return Array.from({ length: shown }, (_, place) => first + place);
}

/** Turns the pages of a grid. */
export class PageBar {
  readonly el = h('div', 'simple_pages');
  readonly #numbers = h('div', 'simple_numbers');
  readonly #previous: ElementWrapper;
  readonly #next: ElementWrapper;
  #current = 1;

  constructor(turn: (page: number) => void) {
    const chevron = (name: string, step: number) =>
      h('button', `simple_pagination ${name}`)
        .attr({ type: 'button', 'aria-label': chartshow.t(step < 0 ? 'shangyiye' : 'xiayiye') })
        .child(icon(step < 0 ? PREVIOUS_SVG : NEXT_SVG))
        .on('click', () => turn(this.#current + step));
    this.#previous = chevron('simple_prev', -1);
    this.#next = chevron('simple_next', 1);
    // One listener serves all numbers, as their buttons come and go. A click between them finds no
    // page, gives NaN and is dropped.
    this.#numbers.on('click', ({ target }) => {
      const page = Number((target as HTMLElement).dataset.page);
      if (page) turn(page);
    });
    this.el.children(this.#previous, this.#numbers, this.#next);
  }

  show(current: number, count: number, hasNumbers: boolean): void {
    this.#current = current;
    this.el.is_show(count > 1);
    this.#previous.disabled(current <= 1);
    this.#next.disabled(current >= count);
    const numbers = hasNumbers ? numbersAround(current, count) : [];
    // Their elements stay, and with them the focus.
    while (this.#numbers.el.children.length > numbers.length) this.#numbers.el.lastElementChild!.remove();
    // Buttons are reused by position, so the same one may stand for page 2 now and page 3 later.
    // Its text, page and mark are therefore written anew each time.
    numbers.forEach((page, place) => {
      const button = this.#numbers.el.children[place] as HTMLButtonElement | undefined;
      const shown = button ? h(button) : h('button', 'simple_page').attr('type', 'button');
      if (!button) this.#numbers.child(shown);
      shown
        .innerText(page)
        .attr({ 'data-page': page, 'aria-current': page === current ? 'page' : null })
        .active(page === current);
    });
  }
}
