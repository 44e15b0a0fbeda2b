import type { ParamsConfig, QueryParamValue, QueryPlan } from './query';
import type {
  ChartConfig,
  ChartOptionV2,
  ColourSetting,
  DataBlock,
  Extensions,
  FieldType,
  Id,
  Json,
  VisualTheme,
  WidgetRecord,
} from './widget';

export const APPEARANCE_VERSION_THEME = 2;
export const MAX_LAYOUT_DEPTH = 5;
export const BI_TAB_CONTAINER_TYPE = 'BiTabContainer';

/** The saved form of one dashboard: the `setting` of a BI report. */
export interface DashboardConfig {
  version: 2;
  appearanceVersion?: number; // 2 takes the look from `visualTheme`; every other value reads as 1
  visualTheme?: VisualTheme; // only with appearance 2
  theme?: Json; // only with appearance 1
  canvas: CanvasRecord;
  layout: DashboardLayout;
  charts: ChartOptionV2[];
  relations: DashboardRelation[];
  watermark: WatermarkFlat | WatermarkText | Partial<WatermarkSettings>;
  toolbar: ToolbarFlat | ToolbarShort;
  controlLayer: ControlLayerNode[];
  paramsConfig: Partial<ParamsConfig>;
  data: { dataConfig: DataSource[]; apiConfig?: Json };
  toolbarConfig?: ToolbarFlat; // older name of `toolbar`, only read
  name?: string;
  config?: { reportType?: number }; // written by the designer's preview
}
/** What a dashboard says of the page around its widgets: its record, and what only the host of a running one knows. */
export interface PageSettings
  extends Partial<
    Omit<
      DashboardConfig,
      | 'version'
      | 'appearanceVersion'
      | 'visualTheme'
      | 'canvas'
      | 'layout'
      | 'charts'
      | 'relations'
      | 'watermark'
      | 'data'
    >
  > {
  useType?: string;
  reportType?: number;
  previewType?: 'pc' | 'app';
  allQuery?: Record<string, string>; // of the page's address
}
type ColorSetting = string | ColourSetting;
export type BackgroundSetting = ColorSetting | { show?: boolean; value: string };
export interface CanvasRecord {
  width?: number;
  height?: number; // 1920 x 1080
  scaling?: 'adaptScreen' | 'keepRatio' | 'fill';
  singleHeight?: number; // one screen of a long page
  previewWidth?: number; // phone preview, 375
  controlLoadingAnimation?: boolean;
  style?: {
    padding?: string;
    background?: BackgroundSetting;
    backgroundColor?: BackgroundSetting;
    backgroundImage?: unknown;
    backgroundSize?: Id;
  };
  guides?: { horizontal: number[]; vertical: number[] };
  layoutMode?: 'free';
  gridCellSize?: [number, number];
  theme?: Json;
  themeMode?: string;
  themePreset?: string; // appearance 1
}
export interface DashboardLayout {
  mode: 'free';
  items: Record<string, LayoutItem>;
}
export interface LayoutItem {
  x?: number;
  y?: number;
  width?: number;
  height?: number; // on the canvas, or in the parent's content element
  rotate?: number; // degrees, behind the translation; absent at 0
  transformOrigin?: string;
  zIndex?: Id;
  parentId?: Id;
  slotId?: string; // "content", or a tab's id
  order?: number;
  gridColumn?: string;
  gridRow?: string;
  alignSelf?: string;
  flex?: Id;
}
export type RelationTarget = Id | { chart: Id; field?: string };
export type DashboardRelation = { source: Id; generatedBy?: string } & (
  | { type: 'crossFilter' | 'filter'; targets: RelationTarget | RelationTarget[] }
  | { type: 'drillthrough'; target?: { url: string; target?: string } }
);
export interface RelationMaps {
  crossFilters: Map<string, { chart: Id; field?: string }[]>;
  filters: Map<string, { chart: Id }[]>;
  drillthroughs: Map<string, { url: string; target: string }[]>;
}
export interface ControlLayerNode {
  id: string;
  type?: string;
  name?: string;
  img_url?: string;
  zIndex?: number;
  c_type: 1 | 2; // widget; container or group (a group has no `type`)
  cType?: '' | 'custom';
  chartShow: boolean;
  chartLock: boolean;
  chartOpen?: boolean;
  random?: string;
  x?: number;
  y?: number;
  width?: number;
  height?: number; // frame of a designer's group
  children?: ControlLayerNode[];
}
export interface DataSource {
  name: string;
  id?: Id;
  type: number; // 1 rows stored here, 2 BI datasheet, 5 BI dataset; others are not loaded
  response_data?: Json[]; // type 1: one record per row
  fields?: unknown[];
  params?: unknown;
  path?: string;
  request_method?: string;
  source?: 'datasheet' | 'table' | 'form';
  datasheetType?: Id;
  oname?: string;
}
/** Where a click, a button or a cell leads. */
export interface PenetrationConfig {
  linkType?: number;
  linkUrl?: string; // 2: the outside address in `linkUrl`
  reportId?: Id;
  reportType?: Id;
  reportName?: string;
  version?: number;
  openType?: 1 | 2 | 3; // new window, in place, dialog
  style?: Json;
  params?: { key: string; type: 1 | 2 | 3 | 4; value: unknown; date?: Id; dateFormatter?: 1 | 2 | 3 }[];
}

/** The older record of a dashboard, which a running one makes for those who ask; sizes are texts such as "960px". */
export interface ReportConfig {
  child: { id: Id; type: string; option: ChartOptionV2 | Json; version?: 2 }[];
  layout: Record<string, Json> & { report?: PageEntry }; // boxes by widget id: width, height, zIndex, transform, and the links of `LayoutItem`
  controlLayer?: ControlLayerNode[];
  toolbarConfig?: ToolbarFlat;
  paramsConfig?: Partial<ParamsConfig>;
  watermarkData?: Json;
  relations?: DashboardRelation[];
  theme?: Json;
  allQuery?: Record<string, string>;
  useType?: string;
  reportType?: number;
  previewType?: 'pc' | 'app';
}
export interface PageEntry extends Json {
  width?: string;
  height?: string;
  single_height?: string;
  previewWidth?: string;
  padding?: string;
  type?: '1' | '2'; // "2": keep the ratio
  backgroundColor?: BackgroundSetting;
  backgroundImage?: unknown;
  backgroundSize?: Id;
  controlLoadingAnimation?: boolean;
}

/** Toolbar: "full__open", "refresh__icon" and the like, each key a path; and the short form of upgraded records. */
export interface ToolbarFlat {
  toolbar?: Json;
}
/** The buttons that any toolbar can have, as records name them. */
export type ToolbarButton = 'full' | 'refresh' | 'print' | 'download' | 'downloadPdf' | 'downloadExcel';
export interface ToolbarShort {
  show?: boolean;
  items?: ('fullscreen' | 'export' | 'refresh' | 'print')[];
  color?: ColorSetting;
}
export interface WatermarkSettings {
  open: boolean;
  type: number;
  content: string;
  widthHeight: [Id, Id, string];
  contentStyle: {
    fontFamily: string;
    fontSize: number;
    fontWeight: string;
    fontStyle: string;
    textDecoration: string;
    color: ColorSetting;
  };
  backgroundImage: string;
  size: number;
  direction: number;
  transparency: number;
}
export type WatermarkFlat = { [K in keyof WatermarkSettings as `watermark__${K}`]?: WatermarkSettings[K] };
export interface WatermarkText {
  text?: string;
  content?: string;
  show?: boolean;
  style?: Json;
}

/** What a layout container offers the hierarchy. */
export interface LayoutContainer {
  layoutConfig: { mode?: 'free' | 'flex' | 'grid'; direction?: 'row' | 'column' } & Json;
  getContentElement(slotId: string): HTMLElement | null;
  applyChildLayout(child: DashboardWidget, item: LayoutItem): void;
  getActiveSlotId?(): string;
  setActiveSlot?(slotId: string, options?: { emit?: boolean }): boolean;
  render(): void;
}
export interface BiTabConfig {
  items: { id: string; title: string; order: number }[];
  defaultActiveId: string;
  appearance: {
    position: 'top' | 'bottom' | 'left' | 'right';
    variant: 'underline' | 'card' | 'pill';
    align: 'left' | 'center' | 'right' | 'justify';
    height: number;
    sideWidth: number;
    gap: number;
    radius: number;
    indicatorWidth: number;
    fontSize: number;
    fontWeight: number;
    padding: string;
    defaultColor: string;
    activeColor: string;
    activeBackground: string;
    indicatorColor: string;
  };
}

/** One widget that a filter control drives. The odd spelling is stored. */
export interface FilterScopeEntry {
  id: Id;
  filed: string;
  isuse: boolean;
  type: 1 | 2 | '1' | '2'; // field of the target's rows, parameter of its dataset
  data_type?: FieldType;
  name?: string;
  random?: string;
}
/** A value in force; a list means any of them. */
export interface ControlCondition {
  value: unknown;
  search_type: number;
}
export interface FilterEvent {
  id: Id;
  filter_type: 0 | 1 | 2 | 3; // cleared, text or choice, number range, date
  conditions: ControlCondition[];
  params: { id: Id; filed: string; type: number; data_type?: FieldType }[];
  filterEffect?: FilterEffect; // added for controls of ad-hoc pages
}
export interface FilterEffect extends Json {
  required?: boolean;
  filterEmpty?: 'stop' | 'empty';
  filterType?: string;
}
/** What a filter control offers the dashboard. */
export interface FilterControl {
  isInited: boolean; // it has raised "filterInited"
  conditionType?: FieldType; // what its codes compare: dates, numbers, texts; absent: the target field's own type
  addressName?: string; // the name under which the page's address may preset it
  chosenText?: string; // what is chosen, where readers know it by another name than its conditions have
  getValue(fromUser: false): ControlCondition[];
  getCurrentValue(): ControlCondition[];
  setCurrentValue(value: unknown): void;
  reSetDefault(): void;
  clear(): void; // shows no choice any more; the dashboard knows, and isn't told
  getFilterchart(): { filterEffect?: FilterEffect; filterchart: FilterScopeEntry[] } | undefined;
}
/** The widget surface that the dashboard and its hosts use; `LMChart` fulfils it. */
export interface DashboardWidget extends Partial<LayoutContainer>, Partial<FilterControl> {
  readonly id: string;
  readonly definitions: { type: string; isFilterChart?: boolean };
  readonly extensions: Extensions;
  readonly targetEl: { el: HTMLElement };
  getOption(): ChartOptionV2;
  getData(): DataBlock;
  update(record: WidgetRecord | null, data?: unknown): Promise<void>;
  setStyle(style: Record<string, string>): void;
  setUrlParams(params: Readonly<Record<string, string>>): void;
  resize(): void;
  destroy(): void;
  on(event: string, listener: (...values: never[]) => unknown): unknown;
}

/** One filter in force for one widget: of a control (1 a field, 2 a parameter of its dataset) or of a click. */
export interface WidgetFilter {
  control?: string; // absent: something was chosen in another widget
  type: 1 | 2;
  filed: string;
  data_type?: FieldType;
  conditions: ControlCondition[];
}
/** A host's own way to answer for a widget. When it gives nothing, the dashboard loads the widget itself. */
export type WidgetData = (widget: ChartOptionV2, filters: WidgetFilter[]) => Promise<DataBlock> | undefined;
export type DataRequest = (request: { id: Id; params: object }, shareUid?: string) => Promise<DataBlock>;

export interface LinkageSelection {
  id: Id;
  indexs: { name: string; value: unknown; realname?: string; uuid?: string }[];
}
export interface DashboardEvents {
  filterChange: [event: FilterEvent];
  linkageChange: [change: LinkageSelection & { isClear: boolean; conditions: Json[] }];
  _penetrate: [
    request: { content: PenetrationConfig; values: { name: string; value: unknown }[] | null; controlType?: string },
  ];
  clickChart: [widget: DashboardWidget];
  onLoadDataStart: [proceed: () => void];
  refresh: [due: DashboardWidget[]];
  toolbar_search: [filters: QueryParamValue[]];
  toolbar_print: [];
  toolbar_download: [];
  onRender: [];
  'query-plan': [plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: Id) => void];
  destroyed: [];
}
export interface RuntimeOptions {
  staticPath?: string;
  configApi?: string;
  dataApi?: string;
  projectType?: string;
  downloadFileName?: string;
  biDataConfigWithData?: DataRequest;
  widgetData?: WidgetData;
  openAddress?: (address: string, target?: string) => void; // default: that of `renderer/platform`
  user?: { username?: string; realname?: string; email?: string; mobile?: string }; // for watermark placeholders
  permissions?: { export: boolean; print: boolean }; // a right that is false takes its toolbar buttons away
  asDesigned?: <Result>(work: () => Promise<Result>) => Promise<Result>; // phones: shows the page as its author laid it out while a file is made of it
  keepGrid?: (grid: ChartConfig['grid']) => void; // editors of one chart: its axis can be dragged, and this keeps where it is
  keepColumns?: (id: Id, basic: Json) => void; // editors: keeps the widths to which the columns of a table were dragged
}
/** A running dashboard, as viewers, portal and the designers' canvases use it. */
export interface Dashboard {
  readonly charts: Record<string, DashboardWidget>;
  v2Charts: ChartOptionV2[];
  v2Layout: DashboardLayout;
  canvas: CanvasRecord;
  v2Relations: DashboardRelation[];
  _relationMaps: RelationMaps;
  watermarkConfig?: DashboardConfig['watermark'];
  readonly page: PageSettings;
  readonly reportConfig: ReportConfig; // made anew for whoever asks: changes to it have no effect
  options: RuntimeOptions;
  rootEl: { el: HTMLElement };
  mainEl: { el: HTMLElement };
  penetrateManager: {
    penetrate(data: unknown, event: unknown): void;
    updateRoutes(routes: RelationMaps['drillthroughs']): void;
  };
  linkageRouter: { updateRoutes(routes: RelationMaps['crossFilters']): void };
  on<K extends keyof DashboardEvents>(event: K, listener: (...values: DashboardEvents[K]) => void): void;
  trigger<K extends keyof DashboardEvents>(event: K, ...values: DashboardEvents[K]): void;
  update(config: Partial<DashboardConfig> | ReportConfig | null, reportData?: DataSource[] | Json): void;
  updateData(
    sources: DataSource[],
    ignored?: unknown,
    params?: { name: string; value: unknown }[],
    widgets?: Record<string, DashboardWidget>,
    is_filter?: unknown,
    is_serach?: unknown,
  ): Promise<void>;
  refreshEvent(): void;
  readLost(): void; // asks again for the rows that did not come
  answered(): Promise<boolean>; // settles when no widget waits for rows any more: whether all got some
  modeFullScreen(): Promise<void>;
  setQueryPlan(plans: QueryPlan[]): void; // the reader's saved queries, for the query panel
  getRuntimeParams(): Promise<QueryParamValue[]>;
  readonly askedValues: readonly QueryParamValue[] | undefined; // of the last query, which may not be what is chosen now
  getChartsChild(id: Id): DashboardWidget | undefined;
  getChartTypeMap(): Record<string, string>;
  getChartsLayout(): Record<string, Json>;
  createContainer(record: Json): HTMLElement;
  addChild(record: Json, style?: Record<string, string>): DashboardWidget | undefined;
  addChartsChild(id: Id, widget: DashboardWidget): void;
  deleteChartsChild(id: Id): void;
  getLayoutItems(): Record<string, LayoutItem>;
  updateLayoutItems(items: Record<string, LayoutItem>): void;
  applyLayoutHierarchy(): void;
  getLayoutDescendantIds(id: Id): string[];
  findLayoutContainerAtPoint(id: Id, x: number, y: number): string | null;
  setChartLayoutParent(id: Id, parent: Id | null, slotId?: string): boolean;
  moveChartToLayoutContainerAtPoint(id: Id, x: number, y: number): boolean;
  ungroupLayoutContainer(id: Id): number;
  setStyle(): void;
  initView(): void;
  setScalen(factor: number): void;
  updateCanvas(canvas: CanvasRecord): void;
  updateSyle(page: PageEntry): void;
  clearSetStyle(): void;
  chartCallBack(message: Json): void;
  destory(): void;
  destroy(): void;
}
