import './choice-buttons.css';
import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { scrollSideways } from '../../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../../widgets/base/h';
import type { Choice } from '../base/options';

const stem = `${cssPrefix}-choice_button`;
const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

interface ChoiceButtonsOptions {
  /** Names the group: a text, or the element that shows it. */
  label?: string;
  /** What was pressed, by its place among the options. */
  onPress(option: Choice): void;
}

/** Options as buttons, of which the chosen ones stand out. Who creates them keeps the choice. */
export class ChoiceButtons {
  readonly el: ElementWrapper;
  #options: readonly Choice[] = [];
  #buttons: HTMLButtonElement[] = [];
  #isDisabled = false;

  constructor(place: HTMLElement, { label, onPress }: ChoiceButtonsOptions) {
    this.el = h('div', `${stem}s`)
      .attr({ role: 'group', 'aria-label': label })
      .on('click', ({ target }) => {
        const option = this.#options[this.#placeOf(target)];
        if (option && !this.#isDisabled) onPress(option);
      })
      .on('keydown', (event) => this.#onKeyDown(event))
      .on('wheel', scrollSideways);
    place.append(this.el.el);
  }

  get buttons(): readonly HTMLButtonElement[] {
    return this.#buttons;
  }

  /** Shows the options. Buttons that only repeat themselves stay, with the focus that one may have. */
  update(options: readonly Choice[], isChosen: (option: Choice) => boolean): void {
    const isSame =
      options.length === this.#options.length && options.every(({ name }, at) => name === this.#options[at]!.name);
    this.#options = options;
    if (!isSame) {
      this.#buttons = options.map(
        ({ name }) => h('button', stem).attr({ type: 'button', title: name }).innerText(name).el,
      );
      this.el.el.replaceChildren(...this.#buttons);
    }
    this.#buttons.forEach((button, at) => {
      const isOn = isChosen(options[at]!);
      button.classList.toggle(`${stem}-chosen`, isOn);
      button.ariaPressed = String(isOn);
    });
    this.#letInto(
      Math.max(
        0,
        this.#buttons.findIndex(({ ariaPressed }) => ariaPressed === 'true'),
      ),
    );
  }

  setDisabled(disabled: boolean): void {
    this.#isDisabled = disabled;
    for (const button of this.#buttons) button.disabled = disabled;
  }

  destroy(): void {
    this.el.el.remove();
  }

  #placeOf(target: EventTarget | null): number {
    const button = (target as Element | null)?.closest('button');
    return button ? this.#buttons.indexOf(button) : -1;
  }

  /** The Tab key leads to one button, the arrows to the others. */
  #letInto(place: number): void {
    this.#buttons.forEach((button, at) => {
      button.tabIndex = at === place ? 0 : -1;
    });
  }

  #onKeyDown(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (!step || this.#buttons.length === 0) return;
    event.preventDefault();
    const place = (this.#placeOf(event.target) + step + this.#buttons.length) % this.#buttons.length;
    this.#letInto(place);
    this.#buttons[place]!.focus();
  }
}
