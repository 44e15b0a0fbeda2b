import type { LMChart } from '../LMChart';
import type { ValueFilter } from './series';

/** How many points of a chart are drawn. */
export interface Truncation {
  use?: boolean;
  num?: number;
}

/** Hands over the filter that cuts a list of values to the widget's data limit. */
export function setTruncationData({
  that,
  fn,
}: {
  that: LMChart;
  fn: (filter: ValueFilter, truncation: Truncation) => void;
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

interface ZoomRequest {
  type: 'xyAxis' | 'polar' | 'custom';
  that: LMChart;
  config: ZoomConfig;
  fn?: () => unknown[];
}

/** Switches the zoom sliders of a chart on or off. */
export function setDataZoom(_: ZoomRequest): void {}

/** Puts the sliders that are switched on into a newly built option. */
export function keepDataZoom(_widget: LMChart): void {}
