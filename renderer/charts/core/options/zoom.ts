import { listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';
import { axesAt } from './axes';
import type { OptionTarget } from './target';

/** How many points of a chart are drawn. */
export interface Truncation {
  use?: boolean;
  num?: number;
  /** What pies do with the slices beyond the limit. */
  overflowMode?: string;
  /** It is the author's own, and goes when he switches it off. */
  isOfSettings?: boolean;
}

/** Keeps the data limit of a widget. */
export function someTruncationCfg({
  that,
  params,
}: {
  that: { TRUNCATION_PARMAS: Truncation };
  params: Truncation;
}): void {
  that.TRUNCATION_PARMAS = { ...params };
}

/**
 * Takes over the limit of the settings. One that is off is none: then stays what a button of the toolbar began with, or
 * a reader has chosen.
 */
export function limitBySettings(widget: {
  extensions: Extensions;
  TRUNCATION_PARMAS: Truncation;
  OUT_EXEC_TRUNCATION(truncation: Truncation): void;
}): void {
  const { show, dataTruncationLength: num, overflowMode } = widget.extensions.dataLimit ?? {};
  if (show) widget.OUT_EXEC_TRUNCATION({ use: true, num, overflowMode, isOfSettings: true });
  else if (widget.TRUNCATION_PARMAS.isOfSettings) widget.OUT_EXEC_TRUNCATION({ use: false });
}

/** Hands over the filter that cuts a list of values to the widget's data limit. */
export function setTruncationData({
  that,
  fn,
}: {
  that: OptionTarget;
  fn: (filter: (values: readonly unknown[]) => unknown[], truncation: Truncation) => void;
}): void {
  const truncation = that.TRUNCATION_PARMAS;
  const { use, num } = truncation;
  // A limit that was left empty is none: a chart without any point would say that there are no data.
  fn((values) => (use && Number(num) >= 1 ? values.slice(0, Number(num)) : [...values]), truncation);
}

export type Slider = PlainRecord;

/** What a slider takes that has no size of its own. */
const DEFAULT_ROOM = 44;

/** Axes that show the same: names that stand side by side, and the scales of several panels. */
function belongTogether(axes: readonly AxisOption[], grids: number): boolean {
  return axes.length > 1 && (grids > 1 || axes.every(({ type }) => type === 'category'));
}

/** A saved zoom may name one axis. Others that show the same follow it, or values would stand beside wrong names. */
export function joinZooms({ chartOptions }: OptionTarget): void {
  const zooms = listOf<Slider>(chartOptions.dataZoom as Slider);
  const grids = listOf(chartOptions.grid).length;
  const joined = (['xAxis', 'yAxis'] as const).filter((key) => belongTogether(axesAt(chartOptions, key), grids));
  if (zooms.length === 0 || joined.length === 0) return;
  chartOptions.dataZoom = zooms.map((zoom) => {
    const usual = zoom.orient === 'vertical' ? 'yAxis' : 'xAxis';
    const isOpen = !Object.keys(zoom).some((key) => /AxisI(ndex|d)$/.test(key));
    const own = joined.filter((key) => `${key}Index` in zoom || (isOpen && key === usual));
    return { ...zoom, ...Object.fromEntries(own.map((key) => [`${key}Index`, 'all'])) };
  });
}

/** Puts the sliders that are switched on into a newly built option, and makes room for them. */
export function keepDataZoom({ chartOptions, dataZoom }: OptionTarget): void {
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
