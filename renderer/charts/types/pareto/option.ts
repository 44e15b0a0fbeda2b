import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/** Bars by the left axis; the line of shares by the right one, on a category axis of its own. */
export function paretoOption(tokens: ThemeTokens): ChartOption {
  const { fontSizeBase: fontSize, splitLineShow, splitLineType } = tokens;
  return {
    tooltip: { trigger: 'axis' },
    legend: { show: true, top: 0 },
    grid: {},
    xAxis: [
      {
        type: 'category',
        silent: false,
        triggerEvent: true,
        data: [],
        axisLine: { show: tokens.axisLineShow },
        axisTick: { show: tokens.axisTickShow },
        axisLabel: { fontSize },
      },
      { type: 'category', show: false, boundaryGap: false, data: [], axisPointer: { type: 'none' } },
    ],
    yAxis: [
      {
        type: 'value',
        min: 0,
        axisLabel: { fontSize, showMaxLabel: false },
        splitLine: { show: splitLineShow, lineStyle: { type: splitLineType } },
      },
      { type: 'value', position: 'right', min: 0, axisLabel: { fontSize }, splitLine: { show: false } },
    ],
    series: [
      { type: 'bar', data: [], barCategoryGap: '0%', barMaxWidth: '100%', itemStyle: {} },
      { type: 'line', data: [], xAxisIndex: 1, yAxisIndex: 1, itemStyle: {}, label: {} },
    ],
  };
}

export interface Running {
  total: number;
  /** The share of all values up to each one, in whole percent. */
  percentages: number[];
}

/** Nothing has a share of a total of 0. */
export function runningShares(values: readonly unknown[]): Running {
  const numbers = values.map((value) => Number(value) || 0);
  const total = numbers.reduce((sum, value) => sum + value, 0);
  let sum = 0;
  const percentages = numbers.map((value) => {
    sum += value;
    return Math.round((sum / total) * 100);
  });
  return { total, percentages: total === 0 ? [] : percentages };
}

/** One point at each edge of the bars. The first stands at the origin, or nowhere. */
export const linePoints = (percentages: readonly number[], startsAtOrigin: boolean): unknown[] =>
  percentages.length > 0 ? [startsAtOrigin ? 0 : '-', ...percentages] : [];

/** Each bar in a colour of its own. */
export const colouredBars = (values: readonly unknown[], colourAt: (place: number) => unknown): SeriesOption['data'] =>
  values.map((value, place) => ({ value, itemStyle: { color: colourAt(place) } }));
