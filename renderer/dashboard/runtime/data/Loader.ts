import { chartshow } from '../../../charts/core/base/chartshow';
import type { TriggerMode } from '../../../charts/core/data/FilterContext';
import type { DataSource, WidgetFilter } from '../../../contracts/dashboard';
import type { QueryParamValue } from '../../../contracts/query';
import type { DataBinding, DataBlock, FilterParameter } from '../../../contracts/widget';
import { formatDate } from '../../../kernel/dates';
import { mentionsIn, withSourceNames } from '../../../kernel/sheetFields';
import { sourceOf, unlistedSource } from '../../records/widget';
import {
  collectFilters,
  drivenWidgets,
  type FiltersByWidget,
  fieldParametersOf,
  isFilterControl,
  parametersOf,
  type RequestParameter,
} from '../routing/filters';
import type { LinkedFilter } from '../routing/linkage';
import type { RuntimeWidget, RuntimeWidgets } from '../widget';
import { CannotAsk } from './CannotAsk';
import { ColumnMetadataService } from './metadata';
import { columnFilter, getRequestParams, isOnServer, isStored, withParameters } from './parameters';
import type { Answers, Requests } from './requests';

export interface LoadHost {
  readonly charts: RuntimeWidgets;
  readonly requests: Requests;
  /** What is saved of the binding of a widget: its dataset, and how many rows it takes. */
  bindingOf(widget: RuntimeWidget): DataBinding & { preview_row?: unknown; row?: unknown };
  /** The values of the page's address among the parameters. */
  withAddress(params: readonly RequestParameter[]): RequestParameter[];
  /** Settles when the widget can draw. */
  canDraw(widget: RuntimeWidget): Promise<void>;
  /** What choices in other widgets ask of a widget. */
  linkedQuestions(widget: RuntimeWidget): WidgetFilter[];
  /** The host's own rows for a widget. */
  hostRows(widget: RuntimeWidget, filters: readonly WidgetFilter[]): Promise<DataBlock> | undefined;
  /** What choices in other widgets leave of these rows. */
  linkedFilters(widget: RuntimeWidget, rows: DataBlock, controlled: readonly FilterParameter[]): LinkedFilter[];
  /** Says over a widget which choices in others narrow it: in these, or in all that it was asked with. */
  nameChoices(widget: RuntimeWidget, sources?: readonly string[]): void;
  showsCover(widget: RuntimeWidget): boolean;
  /** Asks for the rows of these widgets again. */
  reload(widgets: readonly RuntimeWidget[]): void;
  /** Whether something in the dashboard may mean a column by this name. */
  mentions(name: string): boolean;
  /** Tells the reader why rows did not come. */
  announceLoss(reason: string): void;
  /** Takes back what was chosen in the widgets. */
  clearLinkage(): void;
  /** Tells linked widgets what the selector bar of a widget says now that it has new rows. */
  followBar(widget: RuntimeWidget): void;
}

interface Load {
  mode: TriggerMode;
  params: readonly RequestParameter[];
  filters: FiltersByWidget;
  /** Widgets that have to wait for the controls get the answer that others had before. */
  answers: Answers;
  /** A person who waits for it hears, once, that rows did not come. */
  notice: { isDue: boolean };
}

/** The last time that a widget was asked for rows. Older answers don't count. */
interface Attempt {
  /** Settles whoever waits for it: with the next attempt, or at once when the widget is gone. */
  leave(next?: Promise<void>): void;
}

interface Asked {
  question: string;
  /** Absent: the dashboard loads the widget itself. */
  own?: Promise<DataBlock>;
}

interface Reply {
  rows: DataBlock;
  /** The host brought them, filtered already. */
  isOwn: boolean;
  controlled: FilterParameter[];
  /** Those of the controls. */
  filters: readonly WidgetFilter[];
  /** What was asked for. */
  question: string;
  at: Date;
}

const NO_FILTERS: FiltersByWidget = new Map();

const isBlock = (answer: DataBlock | null | undefined): answer is DataBlock =>
  Array.isArray(answer?.columns) && Array.isArray(answer.data);

/** Why asking again would change nothing, as a host knows it. */
function refusalOf(error: unknown): string | undefined {
  if (error instanceof CannotAsk) return error.message;
  const status = (error as { response?: { status?: number } } | null)?.response?.status;
  return status === 403 ? chartshow.t('meiyoushujuquanxian') : undefined;
}

/** Brings the widgets of a dashboard their rows. */
export class Loader {
  sources: readonly DataSource[] = [];
  readonly metadata = new ColumnMetadataService((id) => {
    const isOf = (widget: RuntimeWidget) => String(this.#sourceOf(widget)?.id) === String(id);
    this.host.reload(Object.values(this.host.charts).filter(isOf));
  });
  /** Until the first query of a dashboard that waits for one, only the controls get their options. */
  waitsForQuery = false;
  /** The values of the query panel, which all loads carry until the next query; none before the first one. */
  submitted?: readonly QueryParamValue[];
  /** A query of the panel stands alone until a control or a button is used again. */
  #isPanelAlone = false;
  /** The controls whose initial value is known. Before that they say nothing. */
  readonly #knownControls = new WeakSet<RuntimeWidget>();
  /** The first question settles the initial value of a control. */
  readonly #asked = new WeakSet<RuntimeWidget>();
  readonly #attempts = new Map<RuntimeWidget, Attempt>();
  /** The last rows of each widget, which may still wait to be drawn, and what controls and panel leave of them. */
  readonly #replies = new WeakMap<RuntimeWidget, Reply>();
  /** Widgets whose last question has no answer. */
  readonly #lost = new Set<RuntimeWidget>();
  /** Widgets that don't show yet what was asked for. */
  readonly #waiting = new Map<RuntimeWidget, Promise<void>>();

  constructor(private readonly host: LoadHost) {}

  isLoading(widget: RuntimeWidget): boolean {
    return this.#attempts.has(widget);
  }

  get lost(): RuntimeWidget[] {
    return [...this.#lost];
  }

  /** Settles when all widgets show what was asked for, or say that they can't. Answers whether none had to. */
  async answered(): Promise<boolean> {
    while (this.#waiting.size > 0) await Promise.all(this.#waiting.values());
    return this.lost.every((widget) => isFilterControl(widget) || this.#replies.has(widget));
  }

  /** Loads widgets, or all of them, in the way that suits the cause. */
  async load(mode: TriggerMode, given: readonly RequestParameter[] = [], widgets?: readonly RuntimeWidget[]) {
    const params = this.host.withAddress(withParameters(given, getRequestParams(this.submitted).apiParams));
    const all = widgets ?? Object.values(this.host.charts);
    const controls = Object.values(this.host.charts).filter(isFilterControl);
    const driven = drivenWidgets(controls);
    const answers: Answers = new Map();
    const notice = { isDue: mode !== 'refresh' || !widgets };
    const read = (some: readonly RuntimeWidget[], filters = this.#filtersInForce(controls)) =>
      Promise.all(some.map((widget) => this.#read(widget, { mode, params, filters, answers, notice })));

    const isFirstQuery = this.waitsForQuery && (mode === 'search' || mode === 'searchPanel');
    if (isFirstQuery) this.waitsForQuery = false;
    if (mode === 'searchPanel') {
      this.#isPanelAlone = true;
      // A choice that no longer counts would be read as one that does.
      for (const control of controls) control.clear?.();
    } else if (mode !== 'refresh') this.#isPanelAlone = false;

    const isDriven = ({ id }: RuntimeWidget) => driven.has(id);
    const charts = this.waitsForQuery ? [] : all.filter((widget) => !isFilterControl(widget));
    const ownControls = all.filter(isFilterControl);
    // What a control offers may depend on others.
    const narrowed = ownControls.filter(isDriven);
    const readDriven = async () => {
      await read(narrowed);
      await read(charts.filter(isDriven));
    };

    if (mode === 'init') {
      const free = read(
        charts.filter((widget) => !isDriven(widget)),
        NO_FILTERS,
      );
      const later = read(ownControls, NO_FILTERS).then(readDriven);
      for (const widget of charts) if (isDriven(widget) && !this.#replies.has(widget)) this.#wait(widget, later);
      await Promise.all([free, later]);
    } else if (mode === 'search') {
      const free = isFirstQuery ? charts.filter((widget) => !isDriven(widget)) : [];
      await Promise.all([read(free), readDriven()]);
    } else if (mode === 'reset') {
      for (const control of controls) control.reSetDefault?.();
      this.host.clearLinkage();
      // Their defaults are those among all options.
      await read(narrowed, NO_FILTERS);
      for (const control of narrowed) control.reSetDefault?.();
      await readDriven();
    } else if (ownControls.every((control) => this.#knownControls.has(control))) {
      await read([...ownControls, ...charts]);
    } else {
      // New controls first have to know what they begin with.
      const later = read(ownControls).then(async () => void (await read(charts)));
      for (const widget of charts) this.#wait(widget, later);
      await later;
    }
  }

  #filtersInForce(controls: readonly RuntimeWidget[]): FiltersByWidget {
    if (this.#isPanelAlone) return NO_FILTERS;
    return collectFilters(
      controls.filter((control) => this.#knownControls.has(control)),
      (control) => this.#valueOf(control),
    );
  }

  /** A control that was used says what it shows, and no longer what it began with. */
  heard(control: RuntimeWidget): void {
    this.#knownControls.add(control);
    this.#asked.add(control);
  }

  #valueOf(control: RuntimeWidget) {
    if (this.#asked.has(control)) return control.getCurrentValue?.();
    this.#asked.add(control);
    return control.getValue?.(false);
  }

  /** Nobody waits any longer for a widget that is gone. */
  forget(widget: RuntimeWidget): void {
    this.#attempts.get(widget)?.leave();
    this.#attempts.delete(widget);
    this.#lost.delete(widget);
    this.#waiting.delete(widget);
  }

  #read(widget: RuntimeWidget, load: Load): Promise<void> {
    let leave!: Attempt['leave'];
    const left = new Promise<void>((resolve) => {
      leave = resolve;
    });
    const attempt: Attempt = { leave };
    const previous = this.#attempts.get(widget);
    this.#attempts.set(widget, attempt);
    const { data_id, data_name } = widget.dataConfig;
    const filters = load.filters.get(widget.id) ?? [];
    const linked = this.host.linkedQuestions(widget);
    const own = this.#askHost(widget, [...filters, ...linked]);
    const source = widget.extensions.adHocSource?.question;
    // Rows that the dashboard loads itself are the same whatever is chosen in other widgets.
    const asked = [data_id, data_name, source, load.params, filters, this.submitted, own ? linked : []];
    const question = JSON.stringify(asked);
    const done = Promise.race([this.#answer(widget, load, attempt, { question, own }), left]);
    previous?.leave(done);
    if (!isFilterControl(widget) && this.#replies.get(widget)?.question !== question) this.#wait(widget, done);
    return done;
  }

  #askHost(widget: RuntimeWidget, filters: readonly WidgetFilter[]): Promise<DataBlock> | undefined {
    try {
      return this.host.hostRows(widget, filters);
    } catch (error) {
      return Promise.reject(error);
    }
  }

  #wait(widget: RuntimeWidget, done: Promise<void>): void {
    const { dataset } = widget.targetEl.el;
    dataset.waiting = '';
    const end = done.finally(() => {
      if (this.#waiting.get(widget) !== end) return;
      this.#waiting.delete(widget);
      delete dataset.waiting;
    });
    this.#waiting.set(widget, end);
  }

  async #answer(widget: RuntimeWidget, load: Load, attempt: Attempt, { question, own }: Asked): Promise<void> {
    const isNewest = () => this.#attempts.get(widget) === attempt && !widget._destroyed;
    const hasCover = this.host.showsCover(widget);
    if (hasCover) widget.openLoading();
    try {
      const filters = load.filters.get(widget.id) ?? [];
      const rows = own ? await own : await this.#request(widget, load, filters);
      await this.host.canDraw(widget);
      if (!isNewest()) return;
      if (isBlock(rows)) {
        this.#lost.delete(widget);
        await this.#apply(widget, rows, load.mode, question, filters, own !== undefined);
      } else {
        // Controls have to know their value also where there is nothing to choose from.
        if (isFilterControl(widget) && !this.#knownControls.has(widget)) await widget.update(null);
        if (rows !== null) await this.#lose(widget, load, question);
        else await this.#dropRows(widget);
      }
    } catch (error) {
      console.warn(`[Dashboard] ${widget.definitions.type} ${widget.id}:`, error);
      if (isNewest()) await this.#lose(widget, load, question, refusalOf(error));
    } finally {
      if (isFilterControl(widget)) this.#knownControls.add(widget);
      if (hasCover && isNewest()) widget.closeLoading();
      if (this.#attempts.get(widget) === attempt) this.#attempts.delete(widget);
    }
  }

  /** Rows that came before stay while they answer the same question, and tell their age. Any others would be wrong. */
  async #lose(widget: RuntimeWidget, { notice }: Load, question: string, why?: string): Promise<void> {
    this.#lost.add(widget);
    const binding = this.host.bindingOf(widget);
    const source = sourceOf(binding, this.sources)?.id ?? binding.data_id;
    const refusal = source ? this.host.requests.refusal(source) : undefined;
    const reason = why ?? chartshow.t(refusal ?? 'shujumeiyoujiazai');
    const known = this.#replies.get(widget);
    const isKept = !why && !refusal && known?.question === question;
    if (isFilterControl(widget) || isKept) {
      if (isKept && !isFilterControl(widget)) tellAge(widget, known.at);
      if (notice.isDue) this.host.announceLoss(reason);
      notice.isDue = false;
      return;
    }
    if (known) {
      this.#replies.delete(widget);
      tellAge(widget);
      this.host.nameChoices(widget, []);
      await widget.update(null, null);
    }
    // Others may have come meanwhile.
    if (this.#lost.has(widget)) widget.errorRender(null, reason);
  }

  /** Nobody has the dataset any more. Rows that came before would pass for those of today. */
  async #dropRows(widget: RuntimeWidget): Promise<void> {
    const isBound = Boolean(this.host.bindingOf(widget).data_name) && !isFilterControl(widget);
    const hasOwnRows = !this.#replies.has(widget) && widget.getData().data.length > 0;
    if (!isBound || hasOwnRows) return;
    this.#replies.delete(widget);
    await widget.update(null, null);
    widget.errorRender(2);
  }

  #sourceOf(widget: RuntimeWidget): DataSource | undefined {
    const binding = this.host.bindingOf(widget);
    return sourceOf(binding, this.sources) ?? unlistedSource(binding);
  }

  /** Nothing to ask for gives null. Asks for the rows, and beside them for the calculated columns, which the widget gets first. */
  async #request(widget: RuntimeWidget, { params, answers }: Load, filters: readonly WidgetFilter[]) {
    const { preview_row, row } = this.host.bindingOf(widget);
    const source = this.#sourceOf(widget);
    if (!source || !(isStored(source) || isOnServer(source))) return null;
    const own = parametersOf(filters);
    const asked = [...own, ...params.filter(({ name }) => !own.some((parameter) => parameter.name === name))];
    const rows = await this.rowsOf(source, asked, Number(preview_row ?? row) || 0, answers);
    if (isOnServer(source) && isBlock(rows)) await this.metadata.applyToCharts([widget], source.id);
    return rows;
  }

  /** The rows of a dataset, by all names of its columns that the dashboard may mean. */
  async rowsOf(source: DataSource, ...question: [params?: readonly RequestParameter[], row?: number, known?: Answers]) {
    if (isOnServer(source)) this.metadata.ask(source.id);
    const rows = await this.host.requests.read(source, ...question);
    if (!isOnServer(source) || !isBlock(rows)) return rows;
    const { rowColumns, formulaColumns } = await this.metadata.getMetadata(source.id);
    const isInFormula = mentionsIn(formulaColumns);
    const isMeant = (name: string) => this.host.mentions(name) || isInFormula(name);
    return withSourceNames(rows, rowColumns, isMeant);
  }

  async #apply(
    widget: RuntimeWidget,
    rows: DataBlock,
    mode: TriggerMode,
    question: string,
    filters: readonly WidgetFilter[],
    isFiltered: boolean,
  ): Promise<void> {
    const asked = getRequestParams(this.submitted).jsonParams.flatMap(columnFilter);
    const controlled = isFiltered
      ? []
      : [...fieldParametersOf(filters), ...asked.filter(({ name }) => rows.columns.includes(name))];
    this.#replies.set(widget, { rows, isOwn: isFiltered, controlled, filters, question, at: new Date() });
    tellAge(widget);
    if (rows.isCut) widget.targetEl.el.dataset.asOf = chartshow.t('jinqianjihang', { count: rows.data.length });
    // Some causes empty the filters of a widget, so the new ones come after them.
    widget.dataHandler.setTriggerMode(mode);
    if (isFiltered) {
      this.#setFilters(widget, []);
      this.host.nameChoices(widget);
    } else this.#narrow(widget, rows, controlled);
    widget.setMaskedColumns(rows.masked_columns);
    await widget.update(null, rows);
    // Rows that a choice elsewhere has asked for move no bar that others follow: two of these could go on for ever.
    if (mode !== 'linkage') this.host.followBar(widget);
  }

  /** What the controls said when a widget got its rows. They may say something else by now. */
  filtersOf(widget: RuntimeWidget): readonly WidgetFilter[] {
    return this.#replies.get(widget)?.filters ?? [];
  }

  /** Whether other rows have to come when somebody chooses something in a linked widget. */
  isAskedAnew(widget: RuntimeWidget): boolean {
    return this.#replies.get(widget)?.isOwn ?? true;
  }

  #setFilters(widget: RuntimeWidget, filters: FilterParameter[]): void {
    widget.setFilterParams(filters.length > 0 ? filters : null, false);
  }

  #narrow(widget: RuntimeWidget, rows: DataBlock, controlled: readonly FilterParameter[]): void {
    const linked = this.host.linkedFilters(widget, rows, controlled);
    this.#setFilters(widget, [...controlled, ...linked.map(({ filter }) => filter)]);
    this.host.nameChoices(
      widget,
      linked.map(({ source }) => source),
    );
  }

  /** Shows what choices in other widgets leave of the rows that widgets have. */
  refilter(widgets: readonly RuntimeWidget[]): void {
    for (const widget of widgets) {
      if (this.#lost.has(widget) && !this.#replies.has(widget)) continue; // it says so
      const { rows, controlled } = this.#replies.get(widget) ?? { rows: widget.getData(), controlled: [] };
      this.#narrow(widget, rows, controlled);
      void widget.update(null);
    }
  }
}

/** Of when the rows of a widget are, where newer ones were asked for in vain. */
function tellAge({ targetEl: { el } }: RuntimeWidget, at?: Date): void {
  if (!at) return void delete el.dataset.asOf;
  const isToday = at.toDateString() === new Date().toDateString();
  el.dataset.asOf = chartshow.t('shujujiezhi', { time: formatDate(at, isToday ? 'HH:mm' : 'yyyy-MM-dd HH:mm') });
}
