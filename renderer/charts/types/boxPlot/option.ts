/*
 * Builds the starting options of a box plot and lays the author's settings over them. Authors
 * choose settings for categories and values, while the chart library wants them by `xAxis` and
 * `yAxis`, so both `axesOf` and `applyBoxplotAxisExtensions` ask `isOnSide` which is which. The
 * latter changes the options it is given in place and expects the axes and the grid to be there
 * already; an axis that is no record is left as it is.
 */
import { isMissing, isRecord, listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, LabelOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { flattenTextStyle } from '../../core/options/merge';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';
import { themedGrid } from '../shared/statistics';

/**
 * Returns fresh nested objects on each call. `boxPlotOption` calls it once per axis, so a later
 * change inside one axis cannot reach the other.
 */
function axisOf({ axisLineShow, axisTickShow, splitLineShow, splitLineType, fontSizeBase }: ThemeTokens): AxisOption {
  return {
    axisLine: { show: axisLineShow, lineStyle: { width: 2 } },
    axisTick: { show: axisTickShow, length: 5, lineStyle: { width: 2 } },
    axisLabel: { show: true, rotate: 0, fontSize: fontSizeBase },
    splitLine: { show: splitLineShow, lineStyle: { width: 1, type: splitLineType } },
    splitNumber: 5,
  };
}

export function boxPlotOption(tokens: ThemeTokens): ChartOption {
  const axis = axisOf(tokens);
  return {
    tooltip: { trigger: 'item' },
    grid: themedGrid(tokens),
    xAxis: {
      ...axis,
      type: 'category',
      silent: false,
      triggerEvent: true,
      axisLabel: { ...axis.axisLabel, interval: 0 },
    },
    yAxis: { ...axisOf(tokens), type: 'value' },
    series: [
      // The ground shows through: by itself the library fills boxes with white.
      {
        name: chartshow.t('hexutu'),
        type: 'boxplot',
        colorBy: 'data',
        data: [],
        itemStyle: { color: 'transparent', borderWidth: 1.5 },
      },
      { name: chartshow.t('yichangzhi'), type: 'scatter', data: [], symbolSize: 6 },
    ],
  };
}

/**
 * Anything but the exact word "horizontal", a missing setting included, counts as upright.
 */
export const isOnSide = ({ extensions }: ChartConfig): boolean =>
  recordOf(extensions?.chartBase).shapeDirection === 'horizontal';

/** What an author set of categories and values, by the axes on which these lie. */
export function axesOf(chartConfig: ChartConfig): Pick<ChartConfig, 'xAxis' | 'yAxis'> {
  const { category, value } = recordOf(chartConfig.extensions);
  // Lying boxes swap the two: the values run along `xAxis` and the categories along `yAxis`.
  const [across, up] = isOnSide(chartConfig) ? [value, category] : [category, value];
  return { xAxis: recordOf(across), yAxis: recordOf(up) };
}

/** The unit and decimals of the value axis as other charts have them, which know a count of decimals by a code. */
function numberFormat({ scale, decimal }: PlainRecord): PlainRecord {
  // Two decimals give code 12, and twelve are cut to 9 and give 19. Zero has its own code 5,
  // because 0 already stands for a setting that is missing.
  const count = Math.min(Number(decimal), 9);
  return { Magnification: scale, decimalPoint: isMissing(decimal) ? 0 : count ? 10 + count : 5 };
}

/** The settings of an axis without what only the designer reads. */
function axisSettings(section: unknown): PlainRecord {
  // `FormatObj` is taken out here because `applyBoxplotAxisExtensions` puts a converted one on the
  // value axis.
  const { title: _title, key: _key, FormatObj: _format, ...settings } = recordOf(section);
  if (!isRecord(settings.axisLabel)) return settings;
  const { textStyle, ...label } = settings.axisLabel;
  if (!isRecord(textStyle)) return settings;
  const { textColorPrimary = '#000' } = themeManager.tokens;
  // Without a colour of its own this is `false`, which spreads to nothing, so no `color` key
  // appears that could hide an inherited one.
  const color = 'color' in textStyle && {
    color: resolveColor(textStyle.color, themeManager.mode, textColorPrimary) || '#000',
  };
  return {
    ...settings,
    axisLabel: flattenTextStyle({ ...label, textStyle: { ...textStyle, ...color } } as LabelOption),
  };
}

const MARGINS = ['top', 'bottom', 'left', 'right'];

/** Lays what the author chose for categories and values over the axes on which these lie. */
export function applyBoxplotAxisExtensions(chartOptions: ChartOption, chartConfig: ChartConfig): void {
  const { chartBase, category, value } = recordOf(chartConfig.extensions);
  const margins = recordOf(recordOf(chartBase).grid);
  const [grid] = listOf<PlainRecord>(chartOptions.grid);
  // Only null, undefined and an empty string keep the margin of the theme; a chosen 0 is applied.
  for (const side of MARGINS) if (grid && (margins[side] ?? '') !== '') grid[side] = margins[side];
  const [categories, values] = isOnSide(chartConfig) ? (['yAxis', 'xAxis'] as const) : (['xAxis', 'yAxis'] as const);
  if (isRecord(chartOptions[categories])) {
    chartOptions[categories] = mergeRecords(chartOptions[categories], axisSettings(category));
  }
  if (!isRecord(chartOptions[values])) return;
  const FormatObj = numberFormat(recordOf(recordOf(recordOf(value).FormatObj).dataFormat));
  // `FormatObj` comes after the merged settings so that it replaces one already on the axis. It is
  // set even if the author chose no format, then with `decimalPoint` 0.
  chartOptions[values] = { ...mergeRecords(chartOptions[values], axisSettings(value)), FormatObj };
}
