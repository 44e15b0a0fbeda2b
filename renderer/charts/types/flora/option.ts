/*
 * Holds the starting options of the sunburst and lays the chosen borders over them. RADIUS is
 * shared with Flora, which works out from it how wide a ring is and so how long a name may be.
 */
import { isRecord, listOf, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';

/** Of the innermost and the outermost ring, in percent. */
export const RADIUS = [12, 92] as const;

/**
 * Sectors narrower than minAngle, in degrees, get no label.
 */
export const floraOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item', triggerOn: 'mousemove' },
  series: [
    {
      type: 'sunburst',
      radius: RADIUS.map((part) => `${part}%`),
      label: { minAngle: 8 },
      levels: [
        { itemStyle: { borderWidth: 0, gapWidth: 5 } },
        { itemStyle: { gapWidth: 1 } },
        { colorSaturation: [0.35, 0.5], itemStyle: { gapWidth: 1, borderColorSaturation: 0.6 } },
      ],
      itemStyle: { borderColor: tokens.surfaceBg, borderWidth: 1, gapWidth: 20 },
      data: [],
    },
  ],
});

/** The borders that an author chose, on every ring. */
export function _applyFloraItemStyle({ extensions }: ChartConfig, chartOptions: ChartOption): void {
  // The path repeats the nesting of keys in floraSchema; recordOf at each step lets a missing
  // level end in the check below.
  const normal = recordOf(recordOf(extensions?.customStyle).itemStyle).normal;
  const [series] = listOf<SeriesOption>(chartOptions.series);
  if (!isRecord(normal) || !series) return;
  const { borderColor, borderWidth, borderRadius } = normal;
  // Only settings that are present get in, so the others keep their defaults. The test is for
  // undefined, not for falsy values, so a width of 0 still counts as chosen.
  const style = {
    ...(borderColor !== undefined && {
      borderColor: borderColor && resolveColor(borderColor, undefined, themeManager.tokens.surfaceBg || '#fff'),
    }),
    ...(borderWidth !== undefined && { borderWidth }),
    ...(borderRadius !== undefined && { borderRadius }),
  };
  series.itemStyle = { ...series.itemStyle, ...style } as SeriesOption['itemStyle'];
  // A level's own style wins over that of the series, so the choice has to be repeated here. With
  // a borderWidth of 3, the first level goes from 0 to 3 and keeps its gapWidth of 5.
  series.levels = listOf(series.levels).map((level) => ({
    ...recordOf(level),
    itemStyle: { ...recordOf(recordOf(level).itemStyle), ...style },
  }));
}
