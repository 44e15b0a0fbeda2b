/** The records that a chart is made from, as they are saved and as the server sends them. */
import type { ChartOption } from './chartOption';
import type { ConditionGroup } from './condition';
import type { AdHocSource } from './workspace';

export type Id = string | number;
export type Json = Record<string, unknown>;

/** A server's reply to a data request. Its rows may be shared by many widgets, so nobody changes them. */
export interface DataBlock {
  columns: string[];
  data: unknown[][];
  masked_columns?: Record<string, { mask_type: string }>;
  /** There may be more rows than came: totals are not those of all. */
  isCut?: boolean;
}

/** What the values of a field are, by the numbers that records store. */
export const FieldType = { date: 1, number: 2, text: 3 } as const;
export type FieldType = (typeof FieldType)[keyof typeof FieldType];

/** How the values of a field are shown. Older records use the codes, newer ones the names beside them. */
export interface FieldFormat {
  /** Groups of digits: 0 none, 1 three, 2 four. */
  quantile?: number | string | null;
  thousandSeparator?: boolean | number | null;
  /** Unit: 0 none, 1 thousand, 2 ten thousand, 3 million, 4 hundred million, 5 percent. */
  multiplying?: number | string | null;
  scale?: number | string | null;
  percentage?: boolean;
  /** A code, not a count: 0 or empty keeps the value, 5 means no decimals, codes over 10 their last digit. */
  decimal?: number | string | null;
  decimalValue?: number | string | null;
  date?: string | null;
  dateFormat?: string | null;
  removePrefix?: string | null;
  removeSuffix?: string | null;
  addPrefix?: string | null;
  prefix?: string | null;
  addSuffix?: string | null;
  suffix?: string | null;
  replaceNull?: { type?: number; value?: unknown } | null;
  newName?: string;
  selectorFormat?: { show?: number | boolean; allShow?: number | boolean; allName?: string };
}

export interface WarningRule {
  name?: string;
  conditions?: ConditionGroup[];
  /** In place of `conditions`, where both are there. */
  _filter?: ConditionGroup[];
  styleEffect?: {
    /** 1 a label, 2 a colour. */
    type?: number;
    /** Markup with places for fields. */
    label?: string;
    color?: string;
    /** Looks for tables and texts, each with a switch. */
    tableWarn?: Record<string, { isOpen?: boolean; value?: unknown }>;
  };
  scope?: string;
}

/** The calculations, as they are stored: 2 period comparison, 3 rank, 4 share, 5 accumulation, 6 one value for all rows. */
export type CalculationCode = 2 | 3 | 4 | 5 | 6;

/** A calculation over the aggregated values of a measure. */
export interface AdvancedCalculation {
  /** A `CalculationCode`, or 0 for none. */
  calculateType?: number;
  detailConfig?: CalculationDetails;
}

export interface CalculationDetails {
  /** 1 down the columns, 2 along the rows, or the name of the dimension along which values run. */
  sortType?: number | string;
  dimension?: string;
  /** 2 keeps only the first `quantity` rows. */
  showAllData?: number;
  quantity?: number;
  sortMode?: number;
  sortOrder?: number;
  accumulationType?: number;
  allValue?: number;
  field?: string;
  statisticalCycle?: number;
  loopCycle?: number;
  calcOrder?: number;
  customFormula?: string;
}

/** A field of the dataset as a widget binds it: one entry of its dimensions or measures. */
export interface BoundField {
  field?: string;
  name: string;
  uuid: string;
  /** Drawn on an axis, also when empty; or only filtered by; or only shown in the tooltip. */
  usage?: 'bindAxis' | 'filter' | 'tooltip' | '' | null;
  type?: FieldType | '' | null;
  data_type?: FieldType | '' | null;
  dataType?: FieldType | '' | null;
  aggregate?: number | string | null | false;
  aggregateConfigured?: boolean;
  /** The levels of a dimension that can be drilled, the first one drawn first. */
  drill?: BoundField[];
  format?: FieldFormat;
  sort?: number | string | null;
  /** Tables with two sets of dimensions: 1 rows, 2 columns. */
  axis?: number;
  /** "partition" dimensions split a chart into panels. They stand before the others. */
  role?: string;
  /** What a dimension of a map stands for: a level of regions, a longitude, a name. */
  indexsType?: string;
  /** The field's earlier name. */
  o_name?: string;
  /** The dataset has lost this field. */
  noSuchField?: boolean;
  default?: unknown;
  advancedCalculation?: AdvancedCalculation;
  /** Marks the points whose values meet a condition. */
  warn?: (WarningRule | null)[];
  /** Of tables: how the numbers show as bars. */
  processbar?: Json;
  conditions?: ConditionGroup[];
  _filter?: ConditionGroup[];
  styleEffect?: unknown;
}

/** A field as it may stand in a saved record: by its name alone, or with parts missing. */
export type SavedField = string | Partial<BoundField>;

/** The bound fields by role, in the older form that many readers use. */
export interface FieldLists {
  indexs: BoundField[];
  columns: BoundField[];
  selectors: BoundField[];
  filters: BoundField[];
  tooltips: BoundField[];
}

/** A chosen value of a selector field. */
export interface SelectorValue {
  name: string;
  value: unknown;
  type?: FieldType | '' | null;
  uuid?: string;
}

/** A clicked value of a drillable dimension. */
export interface DrillRequest {
  name: string;
  /** The field, where the name is only what a table shows. */
  realname?: string;
  /** As the rows hold it, or as it is shown. */
  value: unknown;
  /** How it is shown. */
  text?: string;
}

/** A value that a dashboard's filter control sends. */
export interface FilterParameter {
  name: string;
  value: unknown;
  data_type?: FieldType;
  search_type?: number;
  /** 1: texts are the same whatever the case of their letters. */
  ignoreCase?: number;
}

/** The bound fields in the older form, with the dataset they belong to. */
export interface DataBinding extends Partial<FieldLists> {
  data_name?: string;
  data_id?: string | number;
  /** The most rows that the widget takes; 0 are all. */
  preview_row?: number;
  /** Only a sample binding carries its rows. */
  data?: unknown;
}

/** A colour that may follow the theme: "auto" takes the theme's own, the other modes the stored one. */
export interface ColourSetting {
  mode?: 'auto' | 'manual' | 'fixed';
  light?: string;
  dark?: string;
  color?: string;
}

export interface TextStyle {
  color?: string | ColourSetting;
  fontSize?: number | string;
  fontFamily?: string;
  fontWeight?: number | string;
  fontStyle?: string;
  textDecoration?: string;
  [key: string]: unknown;
}

export interface ReferenceLine {
  title?: string;
  color?: string | ColourSetting;
  lineStyle?: string;
  linewidth?: number;
  Axis?: 'xAxis' | 'yAxis' | 'ryAxis';
  valueType?: string;
  fixedValue?: number | string;
  calculation?: string;
  /** The measure of a calculated line: how it is written, and its id, which stays when the measure shows another field. */
  columns?: string;
  uuid?: string;
  contentShow?: string;
  titleTextStyle?: TextStyle;
  valueTextStyle?: TextStyle;
  xPosition?: string;
  yPosition?: string;
}

/** Corners in pixels, each its own; or those of the theme while all of them are 0. */
export interface CornerRadius {
  useVal?: unknown;
  auto?: boolean;
  enable?: { topLeft?: unknown; topRight?: unknown; bottomRight?: unknown; bottomLeft?: unknown };
}

export interface BarStyle {
  /** In percent of a category. */
  barWidth?: number;
  customBarWidth?: number;
  /** `customBarWidth` counts, not `barWidth`. */
  fixedWidth?: boolean;
  showBackground?: boolean;
  backgroundColor?: string;
  customRadius?: CornerRadius;
  [key: string]: unknown;
}

/** Settings of a chart that go beyond what the drawing library knows. */
export interface Extensions {
  seriesColors?: unknown;
  seriesLabels?: { colums_label?: Record<string, unknown>[]; [key: string]: unknown };
  referenceLines?: { markLine?: ReferenceLine[] };
  /** What lies beyond it is left out; pies can also merge it ("merge"). */
  dataLimit?: { show?: boolean; dataTruncationLength?: number; overflowMode?: string };
  /** How all labels look. */
  labelStyle?: Record<string, unknown>;
  /** How the lines of single series look. */
  seriesLines?: { colums_line?: Record<string, unknown>[] };
  barStyle?: BarStyle;
  legend?: Record<string, unknown>;
  /** Marks a widget of the ad-hoc workspace, with what only that workspace sets. */
  adHocRuntime?: {
    axis?: { enabled?: boolean; right?: unknown; measureAxes?: string[] };
    /** Its rows are groups already, which hold the measures as they are shown. */
    grouped?: boolean;
    /** The formulas of calculated columns, by the names of these, where the widget has to compute them. */
    formulas?: Record<string, string>;
    [key: string]: unknown;
  };
  /** The component that it shows. `question` tells apart what it asks for. */
  adHocSource?: Partial<AdHocSource>;
  /** Marks a filter control of an ad-hoc dashboard page. */
  dashboardFilter?: unknown;
  [key: string]: unknown;
}

/** The settings of a chart: members of the drawing library's option, and the extensions. */
export interface ChartConfig extends ChartOption {
  extensions?: Extensions;
}

export interface ContainerSettings {
  title?: {
    show?: boolean;
    text?: string;
    labelPosition?: 'top' | 'left';
    titleHeight?: number | string;
    titleWidth?: number | string;
    textAlign?: string;
    align?: string;
    [key: string]: unknown;
  };
  titleStyle?: { height?: number | string; [key: string]: unknown };
  style?: Record<string, unknown> | null;
  selectorStyle?: Record<string, unknown>;
  [key: string]: unknown;
}

/** What one widget sets over the dashboard's theme. */
export interface WidgetAppearance {
  component?: Record<string, unknown>;
  chart?: Record<string, unknown>;
  table?: Record<string, unknown>;
  filter?: Record<string, unknown>;
}

export interface Interactions {
  toolbar?: unknown[];
  click?: { dataPoint?: unknown; axisLabel?: unknown };
  tooltipCarousel?: { open?: boolean; interval?: number; triggerLinkage?: boolean; [key: string]: unknown };
  /** How the widget answers a choice in another one. */
  responseEvent?: Record<string, unknown>;
  filterControl?: { filterScope?: unknown; [key: string]: unknown };
  [key: string]: unknown;
}

export interface AutoRefresh {
  /** In seconds. */
  interval?: number;
  /** Full hours of the day. */
  schedule?: number[];
  animation?: { duration?: number; easing?: string };
}

/** A widget as it is saved: one entry of a dashboard's charts. */
export interface ChartOptionV2 {
  version: 2;
  id: string;
  type: string;
  dimensions: SavedField[];
  measures: SavedField[];
  chartConfig: ChartConfig;
  container: ContainerSettings;
  appearance?: WidgetAppearance;
  interactions: Interactions;
  autoRefresh?: AutoRefresh | null;
  extensions: Extensions;
  drilldown?: unknown;
  showRealData?: boolean;
  displayMode?: string;
  visualEncodings?: { version?: number; [key: string]: unknown };
  option?: { dataConfig?: DataBinding | null; chartConfig?: ChartConfig; config?: unknown };
}

/** What a widget is made from or brought up to date with: any part of a saved one, and where it lives. */
export interface WidgetRecord extends Partial<Omit<ChartOptionV2, 'version' | 'appearance'>> {
  version?: number;
  /** Null takes the widget's own look back. */
  appearance?: WidgetAppearance | null;
  dataConfig?: DataBinding | null;
  config?: unknown;
  data?: unknown;
  staticPath?: string;
  reportType?: number;
  useType?: string;
  width?: string;
  height?: string;
  [key: string]: unknown;
}

/** One click that a widget answers. */
export interface ClickEvent {
  /** 1 a data point, 2 an axis label; tables name a column. */
  position?: number | string;
  /** 1 linkage, 2 drill, 3 drill-through. */
  eventType: 1 | 2 | 3;
  url?: string;
  target?: string;
  content?: unknown;
}

export interface Background {
  type?: 'color' | 'image' | 'style' | 'gradient';
  color?: string;
  /** Of a gradient, as CSS has it. */
  value?: string;
  uri?: string;
  fallbackColor?: string;
  fit?: string;
  position?: string;
  repeat?: string;
  assetId?: string;
  assetStatus?: 'available' | 'unavailable';
  styleId?: string;
}

export interface ThemeFont {
  family?: string;
  /** In pixels. */
  size?: number;
  weight?: number;
  italic?: boolean;
  underline?: boolean;
  color?: string;
  align?: string;
}

export interface ThemeBorder {
  width?: number | string;
  style?: string;
  color?: string;
}

export interface ThemeShadow {
  enabled?: boolean;
  x?: number;
  y?: number;
  blur?: number;
  spread?: number;
  color?: string;
}

/** The frame of a widget. */
export interface ComponentModule {
  background?: Background;
  padding?: string;
  contentPadding?: string;
  border?: ThemeBorder;
  radius?: number | string;
  shadow?: ThemeShadow;
  hoverShadow?: boolean;
  titleFont?: ThemeFont;
  titleBackground?: Background;
}

export interface ChartModule {
  palette?: string[];
  font?: ThemeFont;
}

/** The frame of a filter control, and the control itself. */
export interface FilterModule extends ComponentModule {
  themeColor?: string;
  inputBackground?: string;
  inputTextColor?: string;
  selectedBackground?: string;
  selectedTextColor?: string;
}

export interface ResolvedAppearance {
  component: ComponentModule;
  chart: ChartModule;
  table: Record<string, unknown>;
  filter: FilterModule;
}

export interface DashboardModule {
  background?: Background;
  /** Between the components, in pixels. */
  gap?: number;
}

/** The parts of a theme. */
export interface ThemeModules extends ResolvedAppearance {
  dashboard: DashboardModule;
}

/** The look of a dashboard as it is saved: a preset, and what its author changed. */
export interface VisualTheme {
  version: 1;
  presetId: string;
  presetVersion?: number;
  overrides: { [Name in keyof ThemeModules]?: Partial<ThemeModules[Name]> };
}

/** A field that is bound to colour, size, label, tooltip or detail. */
export interface EncodedField {
  field?: string;
  o_name?: string;
  name?: string;
  id?: string | number;
  encodingRole?: 'measure' | 'dimension';
  /** By name; a sum when there is none. */
  aggregate?: unknown;
  format?: { newName?: string };
}

interface Channel<Field> {
  fields: Field[];
}

export interface ColourSettings<Field = EncodedField> extends Channel<Field> {
  /** "continuous" and "steps" colour by value also what is no measure. */
  mode: string;
  palette: string;
  minColor: string;
  maxColor: string;
  steps: number;
}

export interface SizeSettings<Field = EncodedField> extends Channel<Field> {
  min: number;
  max: number;
  /** "sqrt", "log", or evenly. */
  scale: string;
}

export interface LabelSettings<Field = EncodedField> extends Channel<Field> {
  show: boolean;
  template: string;
  position: string;
  allowOverlap: boolean;
  autoAdjust: boolean;
  rotation: number;
}

export interface TooltipSettings<Field = EncodedField> extends Channel<Field> {
  show: boolean;
  trigger: string;
  /** One tooltip for all series of a category. */
  shared: boolean;
  template: string;
  background: string;
}

/** What an ad-hoc analysis binds to the look of its marks. */
export interface VisualEncodings<Field = EncodedField> {
  version: 1;
  color: ColourSettings<Field>;
  size: SizeSettings<Field>;
  label: LabelSettings<Field>;
  tooltip: TooltipSettings<Field>;
  detail: Channel<Field>;
}
