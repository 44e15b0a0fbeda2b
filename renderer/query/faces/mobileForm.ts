import type { QueryParam } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import { LmButton } from '../../widgets/button/LmButton';
import { t } from '../texts';
import { FormView } from './FormView';
import { QueryFace } from './QueryFace';

const name = 'lmparams-sheet';

/** The parameters on a phone: one below the other on the whole screen, the buttons in reach of the thumb. */
export class moblieToolbarForm extends QueryFace {
  readonly el: HTMLElement;
  readonly #view = new FormView(this.form, { isPhone: true, onEnter: () => this.submit() });
  readonly #buttons: LmButton[];
  /** Takes back what was changed since the form opened. */
  #undo?: () => void;

  constructor(
    params: readonly QueryParam[],
    private readonly onClose: () => void,
  ) {
    super(params);
    const bar = h('div', `${name}_buttons`);
    const cancel = () => {
      this.#undo?.();
      this.hide();
    };
    this.#buttons = [
      new LmButton(bar.el, { children: t('quxiao2'), size: 'large', onClick: cancel }),
      new LmButton(bar.el, { children: t('tijiao2'), size: 'large', type: 'primary', onClick: () => this.submit() }),
    ];
    this.el = h('div', `${name} no-print`)
      .attr({ role: 'dialog', 'aria-label': t('chaxuntiaojian') })
      .children(this.#view.el, bar)
      .hide().el;
  }

  show(): void {
    this.#undo = this.form.hold();
    this.el.style.display = '';
  }

  hide(): void {
    this.el.style.display = 'none';
    this.onClose();
  }

  submit(): void {
    if (this.ask(this.#view) !== false) this.hide();
  }

  /** Back to what the form began with. */
  setData(): void {
    this.form.reset();
  }

  destroy(): void {
    this.#view.destroy();
    for (const button of this.#buttons) button.destroy();
    this.el.remove();
  }
}
