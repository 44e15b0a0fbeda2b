import type { ChartOption } from '../../../platform/drawing';
import type { ChartConfig, DataBinding } from '../../contracts';
import { chartshow } from '../base/chartshow';
import type { EncodingJob } from '../options/encodings/points';

/** One setting of a widget type, or a group of them, as the designers show it. */
export interface SchemaBlock {
  title?: string;
  /** Where the value stands in the settings of the widget, below the keys of the blocks around it. */
  key?: string;
  /** The control that edits the value. Without one, the block is a group. */
  widget?: string | number;
  default?: unknown;
  /** Whether it shows; any other value is the one that the block above must have. */
  show?: unknown;
  option?: { name: string; value: unknown }[];
  children?: SchemaBlock[];
  [field: string]: unknown;
}

/** What the designers can edit of a widget type. */
export interface JsonConfig {
  chartConfig?: SchemaBlock[];
  /** What the widget shows before it has data of its own. */
  dataConfig?: DataBinding;
  containerConfig?: SchemaBlock[];
  dynamicConfig?: SchemaBlock[];
  eventConfig?: SchemaBlock[];
}

/** How many fields a type takes: a number, or the fewest and the most, where -1 is no limit. */
export type FieldCount = number | [number, number];

/** How the marks of a type stand for its data. The defaults fit a chart with one series a measure. */
export interface TypeTraits {
  /** Which labels an author's text goes to: those of each series, of the first, `label` of the option, or none. */
  labelPlace: 'series' | 'first' | 'option' | 'none';
  /**
   * A measure in each series; all measures in every mark; a member of the last dimension in each series; or the first
   * measure, in the series at that place.
   */
  seriesShow: 'measure' | 'all' | 'member' | number;
  categoryAxis: 'xAxis' | 'yAxis' | 'radiusAxis' | 'angleAxis' | 'none';
  /** How fields bound to colour, size and label change the marks; without it, as points of a series. */
  encoding?: {
    compile?(job: EncodingJob): void;
    /** The position of a label that the type can draw. */
    labelPosition?(wanted: string): string;
    /** Hides a label that has a place of its own. */
    hideLabel?(job: EncodingJob): void;
  };
}

/** How a widget type describes itself. Each widget has its own, filled by its `definition`. */
export class ChartDefinition implements TypeTraits {
  type = '';
  width = '960px';
  height = '540px';
  defaultOption: ChartOption = {};
  indexCount: FieldCount = 0;
  columnCount: FieldCount = 0;
  /** Measures beyond those that it takes are left out, not refused. */
  leavesOutMeasures = false;
  isFilterChart = false;
  /** Draws without any data. */
  noDataRender = false;
  indexName = chartshow.t('weidu');
  columnName = chartshow.t('duliang');
  /** 2: the designers show it at its own size. */
  designerScale = 1;
  useXSelector = true;
  showDataSheet = true;
  showDataConfig = true;
  /** Several lists of dimensions, such as the rows and columns of a table. */
  multiIndex: { name: string; axis: number; indexCount: [number, number] }[] | null = null;
  supportWarn = false;
  useDynamicTag = true;
  useEventTag = true;
  version: string | null = null;
  /** The aggregation of a dropped measure: 1 by the type of its field, 2 none, 3 none and no choice either. */
  dataType = 2;
  synchronization = false;
  dataRequire: unknown = null;
  /** What dimensions may be besides: those of the role "partition" split the chart into panels. */
  dimensionRoles: readonly 'partition'[] | null = null;
  measureRoles: unknown = null;
  labelPlace: TypeTraits['labelPlace'] = 'series';
  seriesShow: TypeTraits['seriesShow'] = 'measure';
  categoryAxis: TypeTraits['categoryAxis'] = 'xAxis';
  encoding?: TypeTraits['encoding'];
  /**
   * What is drawn where the settings say nothing, as far as neither the default option nor the schema tells: panels begin
   * with it.
   */
  drawn?: (settings: ChartConfig) => ChartConfig;
  #jsonConfig: JsonConfig | (() => JsonConfig) = {};

  get jsonConfig(): JsonConfig {
    if (typeof this.#jsonConfig === 'function') this.#jsonConfig = this.#jsonConfig();
    return this.#jsonConfig;
  }

  /** Takes the schema, or what makes it: a chart with data of its own never reads it. */
  set jsonConfig(schema: JsonConfig | (() => JsonConfig)) {
    this.#jsonConfig = schema;
  }

  /** Measures stay raw until an author chooses their aggregation. */
  noDefaultAgg?: boolean;
  /** Sample rows have to be grouped before they can be drawn. */
  aggregateMockData?: boolean;
  /** What is chosen in the selector bar only filters linked widgets. */
  ignoresSelector?: boolean;
  /** Rows of one day are grouped, whatever their time, unless the author's format names another period. */
  showsDays?: boolean;
}
