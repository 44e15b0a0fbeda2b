import { isBright, LmColor } from '../../../kernel/colour/LmColor';
import { isRecord, listOf, mergeRecords, type PlainRecord } from '../../../kernel/records';
import type { ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';
import { labelSlices } from '../pie/option';
import type { Slice } from '../pie/slices';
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

const recordOf = (value: unknown): PlainRecord => (isRecord(value) ? value : {});

/** A colour of the settings; what follows the theme takes the fallback. */
const colourOf = (setting: unknown, fallback: unknown) => resolveColor(setting, themeManager.mode, fallback);

/** Place, shape and pointer look that an author gave the funnel. */
export function applyFunnelExtensions(
  { extensions }: ChartConfig,
  chartOptions: ChartOption,
  tokens: ThemeTokens = themeManager.tokens,
): void {
  const [series] = listOf<SeriesOption>(chartOptions.series);
  if (!extensions || !series) return;
  const place = recordOf(recordOf(extensions.chartStyle).series);
  const shape = recordOf(recordOf(extensions.funnelStyle).series);
  for (const key of ['top', 'left', 'width', 'height']) if (key in place) series[key] = toPct(place[key], series[key]);
  for (const key of ['minSize', 'maxSize']) if (key in shape) series[key] = toPct(shape[key], series[key]);
  if ('gap' in shape) series.gap = Number(shape.gap) || 0;
  if (isRecord(extensions.activeStyle)) emphasize(series, extensions.activeStyle, tokens);
}

function emphasize(series: SeriesOption, { borderWidth, borderColor, textStyle }: PlainRecord, tokens: ThemeTokens) {
  const emphasis: PlainRecord = { ...recordOf(series.emphasis) };
  if (borderWidth !== undefined || borderColor !== undefined) {
    const own = recordOf(emphasis.itemStyle);
    emphasis.itemStyle = {
      ...own,
      ...(borderWidth !== undefined && { borderWidth: Number(borderWidth) || 0 }),
      ...(borderColor !== undefined && { borderColor: colourOf(borderColor, tokens.surfaceBg || own.borderColor) }),
    };
  }
  if (isRecord(textStyle)) {
    const { color, ...font } = textStyle;
    const text = color === undefined ? font : { ...font, color: colourOf(color, tokens.chartTextColor) };
    emphasis.label = mergeRecords(recordOf(emphasis.label), text);
  }
  series.emphasis = emphasis;
}

/** What the labels say, where an author chose it. The share of a stage is that of those who came to the first one. */
export function labelStages(series: SeriesOption, stages: readonly Slice[], chartConfig: ChartConfig): void {
  labelSlices(series, stages, chartConfig);
  const write = series.label?.formatter;
  if (typeof write !== 'function') return;
  const first = Number(stages[0]?.value);
  series.label!.formatter = (point: PointEvent) => {
    const percent = first > 0 ? (Number(point.value) / first) * 100 || 0 : 0;
    return write({ ...point, percent });
  };
}

/** From yellow on, dark letters are read more easily than white ones. */
const BRIGHT = 160;

/** Labels over the stages get a colour that can be read there, where the author chose none. */
export function contrastLabels(series: SeriesOption, palette: readonly unknown[]): SeriesOption {
  const { label, data = [] } = series;
  if (label?.color || label?.position === 'outside') return series;
  return {
    ...series,
    data: data.map((stage, position) => {
      const { itemStyle, label: own } = stage as { itemStyle?: PlainRecord; label?: PlainRecord };
      const fill = itemStyle?.color ?? palette[position % palette.length];
      const color = typeof fill === 'string' && isBright(new LmColor(fill), BRIGHT) ? '#1F2430' : '#FFFFFF';
      // Letters that reach beyond a narrow stage keep its colour around them.
      const rim = { textBorderColor: fill, textBorderWidth: 2 };
      return { ...(stage as PlainRecord), label: { color, ...rim, ...own } };
    }),
  };
}
