/*
 * Holds the default options of the radar and the helpers that Radar uses to fit them to data.
 * Older name settings are moved while the options are prepared; later the rows are turned into
 * columns, and their extent is rounded up to give all axes the same ends. The sample axes stand
 * until rows replace them.
 */
import { isRecord } from '../../../kernel/records';
import type { ChartOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { flattenTextStyle } from '../../core/options/merge';
import type { ThemeTokens } from '../../core/theme/tokens';
import { withAlpha } from '../../core/theme/withAlpha';

/** What a radar without data shows, with the end of each axis. */
const SAMPLE_AXES = [
  ['xiaoshou', 6500],
  ['guanli', 16_000],
  ['xinxijishu', 30_000],
  ['kefu', 38_000],
  ['yanfa', 52_000],
  ['shichang', 25_000],
] as const;

/**
 * The sample names are translated when this is called, not when the module loads.
 */
export const radarOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  legend: { show: true, left: 'left', top: 0 },
  radar: {
    shape: 'polygon',
    radius: '70%',
    center: ['50%', '55%'],
    axisLine: {
      show: true,
      lineStyle: { width: 1, color: tokens.axisLineColor, opacity: tokens.radarAxisLineOpacity ?? 0.5 },
    },
    splitLine: {
      show: true,
      lineStyle: { width: 1, color: tokens.axisLineColor, type: tokens.splitLineType ?? 'solid' },
    },
    splitArea: {
      show: tokens.radarSplitAreaShow ?? false,
      areaStyle: { color: ['transparent', withAlpha(tokens.textColorPrimary, 0.04)] },
    },
    axisName: {
      fontFamily: tokens.chartTextFamily,
      fontSize: tokens.chartTextSize,
      fontWeight: tokens.chartTextWeight,
      fontStyle: tokens.chartTextStyle,
      color: tokens.chartTextColor,
    },
    indicator: SAMPLE_AXES.map(([key, max]) => ({ name: chartshow.t(key), max })),
    triggerEvent: true,
  },
  series: [{ type: 'radar', colorBy: 'series', symbolSize: 5, areaStyle: { opacity: 0.15 }, data: [] }],
});

/** Older records keep the look of the names under another key. */
export function upgradeNames(chartOptions: ChartOption): void {
  // Without an older name record nothing changes, so a second call has no effect.
  const { radar } = chartOptions;
  if (!isRecord(radar) || !isRecord(radar.name)) return;
  // Taking name out of the copy drops the old key. Its flattened style goes over axisName, so the
  // older setting wins over the default look.
  const { name, ...own } = radar;
  chartOptions.radar = { ...own, axisName: { ...(own.axisName as object), ...flattenTextStyle(name) } };
}

/** The next round number: 1, 1.5, 2, 2.5 … times a power of ten. */
export function roundUp(value: number): number {
  // Zero, negative numbers and NaN all end here, as the logarithm below needs a number above 0.
  // For an end below zero, Radar passes the positive amount and negates the result.
  if (!(value > 0)) return 1;
  // The step is half the power of ten at or below the value: for 4850 that is 1000 / 2 = 500.
  const step = 10 ** Math.floor(Math.log10(value)) / 2;
  // 4850 / 500 = 9.7 goes up to 10 steps, which makes 5000. Rounding the quotient to 12 digits
  // first keeps a tiny floating point excess from adding a whole step; rounding the product
  // removes the tail that 6 * 0.05 can leave.
  return Number((Math.ceil(Number((value / step).toPrecision(12))) * step).toPrecision(12));
}

/** One list for each column. */
export const transformArray = (rows: readonly (readonly unknown[])[]): unknown[][] =>
  Array.from({ length: rows[0]?.length ?? 0 }, (_, column) => rows.map((row) => row[column]));
