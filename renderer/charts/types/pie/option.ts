/*
 * Builds the option of a flat pie from theme tokens and lays the settings of an author over it.
 * The default option comes first, and `drawnLabels` reads its label position and line length, so
 * that the settings can tell what is drawn while nothing is set. Place and size are applied once
 * the settings are merged; the label texts follow when the slices are known.
 */
import { isRecord, listOf, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { setLabelType } from '../../core/options/labels';
import type { ThemeTokens } from '../../core/theme/tokens';
import { labelOfSetting } from '../shared/olderLabels';
import { toPct } from '../shared/toPct';
import type { Slice } from './slices';

/** Themes may set more: the line between slices is the drawing theme's. */
function seriesOption(tokens: ThemeTokens): SeriesOption {
  // An empty token falls through to the next colour here, while the sizes below use `??` and so
  // keep a 0 that a theme sets.
  const color = tokens.chartTextColor || tokens.textColorSecondary;
  return {
    name: chartshow.t('jichubingtu'),
    type: 'pie',
    radius: tokens.pieRadius ?? ['0%', '65%'],
    center: ['50%', '55%'],
    padAngle: tokens.piePadAngle ?? 0,
    itemStyle: {
      borderRadius: (tokens.pieBorderRadius as number) ?? 0,
      ...(tokens.pieBorderWidth !== undefined && { borderWidth: tokens.pieBorderWidth }),
      ...(tokens.pieBorderColor !== undefined && { borderColor: tokens.pieBorderColor }),
    },
    label: { show: true, color, fontSize: tokens.fontSizeBase, overflow: 'break', bleedMargin: 0 },
    labelLine: { show: true, length: 3 },
    emphasis: {
      scale: tokens.pieEmphasisScale ?? true,
      scaleSize: tokens.pieEmphasisScaleSize ?? 6,
      itemStyle: { shadowBlur: tokens.emphasisShadowBlur, shadowOffsetX: 0, shadowColor: tokens.emphasisShadowColor },
    },
    data: [],
  };
}

export const pieOption = (tokens: ThemeTokens): ChartOption => ({
  series: [seriesOption(tokens)],
  tooltip: { show: true, trigger: 'item' },
  legend: { show: true, orient: 'horizontal', left: 'left', top: 0 },
});

/** The place and the size that an author gave the pie, in percent. */
export function applyPieStyle(style: unknown, chartOptions: ChartOption): void {
  // Without settings of its own the pie keeps the radius and centre that it has by now.
  if (!isRecord(style)) return;
  const { innerRadius, outerRadius, centerX, centerY } = style;
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    const [inner, outer] = listOf(series.radius);
    const [x, y] = listOf(series.center);
    // Each side goes in with its present value beside it, so inner and outer can be set apart from
    // each other.
    series.radius = [toPct(innerRadius, inner), toPct(outerRadius, outer)];
    series.center = [toPct(centerX, x), toPct(centerY, y)];
  }
}

/** The labels of slices and stages where the settings say nothing. With other settings of theirs, they say all. */
export const drawnLabels =
  ({ series }: ChartOption) =>
  ({ extensions, label }: ChartConfig): ChartConfig => {
    const [own] = listOf<SeriesOption>(series);
    // The older setting at `label` goes first. Without it, a `labelStyle` of any content gives 4,
    // and none gives 1.
    const valueType = recordOf(label).valueType ?? (extensions?.labelStyle ? 4 : 1);
    const position = own?.label?.position ?? 'outside';
    return { extensions: { labelStyle: { valueType, position, labelLineLength: own?.labelLine?.length } } };
  };

/** What the labels say, where an author chose it. Older records have the setting at the chart itself. */
export function labelSlices(series: SeriesOption, slices: readonly Slice[], { extensions, label }: ChartConfig): void {
  const settings = [extensions?.labelStyle, label].filter(isRecord);
  // The first of the two that has a `valueType` decides: 2 in `labelStyle` and 3 in `label` give
  // 2, but a `labelStyle` without one leaves it to the 3.
  const code = settings.find(({ valueType }) => valueType !== undefined)?.valueType;
  if (code === undefined && !extensions?.labelStyle) return;
  // A new object, because `putSlices` copies the series one level deep and its label is still the
  // one in the chart's option.
  series.label = { ...series.label, ...labelOfSetting(recordOf(extensions?.labelStyle)) };
  setLabelType(
    code,
    series.label,
    slices.map(({ formattedValue }) => formattedValue),
  );
}
