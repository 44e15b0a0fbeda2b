/*
 * Builds a query panel directly into a place on the page and runs its query from one button or
 * from the Enter key in the form. Both ways lead through submit, which hands the form view to the
 * inherited ask and, while a promise is pending, keeps the button in its loading state. The
 * constructor empties the place it is given, and destroy takes out the view, the button and the
 * root element.
 */
import './inline.css';
import type { PanelStyles, QueryParam } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import { LmButton } from '../../widgets/button/LmButton';
import { queryButtonText } from '../records';
import { t } from '../texts';
import { FormView } from './FormView';
import { QueryFace } from './QueryFace';

const name = 'lmparams-panelParams';

/** The parameters on the page itself, with one button that asks. */
export class panelParams extends QueryFace {
  readonly el = h('div', name).el;
  readonly #view = new FormView(this.form, { onEnter: () => this.submit() });
  readonly #button: LmButton;

  constructor(target: string | Element, params?: readonly QueryParam[] | null) {
    const place = typeof target === 'string' ? document.querySelector(target) : target;
    // Thrown before super runs, so a missing place leaves no form or view behind.
    if (!place) throw new Error(`No element for a query panel: ${target}`);
    super(params);
    const footer = h('div', `${name}_confirm`);
    this.#button = new LmButton(footer.el, { type: 'primary', children: t('chaxun'), onClick: () => this.submit() });
    this.el.append(this.#view.el, footer.el);
    place.replaceChildren(this.el);
  }

  async submit(): Promise<void> {
    const answer = this.ask(this.#view);
    if (!(answer instanceof Promise)) return;
    this.#button.setLoading(true);
    // The rejection has to be caught here, or the next line would be skipped and the button would
    // go on loading.
    await answer.catch(() => {}); // the host says what went wrong
    this.#button.setLoading(false);
  }

  setButtonStyle(styles: PanelStyles): void {
    const { color, bgColor } = styles;
    this.#button.setChildren(queryButtonText(styles));
    h(this.#button.rootElement).css({ color, background: bgColor, borderColor: bgColor });
  }

  /** The panel stands beside the page: titles above their controls. */
  setPlStyle(isLeft = true): void {
    this.el.classList.toggle(`${name}-left`, isLeft);
  }

  show(): void {
    this.el.hidden = false;
  }

  hide(): void {
    this.el.hidden = true;
  }

  destroy(): void {
    this.#view.destroy();
    this.#button.destroy();
    this.el.remove();
  }
}
