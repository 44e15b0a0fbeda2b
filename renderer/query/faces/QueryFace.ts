import type { QueryOption, QueryParam, QueryParamValue, QueryPlan } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import { EventRegistry } from '../../widgets/base/events';
import type { OptionLoader } from '../form/association';
import type { SheetResult } from '../form/options';
import type { KeepPlan } from '../form/plans';
import { QueryForm } from '../form/QueryForm';
import { t } from '../texts';
import type { FormView } from './FormView';

interface FaceEvents {
  /** The reader asks. A promise that the host returns shows how long the answer takes. */
  submit: (values: QueryParamValue[]) => unknown;
  /** A saved query is to be kept, changed or deleted; `done` says that it was. */
  'query-plan': KeepPlan;
}

/** What dialog, panel and phone form are for their hosts. */
export abstract class QueryFace extends EventRegistry<FaceEvents> {
  /** Reads the rows of a dataset for lists that depend on other parameters. Hosts set it. */
  getBiData?: OptionLoader;
  readonly form: QueryForm;

  constructor(params: readonly QueryParam[] | null | undefined) {
    super();
    this.form = new QueryForm(params ?? [], { load: (...question) => this.getBiData?.(...question) });
  }

  /** What is chosen now. */
  getData(): QueryParamValue[] {
    return this._submit();
  }

  /** The same without asking anything, also as a saved query keeps it. */
  _submit(isPlan = false): QueryParamValue[] {
    return this.form.collect(isPlan ? 'plan' : 'read').values;
  }

  getCurrentOptions(id: Id): readonly QueryOption[] {
    return this.form.items.find(({ param }) => String(param.id) === String(id))?.options ?? [];
  }

  setSheetData(results: readonly SheetResult[] = []): void {
    this.form.setSheetData(results);
  }

  /** Shows the values of a saved query. */
  setFieldsValue(values: readonly Json[]): void {
    this.form.showPlan(values);
  }

  setData(values: readonly Json[]): void {
    this.setFieldsValue(values);
  }

  setPlan(plan: QueryPlan): void {
    this.setFieldsValue(plan.plan);
  }

  /** Takes the reader's saved queries, of which one may be marked to be shown. */
  setQueryPlan(plans: readonly QueryPlan[] | null | undefined): void {
    const active = plans?.find((plan) => plan.active);
    if (active) this.setPlan(active);
  }

  /** Asks with what is chosen. False: something is missing, and the reader hears of it. */
  protected ask(view: FormView): unknown {
    const { values, missing } = this.form.collect('submit');
    const { wrong } = this.form;
    if (wrong) {
      view.refuse(wrong, t('xuyaoshuzi', { name: wrong.name }));
      return false;
    }
    if (missing.length === 0) return this.trigger('submit', values);
    view.refuse(missing[0], t('youbixuanxiangweitianxie'));
    // Boxes to tick are there without being opened.
    for (const { id } of missing) if (id !== undefined) void this.form.openOptions(id);
    return false;
  }
}
