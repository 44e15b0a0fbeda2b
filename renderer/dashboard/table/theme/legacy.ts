/*
 * Reads the look of a table from its own settings, in their newer and older forms, into one flat
 * set of tokens. The small helpers take candidates in order of precedence and return the first
 * usable one, or nothing. What stays undefined is dropped at the end, because `resolveTableTheme`
 * spreads the result over the tokens of the dashboard.
 */
import { normalizeFixedColor } from '../../../charts/core/theme/fixedColours';
import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { TableTokens } from './tokens';

/** The colour that a setting names; nothing for one that follows the theme or can't be read. */
function colourOf(...settings: unknown[]): string | undefined {
  // An unreadable first setting doesn't block the next one. The colour is returned as
  // `resolveColor` gave it, not in its normalized form.
  return settings.map((setting) => resolveColor(setting)).find((colour) => normalizeFixedColor(colour) !== null) as
    | string
    | undefined;
}

/**
 * Missing values become NaN or 0 and are passed over, as is a stored 0: `positive(0, '14')` gives
 * 14.
 */
const positive = (...sizes: unknown[]): number | undefined => sizes.map(Number).find((size) => size > 0);
/**
 * The cast converts nothing, so a number stays a number; `fontOf` turns the weight into a string
 * itself.
 */
const text = (...values: unknown[]) => values.find(isGiven) as string | undefined;

/** Older records hold the words of the designer, and "2px dashed". */
const BORDERS: Readonly<Record<string, [style: string, width: number]>> = {
  none: ['none', 0],
  thin: ['solid', 1],
  medium: ['solid', 2],
  thick: ['solid', 3],
  dashed: ['dashed', 1],
  dotted: ['dotted', 1],
  double: ['double', 3],
  solid: ['solid', 1],
};

/**
 * `2px dashed` splits into two words: `dashed` gives the style and a width of 1, then `2px`
 * replaces that width with 2.
 */
function borderOf(setting: unknown): { style?: string; width?: number } {
  if (!isGiven(setting)) return {};
  const words = String(setting).toLowerCase().split(/\s+/);
  // Without a known word the border is solid, so `3px` alone becomes solid and 3 wide.
  const [style, width] = words.map((word) => BORDERS[word]).find(Boolean) ?? ['solid', 1];
  // The match is still text here, so `0px` counts as found and gives a width of 0. `1.5px` doesn't
  // match and leaves the width of the named style.
  const pixels = words.map((word) => /^(\d+)(px)?$/.exec(word)?.[1]).find(Boolean);
  return { style, width: pixels === undefined ? width : Number(pixels) };
}

/** `on` where the author wants it, in either form, and `off` where he has taken it back. */
const switched = <On, Off>(value: unknown, older: unknown, on: On, off: Off): On | Off | undefined =>
  value === on || older ? on : isGiven(value) ? off : undefined;

/**
 * For weight, family and size `textStyle` wins over the older flat fields. Slant and underline
 * differ: a set older flag turns them on even beside `normal` or `none`.
 */
function fontOf(part: PlainRecord) {
  const own = recordOf(part.textStyle);
  const weight = text(own.fontWeight, part.fontWeight, part.fontBold ? 'bold' : undefined);
  return {
    weight: weight === undefined ? undefined : String(weight),
    style: switched(own.fontStyle, part.fontItalic, 'italic', 'normal'),
    decoration: switched(own.textDecoration, part.underline, 'underline', 'none'),
    family: text(own.fontFamily, part.fontName),
    size: positive(own.fontSize, part.fontSize),
    color: colourOf(isRecord(own.color) && isGiven(own.color.value) ? own.color.value : own.color),
  };
}

/** What the table's own settings say of its look. */
export function resolveLegacyProfile(chartConfig: PlainRecord): TableTokens {
  const [head, body] = [recordOf(chartConfig.head), recordOf(chartConfig.body)];
  const [headFont, bodyFont] = [fontOf(head), fontOf(body)];
  const [headBorder, bodyBorder] = [borderOf(head.borderStyle), borderOf(body.borderStyle)];
  // Header and body borrow each other's border colour, but not its style or width. The header is
  // always given a slant and a decoration, while those of the body may stay undefined so that the
  // theme's remain.
  const tokens: TableTokens = {
    headerBackground: colourOf(head.bgcolor),
    headerText: headFont.color,
    headerTextAlign: text(head.textAlign, head.align),
    headerFontFamily: headFont.family,
    headerFontSize: headFont.size,
    headerFontWeight: headFont.weight,
    headerFontStyle: headFont.style ?? 'normal',
    headerTextDecoration: headFont.decoration ?? 'none',
    headerBorderColor: colourOf(head.borderColor, body.borderColor),
    headerBorderStyle: headBorder.style,
    headerBorderWidth: headBorder.width,
    oddRowBackground: colourOf(body.oddRowsBgcolor),
    evenRowBackground: colourOf(body.evenRowsBgcolor),
    borderColor: colourOf(body.borderColor, head.borderColor),
    bodyTextAlign: text(body.align, body.textAlign, 'default'),
    bodyFontWeight: bodyFont.weight,
    bodyFontStyle: bodyFont.style,
    bodyTextDecoration: bodyFont.decoration,
    bodyBorderStyle: bodyBorder.style,
    bodyBorderWidth: bodyBorder.width,
    text: colourOf(body.fontColor) ?? bodyFont.color,
    fontFamily: text(body.fontName) ?? bodyFont.family,
    fontSize: positive(body.fontSize) ?? bodyFont.size,
  };
  // An undefined key would still overwrite in a spread: a `bodyFontWeight` of undefined would wipe
  // out the theme's `700`.
  return Object.fromEntries(Object.entries(tokens).filter(([, value]) => value !== undefined)) as TableTokens;
}
