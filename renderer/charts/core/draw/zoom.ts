import type { Slider } from '../options/zoom';
import type { ClickHost } from './host';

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

/** Between a slider and the edge of the drawing, in pixels. */
const EDGE = 4;

interface ZoomRequest {
  type: 'xyAxis' | 'polar' | 'custom';
  that: ClickHost;
  config: ZoomConfig;
  /** Makes the sliders of the "custom" type. */
  fn?: () => Slider[];
}

/** Switches the zoom sliders of a chart on or off, and draws it again. */
export function setDataZoom({ type, that, config, fn }: ZoomRequest): void {
  that.DATA_ZOOM = !that.DATA_ZOOM;
  const sliders = that.DATA_ZOOM ? slidersOf(type, config, fn) : [];
  that.dataZoom = sliders.map((slider, position) => ({ id: `slider-${position}`, ...slider }));
  that.redraw();
}

function slidersOf(type: ZoomRequest['type'], config: ZoomConfig, fn?: () => Slider[]): Slider[] {
  if (type === 'custom') return fn?.() ?? [];
  const slider = (item: Slider, orient: 'horizontal' | 'vertical') =>
    getDataZoomConfig({ item: { type: 'slider', ...item }, config, orient });
  return type === 'polar'
    ? [slider({ radiusAxisIndex: 0 }, 'horizontal'), slider({ angleAxisIndex: 0, top: 0 }, 'horizontal')]
    : [
        slider({ xAxisIndex: 'all', left: 'center', right: 'auto', top: 'auto', bottom: EDGE }, 'horizontal'),
        slider({ yAxisIndex: 'all', top: 'middle', right: EDGE }, 'vertical'),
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
