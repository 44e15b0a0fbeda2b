import { isRecord, listOf, mergeRecords, recordOf } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { ChartDefinition } from '../definition/ChartDefinition';
import type { OptionTarget } from './target';

/**
 * The settings of a chart with its right value axis (of level bars the upper one), which is kept among the extensions,
 * as the second one. Types that always have two have no switch for it, and those with several grids have none.
 */
export function withRightAxis(chartConfig: ChartConfig, { defaultOption, categoryAxis }: ChartDefinition): ChartConfig {
  const key = categoryAxis === 'yAxis' ? 'xAxis' : 'yAxis';
  const settings = chartConfig.extensions?.rightYAxis;
  const isUsed =
    isRecord(settings) &&
    !Array.isArray(defaultOption.grid) &&
    (settings.isUse ?? listOf(defaultOption[key]).length > 1);
  if (!isUsed) return chartConfig;
  const [left = {}, right] = listOf<AxisOption>(chartConfig[key]);
  // The lines of both grids lie on each other.
  const own = { position: key === 'yAxis' ? 'right' : 'top', alignTicks: true, ...settings };
  return { ...chartConfig, [key]: [left, mergeRecords(right ?? {}, own)] };
}

/** Any end but 0 that somebody has given. */
const hasOwnEnd = ({ min, max }: AxisOption) => [min, max].some((end) => end !== undefined && Number(end) !== 0);

/**
 * Ticks at equal heights would have odd numbers, or move an end, where an axis has ends of its own. Then each has its own
 * ticks, and the grid is that of the first one alone, unless the author wants both.
 */
export function freeOwnTicks({ chartOptions, extensions }: OptionTarget): void {
  const { show: isChosen } = recordOf(recordOf(extensions.rightYAxis).splitLine);
  for (const key of ['xAxis', 'yAxis'] as const) {
    const [first, second] = listOf<AxisOption>(chartOptions[key]);
    if (!first || !second?.alignTicks || ![first, second].some(hasOwnEnd)) continue;
    second.alignTicks = false;
    if (!isChosen) second.splitLine = { ...recordOf(second.splitLine), show: false };
  }
}
