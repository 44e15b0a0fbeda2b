import { resolveThemeTextColor } from '../../../charts/core/theme/textDefaults';
import type { ThemeTokens } from '../../../charts/core/theme/tokens';
import { withAlpha } from '../../../charts/core/theme/withAlpha';
import type { ThemeFont } from '../../../contracts/widget';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { colourOn } from '../rules/textColour';
import { type BasicStyled, resolveBasicStyleTheme, resolveTableStyleTokens } from './basicStyle';
import { resolveLegacyProfile } from './legacy';

/** The look of a table. Sizes and widths are in pixels. */
export interface TableTokens {
  /** Other colours follow from it; it is not drawn itself. */
  themeColor?: string;
  surface?: string;
  text?: string;
  headerBackground?: string;
  headerText?: string;
  oddRowBackground?: string;
  evenRowBackground?: string;
  /** Where the texts of the table could not be read on a row. */
  oddRowText?: string;
  evenRowText?: string;
  borderColor?: string;
  hoverBackground?: string;
  selectedBackground?: string;
  focusColor?: string;
  fontFamily?: string;
  fontSize?: number;
  headerTextAlign?: string;
  headerFontFamily?: string;
  headerFontSize?: number;
  headerFontWeight?: string;
  headerFontStyle?: string;
  headerTextDecoration?: string;
  headerBorderColor?: string;
  headerBorderStyle?: string;
  headerBorderWidth?: number;
  bodyTextAlign?: string;
  bodyFontWeight?: string;
  bodyFontStyle?: string;
  bodyTextDecoration?: string;
  bodyBorderStyle?: string;
  bodyBorderWidth?: number;
}

/** The looks that a table may name, by their names. */
const PROFILES: Readonly<Record<string, TableTokens>> = { default: {} };
export const TABLE_THEME_PROFILES: readonly string[] = Object.keys(PROFILES);

/** What the theme of the dashboard says of tables. All keys are there, also without a value: nothing below shows through. */
export function resolveTableAppearanceTokens(table: PlainRecord | undefined): TableTokens {
  if (!table) return {};
  const font = recordOf(table.font) as ThemeFont;
  const token = (...names: string[]) => names.map((name) => table[name]).find(isGiven) as string | undefined;
  return {
    themeColor: token('themeColor'),
    surface: token('surface', 'bodyBackground'),
    text: token('textColor') ?? font.color,
    headerBackground: token('headerBackground'),
    headerText: token('headerTextColor') ?? font.color,
    oddRowBackground: token('oddRowBackground'),
    evenRowBackground: token('evenRowBackground'),
    borderColor: token('borderColor'),
    hoverBackground: token('hoverBackground'),
    selectedBackground: token('selectedRowBackground'),
    focusColor: token('focusColor'),
    fontFamily: token('fontFamily') ?? font.family,
    fontSize: (table.fontSize as number | undefined) ?? font.size,
    headerBorderColor: token('borderColor'),
    // The weight of the header comes from the basic style.
    bodyFontWeight: font.weight ? String(font.weight) : undefined,
    bodyFontStyle: font.italic ? 'italic' : undefined,
    bodyTextDecoration: font.underline ? 'underline' : undefined,
  };
}

interface ThemeRequest extends BasicStyled {
  /** Of the table itself. */
  themeProfile?: string;
  appearanceTokens: TableTokens;
  /** Those of the page, for what nobody else says. */
  pageTokens: ThemeTokens;
}

export function resolveTableTheme(request: ThemeRequest): TableTokens {
  const { chartConfig, themeProfile, appearanceTokens: appearance, pageTokens } = request;
  const profile = PROFILES[themeProfile ?? ''] ?? {};
  const legacy = resolveLegacyProfile(chartConfig);
  const tokens: TableTokens = {
    ...profile,
    ...appearance,
    ...legacy,
    ...resolveBasicStyleTheme(request),
    ...resolveTableStyleTokens(chartConfig),
    ...textTokens(chartConfig, appearance, profile, legacy),
  };
  for (const [name, value] of Object.entries(defaultsOf(pageTokens))) {
    if (!isGiven(tokens[name as keyof TableTokens])) Object.assign(tokens, { [name]: value });
  }
  return { ...tokens, ...readableTexts(tokens, legacy) };
}

/** Texts that follow the theme may lie on a ground that the author fixed under another one. */
function readableTexts(tokens: TableTokens, own: TableTokens): TableTokens {
  const { headerText, headerBackground, oddRowBackground, evenRowBackground } = tokens;
  const on = (ground = '', colour = '') => colourOn(ground, colour);
  return {
    headerText: (own.headerText ? undefined : on(headerBackground, headerText)) ?? headerText,
    ...(!own.text && {
      oddRowText: on(oddRowBackground, tokens.text),
      evenRowText: on(evenRowBackground, tokens.text),
    }),
  };
}

const inside = (value: unknown, key: string): unknown => (isRecord(value) ? value[key] : undefined);

/** A colour that the author fixed wins; one that follows the theme takes the theme's. */
function textTokens(
  { head, body }: PlainRecord,
  appearance: TableTokens,
  profile: TableTokens,
  legacy: TableTokens,
): TableTokens {
  const configured = (part: unknown) => inside(inside(part, 'textStyle'), 'color') ?? inside(part, 'fontColor');
  const text = appearance.text ?? profile.text ?? legacy.text;
  const headerText = appearance.headerText ?? appearance.text ?? profile.headerText ?? text ?? legacy.headerText;
  return {
    text: resolveThemeTextColor(configured(body), text),
    headerText: resolveThemeTextColor(configured(head), headerText),
  };
}

const defaultsOf = (page: ThemeTokens): TableTokens => ({
  surface: 'transparent',
  text: page.textColorPrimary,
  headerBackground: page.tableHeaderBg,
  headerText: page.textColorPrimary,
  oddRowBackground: 'transparent',
  evenRowBackground: page.tableOddRowBg,
  borderColor: page.tableBorderColor,
  hoverBackground: page.hoverBgColor,
  selectedBackground: withAlpha(page.primaryColor, 0.16),
  focusColor: page.primaryColor,
  fontFamily: page.chartTextFamily,
  fontSize: 12,
  headerTextAlign: 'center',
  headerFontWeight: '600',
  headerBorderColor: page.tableBorderColor,
  bodyFontStyle: 'normal',
  bodyTextDecoration: 'none',
});
