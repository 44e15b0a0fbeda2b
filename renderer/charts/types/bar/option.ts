/*
 * Builds the starting options of the bar charts, one function for each look. Every call returns a
 * new object, so a chart may change its option without touching that of another. The three share
 * the helper for category axes, and two of them read font sizes or lines from the theme.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/**
 * Spread into an axis before its other settings, so that these can override it. With triggerEvent
 * the labels of the axis report clicks too.
 */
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

/**
 * Tokens are read at the call, so an option that is already built keeps the look of the theme it
 * began with.
 */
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
