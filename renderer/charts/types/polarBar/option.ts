import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption } from '../../../platform/drawing';
import { axesAt } from '../../core/options/axes';
import type { ThemeTokens } from '../../core/theme/tokens';
import { withAlpha } from '../../core/theme/withAlpha';
import { toPct } from '../shared/toPct';

/** Categories from the middle outwards, values around it. */
export function polarBarOption(tokens: ThemeTokens): ChartOption {
  const fontSize = tokens.chartTextSize ?? tokens.fontSizeBase;
  const lines = { axisLine: { show: tokens.axisLineShow }, axisTick: { show: tokens.axisTickShow } };
  return {
    custom: { isStack: false, radiusOut: '55%', radiusIn: '0%', centerX: '50%', centerY: '60%' },
    tooltip: { showContent: true },
    legend: { show: true, orient: 'horizontal', left: 10, top: 0, selectedMode: 'single' },
    angleAxis: {
      ...lines,
      splitNumber: 5,
      axisLabel: { show: true, fontSize },
      splitArea: { show: true, areaStyle: { color: ['transparent', withAlpha(tokens.textColorSecondary, 0.06)] } },
      splitLine: { show: tokens.splitLineShow, lineStyle: { type: tokens.splitLineType } },
    },
    radiusAxis: {
      ...lines,
      type: 'category',
      data: [],
      // Names lie on the circle.
      axisLabel: { show: true, rotate: 0, fontSize, width: fontSize * 6, overflow: 'truncate' },
      z: 10,
    },
    polar: { center: ['50%', '50%'] },
    series: [],
  };
}

/** Turns series into polar bars, whatever they were. */
export function normalizePolarSeries(series: unknown): unknown {
  if (!Array.isArray(series)) return series;
  for (const one of series) {
    if (!isRecord(one)) continue;
    Object.assign(one, { type: 'bar', coordinateSystem: 'polar' });
    for (const key of ['xAxis', 'yAxis', 'xAxisIndex', 'yAxisIndex']) delete one[key];
  }
  return series;
}

/** Lays the circle where the settings of the type say. Answers whether the series are stacked. */
export function placePolar(chartOptions: ChartOption): boolean {
  const { custom, polar } = chartOptions;
  delete chartOptions.custom;
  if (!isRecord(custom)) return false;
  const { isStack, radiusIn, radiusOut, centerX, centerY } = custom;
  const [own] = listOf(polar);
  chartOptions.polar = {
    ...(isRecord(own) && own),
    radius: [toPct(radiusIn, '0%'), toPct(radiusOut, '55%')],
    center: [toPct(centerX, '50%'), toPct(centerY, '60%')],
  };
  return Boolean(isStack);
}

/** What the name of a ring takes of the radius, in pixels. */
const NAME = 16;
/** Where the bars end, so that no one reaches the names beside their start. The number there stands below the names. */
const BELOW_NAMES = -170;

/** Names as many rings as have room for it. By itself, the library leaves names out as if they stood in a line. */
export function nameRings(chartOptions: ChartOption, { width, height }: { width: number; height: number }): void {
  const [own] = listOf(chartOptions.polar);
  const radius = isRecord(own) ? listOf(own.radius as string[]) : [];
  const [inner = 0, outer = 55] = radius.map((part) => Number.parseFloat(String(part)));
  const length = ((Math.min(width, height) / 2) * Math.abs(outer - inner)) / 100;
  for (const axis of axesAt(chartOptions, 'radiusAxis')) {
    const step = Math.ceil(((axis.data?.length ?? 0) * NAME) / Math.max(1, length));
    axis.axisLabel = { ...axis.axisLabel, interval: Math.max(0, step - 1) };
    if (axis.show === false || axis.axisLabel.show === false) continue;
    for (const values of axesAt(chartOptions, 'angleAxis')) {
      values.endAngle ??= BELOW_NAMES;
      values.splitArea = { show: false }; // the library draws them all around
    }
  }
}
