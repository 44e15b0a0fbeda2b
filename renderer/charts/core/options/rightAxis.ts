import { isRecord, listOf, mergeRecords } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { ChartDefinition } from '../definition/ChartDefinition';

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
