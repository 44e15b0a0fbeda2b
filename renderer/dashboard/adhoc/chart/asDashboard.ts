/*
 * Wraps one widget into a dashboard with a free layout. The canvas and the single item get the
 * same size, the item is keyed by the widget's id, and the other parts stay empty.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';

/** In pixels. */
export interface Size {
  width: number;
  height: number;
}

/** A dashboard of one widget, which fills its page. */
export const asDashboard = (widget: ChartOptionV2, size: Size): DashboardConfig => ({
  version: 2,
  canvas: { ...size, scaling: 'adaptScreen' },
  layout: { mode: 'free', items: { [widget.id]: { x: 0, y: 0, ...size } } },
  charts: [widget],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [] },
});
