import { chartshow } from '../../charts/core/base/chartshow';
import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { inNextTask } from '../../charts/core/base/nextTask';
import { FILTER_EVENT, SEARCH_EVENT, subscribeEvent, TRANSTION_EVENT, topicOf } from '../../charts/core/base/topics';
import { resolveTriggerMode, type TriggerMode } from '../../charts/core/data/FilterContext';
import { drawInTurn } from '../../charts/core/draw/inTurn';
import { setters } from '../../charts/core/server/registry';
import { applyCSS } from '../../charts/core/theme/css';
import { DashboardThemeRuntime } from '../../charts/core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../../charts/core/theme/dashboardPresets';
import { themeManager } from '../../charts/core/theme/ThemeManager';
import type { ThemeTokens } from '../../charts/core/theme/tokens';
import { ChartFactory, type CustomModule, discardChartInstanceOnTypeChange } from '../../charts/types/ChartFactory';
import {
  APPEARANCE_VERSION_THEME,
  type CanvasRecord,
  type Dashboard,
  type DashboardConfig,
  type DashboardEvents,
  type DashboardLayout,
  type DashboardRelation,
  type DataSource,
  type FilterEvent,
  type LayoutItem,
  type PageEntry,
  type PageSettings,
  type RelationMaps,
  type ReportConfig,
  type RuntimeOptions,
  type WidgetFilter,
} from '../../contracts/dashboard';
import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { ChartOptionV2, Id, Json, VisualTheme, WidgetRecord } from '../../contracts/widget';
import { isBright, LmColor } from '../../kernel/colour/LmColor';
import { isRecord, recordOf } from '../../kernel/records';
import { mentionsIn } from '../../kernel/sheetFields';
import { loadExtraKinds } from '../../platform/drawing';
import { openAddress } from '../../platform/openAddress';
import { getDefaultQuery, getParamsButtonConfig, getParamsConfig } from '../../query';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { LmMessage } from '../../widgets/message/LmMessage';
import { completeControlLayer, hiddenWidgets } from '../layers/layerTree';
import { boxesOf } from '../records/boxes';
import { pageOf } from '../records/page';
import { readCharts, readInput, readLayout, readParts, readSetting } from '../records/read';
import { buildReportConfig } from '../records/reportConfig';
import { readReportData, savedRowsOf, withStoredSources } from '../records/sources';
import { upgradeCanvas } from '../records/upgradeDashboard';
import { showsCover } from './covers';
import { Loader, type LoadHost } from './data/Loader';
import { readOptions } from './data/options';
import { getRequestParams, withAddress, withParameters } from './data/parameters';
import { dueWidgets, RefreshTimer } from './data/refresh';
import { Requests } from './data/requests';
import { Frame } from './Frame';
import { pageBackground, themeBackground } from './layout/background';
import { applyLayout, type LayoutHost, noticePlace, type PlacedWidget, typesOf } from './layout/mount';
import { containerAtPoint, dropAtPoint, setParent, ungroup } from './layout/move';
import { pageTokens } from './layout/pageTokens';
import { getLayoutDescendantIds, OLD_TABS } from './layout/rules';
import { CanvasView } from './layout/view';
import { createTabsChildren } from './oldTabs';
import { PenetrateManager } from './routing/drillThrough';
import { enrichFilterEvent, targetsOf } from './routing/events';
import { activeScope, isFilterControl, type RequestParameter } from './routing/filters';
import { LinkageRouter } from './routing/linkage';
import { buildRelationMaps } from './routing/relations';
import { widgetTypes } from './types';
import type { RuntimeWidget, RuntimeWidgets } from './widget';

type Listener = (...values: never[]) => void;

/** A new widget as designers and the dashboard itself ask for it. */
interface ChildRecord extends Json {
  id?: string;
  type: string;
  option?: WidgetRecord;
  version?: number;
}

/**
 * A running dashboard: it makes the widgets of a saved record, keeps them in their places, and brings them the rows that
 * its controls, its clicks and its clock ask for.
 */
export class LMDashboard implements Dashboard, LayoutHost {
  static #customModules: readonly CustomModule[] = [];

  /** Adds widget types for the dashboards that are made from now on. */
  static install({ customModules = [] }: { customModules?: readonly CustomModule[] } = {}): void {
    LMDashboard.#customModules = customModules;
  }

  /** A dashboard from a saved one of any age, and from what only its page knows. */
  static create(
    host: string | HTMLElement,
    config: Partial<DashboardConfig> & Json = {},
    { reportData = [], options = {} }: { reportData?: unknown; options?: RuntimeOptions } = {},
  ): LMDashboard {
    return new LMDashboard(host, { ...readSetting(config), reportData, options });
  }

  /** By their ids, of which "constructor" is one like any other. */
  readonly charts: RuntimeWidgets = Object.create(null);
  v2Charts: ChartOptionV2[];
  v2Layout: DashboardLayout;
  canvas: CanvasRecord;
  v2Relations: DashboardRelation[];
  _relationMaps: RelationMaps;
  watermarkConfig?: DashboardConfig['watermark'];
  appearanceVersion?: number;
  themeRuntime?: DashboardThemeRuntime;
  /** What the record says of the page, and what the host adds to that. */
  page: PageSettings;
  options: RuntimeOptions;
  /** First rows, by the id of their widget. */
  reportData: Json;
  chartFactory: ChartFactory;
  readonly eventMap = new Map<string, Listener[]>();
  readonly penetrateManager: PenetrateManager;
  readonly linkageRouter: LinkageRouter;
  _destroyed = false;

  readonly #view: CanvasView;
  readonly #frame: Frame;
  readonly #requests = new Requests(() => this.options.biDataConfigWithData);
  readonly #loader: Loader;
  readonly #timer = new RefreshTimer((milliseconds) => this.#tick(milliseconds));
  /** Places of widgets whose type does not exist: they say so there. */
  readonly #unmade = new Map<string, PlacedWidget>();
  readonly #widgetOf = new WeakMap<EventTarget, RuntimeWidget>();
  /** From the widgets on the pages of older tabs to their tabs. */
  readonly #tabsOf = new Map<string, string>();
  /** Widgets draw once the large kinds of drawings are there; without them all others do. */
  readonly #drawingKinds = loadExtraKinds().catch(() => {});
  /** Rows that came with the dashboard, for datasets that its host doesn't know. */
  #savedRows: unknown;
  /** What the host asked with. Later loads ask with it too, or the numbers would change by themselves. */
  #given: readonly RequestParameter[] = [];
  /** Some lists of the query panel have nothing to choose from, because it did not come. */
  #lacksOptions = false;
  /** Whether the query panel has given its first values. */
  #isAsked = false;
  /** The colours of a page without a theme, in which its widgets are drawn. */
  #drawnTokens?: ThemeTokens;
  readonly #releases: (() => void)[];
  /** What its records say, as long as they are these. */
  #words?: { records: readonly unknown[]; has(name: string): boolean };
  #secondLayout?: ReturnType<typeof setTimeout>;

  constructor(host: string | HTMLElement, input: unknown) {
    const element = typeof host === 'string' ? document.querySelector<HTMLElement>(host) : host;
    if (!element) throw new Error(`No element for a dashboard: ${host}`);
    const state = readInput(input);
    this.canvas = state.canvas;
    this.v2Charts = state.charts;
    this.v2Layout = state.layout;
    this.v2Relations = state.relations;
    this._relationMaps = buildRelationMaps(state.relations);
    this.watermarkConfig = state.watermark;
    this.options = state.options;
    this.reportData = state.rows;
    this.page = state.page;
    if (this.options.configApi) setters('configApi', this.options.configApi);
    if (this.options.dataApi) setters('dataApi', this.options.dataApi);

    this.#view = new CanvasView(element, this.#isDesigner);
    this.#setTheme(state.appearanceVersion, state.visualTheme);
    this.chartFactory = this.#createFactory();
    this.#savedRows = state.dataSources;
    this.#loader = this.#createLoader(state.sources);
    this.linkageRouter = new LinkageRouter(
      {
        charts: this.charts,
        refilter: (widgets) => this.#refilter(widgets),
        announce: (change) => this.trigger('linkageChange', change),
      },
      this._relationMaps.crossFilters,
    );
    this.penetrateManager = new PenetrateManager(
      {
        open: (address, target) => this.openAddress(address, target),
        announce: (request) => this.trigger('_penetrate', request),
      },
      this._relationMaps.drillthroughs,
    );
    this.#frame = new Frame(this, this.#view, {
      submit: (values) => this.panelParamsSubmit(values),
      planChanged: (...change) => this.trigger('query-plan', ...change),
      load: async (_id, _names, params, _row, _limit, name) => {
        const source = this.#loader.sources.find((one) => one.name === name);
        return source && { response_data: await this.#loader.rowsOf(source, params) };
      },
    });
    this.#releases = [
      ...this.#listen(),
      themeManager.onChange(() => this.#paint()),
      this.#view.onResize(() => this.initView()),
    ];
    this.on('refresh', (due) => {
      if (due.length > 0) void this.#load('refresh', [], due as RuntimeWidget[]);
    });
    // Widgets keep some clicks to themselves.
    this.mainEl.el.addEventListener('click', (event) => this.#clicked(event), { capture: true });
    this.initView();
    this.#drawnTokens = this.tokens;
    this.createChartItem();
    this.#paint();
    this.#timer.start();
  }

  // What the widgets and the layout ask of it.

  get rootEl(): ElementWrapper {
    return this.#view.rootEl;
  }

  get mainEl(): ElementWrapper {
    return this.#view.mainEl;
  }

  get canvasElement(): HTMLElement {
    return this.mainEl.el;
  }

  get shownItems(): Record<string, LayoutItem> {
    return this.#view.shownItems(this.v2Layout.items);
  }

  /** The colours of a page without a theme, where it is not as light or dark as the client. */
  get tokens(): ThemeTokens | undefined {
    return this.themeRuntime ? undefined : pageTokens(this.canvas, this.page.theme);
  }

  get gap(): number {
    return this.themeRuntime?.snapshot.dashboard.gap ?? 0;
  }

  get #isDesigner(): boolean {
    return this.page.useType === 'isDesigner';
  }

  /** Opens a page that a click leads to. */
  openAddress(address: string, target?: string): void {
    (this.options.openAddress ?? openAddress)(address, target);
  }

  placedWidget(id: string): PlacedWidget | undefined {
    return this.charts[id] ?? this.#unmade.get(id);
  }

  // Events for the host.

  on<Name extends keyof DashboardEvents>(name: Name, listener: (...values: DashboardEvents[Name]) => void): void {
    this.eventMap.set(name, [...(this.eventMap.get(name) ?? []), listener as Listener]);
  }

  trigger<Name extends keyof DashboardEvents>(name: Name, ...values: DashboardEvents[Name]): void {
    for (const listener of this.eventMap.get(name) ?? []) listener(...(values as never[]));
  }

  /** Tells which widget was clicked: of those that contain each other the innermost. */
  #clicked(event: MouseEvent): void {
    const element = event.composedPath().find((one) => this.#widgetOf.has(one));
    const clicked = element && this.#widgetOf.get(element);
    if (clicked) this.trigger('clickChart', clicked);
  }

  #listen(): (() => void)[] {
    const hear = <Payload>(topic: string, listener: (payload: Payload) => void) =>
      subscribeEvent<Payload>(topicOf(topic, this), listener);
    return [
      hear<FilterEvent>(FILTER_EVENT, (event) => this.#routeFilter(event)),
      hear<string>(SEARCH_EVENT, (cause) => void this.#load(cause === 'reset' ? 'reset' : 'search')),
      hear<DashboardEvents['_penetrate'][0]>(TRANSTION_EVENT, (request) => this.trigger('_penetrate', request)),
    ];
  }

  // Widgets.

  getChartsChild(id: Id): RuntimeWidget | undefined {
    return this.charts[id];
  }

  getChartTypeMap(): Record<string, string> {
    return typesOf({ charts: this.charts, v2Charts: [] });
  }

  getChartsLayout(): Record<string, Json> {
    return Object.fromEntries(Object.entries(this.charts).map(([id, widget]) => [id, widget.getLayout()]));
  }

  /** The element in which a new widget stands. Designers bring their own. */
  createContainer(_record: Json): HTMLElement {
    const box = h('div', `cube ${cssPrefix}-cube_defaultStyle`);
    this.mainEl.child(box);
    return box.el;
  }

  /** Makes the widgets match the records. Those that are there already keep what their users have done to them. */
  createChartItem(): void {
    const made: RuntimeWidget[] = [];
    if (this.v2Charts.length === 0) return;
    const boxes = boxesOf(this.v2Layout.items);
    for (const record of this.v2Charts) {
      const known = discardChartInstanceOnTypeChange(this.charts, record);
      if (known) {
        const before = pagesOf(known);
        void known.replace({ ...record }, this.reportData[record.id]);
        if (pagesOf(known) !== before) this.createdTabs(known);
      } else {
        const { id, type } = record;
        const widget = this.addChild({ id, type, option: record, version: 2 }, boxes[id] as Record<string, string>);
        widget?.noteRecord({ ...record });
        if (widget) made.push(widget);
      }
    }
    this.#startDrawings(made);
    this.applyLayoutHierarchy();
    // Containers offer their places once they have started.
    clearTimeout(this.#secondLayout);
    this.#secondLayout = setTimeout(() => this.applyLayoutHierarchy());
  }

  addChild(given: Json, style?: Record<string, string>): RuntimeWidget | undefined {
    const { id, type, option = {}, version, staticPath, showRealData } = given as ChildRecord;
    const element = this.createContainer(given);
    const isAdHoc = ['adHocRuntime', 'adHocSource', 'dashboardFilter'].some((key) => option.extensions?.[key]);
    const first = id === undefined ? {} : this.reportData[id];
    const hasNone = first === undefined || (isRecord(first) && Object.keys(first).length === 0);
    const widget = this.chartFactory.createChart(type, element, {
      ...option,
      id,
      version,
      parent: this,
      data: hasNone && option.data !== undefined ? savedRowsOf(option.data) : first,
      showRealData: isAdHoc ? (showRealData ?? option.showRealData) : (showRealData as boolean | undefined),
      staticPath: staticPath ?? this.options.staticPath,
      reportType: this.page.reportType,
      useType: this.page.useType,
      appearance: given.appearance ?? option.appearance,
    } as WidgetRecord) as RuntimeWidget | null;
    if (!widget) {
      console.warn(chartshow.t('tubiaoleixingbuzhengquechuangjianshibai'), { id, type });
      if (id) this.#unmade.set(id, noticePlace(id, type, element));
      else element.remove();
      return undefined;
    }
    this.addChartsChild(widget.id, widget);
    if (type === OLD_TABS) this.createdTabs(widget);
    if (style) widget.setStyle(cssOf(style));
    widget.setUrlParams(this.urlParams);
    widget.trigger('render', widget);
    return widget;
  }

  addChartsChild(id: Id, widget: RuntimeWidget): void {
    if (this.#showsCover(widget)) widget.openLoading();
    this.#widgetOf.set(widget.targetEl.el, widget);
    widget.on('selectData', (selection: { indexs: never[] }) => this.linkageRouter.select(widget, selection));
    widget.on('dimensionChanged', () => this.linkageRouter.leaveLevel(widget));
    this.charts[id] = widget;
  }

  /** Makes the widgets that an older tabs widget keeps in its own record, in place of those that it had. */
  createdTabs(tabs: RuntimeWidget): void {
    this.#removePages(tabs.id);
    const { charts, chartFactory } = this;
    const { useType } = this.page;
    const common = { parent: this, useType, staticPath: this.options.staticPath };
    for (const [id, child] of Object.entries(createTabsChildren(tabs, { charts, chartFactory, common }))) {
      // Copies of tabs hold widgets with the ids of the first ones, and some the ids of widgets beside the tabs.
      const isTaken = Object.hasOwn(charts, id) || this.v2Charts.some((record) => record.id === id);
      const key = isTaken ? `${tabs.id} ${id}` : id;
      this.#tabsOf.set(key, tabs.id);
      this.addChartsChild(key, child);
    }
  }

  deleteChartsChild(id: Id): void {
    const widget = this.placedWidget(String(id));
    if (!widget) return;
    const { items } = this.v2Layout;
    const own = items[id];
    const parent = own?.parentId === undefined ? undefined : this.charts[own.parentId];
    const before = this.#questions();
    this.#remove(String(id));
    delete items[id];
    this.v2Charts = this.v2Charts.filter((record) => String(record.id) !== String(id));
    const orphans = Object.values(items).filter(({ parentId }) => String(parentId) === String(id));
    for (const orphan of orphans) {
      Object.assign(orphan, { x: (orphan.x ?? 0) + (own?.x ?? 0), y: (orphan.y ?? 0) + (own?.y ?? 0) });
    }
    if (orphans.length > 0) this.applyLayoutHierarchy();
    if (parent && parent.definitions.type !== OLD_TABS) parent.render();
    this.#loadChanged(before);
  }

  #remove(id: string): void {
    if (this.charts[id]) this.#loader.forget(this.charts[id]);
    this.placedWidget(id)?.destroy();
    this.#removePages(id);
    this.#tabsOf.delete(id);
    delete this.charts[id];
    this.#unmade.delete(id);
    this.linkageRouter.forget(id);
  }

  #removePages(id: string): void {
    for (const [child, tabs] of this.#tabsOf) if (tabs === id) this.#remove(child);
  }

  // Layout.

  getLayoutItems(): Record<string, LayoutItem> {
    return this.v2Layout.items;
  }

  updateLayoutItems(items: Record<string, LayoutItem>): void {
    this.v2Layout = { mode: 'free', items };
    this.applyLayoutHierarchy();
  }

  applyLayoutHierarchy(): void {
    if (this._destroyed) return;
    applyLayout(this);
    this.#hideLayers();
  }

  #hideLayers(): void {
    const hidden = hiddenWidgets(completeControlLayer(this.page.controlLayer, this.v2Charts, this.v2Layout));
    for (const [id, { targetEl }] of Object.entries(this.charts)) {
      targetEl.active(hidden.has(id), `${cssPrefix}-layer_hidden`);
    }
  }

  getLayoutDescendantIds(id: Id): string[] {
    return getLayoutDescendantIds(this.v2Layout.items, id);
  }

  findLayoutContainerAtPoint(id: Id, x: number, y: number): string | null {
    return containerAtPoint(this, id, x, y);
  }

  setChartLayoutParent(id: Id, parent: Id | null, slotId = 'content'): boolean {
    return setParent(this, id, parent, slotId);
  }

  moveChartToLayoutContainerAtPoint(id: Id, x: number, y: number): boolean {
    return dropAtPoint(this, id, x, y);
  }

  ungroupLayoutContainer(id: Id): number {
    return ungroup(this, id);
  }

  // Canvas.

  setStyle(): void {
    this.#paint();
    if (this.themeRuntime) this.applyLayoutHierarchy();
  }

  #paint(): void {
    const { themeRuntime, canvas, page } = this;
    const tokens = themeRuntime?.resolveWidgetTokens() ?? this.tokens ?? themeManager.tokens;
    applyCSS(this.rootEl.el, tokens);
    // For the fields of the widget kit, and for their lists, which hang in this element.
    const isDark = isBright(new LmColor(tokens.textColorPrimary));
    this.rootEl.attr('data-theme', isDark ? 'dark' : 'light');
    // What is around a light page is as dark as the client.
    const around = themeManager.mode === 'dark' && !isDark ? themeManager.tokens.surfaceBg : '';
    this.rootEl.css('--lm-around', around);
    this.#frame.setAround(around);
    this.#view.paint(
      themeRuntime
        ? themeBackground(themeRuntime.snapshot.dashboard.background)
        : pageBackground(canvas.style, page.previewType),
    );
    if (this.tokens === this.#drawnTokens) return;
    // On another ground, texts need other colours.
    this.#drawnTokens = this.tokens;
    for (const widget of Object.values(this.charts)) widget.onThemeChange();
  }

  /** Fits the canvas to its host. */
  initView(): void {
    const isPhone = this.page.previewType === 'app';
    const { scale } = this.#view;
    if (!this.#view.fit({ canvas: this.canvas, isPhone })) return;
    this.applyLayoutHierarchy();
    if (this.#view.scale !== scale) this.#resizeWidgets();
  }

  /** Designers scale the page themselves, in the same step in which they say so. Drawings are then as fine as they are shown. */
  setScalen(_factor: number): void {
    this.#resizeWidgets();
  }

  #resizeWidgets(): void {
    for (const [id, widget] of Object.entries(this.charts)) {
      drawInTurn(widget.targetEl.el, () => this.charts[id] === widget && widget.resize());
    }
  }

  updateCanvas(canvas: CanvasRecord): void {
    this.canvas = canvas;
    this.#paint();
    this.initView();
  }

  updateSyle(page: PageEntry): void {
    const { scaling, style, ...given } = upgradeCanvas(page);
    this.canvas = {
      ...this.canvas,
      ...given,
      ...(page.type !== undefined && { scaling }),
      style: { ...this.canvas.style, ...style },
    };
    this.#paint();
    this.initView();
  }

  /** Forgets how the page was painted, so that the next painting starts anew. */
  clearSetStyle(): void {
    this.#paint();
  }

  // Theme.

  #setTheme(version: number | undefined, given: VisualTheme | null | undefined): void {
    const theme = given ?? createDefaultVisualTheme();
    this.appearanceVersion = version;
    if (version !== APPEARANCE_VERSION_THEME) {
      this.themeRuntime?.destroy();
      this.themeRuntime = undefined;
    } else if (this.themeRuntime) {
      // All widgets would draw themselves anew.
      if (!this.themeRuntime.has(theme)) this.themeRuntime.setVisualTheme(theme);
    } else {
      this.themeRuntime = new DashboardThemeRuntime(theme);
      this.themeRuntime.onChange(() => this.setStyle());
    }
  }

  /** Widgets are made with their theme or without one, so they are made anew when that changes. */
  #changeTheme(version: number | undefined, theme: VisualTheme | undefined): void {
    const { themeRuntime } = this;
    this.#setTheme(version, theme);
    if (this.themeRuntime === themeRuntime) return;
    this.chartFactory = this.#createFactory();
    for (const id of Object.keys(this.charts)) this.#remove(id);
  }

  #createFactory(): ChartFactory {
    return new ChartFactory([...widgetTypes, ...LMDashboard.#customModules], this.themeRuntime);
  }

  // The whole dashboard.

  /** What the host said of the page. No saved dashboard does. */
  get #hostPage(): PageSettings {
    const { useType, reportType, previewType, allQuery } = this.page;
    return { useType, reportType, previewType, allQuery };
  }

  /** The older record, for scripts of pages that read it. Here nobody does. */
  get reportConfig(): ReportConfig {
    const { canvas, v2Charts: charts, v2Layout: layout, watermarkConfig: watermark, page } = this;
    return buildReportConfig({ canvas, charts, layout, watermark }, page);
  }

  update(config: Partial<DashboardConfig> | ReportConfig | null, reportData?: unknown): void {
    const { visualTheme, ...others } = (config ?? {}) as Partial<DashboardConfig>;
    // A colour that is tried out changes with every move of the pointer.
    if (visualTheme && this.themeRuntime && Object.keys(others).length === 0 && reportData === undefined) {
      this.#setTheme(this.appearanceVersion, visualTheme);
      return;
    }
    const given = reportData === undefined ? undefined : readReportData(reportData);
    if (given) this.reportData = given.rows;
    const before = this.#questions();
    if (config) this.#take(readParts(config));
    this.#timer.stop();
    const kept = new Set(this.v2Charts.map(({ id }) => String(id)));
    for (const id of Object.keys(this.charts)) if (!kept.has(this.#tabsOf.get(id) ?? id)) this.#remove(id);
    for (const id of this.#unmade.keys()) this.#remove(id);
    this.createChartItem();
    this.#timer.start();
    this.#frame.update();
    this.#paint();
    this.initView();
    if (given) void this.updateData(given.sources);
    else this.#loadChanged(before);
  }

  /** What each widget asks for: its dataset, or the fields of its analysis, and what controls and clicks make of it. */
  #questions(): Map<RuntimeWidget, string> {
    const widgets = Object.values(this.charts);
    const drivers = new Map<string, unknown[]>();
    for (const control of widgets.filter(isFilterControl)) {
      for (const { id, filed, type } of activeScope(control)) {
        const driver = [control.id, filed, type];
        drivers.set(String(id), [...(drivers.get(String(id)) ?? []), driver]);
      }
    }
    const questionOf = (widget: RuntimeWidget) => {
      const { data_id, data_name, preview_row, row } = this.#bindingOf(widget);
      const { question } = widget.extensions.adHocSource ?? {};
      const linked = this.linkageRouter.questionsFor(widget);
      return JSON.stringify([data_id, data_name, preview_row ?? row, question, drivers.get(widget.id), linked]);
    };
    return new Map(widgets.map((widget) => [widget, questionOf(widget)]));
  }

  /** Loads the widgets that are new, or ask for something else than before. */
  #loadChanged(before: ReadonlyMap<RuntimeWidget, string>): void {
    const changed = [...this.#questions()].filter(([widget, question]) => before.get(widget) !== question);
    if (changed.length > 0)
      void this.#load(
        'refresh',
        [],
        changed.map(([widget]) => widget),
      );
  }

  /** A saved dashboard takes the place of the last one as a whole, and single parts those of their name. */
  #take(config: Partial<DashboardConfig>): void {
    const isWhole = config.version !== undefined;
    const { canvas, layout, charts, relations, watermark } = config;
    if (canvas) this.canvas = canvas;
    if (layout) this.v2Layout = readLayout(layout);
    if (charts) this.v2Charts = readCharts(charts);
    if (watermark) this.watermarkConfig = watermark;
    if (relations) {
      this.v2Relations = relations;
      this._relationMaps = buildRelationMaps(relations);
      this.linkageRouter.updateRoutes(this._relationMaps.crossFilters);
      this.penetrateManager.updateRoutes(this._relationMaps.drillthroughs);
    }
    const { visualTheme, appearanceVersion } = config;
    if (isWhole || visualTheme || appearanceVersion) {
      this.#changeTheme(isWhole ? appearanceVersion : (appearanceVersion ?? this.appearanceVersion), visualTheme);
    }
    this.page = { ...(isWhole ? this.#hostPage : this.page), ...pageOf(config) };
  }

  destory(): void {
    if (this._destroyed) return;
    this._destroyed = true;
    this.#timer.stop();
    clearTimeout(this.#secondLayout);
    for (const release of this.#releases) release();
    this.#frame.destroy();
    for (const widget of new Set([...Object.values(this.charts), ...this.#unmade.values()])) {
      try {
        widget.destroy();
      } catch (error) {
        console.error('[Dashboard]', error);
      }
    }
    for (const id of Object.keys(this.charts)) delete this.charts[id];
    this.themeRuntime?.destroy();
    this.themeRuntime = undefined;
    this.trigger('destroyed');
    this.eventMap.clear();
    this.rootEl.el.remove();
  }

  destroy(): void {
    this.destory();
  }

  /** What a widget has to say to the user. */
  chartCallBack({ action, type, message }: Json): void {
    if (action === 'message' && type === 'error') LmMessage.error(String(message));
  }

  // Data.

  get urlParams(): Record<string, string> {
    return this.page.allQuery ?? {};
  }

  /** What the page's address says to datasets. A value that presets a control is the control's, or a reset would do nothing. */
  get #addressParams(): Record<string, string> {
    const controls = Object.values(this.charts).filter((widget) => activeScope(widget).length > 0);
    const taken = new Set(controls.map(({ addressName }) => addressName));
    return Object.fromEntries(Object.entries(this.urlParams).filter(([name]) => !taken.has(name)));
  }

  get report_data(): readonly DataSource[] {
    return this.#loader.sources;
  }

  #createLoader(sources: readonly DataSource[]): Loader {
    const loader = new Loader({
      charts: this.charts,
      requests: this.#requests,
      // Controls draw without the library, and the charts wait for their values.
      canDraw: (widget) =>
        isFilterControl(widget) ? startDrawing(widget) : this.#drawingKinds.then(() => startDrawing(widget)),
      bindingOf: (widget) => this.#bindingOf(widget),
      withAddress: (params) => withAddress(params, this.#addressParams, getParamsConfig(this.page)),
      hostRows: (widget, filters) => this.options.widgetData?.(widget.getOption(), [...filters]),
      linkedQuestions: (widget) => this.linkageRouter.questionsFor(widget),
      linkedFilters: (...reply) => this.linkageRouter.filtersFor(...reply),
      nameChoices: (...named) => this.linkageRouter.nameChoices(...named),
      showsCover: (widget) => this.#showsCover(widget),
      reload: (widgets) => void this.#load('refresh', [], widgets),
      mentions: (name) => this.#mentions(name),
      announceLoss: (reason) => LmMessage.error(reason),
      clearLinkage: () => this.linkageRouter.clear(),
      followBar: (widget) => this.linkageRouter.followBar(widget),
    });
    loader.sources = withStoredSources(sources, this.#savedRows);
    return loader;
  }

  /** Whether something here may mean a column by this name. In a designer its author may still come to that. */
  #mentions(name: string): boolean {
    if (this.#isDesigner) return true;
    const records = [this.v2Charts, this.v2Relations, this.page];
    const isSame = this.#words?.records.every((record, place) => record === records[place]);
    if (!isSame) this.#words = { records, has: mentionsIn(records) };
    return this.#words!.has(name);
  }

  /** The entry of every load: of all widgets, or of those that a choice, a button or the clock names. */
  async updateData(
    sources: readonly DataSource[],
    _ignored?: unknown,
    params: readonly RequestParameter[] = [],
    widgets?: Readonly<Record<string, RuntimeWidget>>,
    is_filter?: unknown,
    is_serach?: unknown,
  ): Promise<void> {
    if (!widgets) {
      this.#loader.sources = withStoredSources(sources, this.#savedRows);
      this.#given = params;
    }
    await this.#load(resolveTriggerMode(is_filter, is_serach), params, widgets && Object.values(widgets));
  }

  async #load(mode: TriggerMode, more: readonly RequestParameter[] = [], widgets?: readonly RuntimeWidget[]) {
    const params = withParameters(more, this.#given);
    this.#startDrawings(widgets ?? Object.values(this.charts));
    if (mode === 'init' && !widgets) await this.#prepareQuery();
    else if (this.#lacksOptions) void this.#offerAgain();
    if (this._destroyed) return;
    await this.#loader.load(mode, params, widgets);
    // Both begin with the defaults of the controls.
    if (mode === 'init' || mode === 'reset') this.trigger('onRender');
  }

  /** Offers the readers of a query panel its options, and takes the values that it begins with. */
  async #prepareQuery(): Promise<void> {
    if (!this.#frame.hasQuery) return;
    await this.#offerOptions();
    const styles = getParamsButtonConfig(this.page.paramsConfig);
    const isFirst = !this.#isAsked;
    const asksFirst = styles.initLoad !== false;
    this.#isAsked = true;
    if (isFirst) this.#loader.waitsForQuery = !asksFirst;
    if ((isFirst && asksFirst) || getDefaultQuery(styles)) this.#loader.submitted = this.#frame.getParams();
  }

  /** Answers whether the query panel has other values with them. */
  async #offerOptions(): Promise<boolean> {
    this.#lacksOptions = false;
    const results = await readOptions(getParamsConfig(this.page), this.#loader.sources, this.#loader);
    if (this._destroyed) return false;
    this.#lacksOptions = results.includes(undefined);
    const before = JSON.stringify(this.#frame.getParams());
    this.#frame.setOptions(results.filter((result) => result !== undefined));
    return JSON.stringify(this.#frame.getParams()) !== before;
  }

  /** Options that come late may bring a first value, which the widgets follow. */
  async #offerAgain(): Promise<void> {
    if (!(await this.#offerOptions()) || this.#loader.waitsForQuery) return;
    this.#loader.submitted = this.#frame.getParams();
    await this.#load('refresh');
  }

  /** Readers of the query panel ask for their own data. */
  async panelParamsSubmit(values: readonly QueryParamValue[]): Promise<void> {
    const { jsonParams } = getRequestParams(values);
    setters('jsonParams', jsonParams);
    this.#loader.submitted = values;
    this.trigger('toolbar_search', jsonParams);
    await this.#load('searchPanel');
  }

  async getRuntimeParams(): Promise<QueryParamValue[]> {
    return this.#frame.getParams();
  }

  get askedValues(): readonly QueryParamValue[] | undefined {
    return this.#loader.submitted;
  }

  /** What the filter controls have asked of a widget. A newer choice may still wait for the query button. */
  askedFilters(widget: RuntimeWidget): readonly WidgetFilter[] {
    return this.#loader.filtersOf(widget);
  }

  setQueryPlan(plans: QueryPlan[]): void {
    this.#frame.setQueryPlan(plans);
  }

  modeFullScreen(): Promise<void> {
    return this.#frame.modeFullScreen();
  }

  #startDrawings(widgets: readonly RuntimeWidget[]): void {
    const proceed = () => {
      for (const widget of widgets) void startDrawing(widget);
    };
    this.trigger('onLoadDataStart', proceed);
    void this.#drawingKinds.then(proceed);
  }

  /** Reloads all widgets with the values in force. */
  refreshEvent(): void {
    void this.#load('refresh');
  }

  /** Asks again for the rows that did not come. */
  readLost(): void {
    const { lost } = this.#loader;
    if (lost.length > 0 || this.#lacksOptions) void this.#load('refresh', [], lost);
  }

  /** The press that asks may have ended a choice: the dashboard hears of it in the next task. */
  async answered(): Promise<boolean> {
    await inNextTask(() => {}).done;
    return this.#loader.answered();
  }

  #tick(milliseconds: number): void {
    const idle = Object.values(this.charts).filter((widget) => !this.#loader.isLoading(widget));
    this.trigger('refresh', dueWidgets(idle, milliseconds));
  }

  #routeFilter(event: FilterEvent): void {
    const source = this.charts[event.id];
    if (source) this.#loader.heard(source);
    if (source?.extensions.dashboardFilter) this.trigger('filterChange', enrichFilterEvent(source, event));
    void this.#load('filter', [], Object.values(targetsOf(event, this.charts)));
  }

  #refilter(widgets: readonly RuntimeWidget[]): void {
    const asked = this.options.widgetData ? widgets.filter((widget) => this.#loader.isAskedAnew(widget)) : [];
    if (asked.length > 0) void this.#load('linkage', [], asked);
    this.#loader.refilter(widgets.filter((widget) => !asked.includes(widget)));
  }

  /** The record says what the widget itself doesn't keep: how many rows it takes. */
  #bindingOf(widget: RuntimeWidget): ReturnType<LoadHost['bindingOf']> {
    const saved = this.v2Charts.find(({ id }) => String(id) === widget.id)?.option?.dataConfig;
    const { data_id, data_name } = widget.dataConfig;
    return { ...saved, data_id, data_name };
  }

  #showsCover(widget: RuntimeWidget): boolean {
    return showsCover(widget, this.canvas, this.page);
  }
}

/** Each widget starts in a task of its own, so that a page with many of them answers its user in between. */
async function startDrawing(widget: RuntimeWidget): Promise<void> {
  if (widget.isOne) await inNextTask(() => widget.ensureRuntimeInit()).done;
}

/** The widgets that older tabs keep in their own record. */
const pagesOf = ({ definitions, option }: RuntimeWidget): string =>
  definitions.type === OLD_TABS ? JSON.stringify(recordOf(option.config).childs ?? null) : '';

/** The looks of an older entry; the rest of it ties the widget to its container. */
const cssOf = ({ width, height, zIndex, transform, transformOrigin }: Record<string, string>) => ({
  width,
  height,
  zIndex,
  transform,
  ...(transformOrigin && { transformOrigin }),
});
