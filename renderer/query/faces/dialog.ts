import './dialog.css';
import type { QueryParam, QueryPlan } from '../../contracts/query';
import type { Json } from '../../contracts/widget';
import { h } from '../../widgets/base/h';
import { LmSegmented } from '../../widgets/choice/LmSegmented';
import { LmModal } from '../../widgets/modal/LmModal';
import { t } from '../texts';
import { FormView } from './FormView';
import { PlanColumn } from './planColumn';
import { QueryFace } from './QueryFace';

const MODES = ['single', 'double', 'multiple'] as const;
export type DisplayMode = (typeof MODES)[number];

const name = 'lmparams-dialog';

/** The parameters in a dialog, beside the queries that the reader has saved. */
export class lmSearchPanel extends QueryFace {
  displayMode: DisplayMode = 'double';
  readonly #plans = new PlanColumn(this.form, (...change) => this.trigger('query-plan', ...change));
  /** Made with the first opening: few readers of a report ask for anything. */
  #modal?: LmModal;
  #view?: FormView;
  #modes?: LmSegmented<DisplayMode>;
  /** Takes back what was changed since the dialog opened. */
  #undo?: () => void;

  constructor(params?: readonly QueryParam[] | null, plans: readonly QueryPlan[] = []) {
    super(params);
    this.setQueryPlan(plans);
  }

  show(): void {
    const [form, plans] = [this.form.hold(), this.#plans.hold()];
    this.#undo = () => {
      form();
      plans();
    };
    this.#modal ??= this.#build();
    this.#modal.open();
  }

  hide(): void {
    this.#modal?.close();
  }

  /** The queries that the reader has saved. */
  setQueryPlan(plans: readonly QueryPlan[] | null | undefined): void {
    this.#plans.setPlans(plans ?? []);
  }

  /** Shows one saved query. */
  setPlan(plan: QueryPlan): void {
    this.setFieldsValue(plan.plan);
  }

  setData(values: readonly Json[]): void {
    this.setFieldsValue(values);
  }

  setDisplayMode(mode: string): void {
    this.displayMode = MODES.find((known) => known === mode) ?? 'double';
    this.#modes?.setValue(this.displayMode);
    if (this.#view) this.#view.el.dataset.mode = this.displayMode;
  }

  /** Asks with what is chosen, and closes the dialog unless something is missing. */
  submit(): boolean {
    if (!this.#view || this.ask(this.#view) === false) return false;
    this.hide();
    return true;
  }

  destroy(): void {
    this.#view?.destroy();
    this.#modes?.destroy();
    this.#plans.destroy();
    this.#modal?.destroy();
  }

  #build(): LmModal {
    this.#view = new FormView(this.form, { hasTooltips: true, onEnter: () => this.submit() });
    const bar = h('div', `${name}_bar`).child(h('span').innerText(t('chaxuntiaojian')));
    this.#modes = new LmSegmented<DisplayMode>(bar.el, {
      size: 'small',
      options: [
        { value: 'single', label: t('danlie') },
        { value: 'double', label: t('shuanglie') },
        { value: 'multiple', label: t('sanlie') },
      ],
      onChange: (mode) => this.setDisplayMode(mode),
    });
    const side = h('div', `${name}_side`).children(bar, this.#view.el);
    const content = h('div', name).children(this.#plans.el, side).el;
    this.setDisplayMode(this.displayMode);
    return new LmModal({
      title: t('chaxun'),
      content,
      width: 920,
      centered: true,
      okText: t('chaxun'),
      cancelText: t('quxiao2'),
      onOk: () => this.submit(),
      onCancel: () => this.#undo?.(),
    });
  }
}
