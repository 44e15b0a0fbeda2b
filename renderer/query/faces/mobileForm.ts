import type { QueryParam } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import { LmButton } from '../../widgets/button/LmButton';
import { getLang, t } from '../texts';
import { FormView } from './FormView';
import { QueryFace } from './QueryFace';

const name = 'lmparams-sheet';

/** The parameters on a phone: one below the other on the whole screen, the buttons in reach of the thumb. @public */
export class moblieToolbarForm extends QueryFace {
  readonly el = h('div', `${name} no-print`).attr('role', 'dialog').hide().el;
  #view?: FormView;
  #language = '';
  /** Takes back what was changed since the form opened. */
  #undo?: () => void;

  constructor(
    params: readonly QueryParam[],
    private readonly onClose: () => void,
  ) {
    super(params);
  }

  show(): void {
    this.#undo = this.form.hold();
    if (this.#language !== getLang()) this.#build();
    this.el.style.display = '';
  }

  hide(): void {
    this.el.style.display = 'none';
    this.onClose();
  }

  submit(): void {
    if (this.#view && this.ask(this.#view) !== false) this.hide();
  }

  /** Back to what the form began with. */
  override setData(): void {
    this.form.reset();
  }

  destroy(): void {
    this.#view?.destroy();
    this.el.remove();
  }

  #build(): void {
    this.#language = getLang();
    this.#view?.destroy();
    this.#view = new FormView(this.form, { isPhone: true, onEnter: () => this.submit() });
    const bar = h('div', `${name}_buttons`);
    const cancel = () => {
      this.#undo?.();
      this.hide();
    };
    new LmButton(bar.el, { children: t('quxiao2'), size: 'large', onClick: cancel });
    new LmButton(bar.el, { children: t('tijiao2'), size: 'large', type: 'primary', onClick: () => this.submit() });
    this.el.replaceChildren(this.#view.el, bar.el);
    this.el.ariaLabel = t('chaxuntiaojian');
  }
}
