/** The part of an element's text, item or line that holds for one state of it. */
export interface StyleOption {
  color?: unknown;
  [key: string]: unknown;
}

export interface LabelOption extends StyleOption {
  show?: boolean;
  formatter?: unknown;
  /** Older records keep the plain state in a record of its own. */
  normal?: LabelOption;
  emphasis?: LabelOption;
  textStyle?: StyleOption;
  rich?: Record<string, StyleOption>;
}

export interface ItemStyleOption extends StyleOption {
  borderRadius?: number | number[];
  normal?: ItemStyleOption;
  emphasis?: ItemStyleOption;
}

export interface SeriesOption {
  type?: string;
  name?: string;
  data?: unknown[];
  stack?: string;
  xAxisIndex?: number | number[];
  yAxisIndex?: number | number[];
  label?: LabelOption;
  labelLine?: StyleOption;
  itemStyle?: ItemStyleOption;
  lineStyle?: StyleOption;
  markLine?: { data?: unknown[]; [key: string]: unknown };
  [key: string]: unknown;
}

export interface AxisOption {
  type?: string;
  data?: unknown[];
  position?: string;
  gridIndex?: number;
  min?: unknown;
  max?: unknown;
  axisLabel?: LabelOption;
  [key: string]: unknown;
}

export interface LegendOption {
  show?: boolean;
  data?: unknown[];
  formatter?: unknown;
  [key: string]: unknown;
}

export interface TooltipOption {
  show?: boolean;
  trigger?: string;
  formatter?: unknown;
  [key: string]: unknown;
}

/** What a drawing shows. Most members may be one record or a list of them. */
export interface ChartOption {
  color?: unknown;
  legend?: LegendOption | LegendOption[];
  tooltip?: TooltipOption;
  grid?: Record<string, unknown> | Record<string, unknown>[];
  xAxis?: AxisOption | AxisOption[];
  yAxis?: AxisOption | AxisOption[];
  series?: SeriesOption | SeriesOption[];
  dataZoom?: unknown;
  visualMap?: unknown;
  [key: string]: unknown;
}
