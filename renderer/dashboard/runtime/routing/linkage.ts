import { chartshow } from '../../../charts/core/base/chartshow';
import { getColumnName } from '../../../charts/core/base/texts';
import { conditionTest } from '../../../charts/core/data/conditions';
import { fieldType, format } from '../../../charts/core/data/format/format';
import { SELECTALLVALUE } from '../../../charts/core/data/selectors';
import { isparticipatelinkage } from '../../../charts/core/draw/linkage';
import type { LinkageSelection, RelationMaps, WidgetFilter } from '../../../contracts/dashboard';
import {
  type BoundField,
  type DataBlock,
  FieldType,
  type FilterParameter,
  type Id,
  type Json,
} from '../../../contracts/widget';
import { CompareType, StrFilterType } from '../../../kernel/conditions';
import type { Named } from '../../../widgets/conditions/operators';
import type { RuntimeWidget, RuntimeWidgets } from '../widget';
import { showChoices } from './choices';
import { isFilterControl } from './filters';

/** A chosen value, with what its widget knows of the field. */
type Chosen = LinkageSelection['indexs'][number] & { type?: FieldType | '' | null; text?: string };

type MeantChoice = Chosen & { type: FieldType };

interface Selection {
  indexs: Chosen[];
  /** Its widget shows already what it is. */
  isShown?: boolean;
  /** The selector bar of the widget goes on saying it. */
  isKept?: boolean;
}

/** What a choice in another widget leaves of the rows of this one. */
export interface LinkedFilter {
  filter: FilterParameter;
  source: string;
}

export interface LinkageHost {
  readonly charts: RuntimeWidgets;
  /** Shows the rows that are left in these widgets. */
  refilter(widgets: readonly RuntimeWidget[]): void;
  announce(change: LinkageSelection & { isClear: boolean; conditions: Json[] }): void;
}

/** The click event by which a widget filters others. */
const LINKAGE = 1;

/** What was chosen in one widget filters others, as the relations of the dashboard say, until it is taken back. */
export class LinkageRouter {
  #routes: RelationMaps['crossFilters'];
  readonly #selections = new Map<string, Chosen[]>();
  /** What the selector bars say in which somebody has chosen, by widget. */
  readonly #bars = new Map<string, Chosen[]>();
  /** The widgets in which something is chosen that narrows a widget. */
  readonly #narrowedBy = new WeakMap<RuntimeWidget, ReadonlySet<string>>();

  constructor(
    private readonly host: LinkageHost,
    routes: RelationMaps['crossFilters'],
  ) {
    this.#routes = routes;
  }

  updateRoutes(routes: RelationMaps['crossFilters']): void {
    this.#routes = routes;
  }

  /**
   * The same point clicked again takes the choice back, but for what the selector bar of the widget says. Of that the widget
   * shows the rows that hold all of it, and so do the others. A selector control always says all that it shows.
   */
  select(source: RuntimeWidget, { indexs, isShown, isKept }: Selection): void {
    if (isKept) this.#bars.set(source.id, barOf(source));
    const chosen = isKept ? [] : meant(indexs);
    const previous = this.#selections.get(source.id);
    const isAgain = !isFilterControl(source) && previous !== undefined && sameValues(previous, chosen);
    if (isAgain && isShown) return; // a carousel over a single mark, or over one that was clicked
    this.#choose(source, isAgain || chosen.length === 0 ? (this.#bars.get(source.id) ?? []) : chosen, isShown);
  }

  /** The selector bar of a widget says something else when its new rows lack what was chosen there. */
  followBar(source: RuntimeWidget): void {
    const told = this.#bars.get(source.id);
    if (told && !sameValues(told, barOf(source))) this.select(source, { indexs: [], isKept: true });
  }

  #choose({ id }: RuntimeWidget, chosen: Chosen[], isShown?: boolean): void {
    if (chosen.length > 0) this.#selections.set(id, chosen);
    else if (!this.#selections.delete(id)) return;
    this.host.refilter(this.#targetsOf(id));
    this.#tell(id, isShown);
  }

  #drop(source: RuntimeWidget): void {
    this.#bars.delete(source.id);
    this.#choose(source, []);
  }

  /** Lets the chosen marks stand out, and tells the host of the choice. */
  #tell(id: string, isShown = false): void {
    const chosen = this.#selections.get(id) ?? [];
    const source = this.host.charts[id];
    if (source && !isFilterControl(source)) source.markChosen(isShown ? [] : chosen);
    this.host.announce({
      id,
      isClear: chosen.length === 0,
      indexs: chosen.map((own) => ({ id, field: own.realname ?? own.name, ...own })),
      conditions: chosen.map(({ value }) => ({ value })),
    });
  }

  clear(): void {
    const sources = [...this.#selections.keys()];
    const targets = new Set(sources.flatMap((id) => this.#targetsOf(id)));
    this.#selections.clear();
    this.#bars.clear();
    if (targets.size > 0) this.host.refilter([...targets]);
    for (const id of sources) this.#tell(id);
  }

  /** A widget that is gone no longer filters the others. */
  forget(id: string): void {
    this.#bars.delete(id);
    if (!this.#selections.delete(id)) return;
    this.host.refilter(this.#targetsOf(id));
    this.#tell(id);
  }

  /** What was chosen on another level can't be seen any more, unless the selector bar of the widget says it. */
  leaveLevel(source: RuntimeWidget): void {
    if (this.#selections.get(source.id) !== this.#bars.get(source.id)) this.select(source, { indexs: [] });
  }

  /**
   * Names over a widget the choices in others that narrow it, each with a button that takes it back. Controls say
   * themselves what is chosen in them. Without `sources` all choices count that ask anything of the widget.
   */
  nameChoices(widget: RuntimeWidget, sources?: readonly string[]): void {
    const named = new Set(sources ?? Array.from(this.#choicesFor(widget), ({ source }) => source));
    this.#narrowedBy.set(widget, named);
    const choices = [...named].flatMap((id) => {
      const source = this.host.charts[id];
      if (!source || isFilterControl(source)) return [];
      return { text: this.#textOf(source), drop: () => this.#drop(source) };
    });
    showChoices(widget, choices);
  }

  #textOf(source: RuntimeWidget): string {
    const texts = this.#wordsOf(source).map((choice) => chartshow.t('xuanzhongzhi', { ...choice }));
    return texts.join(chartshow.t('dunhao'));
  }

  #wordsOf({ id }: RuntimeWidget): Named<string>[] {
    return (this.#selections.get(id) ?? []).map(({ name, value, text }) => {
      const field = this.#fieldOf(id, name);
      const shown = text ?? String((field ? format(field, value) : value) ?? '');
      return { name: field ? getColumnName(field) : name, value: shown };
    });
  }

  /** What is chosen in other widgets and narrows this one, in words. */
  choicesFor(widget: RuntimeWidget): Named<string>[] {
    return Array.from(this.#narrowedBy.get(widget) ?? []).flatMap((id) => {
      const source = this.host.charts[id];
      return source ? this.#wordsOf(source) : [];
    });
  }

  /**
   * The designer of large screens asks for no targets: what is clicked there filters all others. In an analysis a click
   * without any only tells a title what was chosen.
   */
  #routesOf(source: string): { chart: Id; field?: string }[] {
    const routes = this.#routes.get(source);
    const own = this.host.charts[source];
    const links = own?._clickEvents.some(({ eventType }) => Number(eventType) === LINKAGE);
    if (routes || !links || own!.extensions.adHocSource) return routes ?? [];
    const others = Object.values(this.host.charts).filter((other) => other !== own && !isFilterControl(other));
    return others.map(({ id }) => ({ chart: id }));
  }

  #targetsOf(source: string): RuntimeWidget[] {
    return this.#routesOf(source).flatMap(({ chart }) => this.host.charts[chart] ?? []);
  }

  /** Carousels and selector bars say no more than name and value. A month equals its days only where both are dates. */
  #typeIn(source: string, { name }: Chosen): FieldType {
    const field = this.#fieldOf(source, name);
    return field ? (fieldType(field) as FieldType) : FieldType.text;
  }

  #fieldOf(source: string, name: string): BoundField | undefined {
    const { renderIndexs, option } = this.host.charts[source]?.dataHandler ?? {};
    return [...(renderIndexs ?? []), ...(option?.selectors ?? [])].find((own) => own.name === name);
  }

  /** The choices in other widgets that hold for a widget, each with the way to it. */
  *#choicesFor(widget: RuntimeWidget): Generator<{ source: string; field?: string; chosen: readonly MeantChoice[] }> {
    if (this.#selections.size === 0 || !isparticipatelinkage(widget).linkage_open) return;
    for (const [source, given] of this.#selections) {
      const chosen = given.map((own) => ({ ...own, type: own.type || this.#typeIn(source, own) }));
      const route = this.#routesOf(source).find(({ chart }) => String(chart) === widget.id);
      // A target may know the clicked field under another name.
      if (route) yield { source, field: route.field, chosen: route.field ? chosen.slice(0, 1) : chosen };
    }
  }

  /** What the choices in other widgets ask of a widget, for whoever brings its rows. */
  questionsFor(widget: RuntimeWidget): WidgetFilter[] {
    return Array.from(this.#choicesFor(widget)).flatMap(({ field, chosen }) =>
      chosen.map(({ name, realname, value, type }) => {
        const { search_type = 1, data_type } = equals('', value, type);
        const filed = field ?? realname ?? name;
        return { type: 1, filed, data_type, conditions: [{ value, search_type }] };
      }),
    );
  }

  /**
   * What the choices in other widgets leave of a reply. A widget without the field, or without the value among the rows
   * that the controls leave, stays as it is.
   */
  filtersFor(
    widget: RuntimeWidget,
    { columns, data }: DataBlock,
    controlled: readonly FilterParameter[] = [],
  ): LinkedFilter[] {
    const choices = [...this.#choicesFor(widget)];
    if (choices.length === 0) return [];
    const { linkage_errorType } = isparticipatelinkage(widget);
    const remains = controlled.map((filter) => rowTest(filter, columns));
    return choices.flatMap((choice) =>
      choice.chosen.flatMap(({ name, realname, value, type }) => {
        const column = [choice.field, realname, name].find((field) => field && columns.includes(field));
        if (column === undefined) return [];
        const filter = equals(column, value, type);
        const isMeant = rowTest(filter, columns);
        const staysAsItIs = Number(linkage_errorType ?? 1) === 1;
        const isThere = () => data.some((row) => isMeant(row) && remains.every((passes) => passes(row)));
        return staysAsItIs && !isThere() ? [] : [{ filter, source: choice.source }];
      }),
    );
  }
}

/** What stands for all values asks for none. */
const meant = (values: readonly Chosen[]): Chosen[] =>
  values.flatMap((own) => (own.value === SELECTALLVALUE ? [] : { ...own }));

const barOf = ({ dataHandler }: RuntimeWidget): Chosen[] => meant(dataHandler.filterContext.selectorConditions);

/** Whether a row passes a filter. Of several values each is meant. */
function rowTest({ name, value, search_type, ...filter }: FilterParameter, columns: readonly string[]) {
  const place = columns.indexOf(name);
  const values = Array.isArray(value) ? value : [value];
  const tests = values.map((one) => conditionTest({ ...filter, value: one, type: search_type || 1 }));
  return (row: readonly unknown[]): boolean => place < 0 || tests.some((test) => test(row[place]));
}

const sameValues = (some: readonly Chosen[], others: readonly Chosen[]): boolean =>
  some.length === others.length &&
  some.every(({ name, value }, place) => name === others[place]!.name && value === others[place]!.value);

function equals(name: string, value: unknown, data_type: FieldType): FilterParameter {
  if (value !== null && value !== undefined && value !== '') return { name, value, data_type, search_type: 1 };
  return { name, value, data_type, search_type: data_type === FieldType.text ? StrFilterType.Null : CompareType.Null };
}
