import { FieldType } from '../../contracts/widget';
import './chart.css';
import { deepCopy, listOf, mergeRecords, recordOf, safeEntries } from '../../kernel/records';
import {
  bandOfAxis,
  barsAt,
  beginAnew,
  type ChartOption,
  type Drawing,
  type LegendOption,
  largestOnAxis,
  type PlacedBar,
  type PointEvent,
  plotRectOf,
} from '../../platform/drawing';
import { type ElementWrapper, h } from '../../widgets/base/h';
import type { StyleRecord } from '../../widgets/base/styles';
import type {
  AutoRefresh,
  BoundField,
  ChartConfig,
  ChartOptionV2,
  ClickEvent,
  ContainerSettings,
  DataBinding,
  DataBlock,
  DrillRequest,
  Extensions,
  FilterParameter,
  Interactions,
  SavedField,
  SelectorValue,
  WidgetAppearance,
  WidgetRecord,
} from '../contracts';
import { chartshow } from './base/chartshow';
import { columnsDescription } from './base/fieldCounts';
import { type Mark, rowOfPoint, type WidgetAnswers } from './base/mark';
import { inNextTask, type PlannedTask } from './base/nextTask';
import { Road } from './base/Road';
import { getColumnName } from './base/texts';
import { DataHandler } from './data/DataHandler';
import type { FormulaColumns } from './data/weightedMean';
import { ChartDefinition, type FieldCount, type SchemaBlock } from './definition/ChartDefinition';
import { chart_event } from './draw/clickDialog';
import type { LinkedData } from './draw/highlight';
import type { ClickHost, WidgetParent } from './draw/host';
import { createInstance, themeOf } from './draw/instance';
import { callOffDrawing, drawInFrame, drawInTurn } from './draw/inTurn';
import type { ZoomConfig } from './draw/zoom';
import { type ErrorContent, fillErrorPanel } from './frame/errorPanel';
import { resolveThemeFilterChartConfig } from './frame/filterStyle';
import { createFrame, type Frame, markExample, remark } from './frame/frame';
import type { FrameHost } from './frame/host';
import { applyAppearance, layOutControl, layOutFrame } from './frame/layout';
import noDataPicture from './frame/noData.svg?url';
import { applyThemeCSS } from './frame/themeCss';
import { XSelect } from './frame/XSelect';
import { normalizeAdHocAppearance } from './intake/adHoc';
import { createSample, drawnMeasures, readFields, type Sample, withLevels } from './intake/binding';
import { checkUseColumnsCount, dataConfigIsNull } from './intake/bindingError';
import { buildClickEvents } from './intake/clickEvents';
import { normalizeField } from './intake/fieldIds';
import { figuresOf } from './intake/figures';
import { applyBareDisplayMode, dropNulls, readRecord } from './intake/readRecord';
import { writeRecord } from './intake/writeRecord';
import { type AxisKey, dropForeignAxes, setAxisRanges } from './options/axes';
import { followMeasures } from './options/entryNames';
import { PalettePlaces } from './options/nameColours';
import { POST_DATA_STEPS } from './options/steps';
import type { OptionTarget } from './options/target';
import type { WarningSummary } from './options/warnings/summary';
import type { Slider, Truncation } from './options/zoom';
import { applyCSS } from './theme/css';
import { type Look, lookOf } from './theme/look';
import { themeManager } from './theme/ThemeManager';
import type { ThemeRuntime } from './theme/ThemeRuntime';

type Handler = (...values: never[]) => unknown;

/** What a record sets of the widget itself, besides its sections. */
const PLAIN_KEYS = ['showRealData', 'useType', 'reportType', 'staticPath'];

/** Who makes dashboards sees examples in them; readers would take these for their own figures. */
const AUTHORS: readonly unknown[] = ['isDesigner', 'isTemplate'];

/** How many categories a label may reach over, on each side. */
const BESIDE = 3;

/** The sections that change the frame. */
const FRAME_SECTIONS = ['container', 'appearance', 'interactions', 'extensions', 'displayMode'] as const;

/** What the catalogue says of a type: the base lays it under the `definition` of its widgets. */
export interface WidgetEntry {
  type: string;
  displayName?: string;
  displayNameEn?: string;
  dimensions?: FieldCount;
  measures?: FieldCount;
}

/**
 * The base of every widget: charts, display widgets, filter controls, containers and tables.
 *
 * It takes a saved record and rows, and a type turns them into something to see. A type's `definition`, `_transOption`
 * and `_transData` only compute, and may run at any time and any number of times; `render` alone touches the page.
 * `definition` runs before the fields of a subclass exist. A field that the record brings stands there with `declare`,
 * or its initial value would replace the record's.
 */
export abstract class LMChart implements OptionTarget, FrameHost, ClickHost, WidgetAnswers {
  readonly definitions = new ChartDefinition();
  readonly id: string;
  dimensions: BoundField[] = [];
  measures: BoundField[] = [];
  /** The settings of the chart, with the extensions of the widget. */
  chartConfig: ChartConfig = {};
  container: ContainerSettings = {};
  appearance?: WidgetAppearance;
  interactions: Interactions = {};
  autoRefresh?: AutoRefresh | null;
  drilldown?: unknown;
  visualEncodings?: ChartOptionV2['visualEncodings'];
  /** "bare" leaves only the drawing. */
  displayMode?: string;
  /** What the record says of it. `definitions` has the size of the widget by now. */
  declare width?: string;
  /** Never falls back to sample data. */
  showRealData = false;
  /** "isDesigner" inside the designers, "isTemplate" where an author looks at a ready-made dashboard. */
  useType?: string;
  /** The key under which the widget was asked for: when it stands for a mode of its type, and in ad-hoc pages always. */
  _originalType?: string;
  _configuredType?: string;
  /** 10: a new option is drawn over the old one. */
  reportType?: number;
  staticPath = '../static';
  readonly $parent?: WidgetParent;
  readonly themeRuntime?: ThemeRuntime;
  $formulaColumns?: FormulaColumns;
  maskedColumns: NonNullable<DataBlock['masked_columns']> = {};
  urlParams: Readonly<Record<string, string>> = {};
  /** The bound dataset. */
  _dataSourceName?: string;
  _dataSourceId?: string | number;

  /** What the option is built from. */
  option: { chartConfig: ChartConfig; dataConfig: DataBinding; config?: unknown } = { chartConfig: {}, dataConfig: {} };
  /** What is drawn. Every change builds it anew. */
  chartOptions: ChartOption = {};
  readonly dataHandler: DataHandler;
  readonly targetEl: ElementWrapper;
  readonly xSelect: XSelect;
  /** The drawing; of a widget that draws with elements its control element. */
  chart: Drawing | ElementWrapper | null = null;
  /** The table engine of a table widget. */
  table: { destroy(): void } | null = null;
  /** True until the first drawing at run time. */
  isOne = true;
  _clickEvents: ClickEvent[] = [];
  /** What its reader has chosen here for linked widgets. */
  linkedValues: readonly SelectorValue[] = [];
  /** The point that a linked widget highlights. */
  activeConfig: { oldseriesIndex: number; olddataIndex: number } | null = null;

  TRUNCATION_PARMAS: Truncation = {};
  /** Whether the chart shows zoom sliders, and which. */
  DATA_ZOOM = false;
  dataZoom: Slider[] = [];
  readonly palettePlaces = new PalettePlaces();
  readonly memberOrders = new Map<string, readonly string[]>();
  /** Which entries of the legend the user has switched on and off. */
  legendChoice: Record<string, boolean> = {};
  /** Stops the running tooltip carousel. */
  CLEAR_LOOP: (() => void) | null = null;

  /** What a type may answer besides. */
  _upgrade?(chartConfig: ChartConfig): void;
  fileKinds?(): [code: number, name: string][];
  _export?(type: number): Promise<boolean>;
  pointText?(point: PointEvent): unknown;
  prepare?(stop: AbortSignal): Promise<void> | undefined;
  setLunbo?(settings: { loopSeries: true; interval: number }): void;
  SET_WARN?(summary: WarningSummary): void;
  highLight?(linked: LinkedData | null): void;
  OUT_EXEC_TRUNCATION?(truncation: Truncation): void;
  OUT_EXCE_DATA_ZOOM?(config: ZoomConfig): void;

  _destroyed = false;
  readonly #frame: Frame;
  readonly eventMap = new Map<string, Handler>();
  #rows: unknown = null;
  /** What stands in for fields and rows: the figures of the settings, or the example of the type. */
  #sample: Sample | null = null;
  #hasFigures = false;
  /** Whether the data layer has the newest fields and rows, and the option the newest settings. */
  #isLoaded = false;
  #isBuilt = false;
  /** Whether the frame shows the newest settings. */
  #isFramed = false;
  #isSized = false;
  #update: PlannedTask | null = null;
  readonly #road = new Road();
  /** Counts what was taken in. */
  #intake = 0;
  /** Whether nobody has heard yet that the rows of the last update are drawn. */
  #isAwaited = false;
  /** Whether the panel over the drawing says that something could not be brought. */
  #hasFailed = false;
  /** A drawing keeps the theme that it was made with. */
  #hasOldTheme = false;
  /** What the theme said when the widget last took it. */
  #look!: Look;
  /** The whole record that it shows, as text; none once it has taken in anything else. */
  #shownRecord?: string;
  readonly #entry?: WidgetEntry;
  #lastTick = Date.now();
  _themeUnsubscribe: (() => void) | null = null;
  readonly _initTimer: ReturnType<typeof setTimeout>;
  readonly #size: ResizeObserver;

  constructor(element: HTMLElement | ElementWrapper, record: WidgetRecord = {}, id?: string) {
    const { parent, _themeRuntime, _entry, data, ...saved } = record;
    this.$parent = parent as WidgetParent | undefined;
    this.themeRuntime = _themeRuntime as ThemeRuntime | undefined;
    this.id = record.id || id || crypto.randomUUID();
    this.#entry = _entry as WidgetEntry | undefined;
    this.#rows = this.#ownRows(data);
    this.#takeKeys(saved);
    this.#define();
    this.dataHandler = new DataHandler(this);
    this.#take(saved);
    this.chartOptions = deepCopy(this.definitions.defaultOption);

    this.targetEl = element instanceof HTMLElement ? h(element) : element;
    this.#setSize({ width: this.width, height: record.height });
    this.#frame = createFrame(this);
    this.targetEl.child(this.#frame.rootEl);
    this.xSelect = new XSelect(this, this.#frame.selectorSlot, [], this.dataHandler, this.container);
    this.updateGeneral();
    const fit = () => this.chart && this.resize();
    this.#size = new ResizeObserver(() => drawInFrame(this.controlEl.el, fit));
    this.#size.observe(this.controlEl.el);
    // The factory has more to set, and the fields of the subclass are still to come.
    this._initTimer = setTimeout(() => this.init());
  }

  // What a type fills.

  /** Describes the type in `definitions`. Runs again when the theme changes. */
  abstract definition(): void;
  /** Puts the settings into `chartOptions`. */
  abstract _transOption(chartConfig: ChartConfig): void;
  /** Puts the data of `dataHandler` into `chartOptions`. */
  abstract _transData(): void;
  /** Draws `chartOptions`. */
  abstract render(): void;

  rowOf(mark: Mark): number | undefined {
    return rowOfPoint(mark);
  }

  onPointClick(point: PointEvent): void {
    chart_event.createBtn(this, point);
  }

  prepareFailed(error: unknown): void {
    this.errorRender(null, error instanceof Error ? error.message : String(error));
  }

  /** Fits the drawing to the control element. */
  resize(): void {}

  /** Starts the widget in a designer. */
  init(): void {
    if (this.useType === 'isDesigner') this.runtimeInit();
  }

  /** Starts the widget in a dashboard. May run more than once. */
  runtimeInit(): void {
    this.chart ??= this.controlEl;
    this.#followTheme();
    this.renderOnce();
  }

  // What it is made of.

  get rootEl(): ElementWrapper {
    return this.#frame.rootEl;
  }

  get bodyWrapper(): ElementWrapper {
    return this.#frame.bodyWrapper;
  }

  /** Its title, and what kind of widget it is: the names under which it is heard. */
  protected get heardNames(): string[] {
    const isEnglish = document.documentElement.lang.startsWith('en');
    const kind = isEnglish ? this.#entry?.displayNameEn : this.#entry?.displayName;
    return [this.titleContainer.titleEl.el.el.textContent?.trim(), kind].filter(
      (name) => name !== undefined && name !== '',
    ) as string[];
  }

  get titleContainer(): Frame['titleContainer'] {
    return this.#frame.titleContainer;
  }

  get controlEl(): ElementWrapper {
    return this.#frame.controlEl;
  }

  get breadEl(): Frame['breadEl'] {
    return this.#frame.breadEl;
  }

  get errorContainer(): ElementWrapper {
    return this.#frame.errorContainer;
  }

  get extensions(): Extensions {
    this.chartConfig.extensions ??= {};
    return this.chartConfig.extensions;
  }

  get dataConfig(): DataBinding {
    return this.option.dataConfig;
  }

  get size(): { width: number; height: number } {
    const { clientWidth, clientHeight } = this.controlEl.el;
    return { width: clientWidth, height: clientHeight };
  }

  get room(): { width: number; height: number } {
    return this.size;
  }

  plotRect(): DOMRect | undefined {
    return this.chart && 'dispose' in this.chart ? plotRectOf(this.chart) : undefined;
  }

  barsAround(dataIndex: number): PlacedBar[] {
    return this.chart && 'dispose' in this.chart ? barsAt(this.chart, dataIndex - BESIDE, dataIndex + BESIDE) : [];
  }

  bandOn(axis: AxisKey, place: number): number | undefined {
    return this.chart && 'dispose' in this.chart ? bandOfAxis(this.chart, axis, place) : undefined;
  }

  largestOn(axis: AxisKey | 'parallelAxis', place: number): number | undefined {
    return this.chart && 'dispose' in this.chart ? largestOnAxis(this.chart, axis, place) : undefined;
  }

  get #isBound(): boolean {
    return this.dimensions.length + this.measures.length > 0;
  }

  /** Whether nobody has bound any field, and no figures stand in the settings either. */
  protected get lacksFigures(): boolean {
    return !this.definitions.noDataRender && !this.#isBound && !this.#hasFigures;
  }

  get #isRead(): boolean {
    return this.$parent !== undefined && !AUTHORS.includes(this.useType);
  }

  /** Whether the widget shows the fields and rows that its type brings, for want of its own. */
  get mockData(): boolean {
    return !this.definitions.noDataRender && !this.showRealData && !this.#isRead && this.lacksFigures;
  }

  /** Whether rows of a dataset are drawn. */
  get hasRuntimeData(): boolean {
    return !this.mockData && !dataConfigIsNull(this.definitions, this.dataConfig);
  }

  // Settings and data in, the record out.

  /** Takes in any part of a record, without drawing. */
  setOption(option: WidgetRecord): void {
    this.#take(option);
    this.#prebuild();
  }

  /** Takes in new rows, without drawing. */
  setData(data: unknown): void {
    this.#rows = this.#ownRows(data);
    this.#intake++;
    this.#isLoaded = false;
    this.#prebuild();
  }

  /**
   * Takes in any part of a record, and new rows when there are any, and draws. Several updates in a row are drawn once,
   * and each widget in a task of its own, so that a large dashboard answers its user in between.
   */
  async update(option: WidgetRecord | null, data?: unknown): Promise<void> {
    if (this._destroyed) return;
    if (option) this.#take(option);
    if (data !== undefined) this.#rows = this.#ownRows(data);
    this.#update ??= inNextTask(() => {
      this.#update = null;
      return this.#drawUpdate();
    });
    await this.#update.done;
  }

  updateData(data: unknown): Promise<void> {
    return this.update(null, data);
  }

  /**
   * Takes a whole record, and draws it. What the record lacks is gone, while `update` lays parts over what is there. One
   * that it shows already changes nothing.
   */
  async replace(record: WidgetRecord, data?: unknown): Promise<void> {
    const text = JSON.stringify(record);
    if (text === this.#shownRecord && data === undefined) return;
    Object.assign(this, {
      chartConfig: {},
      container: {},
      interactions: {},
      dimensions: [],
      measures: [],
      autoRefresh: undefined,
      drilldown: undefined,
      displayMode: undefined,
      visualEncodings: undefined,
      option: { chartConfig: {}, dataConfig: {} },
      _dataSourceName: undefined,
      _dataSourceId: undefined,
      TRUNCATION_PARMAS: {},
    });
    const drawn = this.update({ ...record, appearance: record.appearance ?? null }, data);
    this.#shownRecord = text;
    await drawn;
  }

  /** Says from which whole record it was made. */
  noteRecord(record: WidgetRecord): void {
    this.#shownRecord = JSON.stringify(record);
  }

  getOption(): ChartOptionV2 {
    return writeRecord(this);
  }

  getData(): { data: unknown[][]; columns: string[] } {
    return this.dataHandler.originalData;
  }

  getJsonConfig(): SchemaBlock[] {
    return this.definitions.jsonConfig.chartConfig ?? [];
  }

  // Nothing where the type says nothing: designers then show what all widgets have (`definition/defaults.ts`).

  getJsonContainerConfig(): SchemaBlock[] | undefined {
    return this.definitions.jsonConfig.containerConfig;
  }

  getJsonDynamicConfig(): SchemaBlock[] | undefined {
    return this.definitions.jsonConfig.dynamicConfig;
  }

  getJsonEventConfig(): SchemaBlock[] | undefined {
    return this.definitions.jsonConfig.eventConfig;
  }

  setUrlParams(params: Readonly<Record<string, string>>): void {
    this.urlParams = params;
  }

  /** The values that the dashboard's filter controls set for this widget's rows. They count from the next update on. */
  setFilterParams(params: readonly FilterParameter[] | null, _flag?: boolean): void {
    this.dataHandler.setFilterParams(params);
  }

  setFormulaColumns(columns: FormulaColumns): void {
    this.$formulaColumns = columns;
  }

  setMaskedColumns(columns: DataBlock['masked_columns']): void {
    this.maskedColumns = columns ?? {};
  }

  toCSV(filename?: string): void {
    this.dataHandler.toCSV(filename);
  }

  /** A record in the form that widgets take. Types whose older records need more extend it. */
  static _normalizeV2(record: WidgetRecord): WidgetRecord {
    return readRecord(record);
  }

  /** A field in its full form. */
  static _normalizeField(field: SavedField, aggregate?: string | number): Partial<BoundField> {
    const full = normalizeField(typeof field === 'string' ? field : { ...field });
    full.field ??= full.name;
    full.uuid ??= full.field;
    full.usage ??= 'bindAxis';
    if (aggregate !== undefined) {
      full.aggregate ||= aggregate;
      full.type ??= FieldType.number;
    }
    return full;
  }

  /** Keys that the base doesn't know are settings of single types. No record replaces an operation. */
  #takeKeys(record: WidgetRecord): void {
    for (const [key, value] of safeEntries(record)) {
      if (PLAIN_KEYS.includes(key) ? value !== undefined : !(key in this)) Reflect.set(this, key, value);
    }
  }

  /** Describes the type anew, in the theme of the widget. The size that the widget has by now stays. */
  #define(): void {
    const { width, height } = this.definitions;
    if (this.#entry) {
      const { type, dimensions = 0, measures = 0 } = this.#entry;
      Object.assign(this.definitions, { type, indexCount: dimensions, columnCount: measures });
    }
    this.#look = this.#readLook();
    this._withThemeTokenContext(() => this.definition());
    if (this.#isSized) Object.assign(this.definitions, { width, height });
    this.#isBuilt = false;
  }

  #take(option: WidgetRecord): void {
    this.#intake++;
    this.#shownRecord = undefined;
    const { _normalizeV2 } = this.constructor as typeof LMChart;
    const record = _normalizeV2(option);
    this.#isFramed &&= !FRAME_SECTIONS.some((section) => record[section] !== undefined);
    const { chartConfig, appearance, interactions, dataConfig = record.option?.dataConfig } = record;
    if (chartConfig) {
      this._upgrade?.(chartConfig);
      this.chartConfig = dropNulls(mergeRecords(this.chartConfig, chartConfig));
    }
    for (const section of ['container', 'autoRefresh', 'drilldown', 'visualEncodings', 'displayMode'] as const) {
      if (section in record) this[section] = record[section] as never;
    }
    if (appearance !== undefined) this.#wear(appearance);
    if (interactions) this.interactions = interactions;
    applyBareDisplayMode(this);
    if (record.showRealData !== undefined) this.showRealData = record.showRealData;
    const fields = readFields(record, this);
    if (fields) Object.assign(this, fields);
    if (dataConfig) {
      this._dataSourceName = dataConfig.data_name;
      this._dataSourceId = dataConfig.data_id;
    }
    this.#bind(record.config ?? record.option?.config ?? this.option.config);
  }

  /** Takes the widget's own look over its theme; null takes it back. Most records bring the one that it has. */
  #wear(appearance: WidgetAppearance | null): void {
    const own = appearance ? normalizeAdHocAppearance(appearance, this.extensions) : undefined;
    if (JSON.stringify(own) === JSON.stringify(this.appearance)) return;
    this.appearance = own;
    this.#hasOldTheme = this.chart !== null;
    this.#define();
  }

  #bind(config: unknown): void {
    const { definitions } = this;
    const figures = this.#isBound || definitions.noDataRender ? undefined : figuresOf(this.chartConfig, definitions);
    this.#hasFigures = figures !== undefined;
    this.#sample = figures || this.mockData ? createSample(figures ?? definitions.jsonConfig.dataConfig) : null;
    const { dimensions, measures } = this.#sample ?? this;
    this.dataHandler.bind({
      dimensions: withLevels(dimensions, this.drilldown),
      measures: [...drawnMeasures(measures, definitions)],
    });
    this._clickEvents = buildClickEvents(this.interactions, this.dataHandler.dimensions, {
      deriveDimensionDrill: true,
    });
    const source = this.#sample
      ? { data: this.#sample.data }
      : { data_name: this._dataSourceName, data_id: this._dataSourceId };
    this.option = { chartConfig: this.chartConfig, dataConfig: { ...this.dataHandler.option, ...source } };
    if (config !== undefined) this.option.config = config;
    this.#isLoaded = false;
  }

  /**
   * What was read of a list of rows is kept for it, and the widgets of a dashboard share that. Scripts that make a single
   * widget change their own list and hand it in again.
   */
  #ownRows(data: unknown): unknown {
    const rows = this.$parent ? undefined : recordOf(data).data;
    return Array.isArray(rows) ? { ...recordOf(data), data: [...rows] } : data;
  }

  #load(): void {
    this.dataHandler.updateData(null, this.#sample ? this.#sample.data : this.#rows, this.#sample !== null);
    this.#isLoaded = true;
  }

  /** Builds the option before anything is drawn, unless the type may have to bring something first. */
  #prebuild(): void {
    if (this.prepare) this.#isBuilt = false;
    else this.#build();
  }

  /**
   * Builds what is drawn, always from the default option: settings, then data, then the steps that all types share.
   * Nothing of an earlier option is left to undo.
   */
  #build(): void {
    if (!this.#isLoaded) this.#load();
    const { definitions, themeRuntime, appearance, chartConfig } = this;
    followMeasures(this.extensions, this.dataConfig.columns ?? []);
    this.option.chartConfig =
      definitions.isFilterChart && themeRuntime
        ? resolveThemeFilterChartConfig(chartConfig, themeRuntime.resolveWidgetAppearance(appearance).filter)
        : chartConfig;
    this._withThemeTokenContext(() => {
      this.chartOptions = deepCopy(definitions.defaultOption);
      this._transOption(this.option.chartConfig);
      setAxisRanges(this.chartOptions);
      // Saved legends may name the series of other data.
      if (this.hasRuntimeData) for (const legend of listOf<LegendOption>(this.chartOptions.legend)) delete legend.data;
      this._transData();
      dropForeignAxes(this);
      this._applyPostDataChartConfig();
    });
    this.#isBuilt = true;
  }

  _applyPostDataChartConfig(): void {
    for (const step of POST_DATA_STEPS) step(this);
  }

  // Drawing.

  /** Takes an update to the frame and to the drawing. */
  #drawUpdate(): Promise<void> | undefined {
    this.#load();
    this.breadEl.update();
    if (this.#isFramed) this.updateControl();
    else this.updateGeneral();
    this.clearClickCard();
    this.updateXSelect();
    this.#isAwaited = true;
    return this.#showData();
  }

  /** Draws what the data layer holds, or says why there is nothing to draw. */
  #showData(): Promise<void> | undefined {
    this.#isBuilt = false;
    if (!this.dataConfigErrorRender()) return this.#draw();
    this.#isAwaited = false;
    this.#road.callOff();
    return undefined;
  }

  /**
   * The one road of every drawing: what is missing is brought first, then the option is built, then it is drawn. Until
   * then the last picture stays.
   */
  #draw(): Promise<void> | undefined {
    const intake = this.#intake;
    const drawn = this.#road.go({
      // An option that stands was built from what is there: a map whose size changes stays where its reader went.
      prepare: (stop) => (this.#isBuilt ? undefined : this.prepare?.(stop)),
      // What came in meanwhile may need something else.
      arrive: () => void (intake === this.#intake ? this.#arrive() : this.#draw()),
      fail: (error) => {
        console.warn(`[LMChart] ${this.definitions.type} ${this.id}:`, error);
        this.#isAwaited = false;
        this.#hasFailed = true;
        this.closeLoading();
        this.prepareFailed(error);
      },
    });
    if (drawn) this.openLoading();
    return drawn;
  }

  #arrive(): void {
    const isAwaited = this.#isAwaited;
    this.#isAwaited = false;
    if (this.#hasFailed) this.visableErrorTip(false);
    this.#hasFailed = false;
    if (!this.#render()) return;
    if (this.#rows && this.lacksRows) this.#tellLack();
    if (isAwaited) this.trigger('firstDataRender');
  }

  /** Builds the option anew, and draws it. */
  redraw(): void {
    this.#isBuilt = false;
    void this.#draw();
  }

  #tellLack(): void {
    const { valuesAre } = this.dataHandler;
    if (valuesAre === 'gone') this.errorRender(2);
    else this.errorRender(null, chartshow.t(valuesAre ? 'meiyoushujuquanxian' : 'wushuju'));
  }

  /** Whether no rows or values are left to draw. A widget that shows more than its rows, as a table does its header, says no. */
  protected get lacksRows(): boolean {
    if (!this.#isBound || this.definitions.isFilterChart || !this.hasRuntimeData) return false;
    return this.dataHandler.df?.size === 0 || this.dataHandler.valuesAre !== undefined;
  }

  /** Draws, after building what has changed. A widget whose settings make no sense says so in its own place. */
  #render(): boolean {
    try {
      if (!this.#isBuilt) this.#build();
      if (this.#hasOldTheme) this.#changeTheme();
      this._withThemeTokenContext(() => this.render());
      return true;
    } catch (error) {
      console.error(`[LMChart] ${this.definitions.type} ${this.id}:`, error);
      this.#renewDrawing();
      this.errorRender(2);
      this.closeLoading();
      return false;
    }
  }

  #changeTheme(): void {
    this.#hasOldTheme = false;
    const { chart } = this;
    if (chart && 'setTheme' in chart) this._withThemeTokenContext(() => beginAnew(chart, themeOf(this)));
  }

  /** A new drawing in the place of one that failed: that takes no more options. */
  #renewDrawing(): void {
    this.#hasOldTheme = false;
    if (!this.chart || !('dispose' in this.chart)) return;
    this.chart.dispose();
    this.chart = this._initChartWithTheme(this.controlEl.el);
  }

  /** The first drawing at run time; every later one follows an update. */
  protected renderOnce(): void {
    if (!this.isOne) return;
    this.isOne = false;
    const awaitsData = this.#isBound && this.hasRuntimeData && !this.#rows;
    if (!awaitsData && !this.dataConfigErrorRender()) void this.#draw();
  }

  /** Finishes the start of the widget once the drawing library is there. */
  ensureRuntimeInit(): void {
    if (!this._destroyed) this.runtimeInit();
  }

  /** A new drawing on the element, in the theme of the widget. */
  _initChartWithTheme(element: HTMLElement): Drawing {
    this.#followTheme();
    return this._withThemeTokenContext(() => createInstance(this, element));
  }

  #followTheme(): void {
    this._themeUnsubscribe ??= (this.themeRuntime ?? themeManager).onChange(() => this.onThemeChange());
  }

  /** Runs a step of the widget while the theme's `tokens` are those of the widget. */
  _withThemeTokenContext<Result>(run: () => Result): Result {
    const tokens = this.themeRuntime?.resolveWidgetTokens(this.appearance) ?? this.$parent?.tokens;
    return tokens ? themeManager.withTokens(tokens, run) : run();
  }

  onThemeChange(): void {
    if (this._destroyed) return;
    const before = this.#look;
    this.#look = this.#readLook();
    const { ground, frame, drawing } = this.#look;
    const isSameDrawing = drawing === before.drawing;
    if (isSameDrawing && frame === before.frame) {
      applyCSS(this.rootEl.el, ground);
      return;
    }
    this.updateGeneral();
    this.xSelect.setStyle();
    if (isSameDrawing) return;
    this.#define();
    if (!this.chart) return;
    this.#hasOldTheme = true;
    // All widgets of a page hear of it at once.
    drawInTurn(this.rootEl.el, () => {
      if (this.#hasOldTheme) void this.#draw();
    });
  }

  #readLook(): Look {
    const appearance = this.themeRuntime?.resolveWidgetAppearance(this.appearance);
    return this._withThemeTokenContext(() => lookOf(themeManager.tokens, appearance));
  }

  openLoading(): void {
    this.#frame.loading.open();
  }

  closeLoading(): void {
    this.#frame.loading.close();
  }

  // Frame and layout.

  /** Places the widget, and sizes it. */
  setStyle(style: StyleRecord): void {
    this.targetEl.css(style);
    this.#setSize(style);
    this.updateGeneral();
    if (this.chart) void this.#draw();
  }

  #setSize(size: { width?: unknown; height?: unknown }): void {
    for (const side of ['width', 'height'] as const) {
      if (!size[side]) continue;
      this.definitions[side] = String(size[side]);
      this.#isSized = true;
      this.targetEl.css(side, this.definitions[side]);
    }
  }

  getLayout(): { width: string; height: string; zIndex: string; transform: string } {
    const { width, height } = this.definitions;
    const { zIndex, transform } = this.targetEl.el.style;
    return { width, height, zIndex, transform };
  }

  updateGeneral(): void {
    this.#isFramed = true;
    this._withThemeTokenContext(() => {
      applyThemeCSS(this);
      layOutFrame(this);
      this.updateControl();
      applyAppearance(this);
    });
  }

  /** What is missing in a drawing of areas, which can't be less than nothing. */
  protected get belowZero(): readonly string[] {
    return [];
  }

  /** The dimensions of which only the largest members are drawn, as there are too many. */
  protected get crowded(): readonly string[] {
    return [];
  }

  /** The drawing gets the height that the title, the selector bar and the breadcrumb leave. It is resized after that. */
  updateControl(): void {
    const { selects, selectConfig } = this.xSelect;
    const isExample = AUTHORS.includes(this.useType) && !this.showRealData && this.lacksFigures;
    markExample(this.rootEl, isExample && !this.definitions.isFilterChart);
    const { hiddenFields, sharedNames, valuesAre } = this.dataHandler;
    const isMarked = !this.definitions.isFilterChart && !valuesAre; // without any values the widget says so in their place
    const list = (names: readonly string[]) => (isMarked ? names.join(chartshow.t('dunhao')) : '');
    remark(this.#frame, {
      hidden: list(hiddenFields.map(getColumnName)),
      shared: list(sharedNames.map(getColumnName)),
      belowZero: list(this.belowZero),
      crowded: list(this.crowded),
    });
    this.setControlElHeight(selects.length > 0 && selectConfig.show ? selectConfig.height : '0px');
  }

  setControlElHeight(selectHeight: string): void {
    layOutControl(this, Number.parseFloat(selectHeight) || 0);
  }

  // Errors.

  /** Whether more or fewer fields are bound than the type takes. */
  protected get hasWrongFieldCount(): boolean {
    return checkUseColumnsCount(this);
  }

  /** Shows why nothing can be drawn, if so. */
  dataConfigErrorRender(): boolean {
    if (this.dataHandler.error) this.errorRender(2);
    else if (this.#isRead && this.lacksFigures) this.errorRender(null, chartshow.t('wushuju'));
    else if (!this.#sample && (dataConfigIsNull(this.definitions, this.dataConfig) || this.hasWrongFieldCount)) {
      // Fields that the dataset has lost don't count, though they are bound.
      this.errorRender([...this.dimensions, ...this.measures].some(({ noSuchField }) => noSuchField) ? 2 : 1);
    } else {
      this.visableErrorTip(false);
      return false;
    }
    this.closeLoading();
    return true;
  }

  errorRender(code: unknown, text = ''): void {
    if (code === 1) this.createErrorContainer({ image: noDataPicture, description: columnsDescription(this) });
    else if (code === 2) {
      const description = chartshow.t('tubiaopeizhicuowuqingjianchabucunzaideziduan');
      this.createErrorContainer({ image: noDataPicture, description });
    } else this.createErrorContainer({ description: text, descriptionCss: { marginTop: '0px' } });
  }

  createErrorContainer(content: ErrorContent): void {
    fillErrorPanel(this.errorContainer, content);
    this.visableErrorTip(true);
  }

  visableErrorTip(isShown: boolean): void {
    this.errorContainer.is_show(isShown);
    // What was drawn before must not show through.
    this.controlEl.css('visibility', isShown ? 'hidden' : '');
  }

  // Choices in the widget itself.

  /** Fills the selector bar with the values in force. */
  updateXSelect(): void {
    const { dataHandler, container } = this;
    const { selectors } = dataHandler.option;
    if (!this.definitions.useXSelector) return;
    this.xSelect.update({ selectors, dataHandler, container }, dataHandler.filterContext.selectorConditions);
  }

  /** Shows the rows of the chosen values. */
  updateBySelector(values: readonly SelectorValue[]): void {
    this.dataHandler.updateBySelector(values);
    void this.#showData();
  }

  /** Tells linked widgets what was chosen here. */
  emitSelectData(selection: LinkedData): void {
    this.trigger('selectData', selection);
  }

  /** Marks what was chosen here for linked widgets; nothing takes the mark back. */
  markChosen(chosen: readonly SelectorValue[]): void {
    if (this._destroyed || this.linkedValues.length + chosen.length === 0) return;
    this.linkedValues = chosen;
    this.redraw();
  }

  drillDown(config: DrillRequest): 'bottom' | undefined {
    const status = this.dataHandler.drillDown(config);
    this.#showLevel({ action: 'drillDown', config });
    return status;
  }

  drillUp(): 'bottom' | undefined {
    const status = this.dataHandler.drillUp();
    this.#showLevel({ action: 'drillUp' });
    return status;
  }

  /** Drills down by a value that was clicked. */
  updateBread(value: DrillRequest): void {
    this.breadEl.updateBread(value);
  }

  #showLevel(change: { action: 'drillDown' | 'drillUp'; config?: DrillRequest }): void {
    this.breadEl.update();
    this.updateControl();
    void this.#showData();
    this.trigger('dimensionChanged', { renderIndexs: this.dataHandler.renderIndexs, ...change });
  }

  clearClickCard(): void {
    chart_event.resizeRemove(this.controlEl.el);
  }

  // Time and events.

  /** Whether the timed refresh is due. The dashboard asks every second, with the milliseconds that have passed. */
  tick(timeCount: number): boolean {
    const previous = this.#lastTick;
    this.#lastTick = Date.now();
    if (!this.autoRefresh) return false;
    const { interval, schedule } = this.autoRefresh;
    // The timer of a busy page may miss the very second.
    const hour = new Date(this.#lastTick).setMinutes(0, 0, 0);
    if (hour > previous && schedule?.map(Number).includes(new Date(hour).getHours())) return true;
    return Boolean(interval) && timeCount % (Number(interval) * 1000) === 0;
  }

  /** One handler for each event: a later one replaces it. */
  on(name: string, handler: Handler): this {
    this.eventMap.set(name, handler);
    return this;
  }

  trigger(name: string, ...values: unknown[]): void {
    this.eventMap.get(name)?.apply(this, values as never[]);
  }

  destroy(): void {
    if (this._destroyed) return;
    this._destroyed = true;
    clearTimeout(this._initTimer);
    this.#update?.callOff();
    this.#road.callOff();
    this.#size.disconnect();
    this._themeUnsubscribe?.();
    for (const { el } of [this.rootEl, this.targetEl, this.controlEl]) callOffDrawing(el);
    this.CLEAR_LOOP?.();
    this.clearClickCard();
    this.titleContainer.toolbar.destroyDropdowns();
    this.xSelect.destroy();
    this.table?.destroy();
    if (this.chart && 'dispose' in this.chart) this.chart.dispose();
    this.chart = null;
    this.eventMap.clear();
    this.targetEl.el.remove();
  }
}
