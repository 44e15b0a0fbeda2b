import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { gradientBetween } from '../../core/options/gradients';
import { withStyle } from '../../core/options/styles';
import { resolveColor } from '../../core/theme/resolveColor';

const STACK = { type: 'bar', stack: 'all', stackStrategy: 'all', data: [] };
const NOTHING = 'rgba(0,0,0,0)';
export const hidden = () => ({ color: NOTHING, borderColor: NOTHING });

/** Rises and falls, on bars that nobody sees. */
export const fallBarOption = (): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' }, confine: true },
  legend: { show: false, left: 'left', top: 0 },
  grid: { containLabel: true },
  xAxis: { type: 'category', data: [], silent: false, triggerEvent: true, axisLabel: { show: true, margin: 10 } },
  yAxis: { type: 'value', splitNumber: 5, axisLabel: { show: true } },
  series: [
    {
      ...STACK,
      silent: true,
      tooltip: { show: false },
      label: { show: false },
      itemStyle: hidden(),
    },
    { ...STACK, name: chartshow.t('zhengzhi') },
    { ...STACK, name: chartshow.t('fuzhi') },
  ],
});

interface SeriesData {
  data: readonly unknown[];
  chartOptions: ChartOption;
}

/** Sets where the bar of each value begins, and how long it is as a rise or as a fall. */
export function createSeriesData({ data, chartOptions }: SeriesData): void {
  const [base, rises, falls] = listOf<SeriesOption>(chartOptions.series);
  const values = data.map((value) => Number(value) || 0);
  let sum = 0;
  base!.data = values.map((value, place) => {
    if (place === 0) return 0;
    sum += values[place - 1]!;
    return value < 0 ? sum + value : sum;
  });
  rises!.data = values.map((value) => (value < 0 ? '-' : value));
  falls!.data = values.map((value) => (value < 0 ? -value : '-'));
}

/**
 * The three series as they are drawn. A missing point would cut a stack, so that an empty one stands in its place; and a
 * first value below zero hangs from there.
 */
export function drawnSeries([base, rises, falls]: readonly SeriesOption[]): SeriesOption[] {
  const first = falls!.data?.[0];
  const firstBase = typeof first === 'number' ? -first : 0;
  const unlabelled = (value: unknown) => ({ value, label: { show: false } });
  return [
    { ...base, data: base!.data!.map((value, place) => unlabelled(place === 0 ? firstBase : value)) },
    { ...rises, data: rises!.data!.map((value) => (value === '-' ? unlabelled(0) : value)) },
    { ...falls },
  ];
}

interface ColouredSeries {
  chartConfig: ChartConfig;
  chartOptions: ChartOption;
  index: number;
  /** The name of the setting. */
  fname: string;
}

/** Paints a series in the colour, or the gradient, of that setting. */
export function setSeriesColor({ chartConfig, chartOptions, index, fname }: ColouredSeries): void {
  const setting = chartConfig.extensions?.[fname] ?? chartConfig[fname];
  const series = listOf<SeriesOption>(chartOptions.series)[index];
  if (!series || !isRecord(setting)) return;
  const { color, gradient } = setting;
  const ends = isRecord(gradient) && gradient.use ? [gradient.start, gradient.end].map((end) => resolveColor(end)) : [];
  // One that was cleared is like the other.
  const [from, to] = [ends[0] || ends[1], ends[1] || ends[0]];
  const colour = from && to ? gradientBetween(String(from), String(to)) : resolveColor(color);
  if (colour) series.itemStyle = withStyle(series.itemStyle, { color: colour });
}
