import type { QueryPlan } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { DELETE_OUTLINED_SVG, DOWN_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmDropdown } from '../../widgets/dropdown/LmDropdown';
import { LmInput } from '../../widgets/input/LmInput';
import { LmModal } from '../../widgets/modal/LmModal';
import { planValues } from '../form/plans';
import type { QueryForm } from '../form/QueryForm';
import { type TextKey, t } from '../texts';
import type { PlanAction } from './QueryFace';

type KeepPlan = (plan: QueryPlan, action: PlanAction, done: (id?: Id) => void) => unknown;

const name = 'lmparams-plans';

/** Marks a plan of which only the name has changed. */
const RENAMED = '1';

/**
 * The queries that a reader has saved, and the report's own defaults. The host keeps them: the list changes when it says
 * that it has.
 */
export class PlanColumn {
  readonly el: HTMLElement;
  #plans: readonly QueryPlan[] = [];
  /** Nothing stands for the report's defaults. */
  #selected?: QueryPlan;
  readonly #defaults: ElementWrapper;
  readonly #list = h('div', `${name}_list`);
  readonly #save: LmDropdown;
  readonly #ofOwn: LmButton[];

  constructor(
    private readonly form: QueryForm,
    private readonly keep: KeepPlan,
  ) {
    const bar = h('div', `${name}_bar`);
    const button = (text: TextKey, markup: string, onClick: () => void, danger = false) => {
      const made = new LmButton(bar.el, { type: 'text', size: 'small', icon: icon(markup), danger, onClick });
      h(made.rootElement).attr({ title: t(text), 'aria-label': t(text) });
      return made;
    };
    const save = h('button', 'lm-btn lm-btn-sm lm-btn-color-primary lm-btn-variant-outlined').attr('type', 'button');
    save.children(h('span').innerText(t('baocun')), icon(DOWN_OUTLINED_SVG));
    this.#save = new LmDropdown(bar.el, {
      children: save.el,
      onClick: ({ key }) =>
        key === 'save' ? this.#keepValues() : this.#askName('lingcunwei', '', (text) => this.#add(text)),
    });
    this.#ofOwn = [
      button('zhongmingming', EDIT_OUTLINED_SVG, () => this.#rename()),
      button('shanchu', DELETE_OUTLINED_SVG, () => this.#delete(), true),
    ];
    this.#defaults = this.#item(t('morenfangan'), () => this.#select(undefined));
    this.el = h('div', name).children(
      bar,
      h('div', `${name}_title`).innerText(t('gonggongfangan')),
      h('div', `${name}_list`).child(this.#defaults),
      h('div', `${name}_title`).innerText(t('wodefangan')),
      this.#list,
    ).el;
    this.#draw();
  }

  /** Takes the saved queries. One that is marked `active` is shown. */
  setPlans(plans: readonly QueryPlan[]): void {
    this.#plans = plans;
    const active = plans.find((plan) => plan.active);
    if (active) this.#select(active);
    else this.#mark(this.#known(this.#selected));
  }

  /** Notes which one is selected. The returned function selects it again. */
  hold(): () => void {
    const selected = this.#selected;
    return () => this.#mark(this.#known(selected));
  }

  destroy(): void {
    this.#save.destroy();
    for (const button of this.#ofOwn) button.destroy();
    this.el.remove();
  }

  /** The plan as it is now. */
  #known(plan: QueryPlan | undefined): QueryPlan | undefined {
    return plan && this.#plans.find(({ id }) => id === plan.id);
  }

  #select(plan: QueryPlan | undefined): void {
    this.#mark(plan);
    if (plan) this.form.showPlan(plan.plan);
    else this.form.reset();
  }

  #mark(plan: QueryPlan | undefined): void {
    this.#selected = plan;
    this.#draw();
  }

  #draw(): void {
    const isOwn = this.#selected !== undefined;
    this.#defaults.active(!isOwn, 'plan_item_active');
    this.#list.el.replaceChildren(
      ...this.#plans.map((plan) => {
        const item = this.#item(plan.name, () => this.#select(plan));
        return item.active(plan === this.#selected, 'plan_item_active').el;
      }),
    );
    const saveAs = { key: 'saveAs', label: t('lingcunwei') };
    this.#save.setItems(isOwn ? [{ key: 'save', label: t('baocun') }, saveAs] : [saveAs]);
    for (const button of this.#ofOwn) button.setDisabled(!isOwn);
  }

  #item(text: string, choose: () => void): ElementWrapper {
    return h('button', `${name}_item`).attr({ type: 'button', title: text }).innerText(text).on('click', choose);
  }

  #add(text: string): void {
    const plan: QueryPlan = { name: text, plan: planValues(this.form) };
    this.keep(plan, 'add', (id) => {
      this.#plans = [...this.#plans, { ...plan, id: id ?? plan.id }];
      this.#draw();
    });
  }

  #keepValues(): void {
    if (this.#selected) this.#change(this.#selected, { plan: planValues(this.form) });
  }

  #rename(): void {
    const plan = this.#selected;
    if (plan) this.#askName('zhongmingming', plan.name, (text) => this.#change(plan, { name: text, Ftype: RENAMED }));
  }

  #change(old: QueryPlan, change: Partial<QueryPlan>): void {
    const { active: _active, Ftype: _kind, ...kept } = old;
    const changed = { ...kept, ...change };
    this.keep(changed, 'edit', () => {
      this.#plans = this.#plans.map((plan) => (plan === old ? changed : plan));
      this.#mark(this.#selected === old ? changed : this.#selected);
    });
  }

  #delete(): void {
    const plan = this.#selected;
    if (!plan) return;
    const remove = () => {
      this.keep(plan, 'delete', () => {
        this.#plans = this.#plans.filter((other) => other !== plan);
        if (this.#selected === plan) this.#select(undefined);
        else this.#draw();
      });
    };
    LmModal.confirm({
      title: t('tishi'),
      content: t('shanchufanganqueren'),
      okText: t('queding'),
      cancelText: t('quxiao'),
      onOk: remove,
    });
  }

  #askName(title: TextKey, text: string, done: (text: string) => void): void {
    const row = h('div', `${name}_name`).child(h('span').innerText(t('fanganmingcheng')));
    const finish = () => {
      const entered = input.getValue().trim();
      if (entered) done(entered);
      modal.close();
    };
    const onPressEnter = (event: Event) => {
      event.preventDefault(); // the key would go on to the button that gets the focus back
      finish();
    };
    const input = new LmInput(row.el, { value: text, placeholder: t('qingshuru'), onPressEnter });
    input.nativeElement.autocomplete = 'off';
    const modal = new LmModal({
      title: t(title),
      content: row.el,
      width: 400,
      centered: true,
      okText: t('queding2'),
      cancelText: t('quxiao2'),
      open: true,
      onOk: finish,
      afterClose: () => modal.destroy(),
    });
    input.focus();
    input.select();
  }
}
