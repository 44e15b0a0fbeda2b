import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';
import { richPart } from '../../core/options/templates';
import { resolveColor } from '../../core/theme/resolveColor';
import type { ThemeTokens } from '../../core/theme/tokens';
import { toPct } from '../shared/toPct';

const common: SeriesOption = {
  type: 'pie',
  center: ['50%', '50%'],
  label: { show: false },
  labelLine: { show: false },
};

/** The ground of the ring, then the ring: its value, and what is left of the maximum. */
export const ringOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { show: true },
  series: [
    {
      ...common,
      silent: true,
      radius: ['0%', '86%'],
      itemStyle: { borderWidth: 0 },
      data: [{ value: 1, itemStyle: { color: 'transparent' } }],
    },
    {
      ...common,
      radius: ['66%', '82%'],
      emphasis: { scale: false },
      itemStyle: { borderWidth: 0 },
      data: [
        {
          value: 0,
          itemStyle: { color: tokens.ringValueColor },
          label: {
            show: true,
            position: 'center',
            rich: {
              a: { color: tokens.chartTextColor },
              b: { color: tokens.textColorPrimary, fontWeight: 600 },
              textSpacing: { width: '100%' },
            },
          },
        },
        { value: 1, itemStyle: { color: tokens.progressTrackColor }, tooltip: { show: false } },
      ],
    },
  ],
});

const STYLES = ['customStyle', 'ringLayout', 'ringCircle', 'ringText'] as const;

/** All that an author set of the look of a ring; later records win. */
export const _mergeRingStyle = (extensions: Extensions): PlainRecord =>
  Object.assign({}, ...STYLES.map((key) => extensions[key]).filter(isRecord));

/** The colours that earlier versions stored where nobody had chosen one. */
const STORED = ['rgba(238, 238, 238, 1)', '#538FE2', '#538fe2', '#9DC6FF', '#9dc6ff', '#89E5F9', '#89e5f9'];
const STORED_TEXT = 'rgba(0, 193, 222, 1)';

/** Takes them out of a record, so that the theme chooses again. */
export function forgetStoredColours(style: unknown): void {
  if (!isRecord(style)) return;
  for (const key of ['rZeroColor', 'rOneColor', 'rBgColor', 'rBgInsideColor']) {
    if (STORED.includes(style[key] as string)) delete style[key];
  }
  for (const text of [style.titleTextStyle, style.valueTextStyle]) {
    if (isRecord(text) && text.color === STORED_TEXT) delete text.color;
  }
}

/** What the whole ring stands for: the author's number, 100% for a share, or the largest value. 0 where neither is known. */
export function ringMaximum(setting: unknown, usual: number | undefined): number {
  return (isRecord(setting) && setting.isAuto === true ? Number(setting.maxValue) : usual) || 0;
}

interface RingText {
  name: string;
  value: unknown;
  text: string;
  maximum: number;
}

/** The lines in the middle of a ring: its name, and its share of the maximum or else its value. */
export function centreText({ name, value, text, maximum }: RingText, style: PlainRecord): string {
  const share = Math.round((Number(value) / maximum) * 100);
  const hasShare = text !== '-' && maximum > 0 && Number.isFinite(share);
  const title = style.titleShow === false ? [] : [`{a|${richPart(name)}}`];
  const shown = style.valShow === false ? [] : [`{b|${richPart(hasShare ? `${share}%` : text)}}`];
  const lines = style.titlePosition === true ? [...shown, ...title] : [...title, ...shown];
  return lines.join('\n{textSpacing|}\n');
}

interface Letters {
  title: number;
  value: number;
}

/** A font of the settings, in which a colour may follow the theme. */
function fontOf(style: unknown, own: PlainRecord): PlainRecord {
  if (!isRecord(style)) return own;
  const { color, ...font } = style;
  return { ...own, ...font, color: resolveColor(color, undefined, own.color) || own.color };
}

/** Lays the author's style over the ring, and the letters that fit it where the author set none. */
export function styleRing([ground, ring]: readonly [SeriesOption, SeriesOption], style: PlainRecord, letters: Letters) {
  const [x, y] = listOf(ring.center);
  const [inner, outer] = listOf(ring.radius);
  const center = [toPct(style.centerX, x), toPct(style.centerY, y)];
  const radius = [toPct(style.innerRadius, inner), toPct(style.outerRadius, outer)];
  const fill = (point: unknown, setting: unknown): PlainRecord => {
    const own = (point as { itemStyle?: PlainRecord }).itemStyle;
    return {
      ...(point as PlainRecord),
      itemStyle: { ...own, color: resolveColor(setting, undefined, own?.color) || own?.color },
    };
  };
  const [disc] = ground.data ?? [];
  const [value, rest] = ring.data ?? [];
  const shown = fill(value, style.rZeroColor);
  const label = shown.label as { rich: Record<'a' | 'b' | 'textSpacing', PlainRecord> };
  const rich = {
    a: fontOf(style.titleTextStyle, { fontSize: letters.title, ...label.rich.a }),
    b: fontOf(style.valueTextStyle, { fontSize: letters.value, ...label.rich.b }),
    textSpacing: { ...label.rich.textSpacing, height: Number(style.textSpacing ?? letters.title / 2) || 0 },
  };
  const rim = resolveColor(style.rBgColor);
  return [
    {
      ...ground,
      center,
      data: [fill(disc, style.rBgInsideColor)],
      ...(rim && { itemStyle: { borderColor: rim, borderWidth: 2 } }),
    },
    { ...ring, center, radius, data: [{ ...shown, label: { ...label, rich } }, fill(rest, style.rOneColor)] },
  ];
}
