import { listOf, type PlainRecord } from '../../../kernel/records';
import type { LMChart } from '../LMChart';
import { buildOption } from './buildOption';

/** How many points of a chart are drawn. */
export interface Truncation {
  use?: boolean;
  num?: number;
  /** What pies do with the slices beyond the limit. */
  overflowMode?: string;
}

/** Keeps the data limit of a widget. */
export function someTruncationCfg({ that, params }: { that: LMChart; params: Truncation }): void {
  that.TRUNCATION_PARMAS = { ...params };
}

/** Hands over the filter that cuts a list of values to the widget's data limit. */
export function setTruncationData({
  that,
  fn,
}: {
  that: LMChart;
  fn: (filter: (values: readonly unknown[]) => unknown[], truncation: Truncation) => void;
}): void {
  const truncation = that.TRUNCATION_PARMAS;
  fn((values) => (truncation.use ? values.slice(0, truncation.num || 0) : [...values]), truncation);
}

/** Of one slider: where it starts and ends, and its size in percent. */
interface ZoomWindow {
  start: number;
  end: number;
  width?: number;
  height?: number;
}

export interface ZoomConfig {
  /** The window is given by values, not by percentages. */
  fixed?: boolean;
  lock?: boolean;
  orient?: { horizontal?: ZoomWindow; vertical?: ZoomWindow };
}

export type Slider = PlainRecord;

/** Between a slider and the edge of the drawing, in pixels. */
const EDGE = 4;
/** What a slider takes that has no size of its own. */
const DEFAULT_ROOM = 44;

interface ZoomRequest {
  type: 'xyAxis' | 'polar' | 'custom';
  that: LMChart;
  config: ZoomConfig;
  /** Makes the sliders of the "custom" type. */
  fn?: () => Slider[];
}

/** Switches the zoom sliders of a chart on or off, and draws it again. */
export function setDataZoom({ type, that, config, fn }: ZoomRequest): void {
  that.DATA_ZOOM = !that.DATA_ZOOM;
  const sliders = that.DATA_ZOOM ? slidersOf(type, config, fn) : [];
  that.dataZoom = sliders.map((slider, position) => ({ id: `slider-${position}`, ...slider }));
  that._withThemeTokenContext(() => {
    buildOption(that);
    that.render();
  });
}

function slidersOf(type: ZoomRequest['type'], config: ZoomConfig, fn?: () => Slider[]): Slider[] {
  if (type === 'custom') return fn?.() ?? [];
  const slider = (item: Slider, orient: 'horizontal' | 'vertical') =>
    getDataZoomConfig({ item: { type: 'slider', ...item }, config, orient });
  return type === 'polar'
    ? [slider({ radiusAxisIndex: 0 }, 'horizontal'), slider({ angleAxisIndex: 0, top: 0 }, 'horizontal')]
    : [
        slider({ xAxisIndex: 0, left: 'center', right: 'auto', top: 'auto', bottom: EDGE }, 'horizontal'),
        slider({ yAxisIndex: 0, top: 'middle', right: EDGE }, 'vertical'),
      ];
}

interface SliderRequest {
  item: Slider;
  config: ZoomConfig;
  orient: 'horizontal' | 'vertical';
}

/** A slider with its window and size. */
export function getDataZoomConfig({ item, config, orient }: SliderRequest): Slider {
  const { start, end, width, height } = config.orient?.[orient] ?? { start: 0, end: 100 };
  const { start: _start, end: _end, startValue: _startValue, endValue: _endValue, ...slider } = item;
  return {
    ...slider,
    ...(config.fixed ? { startValue: start, endValue: end } : { start, end }),
    ...(width !== undefined && { width: `${width}%` }),
    ...(height !== undefined && { height: `${height}%` }),
    zoomLock: config.lock,
    brushSelect: false,
  };
}

/** Puts the sliders that are switched on into a newly built option, and makes room for them. */
export function keepDataZoom({ chartOptions, dataZoom }: LMChart): void {
  if (dataZoom.length === 0) return;
  // The same records, so that they stand where the user has moved them to whenever they are drawn again.
  chartOptions.dataZoom = dataZoom;
  const room = (axis: string, size: string) => {
    const slider = dataZoom.find((one) => axis in one);
    const percent = Number.parseFloat(String(slider?.[size]));
    return slider && (percent ? `${percent + 4}%` : DEFAULT_ROOM);
  };
  const bottom = room('xAxisIndex', 'height');
  const right = room('yAxisIndex', 'width');
  const margins = { ...(bottom && { bottom }), ...(right && { right }) };
  if (!bottom && !right) return;
  const grids = listOf<PlainRecord>(chartOptions.grid).map((grid) => ({ ...grid, ...margins }));
  chartOptions.grid = grids.length > 1 ? grids : (grids[0] ?? margins);
}
