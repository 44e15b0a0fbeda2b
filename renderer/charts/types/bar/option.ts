import { listOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

const categories = (data: string[]) => ({ type: 'category', silent: false, triggerEvent: true, data });

export const defaultOption = (): ChartOption => ({
  series: [],
  tooltip: { trigger: 'axis', showContent: true, axisPointer: { type: 'line' } },
  yAxis: {
    type: 'value',
    splitNumber: 5,
    axisLabel: { show: false, rotate: 0, formatter: { Magnification: 0, decimalPoint: 0 } },
  },
  legend: { show: true, orient: 'horizontal', left: 0, top: 0, alignOffset: 0, valignOffset: 0 },
  xAxis: {
    ...categories(['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']),
    boundaryGap: true,
    axisLabel: { show: true, rotate: 0, interval: 0, margin: 10 },
  },
});

/** One measure: the bars are coloured by their value, and a legend would say nothing. */
export const standardOption = (tokens: ThemeTokens): ChartOption => ({
  series: [{ type: 'bar', data: [] }],
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  legend: { show: false },
  grid: { containLabel: true },
  xAxis: { ...categories([]), axisLabel: { show: true, interval: 0, fontSize: tokens.fontSizeBase } },
  yAxis: { type: 'value', axisLabel: { show: false, fontSize: tokens.fontSizeBase } },
});

export const stepOption = (tokens: ThemeTokens): ChartOption => ({
  chartBasic: {
    grid: { top: '20%', bottom: '5%', left: '5%', right: '5%' },
    guide: false,
    itemStyle: { borderRadius: 0 },
    isSmooth: false,
    showSymbol: false,
    splice: false,
    spliceData: 20,
  },
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  grid: { containLabel: true },
  xAxis: {
    ...categories(['Total', 'Rent', 'Utilities', 'Transportation', 'Meals', 'Other']),
    axisLine: { show: tokens.axisLineShow },
    axisTick: { show: tokens.axisTickShow },
    axisLabel: { fontSize: tokens.fontSizeBase },
  },
  yAxis: { type: 'value', splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } } },
  series: [],
});

const FIXED_PALETTE = ['#538FE2', '#F59E0B', '#10B981', '#8B5CF6', '#06B6D4'];

/** Colours the series of a sample, which no settings colour yet. */
export function colourSample(chartOptions: ChartOption, palette: readonly string[] = FIXED_PALETTE): void {
  listOf<SeriesOption>(chartOptions.series).forEach((series, position) => {
    series.itemStyle = { ...series.itemStyle, color: palette[position % palette.length] };
  });
}

/** Bars as narrow as a hair have no corners to round, and rounding is what takes the time. */
const MOST_ROUNDED = 300;

export function flattenNarrowBars(chartOptions: ChartOption): void {
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    if ((series.data?.length ?? 0) > MOST_ROUNDED) series.itemStyle = { ...series.itemStyle, borderRadius: 0 };
  }
}
