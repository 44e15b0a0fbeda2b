import type { QueryPlan } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import type { QueryForm } from './QueryForm';

export type PlanAction = 'add' | 'edit' | 'delete';

/** Asks the host to keep a change. `done` says that it has. */
export type KeepPlan = (plan: QueryPlan, action: PlanAction, done: (id?: Id) => void) => unknown;

/** Marks a plan of which only the name has changed. */
const RENAMED = '1';

/** The queries that a reader has saved of a form. They change when the host says that it has kept the change. */
export class QueryPlans {
  list: readonly QueryPlan[] = [];
  /** What the form was filled from. Nothing stands for the report's defaults. */
  selected?: QueryPlan;
  /** Draws them anew. */
  onChange?: () => void;

  constructor(
    private readonly form: QueryForm,
    private readonly keep: KeepPlan,
  ) {}

  /** Takes the saved queries. One that is marked `active` is shown. */
  set(plans: readonly QueryPlan[]): void {
    this.list = plans;
    const active = plans.find((plan) => plan.active);
    if (active) this.select(active);
    else this.#mark(this.#known(this.selected));
  }

  select(plan?: QueryPlan): void {
    this.#mark(plan);
    if (plan) this.form.showPlan(plan.plan);
    else this.form.reset();
  }

  /** Notes which one is selected. The returned function selects it again. */
  hold(): () => void {
    const { selected } = this;
    return () => this.#mark(this.#known(selected));
  }

  /** Keeps what is chosen under a new name. */
  add(name: string): void {
    const plan: QueryPlan = { name, plan: this.#values };
    this.keep(plan, 'add', (id) => {
      this.list = [...this.list, { ...plan, id }];
      this.onChange?.();
    });
  }

  /** Keeps what is chosen in the selected one. */
  save(): void {
    this.#edit({ plan: this.#values });
  }

  rename(name: string): void {
    this.#edit({ name, Ftype: RENAMED });
  }

  remove(): void {
    const plan = this.selected;
    if (!plan) return;
    this.keep(plan, 'delete', () => {
      this.list = this.list.filter((other) => other !== plan);
      if (this.selected === plan) this.select();
      else this.onChange?.();
    });
  }

  get #values(): Json[] {
    return this.form.collect('plan').values.map(({ name, value, styleType }) => ({ name, value, styleType }));
  }

  #edit(change: Partial<QueryPlan>): void {
    const old = this.selected;
    if (!old) return;
    const { active: _active, Ftype: _kind, ...kept } = old;
    const changed = { ...kept, ...change };
    this.keep(changed, 'edit', () => {
      this.list = this.list.map((plan) => (plan === old ? changed : plan));
      this.#mark(this.selected === old ? changed : this.selected);
    });
  }

  /** The plan as it is now. */
  #known(plan: QueryPlan | undefined): QueryPlan | undefined {
    return plan && this.list.find(({ id }) => id === plan.id);
  }

  #mark(plan: QueryPlan | undefined): void {
    this.selected = plan;
    this.onChange?.();
  }
}
