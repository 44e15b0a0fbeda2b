/*
 * Builds the starting option of a flow diagram from theme tokens and lays an author's settings
 * over its series. `sankeyOption` supplies one series whose `data` and `links` are still empty.
 * `applySankeyExtensions` changes a series in place, so what an author hasn't set keeps its themed
 * value. Both draw on the same fallback for the colour of a flow.
 */
import { recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { resolveThemeTextColor } from '../../core/theme/textDefaults';
import type { ThemeTokens } from '../../core/theme/tokens';

/** The colours of the two ends, since the light grey of grid lines could hardly be seen. */
const lineColour = (tokens: ThemeTokens) => tokens.sankeyLineColor || tokens.splitLineColor || '#aaa';

export const sankeyOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: {
    trigger: 'item',
    textStyle: { align: 'left', fontSize: tokens.chartTextSize || tokens.fontSizeBase },
    showContent: true,
    confine: true,
  },
  series: [
    {
      type: 'sankey',
      left: '2%',
      top: '0%',
      right: '10%',
      bottom: '0%',
      nodeWidth: tokens.sankeyNodeWidth ?? 20,
      nodeGap: tokens.sankeyNodeGap ?? 8,
      emphasis: { focus: tokens.sankeyEmphasisFocus ?? 'adjacency' },
      label: {
        show: true,
        position: 'right',
        fontFamily: tokens.chartTextFamily,
        fontSize: tokens.chartTextSize || tokens.fontSizeBase,
        fontWeight: tokens.chartTextWeight,
        fontStyle: tokens.chartTextStyle,
        color: tokens.chartTextColor,
        rotate: 0,
      },
      lineStyle: { color: lineColour(tokens), opacity: tokens.sankeyLineOpacity ?? 0.2 },
      data: [],
      links: [],
      draggable: false,
      orient: 'horizontal',
      nodeAlign: 'justify',
    },
  ],
});

/** Older settings count in steps: the part of one that they mean. */
const partOf = (setting: unknown, steps: number) => {
  // Up to 1 a value is already a part and passes through: 0.3 stays 0.3. Above that it counts
  // steps: 5 of 10 gives 0.5, and 80 of 50 is capped at 1.
  const value = Number(setting);
  return value > 1 ? Math.min(value / steps, 1) : value;
};

/** What an author set of flows, nodes and their names. */
export function applySankeyExtensions(
  series: SeriesOption,
  { extensions }: ChartConfig,
  tokens: ThemeTokens = themeManager.tokens,
): void {
  const { chartStyle, labelStyle, line } = extensions ?? {};
  // Unset keys are skipped, since copying `undefined` would wipe out the defaults of the series.
  for (const key of ['draggable', 'orient', 'nodeAlign']) {
    const value = recordOf(chartStyle)[key];
    if (value !== undefined) series[key] = value;
  }
  const { show, position, textStyle } = recordOf(labelStyle);
  const text = recordOf(textStyle);
  const themed = tokens.chartTextColor || tokens.textColorSecondary || tokens.textColorPrimary;
  // Later entries win: the author's text style goes over the themed label, and the colour comes
  // last because it has to be resolved, from the author's if there is one, else from the label's
  // present one.
  series.label = {
    ...series.label,
    ...(show !== undefined && { show: Boolean(show) }),
    ...(position !== undefined && { position }),
    ...text,
    color: resolveThemeTextColor(text.color ?? series.label?.color, themed),
  };
  if (!line) return;
  const { type, color, bind, opacity, curveness, lineFocus } = recordOf(line);
  // A copy, so that a `lineStyle` record held elsewhere doesn't change along.
  const style = { ...series.lineStyle };
  // The settings can hold both `color` and `bind`; the type says which one counts, and the other
  // is ignored.
  if (type === 'fixed' && color) style.color = resolveColor(color, themeManager.mode, lineColour(tokens));
  if (type === 'auto' && bind) style.color = bind;
  if (opacity !== undefined) style.opacity = partOf(opacity, 10);
  if (curveness !== undefined) style.curveness = partOf(curveness, 50);
  series.lineStyle = style;
  if (lineFocus !== undefined) series.emphasis = { ...recordOf(series.emphasis), focus: lineFocus };
}
