/*
 * Builds the default option of a funnel from the theme and lays an author's settings over it.
 * applyFunnelExtensions finds the one series, reads place and shape from their own groups of the
 * extensions, and leaves the look under the pointer to emphasize. Both change the series in place,
 * so they have to run on the option that will be drawn.
 */
import { isRecord, listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';
import { toPct } from '../shared/toPct';

/** One series, not a list of them: other parts of the engine look for it there. The stages keep the order of the rows. */
export const funnelOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { show: true, trigger: 'item' },
  legend: { show: true, left: 'left', top: 0 },
  series: {
    name: chartshow.t('loudoutu'),
    type: 'funnel',
    left: '13%',
    top: '23%',
    right: '10%',
    bottom: '5%',
    width: '83%',
    height: '67%',
    minSize: '3%',
    maxSize: '100%',
    sort: 'none',
    gap: tokens.funnelGap ?? 0,
    label: { show: true, position: 'inside' },
    labelLine: { length: 10, lineStyle: { width: 1, type: 'solid' } },
    itemStyle: { borderWidth: tokens.funnelBorderWidth ?? 0, borderColor: tokens.surfaceBg },
    data: [],
  },
});

/** A colour of the settings; what follows the theme takes the fallback. */
const colourOf = (setting: unknown, fallback: unknown) => resolveColor(setting, themeManager.mode, fallback);

/** Place, shape and pointer look that an author gave the funnel. */
export function applyFunnelExtensions(
  { extensions }: ChartConfig,
  chartOptions: ChartOption,
  tokens: ThemeTokens = themeManager.tokens,
): void {
  // The series isn't written back afterwards: the changes below reach chartOptions because they
  // are made on this very object.
  const [series] = listOf<SeriesOption>(chartOptions.series);
  if (!extensions || !series) return;
  const place = recordOf(recordOf(extensions.chartStyle).series);
  const shape = recordOf(recordOf(extensions.funnelStyle).series);
  // A setting that is absent leaves the series alone. One that is there but can't be read as a
  // size falls back to the value the series has by now.
  for (const key of ['top', 'left', 'width', 'height']) if (key in place) series[key] = toPct(place[key], series[key]);
  for (const key of ['minSize', 'maxSize']) if (key in shape) series[key] = toPct(shape[key], series[key]);
  // The gap is a plain number, not a percentage: '6' becomes 6, and what is no number becomes 0,
  // not the gap of the theme.
  if ('gap' in shape) series.gap = Number(shape.gap) || 0;
  if (isRecord(extensions.activeStyle)) emphasize(series, extensions.activeStyle, tokens);
}

function emphasize(series: SeriesOption, { borderWidth, borderColor, textStyle }: PlainRecord, tokens: ThemeTokens) {
  // A copy, so that an emphasis object shared with another option stays as it is.
  const emphasis: PlainRecord = { ...recordOf(series.emphasis) };
  // Without either border setting the item style isn't touched; with one of them, the other keeps
  // the value it had.
  if (borderWidth !== undefined || borderColor !== undefined) {
    const own = recordOf(emphasis.itemStyle);
    emphasis.itemStyle = {
      ...own,
      ...(borderWidth !== undefined && { borderWidth: Number(borderWidth) || 0 }),
      ...(borderColor !== undefined && { borderColor: colourOf(borderColor, tokens.surfaceBg || own.borderColor) }),
    };
  }
  if (isRecord(textStyle)) {
    // The colour is taken out of the font because it may follow the theme and has to be resolved.
    // A text style without a colour adds none: { fontSize: 20 } passes through unchanged.
    const { color, ...font } = textStyle;
    const text = color === undefined ? font : { ...font, color: colourOf(color, tokens.chartTextColor) };
    emphasis.label = mergeRecords(recordOf(emphasis.label), text);
  }
  series.emphasis = emphasis;
}
