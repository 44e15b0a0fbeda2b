import { cellAggType, joinedBy } from '../../../kernel/aggregation';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import type {
  BoundField,
  DataBlock,
  DrillRequest,
  Extensions,
  FieldLists,
  FilterParameter,
  SavedField,
  SelectorValue,
} from '../../contracts';
import { chartshow } from '../base/chartshow';
import { getAggLabel, getMeasureLabel } from '../base/texts';
import { giveFieldIds, normalizeField } from '../intake/fieldIds';
import { isCalculated } from './advanced';
import { aggregateFrame, createAggMap } from './aggregate';
import { allTimesOf } from './allTimes';
import {
  _transformData,
  type ColumnRequest,
  columnRename,
  type FieldListKey,
  findItemByName,
  getColumns,
  getUuidByName,
  isUnanswered,
  sourceColumn,
} from './columns';
import { type ColumnLookup, toCondition } from './conditions';
import { csvText, downloadCsv } from './csv';
import { aggregateRows, arrangeGroups, type Binding, regroup, selectRows } from './DataPipeline';
import { type DrillStep, followPath, getDrillIndex, isLastLevel } from './drill';
import { FilterContext, type TriggerMode } from './FilterContext';
import { createFormatter, type Formatter, fieldType } from './format/format';
import { filter_by_selector } from './selectors';
import type { FormulaColumns } from './weightedMean';

/** What the data layer reads of its widget. */
export interface DataOwner {
  definitions: {
    type: string;
    /** Measures stay raw until an author chooses their aggregation. */
    noDefaultAgg?: boolean;
    /** Sample rows have to be grouped before the widget can draw them. */
    aggregateMockData?: boolean;
    /** What is chosen in the selector bar only filters linked widgets. */
    ignoresSelector?: boolean;
    /** Rows of one day are grouped. */
    showsDays?: boolean;
  };
  $formulaColumns?: FormulaColumns;
  maskedColumns?: DataBlock['masked_columns'];
  extensions?: Extensions;
}

/** The fields of a widget as its record has them, or in the older form by role. */
export type WidgetFields = { dimensions?: SavedField[]; measures?: SavedField[] } | FieldLists;

const NO_FIELDS: FieldLists = { indexs: [], columns: [], selectors: [], filters: [], tooltips: [] };

/** The column that numbers sets of rows; those of fields have their ids. */
const SET = 'set of rows';

const hasConditions = ({ params }: { params: readonly unknown[] }) => params.length > 0;
const isDrawn = ({ usage }: BoundField) => !usage || usage === 'bindAxis';

/**
 * The data of one widget. Columns go by the id of their field. What fails in a run is kept in `error`, and the views
 * are empty then: half the numbers would pass for all of them.
 */
export class DataHandler implements ColumnLookup {
  readonly filterContext = new FilterContext(this);
  dimensions: BoundField[] = [];
  measures: BoundField[] = [];
  /** The bound fields by role, without those that the dataset has lost. */
  option: FieldLists = NO_FIELDS;
  /** From the id of a column to the name under which it is shown. */
  renames: Record<string, string> = Object.create(null);
  /** The dimensions as they are drawn: of a drilled one its current level. */
  renderIndexs: BoundField[] = [];
  originalData: DataBlock = { columns: [], data: [] };
  /** The values that the widget was drilled by, from the first level down. */
  drillDepths: DrillStep[] = [];
  error: unknown = null;

  /** What the widget draws: one column for each drawn dimension and measure. */
  df: DataFrame | null = null;
  /** The same as it is shown; sample rows stay as they are. */
  formatDf: DataFrame | null = null;
  /** `df` together with the columns that only filter it or explain it in a tooltip. */
  allDf: DataFrame | null = null;
  tooltipDf: DataFrame | null = null;
  tooltipsFormatDf: DataFrame | null = null;
  /** What the selector bar can offer: one row for each combination of values. */
  selectDf: DataFrame | null = null;
  selectFormatDf: DataFrame | null = null;

  #reply = new DataFrame([]);
  /** The rows of the dataset that count; drilling starts from them again. */
  #sourceDf = new DataFrame([]);
  /** Those below the drilled value, and the same with the bound columns only. */
  #levelDf = new DataFrame([]);
  #selectedDf = new DataFrame([]);
  /** Those of them that the selector bar leaves: what is drawn was made of these. */
  #chosenDf = new DataFrame([]);
  #binding: Binding | null = null;
  /** Drawn fields of which the reader gets no values, by their ids. */
  #lost: ReadonlySet<string> = new Set();
  /** A filter asks for values that the reader may not see: nobody knows which rows it means. */
  #isFilteredUnseen = false;
  #shownDf: DataFrame | null = null;
  /** The text behind shares, rates and ranks, by the id of their measure. */
  #units: ReadonlyMap<string, string> = new Map();
  #formatters = new WeakMap<BoundField, Formatter | null>();

  constructor(readonly $parent: DataOwner) {}

  get bindDimensions(): BoundField[] {
    return this.option.indexs;
  }

  get bindMeasures(): BoundField[] {
    return this.option.columns;
  }

  /** The drawn rows before they were grouped. */
  get data(): { columns: string[]; data: unknown[][] } {
    const selected = this.#selectedDf;
    return {
      columns: selected.$columns.map(String),
      get data() {
        return selected.$data;
      },
    };
  }

  /** The rows of the dataset behind what is drawn: filtered, drilled and chosen. */
  get drawnRows(): DataBlock {
    const df = this.#levelDf;
    const selector = this.filterContext.selectorConditions.flatMap((chosen) => {
      const field = this.option.selectors.find(({ uuid }) => uuid === chosen.uuid);
      return field ? [{ ...chosen, uuid: sourceColumn(field, df.$columns) }] : [];
    });
    return { columns: df.$columns.map(String), data: filter_by_selector({ df, selector, formatDf: df }).$data };
  }

  /** For each drawn row, the positions of those in `drawnRows` that it was made of. */
  get rowsBehind(): number[][] {
    const { allDf } = this;
    const [binding, chosen] = [this.#binding, this.#chosenDf];
    if (!binding || !allDf) return [];
    // Single rows keep their label, groups go by their number.
    if (allDf === chosen || binding.aggMap.values.size === 0) {
      const places = chosen.getIndexMap();
      return allDf.$index.map((label) => places.get(label) ?? []);
    }
    const { of, count } = chosen.groupby(binding.columns.indexs).rowGroups;
    const groups = Array.from({ length: count }, (): number[] => []);
    of.forEach((group, row) => {
      groups[group]!.push(row);
    });
    return allDf.$index.map((group) => groups[Number(group)] ?? []);
  }

  get drillStatus(): 'bottom' | undefined {
    const last = this.drillDepths.at(-1);
    return last && isLastLevel(last, this.bindDimensions) ? 'bottom' : undefined;
  }

  /** Why no drawn measure has any value, or no dimension: the reader may not see them, or the dataset has lost them. */
  get valuesAre(): 'hidden' | 'gone' | undefined {
    if (this.#isFilteredUnseen) return 'hidden';
    const areLost = (fields: readonly BoundField[]) =>
      fields.length > 0 && fields.every(({ uuid }) => this.#lost.has(uuid));
    const lost = [this.bindMeasures, this.renderIndexs].find(areLost);
    if (!lost) return undefined;
    const masked = Object.keys(this.$parent.maskedColumns ?? {});
    return lost.some((field) => sourceColumn(field, masked) !== undefined) ? 'hidden' : 'gone';
  }

  /** Drawn dimensions of which the reader sees masks, where rows are taken together by them: one name may be that of several. */
  get sharedNames(): BoundField[] {
    const { values, ofGroups } = this.#binding?.aggMap ?? {};
    const masked = Object.keys(this.$parent.maskedColumns ?? {});
    if (!values?.size || masked.length === 0) return [];
    // Where each row is a group of its own, nothing was taken together.
    if (!ofGroups && this.#chosenDf.size === this.allDf?.size) return [];
    return this.renderIndexs.filter(
      (field) => !this.#lost.has(field.uuid) && sourceColumn(field, masked) !== undefined,
    );
  }

  /** Drawn fields of which the reader gets no answer. */
  get hiddenFields(): BoundField[] {
    const { maskedColumns = {} } = this.$parent;
    const masked = Object.keys(maskedColumns);
    return [...this.renderIndexs, ...this.bindMeasures].filter((field) => {
      const column = sourceColumn(field, masked);
      return column !== undefined && isUnanswered(maskedColumns[column], field.aggregate);
    });
  }

  /** What a column is called in a file: only its name can say there why it is empty, or that a value may stand for several. */
  fileLabel(id: string, label = this.#measuredName(id)): string {
    const isThis = ({ uuid }: BoundField) => uuid === id;
    if (this.hiddenFields.some(isThis)) return `${label} (${chartshow.t('wuquanxian')})`;
    return this.sharedNames.some(isThis) ? `${label} (${chartshow.t('tongminghebing')})` : label;
  }

  /** In a file no title stands above the column: a count of amounts would pass for an amount. */
  #measuredName(id: string): string {
    const name = this.renames[id] ?? id;
    const measure = this.bindMeasures.find(({ uuid }) => uuid === id);
    const label = measure && name === measure.name ? getMeasureLabel(measure) : '';
    return label && label !== getAggLabel('sum') ? `${name}(${label})` : name;
  }

  get isFormat(): boolean {
    return [...this.renderIndexs, ...this.bindMeasures].some((field) => this.#formatter(field));
  }

  get isSelectorFormat(): boolean {
    return this.option.selectors.some((field) => this.#formatter(field));
  }

  /** Takes the fields of the widget and the rows for them; sample rows are drawn one by one. */
  updateData(config: WidgetFields | null, data: unknown, mockData = false): void {
    this.#run(() => {
      if (config) this.bind(config);
      this.renames = Object.create(null);
      this.originalData = _transformData(data);
      const reply = DataFrame.ofReply(this.originalData);
      this.#reply = reply;
      this.#sourceDf = mockData ? reply : this.filterContext.resolvePreAgg(reply, this.option.filters);
      // A timed refresh leaves users at the level that they have drilled to.
      if (this.drillDepths.length > 0 && !mockData) this.#drawLevel(this.drillDepths);
      else this.#draw(this.#sourceDf, {}, mockData);
    });
  }

  /** Takes what caused the next rows. A reset forgets all that users have chosen here. */
  setTriggerMode(mode: TriggerMode): void {
    this.filterContext.setTriggerMode(mode);
    if (mode === 'reset') this.drillDepths = [];
  }

  /** Takes the values that the dashboard's filter controls set for this widget's rows. */
  setFilterParams(params: readonly FilterParameter[] | null): void {
    this.filterContext.filterParams = params;
  }

  /** Shows the rows of the chosen selector values, without a new request. */
  updateBySelector(selector: readonly SelectorValue[]): void {
    if (this.$parent.definitions.ignoresSelector || !this.#binding) return;
    this.filterContext.selectorConditions = selector.map((value) => ({
      ...value,
      uuid: value.uuid ?? this.getUuidByName(value.name, ['selectors']),
    }));
    const binding = this.#binding;
    this.#run(() => this.#aggregate(binding));
  }

  /** Whether there is a level below the one of a clicked value. */
  isDrillable(config: DrillRequest): boolean {
    return getDrillIndex(this.bindDimensions, config)?.drill !== undefined;
  }

  /** Goes from a clicked value to the level below it. Answers "bottom" where there is no further one. */
  drillDown(config: DrillRequest): 'bottom' | undefined {
    const step = getDrillIndex(this.bindDimensions, config);
    if (!step) return undefined;
    if (step.drill) {
      // Another value of a level above takes the place of the one that led here.
      const above = this.drillDepths.filter(({ index, depth }) => index !== step.index || depth < step.depth);
      const path = [...above, { ...step, config: this.#clickedValue(step) }];
      this.#run(() => this.#drawLevel(path));
    }
    return this.drillStatus;
  }

  drillUp(): 'bottom' | undefined {
    this.#run(() => this.#drawLevel(this.drillDepths.slice(0, -1)));
    return this.drillStatus;
  }

  /** Draws these dimensions in place of the bound ones, as maps do. */
  mapDrill(dimensions: BoundField[]): void {
    this.#run(() => this.#draw(this.#sourceDf, { __indexs: dimensions }));
  }

  #drawLevel(path: readonly DrillStep[]): void {
    const { steps, rows } = followPath(
      this.#sourceDf,
      this.bindDimensions,
      path.map(({ config }) => config),
    );
    this.drillDepths = steps;
    this.#draw(rows, { dict: Object.fromEntries(steps.map(({ index, drill }) => [index, drill!])) });
  }

  /** A click may name the value, or the text that is shown for it. */
  #clickedValue({ level, config }: DrillStep): DrillRequest {
    const [values, texts] = [this.getDataByColumn(level.uuid), this.getFormatDataByColumn(level.uuid)];
    const position = values.includes(config.value) ? values.indexOf(config.value) : texts.indexOf(config.value);
    return position < 0 ? config : { ...config, value: values[position], text: String(texts[position] ?? '') };
  }

  #run(fillViews: () => void): void {
    this.error = null;
    this.#formatters = new WeakMap();
    this.#clearViews();
    try {
      fillViews();
    } catch (error) {
      console.error('[DataPipeline] pipeline error:', error);
      this.error = error;
      this.#binding = null;
      this.#clearViews();
    }
  }

  #clearViews(): void {
    this.df = this.formatDf = this.#shownDf = this.allDf = null;
    this.tooltipDf = this.tooltipsFormatDf = null;
    this.selectDf = this.selectFormatDf = null;
  }

  /** Takes the fields alone. The views follow with the next rows. */
  bind(config: WidgetFields): void {
    if ('dimensions' in config || 'measures' in config) {
      if (config.dimensions) this.dimensions = config.dimensions.map(normalizeField) as BoundField[];
      if (config.measures) this.measures = config.measures.map(normalizeField) as BoundField[];
      this.#refreshViews();
    } else {
      this.option = { ...NO_FIELDS, ...config };
      giveFieldIds(Object.values(this.option).flat().map(normalizeField));
    }
  }

  #refreshViews(): void {
    giveFieldIds([...this.dimensions, ...this.measures]);
    for (const measure of this.measures) {
      const isChosen = measure.aggregateConfigured && cellAggType.resolveAggName(measure.aggregate) !== undefined;
      if (this.$parent.definitions.noDefaultAgg && isDrawn(measure) && !isChosen) {
        measure.aggregate = null;
      } else if (measure.usage !== 'filter' && !measure.aggregate && measure.aggregate !== 0) {
        measure.aggregate = 'sum';
      }
    }
    const known = (fields: BoundField[]) => fields.filter((field) => !field.noSuchField);
    const isByDay = this.$parent.definitions.showsDays;
    const dimensions = known(this.dimensions);
    const measures = known(this.measures);
    this.option = {
      indexs: isByDay ? dimensions.filter(isDrawn).map(withDatePattern) : dimensions.filter(isDrawn),
      columns: measures.filter(isDrawn),
      selectors: dimensions.filter(({ usage }) => usage === 'filter').map(withDatePattern),
      filters: measures.filter(({ usage }) => usage === 'filter'),
      tooltips: measures.filter(({ usage }) => usage === 'tooltip'),
    };
  }

  #draw(rows: DataFrame, levels: Pick<ColumnRequest, 'dict' | '__indexs'>, isSample = false): void {
    const { option, renames, filterContext } = this;
    const columns = getColumns({ option, renames, ...levels });
    this.renderIndexs = columns.renderIndexs;
    const { $formulaColumns, maskedColumns = {}, extensions } = this.$parent;
    const { grouped, formulas } = extensions?.adHocRuntime ?? {};
    const lacks = (field: BoundField | string) => {
      const column = typeof field === 'string' ? field : (sourceColumn(field, rows.$columns) ?? '');
      const aggregate = typeof field === 'string' ? undefined : field.aggregate;
      return !rows.$columns.includes(column) || isUnanswered(maskedColumns[column], aggregate);
    };
    const aggMap = createAggMap(option, { ...$formulaColumns, ...formulas }, isSample ? undefined : lacks, grouped);
    const isUnseen = (column = '') => isUnanswered(maskedColumns[column]);
    const asks = (field: BoundField) => toCondition(field).params.some(hasConditions);
    this.#isFilteredUnseen =
      !isSample &&
      (option.filters.some((field) => isUnseen(sourceColumn(field, rows.$columns)) && asks(field)) ||
        (filterContext.filterParams ?? []).some(({ name, value }) => isUnseen(name) && String(value ?? '') !== ''));
    const lostDimensions = isSample ? [] : columns.renderIndexs.filter(lacks);
    this.#lost = new Set([...aggMap.unknown, ...lostDimensions.map(({ uuid }) => uuid)]);
    const binding: Binding = { option, columns, filterContext, aggMap };
    if (!isSample) binding.allTimes = allTimesOf(this.#reply, binding, this.drillDepths);
    this.#levelDf = rows;
    this.#selectedDf = selectRows(rows, binding);
    this.#binding = this.#selectedDf.$columns.length > 0 ? binding : null;
    if (!this.#binding) return;
    if (!isSample || this.$parent.definitions.aggregateMockData) this.#aggregate(this.#binding);
    else {
      this.#chosenDf = this.#selectedDf;
      this.#show(this.#selectedDf);
    }
    if (isSample) this.formatDf = this.df;
  }

  #aggregate(binding: Binding): void {
    const { selectDf, chosen, groups } = aggregateRows(this.#selectedDf, binding);
    this.#chosenDf = chosen;
    this.selectDf = selectDf;
    this.selectFormatDf = selectDf && this.#format(selectDf, this.option.selectors);
    const { allDf, units } = arrangeGroups(groups, binding);
    this.#units = units;
    this.#show(allDf);
  }

  /**
   * The drawn measures for some of the drawn dimensions alone, with one row for each combination of their values: of all drawn
   * rows, or of some, as if the dataset had no others.
   */
  groupBy(ids: readonly string[], rows?: number[]): DataFrame | null {
    const { allDf } = this;
    return this.#binding && allDf && regroup(this.#chosenDf, allDf, ids, this.#binding, rows && allDf.iloc({ rows }));
  }

  /**
   * What a measure comes to for sets of drawn rows, each taken together: a mean of means is none. Nothing where the values of
   * the rows add up, and null where nobody can say.
   */
  joinRows(measure: BoundField, sets: readonly (readonly number[])[]): unknown[] | undefined {
    const aggMap = this.#binding?.aggMap;
    const name = aggMap?.values.get(measure.uuid);
    if (!aggMap || !name || isCalculated(measure) || joinedBy(name)?.startsWith('sum')) return undefined;
    if (aggMap.ofGroups && !joinedBy(name)) return sets.map(() => null);
    const { rowsBehind } = this;
    const rows = sets.map((places) => places.flatMap((place) => rowsBehind[place] ?? []));
    const numbers = rows.flatMap((own, set) => own.map(() => set));
    const together = this.#chosenDf.iloc({ rows: rows.flat() }).addColumn(SET, numbers);
    const joined = aggregateFrame(together, [SET], aggMap);
    const values = joined.getColumnData(measure.uuid);
    const known = new Map(joined.getColumnData(SET).map((set, row) => [Number(set), values[row]]));
    return sets.map((_, set) => known.get(set) ?? null);
  }

  /** Sets aside the columns that are not drawn. */
  #show(allDf: DataFrame): void {
    const { option, renderIndexs } = this;
    this.allDf = allDf;

    const held = (fields: readonly BoundField[]) =>
      fields.filter(({ uuid }) => allDf.$columns.includes(uuid)).map(({ uuid }) => uuid);
    const tooltips = held(option.tooltips);
    const aside = [...tooltips, ...held(option.filters)];
    if (tooltips.length > 0) {
      this.tooltipDf = allDf.pick(tooltips.map((id) => ({ from: id, to: id })));
      this.tooltipsFormatDf = this.#format(this.tooltipDf, option.tooltips);
    }
    this.df = aside.length > 0 && aside.length < allDf.$columns.length ? allDf.drop({ columns: aside }) : allDf;
    this.formatDf = this.#shownDf = this.#format(this.df, [...renderIndexs, ...option.columns]);
  }

  /** The frame as it is shown. Nothing is formatted before somebody reads it. */
  #format(df: DataFrame, fields: readonly BoundField[]): DataFrame {
    return df.mapColumns((name) => {
      const field = fields.find(({ uuid }) => uuid === name);
      return field && this.#formatter(field);
    });
  }

  #formatter(field: BoundField): Formatter | undefined {
    let formatter = this.#formatters.get(field);
    if (formatter === undefined) {
      formatter = createFormatter(this.shownField(field)) ?? null;
      this.#formatters.set(field, formatter);
    }
    return formatter ?? undefined;
  }

  /**
   * A field as its values are shown: counts are numbers, whatever they count, and shares and ranks are no amounts any more, as their
   * measure is.
   */
  shownField<Field extends BoundField>(field: Field): Field {
    const unit = this.#units.get(field.uuid);
    if (unit !== undefined) return { ...field, type: 2, format: { newName: field.format?.newName, addSuffix: unit } };
    const { columns, tooltips } = this.option;
    const isCount = ['count', 'dcount'].includes(cellAggType.resolveAggName(field.aggregate) ?? '');
    return isCount && [...columns, ...tooltips].includes(field) ? { ...field, type: 2 } : field;
  }

  formatValue(field: BoundField, value: unknown): unknown {
    const formatter = this.#formatter(field);
    return formatter ? formatter(value) : value;
  }

  getUuidByName(name: string, types?: readonly FieldListKey[]): string | undefined {
    return getUuidByName(this.option, name, types);
  }

  /** A column by its id, or by the name of its field together with its aggregation. */
  #read(df: DataFrame | null, column: string, aggregate?: unknown): readonly unknown[] | undefined {
    const id = this.getUuidByName(columnRename(column, aggregate));
    const named = id === undefined ? undefined : df?.column(this.#shownId(id))?.$data;
    // A field's id may be its name, also when another aggregation of it is asked for.
    const own = df?.column(column)?.$data;
    return aggregate ? (named ?? own) : (own ?? named);
  }

  /** A drillable dimension is drawn under the id of its current level. */
  #shownId(id: string): string {
    const position = this.bindDimensions.findIndex(({ uuid }) => uuid === id);
    return this.renderIndexs[position]?.uuid ?? id;
  }

  /** The values of a drawn column as they are. */
  getDataByColumn(uuid: string): readonly unknown[] {
    return this.#read(this.df, uuid) ?? [];
  }

  /** The values of a drawn column as they are shown. */
  getFormatDataByColumn(column: string, aggregate?: unknown): readonly unknown[] {
    return this.#read(this.#shownDf, column, aggregate) ?? [];
  }

  getFormatSelectDataByColumn(column: string): readonly unknown[] | undefined {
    return this.#read(this.selectFormatDf, column);
  }

  getFormatTooltipDataByColumn(column: string, aggregate?: unknown): readonly unknown[] | undefined {
    return this.#read(this.tooltipsFormatDf, column, aggregate);
  }

  /** The same, also of a column that only the selector bar or the tooltip has. */
  depthGetDataByColumn(column: string, aggregate?: unknown): readonly unknown[] | undefined {
    const drawn = this.#read(this.formatDf, column, aggregate);
    const isTooltip = findItemByName(this.option.tooltips, columnRename(column, aggregate));
    if (drawn && !isTooltip) return drawn;
    return aggregate ? this.getFormatTooltipDataByColumn(column, aggregate) : this.getFormatSelectDataByColumn(column);
  }

  /**
   * The values of a drawn field in every row that passes the filters and the selector bar, before these are grouped: for
   * charts that show how single values are spread.
   */
  filteredValues({ uuid }: Pick<BoundField, 'uuid'>): readonly unknown[] {
    return this.#chosenDf.column(uuid)?.$data ?? [];
  }

  getData(): { data: unknown[][]; columns: string[] } {
    return { data: this.df?.$data ?? [], columns: this.df?.$columns.map(String) ?? [] };
  }

  /** The shown rows for a table, in the order of the bound fields. */
  getTableData(): { data: unknown[][]; columns: string[] } {
    const { formatDf } = this;
    const ids = [...this.renderIndexs, ...this.bindMeasures].map(({ uuid }) => uuid);
    const columns = ids.filter((id) => formatDf?.$columns.includes(id));
    return { data: formatDf?.pick(columns.map((id) => ({ from: id, to: id }))).$data ?? [], columns };
  }

  /** The rows with only these columns, which keep the order of the frame. */
  getDataByDf(columns: readonly string[], hasCustomColumn = false): unknown[][] {
    const df = hasCustomColumn ? this.df : this.allDf;
    const held = df?.$columns.filter((name) => columns.includes(String(name))) ?? [];
    return df?.pick(held.map((name) => ({ from: name, to: name }))).$data ?? [];
  }

  /** Whether the selector bar, or the drawn frame, has the value that another widget announces. */
  isEqual(name: string, value: unknown, isRenderIndex: boolean): boolean {
    const values = this.#read(isRenderIndex ? this.df : this.selectDf, name);
    return values?.some((own) => String(own) === String(value)) ?? false;
  }

  toCSV(filename = chartshow.t('shuju')): void {
    if (!this.formatDf) return;
    const header = this.formatDf.$columns.map((id) => this.fileLabel(String(id)));
    downloadCsv(csvText(header, this.formatDf.$data), filename);
  }
}

/** Days are offered as days, whatever the dataset writes behind them. */
function withDatePattern(field: BoundField): BoundField {
  const { format } = field;
  const isOpen = fieldType(field) === 1 && !format?.date && !format?.dateFormat;
  return isOpen ? { ...field, format: { ...format, date: 'yyyy-MM-dd' } } : field;
}
