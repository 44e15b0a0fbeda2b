/*
 * Reads the axis settings of an ad-hoc analysis and changes `chartOptions` in place. The list of
 * value axes is settled first, since each series then gets a `yAxisIndex` that points into it.
 * Charts with several grids or partition panels stay as they are.
 */
import { isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { setAxisRanges } from './axes';
import type { OptionTarget } from './target';

/** Lays out the second value axis of an ad-hoc analysis, and puts each measure on its axis. */
export function applyAdHocAxisConfig({ extensions, chartOptions }: OptionTarget): void {
  const settings = extensions.adHocRuntime?.axis;
  if (!settings) return;
  const series = listOf<SeriesOption>(chartOptions.series);
  const isPartitioned =
    listOf(chartOptions.grid).length > 1 || series.some((one) => isPosition(one.partitionPanelIndex));
  const hasRightAxis = settings.enabled === true;
  if (isPartitioned || (!hasRightAxis && !chartOptions.yAxis)) return;

  if (hasRightAxis || Array.isArray(chartOptions.yAxis)) {
    const [left = { type: 'value' }, second] = listOf<AxisOption>(chartOptions.yAxis);
    const right = isRecord(settings.right) ? settings.right : { type: 'value' };
    // Without a right axis a list shrinks to its first entry, and the series below all return to
    // index 0.
    chartOptions.yAxis = hasRightAxis ? [left, { ...second, ...right, position: 'right' }] : [left];
    setAxisRanges(chartOptions);
  }
  series.forEach((one, position) => {
    if (one.partitionHierarchySeries) return;
    // A series that names no measure counts by its own place: with `right` at 1 in `measureAxes`,
    // the second series goes to axis 1.
    const measure = isPosition(one.__visualEncodingMeasureIndex) ? one.__visualEncodingMeasureIndex : position;
    one.yAxisIndex = hasRightAxis && settings.measureAxes?.[measure] === 'right' ? 1 : 0;
  });
}

const isPosition = (value: unknown): value is number => Number.isInteger(value);
