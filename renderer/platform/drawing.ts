/** The chart-drawing library behind one face: instances, themes and the option records that engines write. */
import * as echarts from 'echarts';

type Instance = ReturnType<typeof echarts.init>;

/** One drawing on one element. */
export interface Drawing extends Omit<Instance, 'setOption' | 'getOption' | 'showLoading'> {
  setOption(option: ChartOption, settings?: boolean | { notMerge?: boolean; lazyUpdate?: boolean }): void;
  getOption(): ChartOption;
}

export type DrawingTheme = string | Record<string, unknown>;

export function createDrawing(element: HTMLElement, theme: DrawingTheme): Drawing {
  // An element holds one drawing; a second one over it would draw into the same canvas.
  echarts.getInstanceByDom(element)?.dispose();
  return echarts.init(element, theme) as unknown as Drawing;
}

/** Adds the kinds of series that the library itself lacks: liquid fill, word clouds and 3D. They are large. */
export async function loadExtraKinds(): Promise<void> {
  await Promise.all([import('echarts-liquidfill'), import('echarts-wordcloud'), import('echarts-gl')]);
}

export const registerDrawingTheme = (name: string, theme: Record<string, unknown>): void =>
  echarts.registerTheme(name, theme);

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

/** A point as the library hands it to formatters and click handlers. */
export interface PointEvent {
  componentType?: string;
  seriesType?: string;
  seriesIndex?: number;
  seriesName?: string;
  name: string;
  dataIndex: number;
  data?: unknown;
  value?: unknown;
  color?: unknown;
  marker?: string;
  percent?: number;
  event?: { event?: MouseEvent; offsetX: number; offsetY: number };
  [key: string]: unknown;
}

interface Plot {
  getModel(): { getComponent(type: 'grid', index: number): { coordinateSystem?: { getRect(): DOMRect } } | undefined };
}

/** Where the first grid of a drawing lies, between its axes; nothing for a drawing without one. */
export const plotRectOf = (drawing: Drawing): DOMRect | undefined =>
  (drawing as unknown as Plot).getModel().getComponent('grid', 0)?.coordinateSystem?.getRect();
