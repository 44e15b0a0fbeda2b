/*
 * Builds the drawing options of a ball filled with water, lays a chart's settings over them and
 * words the text inside it. waterOption makes the defaults from the theme; the apply functions
 * then change the series record they are given in place. They write to different members of it, so
 * none undoes another, but they need a series that already holds the defaults, since they merge
 * into what they find. ballText marks its pieces as a and b, and applySetValue sets the fonts of
 * those two under label.rich.
 */
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import type { Extensions } from '../../contracts';
import { richPart } from '../../core/options/templates';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import type { ThemeTokens } from '../../core/theme/tokens';
import { withAlpha } from '../../core/theme/withAlpha';
import { toPct } from '../shared/toPct';

/**
 * Stands in only where the theme has no palette or an empty one.
 */
const WAVES = ['#4facfe', '#00f2fe', '#43e97b'];

/** A ball with waves of water in it. */
export function waterOption(tokens: ThemeTokens = themeManager.tokens): ChartOption {
  const { colorPalette = [], primaryColor, textColorPrimary, surfaceBg, splitLineColor } = tokens;
  // At most three colours: a palette of eight gives its first three, a palette of one gives one.
  const waves = colorPalette.length > 0 ? colorPalette.slice(0, 3) : WAVES;
  // Ground, outline and shadows follow the palette's first colour. Without a palette they take the
  // primary colour, while the waves take WAVES.
  const first = colorPalette[0] || primaryColor;
  const textColour = tokens.chartTextColor || textColorPrimary;
  // One font for the label and for its parts a and b, so that title and value start out alike.
  const font = {
    fontFamily: tokens.chartTextFamily,
    fontSize: tokens.chartTextSize,
    fontWeight: tokens.chartTextWeight,
    fontStyle: tokens.chartTextStyle,
  };
  return {
    tooltip: {},
    color: waves,
    series: [
      {
        type: 'liquidFill',
        data: [],
        center: ['50%', '50%'],
        radius: '80%',
        shape: 'circle',
        color: waves,
        amplitude: '25%',
        waveLength: '65%',
        backgroundStyle: {
          borderWidth: 2,
          borderColor: splitLineColor,
          // Pale, or nobody could see how high the water stands.
          color: withAlpha(first, 0.12),
          shadowColor: 'rgba(0, 0, 0, 0.2)',
          shadowBlur: 10,
        },
        outline: {
          show: true,
          borderDistance: 8,
          itemStyle: { color: 'none', borderColor: first, borderWidth: 2, shadowBlur: 20, shadowColor: first },
        },
        itemStyle: { opacity: 0.47, shadowBlur: 24, shadowColor: first },
        label: {
          show: true,
          color: textColour,
          insideColor: surfaceBg,
          ...font,
          align: 'center',
          baseline: 'middle',
          position: ['50%', '50%'],
          // Without colours of their own, so that they can be read over the water too.
          rich: {
            a: { ...font },
            b: { ...font },
            hr1: { borderColor: textColour, width: '100%', borderWidth: 1, height: 0, align: 'left' },
            textSpacing: { width: '100%', height: 30 },
          },
        },
      },
    ],
  };
}

/**
 * Text such as "12" becomes 12; blank text, null and whatever isn't a number become 0, so NaN
 * never reaches the drawing.
 */
const numberOf = (value: unknown): number => Number(value) || 0;

/** The settings that are there, under the names that the drawing library has for them. */
function taken(settings: PlainRecord, names: Readonly<Record<string, string>>): PlainRecord {
  // Makes a pair of the library's name and the value for each name asked for, with undefined where
  // there is nothing to set.
  const values = Object.entries(names).map(([name, own]) => {
    const setting = settings[name];
    if (setting === undefined || setting === null) return [own, undefined];
    // The setting's own name tells its kind: bgShadowColor ends in "color" and is resolved as a
    // colour, bgShadowBlur is read as a number. A new colour setting must therefore end in "color"
    // or "colour", or it would turn into 0.
    return [own, /colou?r$/i.test(name) ? resolveColor(setting) || undefined : numberOf(setting)];
  });
  // Callers spread the result over defaults, and a member that is undefined would wipe its default
  // out. A 0 stays, so a border can be set to no width.
  return Object.fromEntries(values.filter(([, value]) => value !== undefined));
}

/** Commas, but for those within a colour: "rgba(0, 193, 222, 1)". */
const BETWEEN_COLOURS = /,(?![^(]*\))/;

/**
 * Takes a list or one text: "red,rgba(0, 193, 222, 1)" is cut only at the first comma and gives
 * two colours. Other kinds of setting give an empty list.
 */
function coloursOf(setting: unknown): string[] {
  const colours = Array.isArray(setting) ? setting : typeof setting === 'string' ? setting.split(BETWEEN_COLOURS) : [];
  // Colours that come to nothing are dropped, so a list of blanks counts as no choice and the
  // caller keeps the theme's colours.
  return colours.map((colour) => String(resolveColor(colour) ?? '').trim()).filter(Boolean);
}

/** Colours, place and outline of the ball. */
export function applyChartStyle(settings: unknown, series: SeriesOption, chartOptions: ChartOption): void {
  if (!isRecord(settings)) return;
  const { color, radius, centerX, centerY, shape } = settings;
  const colours = coloursOf(color);
  // Series and chart both carry the colours in waterOption, so both are changed together.
  if (colours.length > 0) series.color = chartOptions.color = colours;
  if (radius !== undefined) series.radius = toPct(radius, '80%');
  // The centre is one pair, so setting a single coordinate writes both; the other goes to toPct
  // with the 50% that waterOption uses too.
  if (centerX !== undefined || centerY !== undefined) series.center = [toPct(centerX, '50%'), toPct(centerY, '50%')];
  if (shape) series.shape = shape;
}

export function applyBackground(settings: unknown, series: SeriesOption): void {
  if (!isRecord(settings)) return;
  // Read before the new outline is written, because both its own members and its inner itemStyle
  // are carried over.
  const outline = recordOf(series.outline);
  series.backgroundStyle = {
    ...recordOf(series.backgroundStyle),
    ...taken(settings, {
      bgColor: 'color',
      bgBorderWidth: 'borderWidth',
      bgBorderColor: 'borderColor',
      bgShadowColor: 'shadowColor',
      bgShadowBlur: 'shadowBlur',
    }),
  };
  // The inner itemStyle is merged on its own: spreading the settings at one level would replace it
  // whole and lose its colour "none". For outlineShow the key's presence decides, so a key that
  // holds undefined hides the outline.
  series.outline = {
    ...outline,
    ...('outlineShow' in settings && { show: Boolean(settings.outlineShow) }),
    ...taken(settings, { outlineDistance: 'borderDistance' }),
    itemStyle: {
      ...recordOf(outline.itemStyle),
      ...taken(settings, {
        outlineWidth: 'borderWidth',
        outlineColor: 'borderColor',
        outlineShadowColor: 'shadowColor',
        outlineShadowBlur: 'shadowBlur',
      }),
    },
  };
}

export function applyWave(settings: unknown, series: SeriesOption): void {
  if (!isRecord(settings)) return;
  const { opacity, amplitude, waveLength, waveAnimation, period, direction } = settings;
  // Number('') and Number(null) are both 0, which would make the water invisible, so these count
  // as not set. NaN then fails the test below and the default opacity stays.
  const percent = opacity === undefined || opacity === null || opacity === '' ? Number.NaN : Number(opacity);
  // The setting is a percentage and the library wants a share: 47 becomes 0.47. Where the test
  // fails, false is spread, which adds nothing.
  series.itemStyle = {
    ...series.itemStyle,
    ...(Number.isFinite(percent) && { opacity: percent / 100 }),
    ...taken(settings, { shadowColor: 'shadowColor', shadowBlur: 'shadowBlur' }),
  };
  if (amplitude !== undefined) series.amplitude = toPct(amplitude, '25%');
  if (waveLength !== undefined) series.waveLength = toPct(waveLength, '65%');
  if (waveAnimation !== undefined) series.waveAnimation = Boolean(waveAnimation);
  // Null is kept out here because numberOf would make a period of 0 of it.
  if (period !== undefined && period !== null) series.period = numberOf(period);
  if (direction) series.direction = direction;
}

/** A font of the settings; a colour that follows the theme is left to the ball. */
function fontOf(style: unknown): PlainRecord {
  // The colour is taken out first, so that one which resolves to nothing doesn't go along with the
  // font and cover the label's own colour.
  const { color, ...font } = recordOf(style);
  const own = resolveColor(color);
  return own ? { ...font, color: own } : font;
}

/** Place and fonts of the text in the ball, whose letters fit it where the author set none. */
export function applySetValue(
  settings: unknown,
  series: SeriesOption,
  letters: { title: number; value: number },
): void {
  const { valueShow, left, top, textStyle, titleShow, titleStyle, titleSpacing } = recordOf(settings);
  // The rich parts are set apart from the rest of the label so that each can be merged by itself
  // below.
  const { rich = {}, ...label }: LabelOption = { ...series.label };
  // The fitted size comes first and a size in textStyle wins: with letters of 24 and a style of 30
  // the value is drawn at 30.
  const font = { fontSize: letters.value, ...fontOf(textStyle) };
  // With the title switched off its style is ignored, and only the fitted size remains.
  const title = { fontSize: letters.title, ...(titleShow ? fontOf(titleStyle) : {}) };
  // Later spreads win, so the font covers the label's defaults. The text shows unless valueShow is
  // there and falsy, the rule hr1 takes the title's colour if it has one, and a missing
  // titleSpacing gives a gap of 0, not the 30 of waterOption.
  series.label = {
    ...label,
    ...font,
    ...((left !== undefined || top !== undefined) && { position: [toPct(left, '50%'), toPct(top, '50%')] }),
    show: valueShow === undefined || Boolean(valueShow),
    rich: {
      ...rich,
      a: { ...rich.a, ...title },
      b: { ...rich.b, ...font },
      hr1: { ...rich.hr1, ...('color' in title && { borderColor: title.color }) },
      textSpacing: { ...rich.textSpacing, height: numberOf(titleSpacing) },
    },
  };
}

/** One wave, as its texts describe it. */
export interface Wave {
  name: string;
  /** "-" where there is no value. */
  text: string;
  /**
   * A share of the ball, where 1 is full. waveText doesn't cap it: 0.62 reads as 62% and 1.2 as
   * 120%.
   */
  level: number;
}

/** The value itself, or how full it makes the ball. */
export function waveText({ text, level }: Wave, settings: Extensions['setValue']): string {
  // The spelling must match the value that the schema stores; with any other value, or none, the
  // share is shown.
  const isRaw = recordOf(settings).pointerType === 'Originally';
  // A wave without a value keeps its "-", since a percentage would look like a measured one.
  // Shares are rounded to whole percents: 0.625 gives 63%.
  return isRaw || text === '-' ? text : `${Math.round(level * 100)}%`;
}

/** The text in the ball: its title and the value of the first wave. */
export function ballText(wave: Wave, title: string, settings: Extensions['setValue']): string {
  const { titleShow, titlePosition } = recordOf(settings);
  const value = `{b|${richPart(waveText(wave, settings))}}`;
  // Without a title there is no gap either, so the value stands alone.
  if (!titleShow || !title) return value;
  // The middle line has no text; the height of textSpacing makes it the gap between title and
  // value.
  const lines = [`{a|${richPart(title)}}`, '{textSpacing|}', value];
  // Only a plain false puts the title below; a record without the setting has it on top. The gap
  // stays in the middle either way.
  return (titlePosition === false ? lines.reverse() : lines).join('\n');
}
