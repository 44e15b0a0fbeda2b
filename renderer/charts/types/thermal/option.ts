/*
 * Gives a heatmap its look in two steps: a base option from the theme's tokens, with empty axes
 * and data, and then the author's settings laid over it. The second step changes the option it is
 * handed and returns nothing. It leaves labels alone where there is no series, so the base has to
 * be in place first.
 */
import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';

export function thermalOption(tokens: ThemeTokens, name: string): ChartOption {
  const { axisLineShow, axisTickShow, surfaceBg, colorPalette, primaryColor } = tokens;
  // A function, so that the two axes get objects of their own. The spread into xAxis copies one
  // level alone, and a shared result would leave both with the same data and axisLabel.
  const axis = (): AxisOption => ({
    type: 'category',
    data: [],
    splitArea: { show: false },
    axisLine: { show: axisLineShow },
    axisTick: { show: axisTickShow },
    axisLabel: { fontSize: tokens.chartTextSize || tokens.fontSizeBase },
  });
  return {
    tooltip: { show: true },
    xAxis: { ...axis(), silent: false, triggerEvent: true },
    yAxis: axis(),
    visualMap: {
      show: tokens.visualMapShow,
      calculable: true,
      orient: 'vertical',
      left: 'left',
      bottom: 'center',
      inRange: { color: [surfaceBg, colorPalette[0] || primaryColor] },
    },
    series: [
      {
        name,
        type: 'heatmap',
        label: { show: true },
        emphasis: {
          itemStyle: { shadowBlur: tokens.emphasisShadowBlur, shadowColor: tokens.emphasisShadowColor },
        },
        data: [],
      },
    ],
    grid: {},
  };
}

const LABEL_KEYS = ['show', 'align', 'distance', 'rotate'];

/** Sets what the author chose for ground, scale and labels. */
export function applyThermalExtensions({ extensions }: ChartConfig, chartOptions: ChartOption): void {
  if (!extensions) return;
  const chartStyle = recordOf(extensions.chartStyle);
  if (chartStyle.transparent) chartOptions.backgroundColor = 'transparent';
  // Presence counts here, not truth: a stored false hides the scale, while a missing key keeps
  // what the theme chose.
  if ('colorCard' in chartStyle) {
    chartOptions.visualMap = { ...recordOf(chartOptions.visualMap), show: Boolean(chartStyle.colorCard) };
  }
  const settings: PlainRecord | undefined = extensions.seriesLabels;
  const [series] = listOf<SeriesOption>(chartOptions.series);
  if (!settings || !series) return;
  // Keys without a value are left out, since an undefined one would overwrite the default: {
  // rotate: 0 } yields [['rotate', 0]] and show stays true.
  const given = LABEL_KEYS.filter((key) => settings[key] !== undefined).map((key) => [key, settings[key]]);
  series.label = { ...series.label, ...Object.fromEntries(given), ...fontOf(settings.textStyle) };
}

function fontOf(textStyle: unknown): PlainRecord {
  if (!isRecord(textStyle) || !('color' in textStyle)) return recordOf(textStyle);
  const { chartTextColor, textColorPrimary } = themeManager.tokens;
  const fallback = chartTextColor || textColorPrimary || '#000';
  return { ...textStyle, color: resolveColor(textStyle.color, themeManager.mode, fallback) || '#000' };
}
