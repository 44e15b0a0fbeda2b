/*
 * Holds the default option of the pictorial bars and lays the author's style over it. Two series
 * share one set of picture settings, so that the values and the ground behind them match.
 * applyPictorialStyle changes the given options in place: it works out symbol, size and colour
 * once, then writes them to both series and to the visual maps.
 */
import { isGiven, isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import { resolveThemeAssetUri } from '../../core/theme/assets';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { withAlpha } from '../../core/theme/withAlpha';

/**
 * The pictures repeat as far as the value reaches, and clipping cuts the last one there, so that a
 * pile can end within a picture.
 */
const PICTURES: SeriesOption = {
  type: 'pictorialBar',
  data: [],
  symbol: 'roundRect',
  barMaxWidth: 48,
  barCategoryGap: '40%',
  symbolSize: ['100%', '24%'],
  symbolMargin: '10%',
  symbolRepeat: true,
  symbolClip: true,
};

/** The values in pictures, and behind them the same pictures as far as they could reach, by an axis of their own. */
export const pictorialBarOption = (): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
  legend: { show: true, top: 0 },
  grid: { containLabel: true },
  xAxis: { type: 'category', silent: false, triggerEvent: true, data: [], axisLabel: { show: true } },
  yAxis: [
    { type: 'value', axisLabel: { show: true }, splitLine: { show: false } },
    { type: 'value', show: false, min: 0, max: 1, splitLine: { show: false } },
  ],
  series: [
    { ...PICTURES, z: 3 },
    {
      ...PICTURES,
      yAxisIndex: 1,
      z: 1,
      silent: true,
      animation: false,
      tooltip: { show: false },
      label: { show: false },
    },
  ],
});

/**
 * The prefix by which ECharts knows a symbol as SVG path data.
 */
const PATH = 'path://';

/** A number is one of percent. */
function percentOf(value: unknown): string | undefined {
  // Both 40 and "40%" give "40%". A value not given stays undefined, which lets the default stand.
  if (!isGiven(value)) return undefined;
  return String(value).endsWith('%') ? String(value) : `${value}%`;
}

function symbolOf({ imgType, imagePath, svgPath }: PlainRecord): string | undefined {
  if (imgType === 'IMAGE') return imagePath ? `image://${resolveThemeAssetUri(String(imagePath))}` : undefined;
  if (!svgPath) return undefined;
  return String(svgPath).startsWith(PATH) ? String(svgPath) : PATH + svgPath;
}

/** Draws the bars with the author's picture or path, in its colour and size. */
export function applyPictorialStyle(barStyle: unknown, chartOptions: ChartOption): void {
  const style = recordOf(barStyle);
  const { imgType, svgColor, symbolWidth, symbolHeight, symbolMargin } = style;
  const { mode, tokens } = themeManager;
  // For an image this is undefined, and the series colours below stay untouched. For a path
  // without a colour of its own the automatic one is resolved.
  const colour =
    imgType === 'IMAGE' ? undefined : resolveColor(svgColor ?? { mode: 'auto' }, mode, tokens.gaugeForeColor) || '';
  const symbol = symbolOf(style);
  const [width, height, margin] = [symbolWidth, symbolHeight, symbolMargin].map(percentOf);
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    // The ground passes this test as well, so it takes the same picture and size as the values.
    if (series.type !== 'pictorialBar') continue;
    if (symbol) series.symbol = symbol;
    // One given side replaces the pair: a width of 50 alone gives ["50%", "100%"], so the default
    // height of 24% no longer holds.
    if (width || height) series.symbolSize = [width ?? '100%', height ?? '100%'];
    if (margin) series.symbolMargin = margin;
    if (colour !== undefined) series.itemStyle = { ...series.itemStyle, color: colour };
  }
  if (!colour) return;
  // A visual map colours points by value and would hide the series colour. Its range therefore
  // runs from the chosen colour at 0.3 opacity to the full one, and the other inRange settings
  // stay.
  for (const map of listOf(chartOptions.visualMap).filter(isRecord)) {
    map.inRange = { ...(map.inRange as object | undefined), color: [withAlpha(colour, 0.3), colour] };
  }
}
