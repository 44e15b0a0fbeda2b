import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { parseRadiusConfig } from '../../core/options/corners';
import type { ThemeTokens } from '../../core/theme/tokens';
import { toPct } from '../shared/toPct';

const WIDTH = 30;

/** Where labels stand in bars that are long enough. */
export const LABEL_PLACE = 'insideLeft';

/** The bar of the value over the track, which ends at the target. */
export function progressBarOption(tokens: ThemeTokens): ChartOption {
  const { colorPalette, primaryColor, chartTextColor, textColorSecondary, splitLineColor, progressTrackColor } = tokens;
  return {
    tooltip: { trigger: 'axis', axisPointer: { type: 'shadow' } },
    legend: { show: true, orient: 'horizontal', left: 'left', top: '0%', selectedMode: 'multiple' },
    xAxis: { show: false, type: 'value', silent: false, triggerEvent: true },
    yAxis: {
      type: 'category',
      // The first row on top.
      inverse: true,
      nameLocation: 'start',
      axisLabel: { show: true, color: chartTextColor || textColorSecondary },
      splitLine: { show: false },
      axisTick: { show: false },
      axisLine: { show: false },
      data: [],
    },
    series: [
      {
        name: chartshow.t('shujuneikuang'),
        type: 'bar',
        itemStyle: { borderRadius: WIDTH, color: colorPalette?.[0] || primaryColor },
        label: { show: true, position: LABEL_PLACE, distance: 12 },
        barWidth: WIDTH,
        // Of many rows none lies over the next.
        barMaxWidth: '80%',
        data: [],
      },
      {
        name: chartshow.t('waikuang'),
        type: 'bar',
        itemStyle: { borderRadius: WIDTH, color: splitLineColor || progressTrackColor },
        barGap: '-100%',
        z: 0,
        barWidth: WIDTH,
        barMaxWidth: '80%',
        data: [],
      },
    ],
  };
}

/** The corners of a setting: one number, or one for each. */
export function parseBorderRadius(value: unknown): number | number[] {
  if (typeof value === 'number') return value;
  if (isRecord(value)) return value.useVal ? parseRadiusConfig(value) : 0;
  if (Array.isArray(value)) return parseRadiusConfig(value);
  if (typeof value !== 'string') return 0;
  const [first = 0, ...others] = value
    .trim()
    .split(/\s+/)
    .map((part) => Number.parseInt(part, 10) || 0);
  return others.length > 0 ? [first, ...others] : first;
}

/** Lays width, gap and corners of the settings over a bar. */
export function styleBar(bar: SeriesOption, style: PlainRecord): SeriesOption {
  const { barWidth, barGap, borderRadius } = style;
  const radius = borderRadius !== undefined && { borderRadius: parseBorderRadius(borderRadius) };
  return {
    ...bar,
    ...(barWidth !== undefined && { barWidth: Number(barWidth) || WIDTH }),
    // Other than -100% it puts the bars beside each other.
    ...(barGap !== undefined && { barGap: toPct(barGap, bar.barGap) }),
    itemStyle: { ...bar.itemStyle, ...radius },
  };
}
