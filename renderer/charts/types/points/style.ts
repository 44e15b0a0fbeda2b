/*
 * Lays an author's fill and shadow over the first series of a chart's options, in place. Both
 * appliers look up their own block in `extensions`, let `fillOf` and `shadowOf` turn it into
 * drawing values, and spread these over the `itemStyle` that option.ts gave. Without the block or
 * a series they change nothing. Theme colours stand in for what was not chosen, and the constants
 * here for what the theme lacks.
 */
import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';

/** What the points look like where their author chose nothing. */
interface Fallbacks {
  base: string;
  start: string;
  end: string;
}

const BLUE = 'rgba(83,144,227,1)';
const PALE = 'rgba(174,242,255,1)';
const SHADOW = ['shadowColor', 'shadowOffsetX', 'shadowOffsetY', 'shadowBlur'] as const;

/**
 * Follows the keys down and gives undefined as soon as a step is not a record, so settings of any
 * form can be asked.
 */
const recordIn = (value: unknown, ...path: string[]): PlainRecord | undefined => {
  const found = path.reduce((own, key) => (isRecord(own) ? own[key] : undefined), value);
  return isRecord(found) ? found : undefined;
};

/** In tenths of the point's box. */
const tenths = (value: unknown, own: number) => (value === undefined || value === null ? own : Number(value)) / 10;

/** One colour, or a gradient from top to bottom or from the middle to the rim. */
function fillOf(style: PlainRecord, { base, start, end }: Fallbacks): unknown {
  const colour = (key: string, fallback: string) => resolveColor(style[key], themeManager.mode, fallback) || fallback;
  const colorStops = [
    { offset: 0, color: colour('StartColor', start) },
    { offset: 1, color: colour('EndColor', end) },
  ];
  // An unset value takes its default, but 0 is kept: `ThreeX` of 0 puts the centre at the left
  // edge.
  const [x, y, r] = [tenths(style.ThreeX, 4), tenths(style.ThreeY, 3), tenths(style.ThreeR, 5)];
  // `Number` lets "2" count as 2. A missing type falls through to the single colour.
  switch (Number(style.colorType)) {
    case 2:
      return { type: 'linear', x: 0, y: 0, x2: 0, y2: 1, colorStops };
    case 3:
      return { type: 'radial', x, y, r, colorStops };
    default:
      return colour('BaseColor', base);
  }
}

function shadowOf(style: PlainRecord): PlainRecord {
  // Unset keys are left out rather than passed on as undefined, which would overwrite the series'
  // own values when spread.
  const given = SHADOW.filter((key) => style[key] !== undefined && style[key] !== null);
  return Object.fromEntries(
    given.map((key) => [
      key,
      key === 'shadowColor' ? resolveColor(style[key], themeManager.mode, 'rgba(0,0,0,0)') : Number(style[key]),
    ]),
  );
}

const firstSeries = ({ series }: ChartOption): SeriesOption | undefined => listOf<SeriesOption>(series)[0];

export function applyScatterStyle(chartOptions: ChartOption, { extensions }: ChartConfig): void {
  const settings = recordIn(extensions, 'scatterStyle');
  const series = firstSeries(chartOptions);
  if (!settings || !series) return;
  if (settings.symbolSize !== undefined) series.symbolSize = Number(settings.symbolSize);
  const style = recordIn(settings, 'series', 'itemStyle');
  // Without an `itemStyle` the size alone changes. With one, the fill is set even if it names no
  // colour, and is then the first of the palette.
  if (!style) return;
  const { colorPalette, nodeBaseColor } = themeManager.tokens;
  const base = colorPalette?.[0] || nodeBaseColor || BLUE;
  const color = fillOf(style, { base, start: colorPalette?.[1] || PALE, end: base });
  series.itemStyle = { ...series.itemStyle, color, ...shadowOf(style) };
}

export function applyBubbleItemStyle(chartOptions: ChartOption, { extensions }: ChartConfig): void {
  const settings = recordIn(extensions, 'bubbleStyle');
  const series = firstSeries(chartOptions);
  if (!settings || !series) return;
  // An empty record instead of a return, because the shadow still has to be settled below.
  const style = recordIn(settings, 'series', 'itemStyle') ?? {};
  const { nodeBaseColor, bubbleGradientStart, bubbleGradientEnd } = themeManager.tokens;
  const fallbacks = {
    base: nodeBaseColor || BLUE,
    start: bubbleGradientStart || PALE,
    end: bubbleGradientEnd || BLUE,
  };
  // Without a known type the colour from `bubbleOption` stays, unlike in a scatter chart.
  const isFilled = [1, 2, 3].includes(Number(style.colorType));
  // The switch decides: while it is off, a stored blur has no effect. While it is on, the shadow's
  // own block goes before values kept beside the fill.
  const shadow = settings.UseShadow
    ? shadowOf(recordIn(settings, 'UseShadow_children', 'series', 'itemStyle') ?? style)
    : { shadowBlur: 0, shadowColor: 'rgba(0,0,0,0)' };
  series.itemStyle = { ...series.itemStyle, ...(isFilled && { color: fillOf(style, fallbacks) }), ...shadow };
}
