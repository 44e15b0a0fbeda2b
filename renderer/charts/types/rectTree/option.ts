import { LmColor } from '../../../kernel/colour/LmColor';
import { recordOf } from '../../../kernel/records';
import type { ChartOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { parseGradientColor, resolveColorStops } from '../../core/options/gradients';
import { resolveColor } from '../../core/theme/resolveColor';
import type { ThemeTokens } from '../../core/theme/tokens';
import { inkOn } from '../shared/inkOn';

const BORDER = 2;

/** Settings of the levels put all lines away that they don't name. */
export function drawnLevels({ rootConfig, parentConfig }: ChartConfig): ChartConfig {
  const width = rootConfig || parentConfig ? 0 : BORDER;
  return { rootConfig: { leafDepth: null, borderWidth: width, withinBorderWidth: width, gapWidth: width } };
}

export function rectTreeOption(tokens: ThemeTokens): ChartOption {
  const borders = { borderColor: tokens.surfaceBg, borderWidth: BORDER, gapWidth: BORDER };
  return {
    tooltip: { trigger: 'item', triggerOn: 'mousemove' },
    series: [
      {
        type: 'treemap',
        left: 0,
        top: 0,
        width: '100%',
        height: 'auto',
        bottom: 42,
        leafDepth: 1,
        drillDownIcon: '+',
        roam: false,
        // Without the white of its own, the library writes in a colour that can be read on each area.
        label: {
          show: true,
          color: null,
          fontFamily: tokens.chartTextFamily,
          fontSize: tokens.chartTextSize || tokens.fontSizeBase,
          fontWeight: tokens.chartTextWeight,
          fontStyle: tokens.chartTextStyle,
        },
        upperLabel: { show: true, formatter: '{b}' },
        breadcrumb: {
          show: true,
          height: 30,
          itemStyle: { color: tokens.hoverBgColor, textStyle: { color: tokens.textColorPrimary } },
          emphasis: { itemStyle: { color: tokens.splitLineColor } },
        },
        levels: [0, 1, 2].map((level) => ({ upperLabel: { show: level > 0 }, itemStyle: borders })),
        itemStyle: borders,
        data: [],
      },
    ],
  };
}

/** How many levels show at once. A heading needs one below it. */
export const shownLevels = ({ rootConfig, parentConfig }: ChartConfig): number =>
  Number(recordOf(rootConfig).leafDepth) || (recordOf(recordOf(parentConfig).upperLabel).show ? 2 : 1);

const LEVELS = 3;
/** More than any data has: a mistyped number would hold the page up. */
const MOST_LEVELS = 100;

/** How each level is framed and headed. The outermost has no heading, and a border of its own. */
export function getLevels(_chartOptions: ChartOption, { rootConfig, parentConfig }: ChartConfig) {
  const root = recordOf(rootConfig);
  const { show, height, background, gradient, textStyle } = recordOf(recordOf(parentConfig).upperLabel);
  const stops = recordOf(gradient).show ? resolveColorStops(recordOf(gradient).value ?? gradient) : [];
  const { color, ...font } = recordOf(textStyle);
  const ground = resolveColor(background) ?? undefined;
  const behind = stops[0]?.color ?? ground;
  // The author may have chosen the ground under another theme.
  const isOpaque = behind && new LmColor(behind).toRgb().a > 0.5;
  const text = resolveColor(color) ?? (isOpaque && inkOn(behind));
  const upperLabel = {
    ...(show !== undefined && { show: Boolean(show) }),
    ...(height !== undefined && { height: Number(height) }),
    backgroundColor: stops.length > 0 ? parseGradientColor(stops) : ground,
    ...font,
    ...(text && { color: text }),
  };
  const gapWidth = Number(root.gapWidth) || 0;
  const border = (colour: unknown, width: unknown) => ({
    borderColor: resolveColor(colour) ?? undefined,
    borderWidth: Number(width) || 0,
    gapWidth,
  });
  return Array.from({ length: Math.min(Number(root.leafDepth) || LEVELS, MOST_LEVELS) }, (_, level) =>
    level === 0
      ? { upperLabel: { ...upperLabel, show: false }, itemStyle: border(root.borderColor, root.borderWidth) }
      : { upperLabel, itemStyle: border(root.withinBorderColor, root.withinBorderWidth) },
  );
}
