import './dialog.css';
import type { QueryParam, QueryPlan } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import { LmSegmented } from '../../widgets/choice/LmSegmented';
import { LmModal } from '../../widgets/modal/LmModal';
import { QueryPlans } from '../form/plans';
import { getLang, t } from '../texts';
import { FormView } from './FormView';
import { PlanColumn } from './planColumn';
import { QueryFace } from './QueryFace';

const MODES = ['single', 'double', 'multiple'] as const;
export type DisplayMode = (typeof MODES)[number];

const name = 'lmparams-dialog';

/** What there is of a dialog on the page. */
interface Parts {
  language: string;
  modal: LmModal;
  view: FormView;
  modes: LmSegmented<DisplayMode>;
  plans: PlanColumn;
}

/** The parameters in a dialog, beside the queries that the reader has saved. */
export class lmSearchPanel extends QueryFace {
  displayMode: DisplayMode = 'double';
  readonly #plans = new QueryPlans(this.form, (...change) => this.trigger('query-plan', ...change));
  /** Made with the first opening: few readers of a report ask for anything. */
  #parts?: Parts;
  /** Takes back what was changed since the dialog opened. */
  #undo?: () => void;

  constructor(params?: readonly QueryParam[] | null, plans?: readonly QueryPlan[] | null) {
    super(params);
    this.setQueryPlan(plans);
  }

  show(): void {
    const [form, plans] = [this.form.hold(), this.#plans.hold()];
    this.#undo = () => {
      form();
      plans();
    };
    if (this.#parts?.language !== getLang()) this.destroy();
    this.#parts ??= this.#build();
    this.#parts.modal.open();
  }

  hide(): void {
    this.#parts?.modal.close();
  }

  override setQueryPlan(plans: readonly QueryPlan[] | null | undefined): void {
    this.#plans.set(plans ?? []);
  }

  setDisplayMode(mode: string): void {
    this.displayMode = MODES.find((known) => known === mode) ?? 'double';
    if (!this.#parts) return;
    this.#parts.modes.setValue(this.displayMode);
    this.#parts.view.el.dataset.mode = this.displayMode;
  }

  /** Asks with what is chosen, and closes the dialog unless something is missing. */
  submit(): boolean {
    if (!this.#parts || this.ask(this.#parts.view) === false) return false;
    this.hide();
    return true;
  }

  /** Takes the dialog off the page. What is chosen stays. */
  destroy(): void {
    const { modal, view, modes, plans } = this.#parts ?? {};
    for (const part of [modal, view, modes, plans]) part?.destroy();
    this.#parts = undefined;
  }

  #build(): Parts {
    const view = new FormView(this.form, { hasTooltips: true, onEnter: () => this.submit() });
    view.el.dataset.mode = this.displayMode;
    const plans = new PlanColumn(this.#plans);
    const bar = h('div', `${name}_bar`).child(h('span').innerText(t('chaxuntiaojian')));
    const modes = new LmSegmented<DisplayMode>(bar.el, {
      size: 'small',
      value: this.displayMode,
      options: [
        { value: 'single', label: t('danlie') },
        { value: 'double', label: t('shuanglie') },
        { value: 'multiple', label: t('sanlie') },
      ],
      onChange: (mode) => this.setDisplayMode(mode),
    });
    const modal = new LmModal({
      title: t('chaxun'),
      content: h('div', name).children(plans.el, h('div', `${name}_side`).children(bar, view.el)).el,
      width: 920,
      centered: true,
      okText: t('chaxun'),
      cancelText: t('quxiao2'),
      onOk: () => this.submit(),
      onCancel: () => this.#undo?.(),
    });
    return { language: getLang(), modal, view, modes, plans };
  }
}
