import { normalizeFixedColor, withFixedAlpha } from '../../../charts/core/theme/fixedColours';
import { resolveColor } from '../../../charts/core/theme/resolveColor';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import type { TableTokens } from './tokens';

/** The colour of new tables in earlier versions, which stored it. */
export const LEGACY_THEME_COLOR = '#70A5EF';
export const TABLE_BORDER_COLOR = '#6489D226';
const OLDER_BORDER_COLOR = '#6489D2';
const TRANSPARENT = '#ffffff00';

export interface BasicStyled {
  chartConfig: PlainRecord;
  tableType: string;
  appearanceTokens: Pick<TableTokens, 'themeColor'>;
}

const isColourIn = (value: unknown, ...colours: unknown[]) => {
  const own = normalizeFixedColor(value);
  return own !== null && colours.some((colour) => normalizeFixedColor(colour) === own);
};

/** Whether a colour was made from the theme's by one of these transparencies, and not chosen by the author. */
const hasLinkedAlpha = (value: unknown, ...alphas: string[]) => {
  const alpha = normalizeFixedColor(value)?.slice(7);
  return Boolean(alpha) && alphas.includes(alpha!);
};

const styleOf = ({ basicStyle }: PlainRecord) => Number(recordOf(basicStyle).style) || 1;

/** The header and the rows in shades of the theme colour: 1 tints both, 2 the header alone, 3 neither. */
export function resolveBasicStyleTheme({ chartConfig, tableType, appearanceTokens }: BasicStyled): TableTokens {
  const { theme } = recordOf(chartConfig.basicStyle);
  const own = appearanceTokens.themeColor;
  const isAuto = isRecord(theme) && theme.mode === 'auto';
  const followsTheme = isAuto || (isGiven(own) && isColourIn(theme, LEGACY_THEME_COLOR));
  const themeColor = followsTheme ? own : theme;
  if (typeof themeColor !== 'string' || !themeColor.trim()) return {};

  const [head, body] = [recordOf(chartConfig.head), recordOf(chartConfig.body)];
  const [headColour, odd, even] = [head.bgcolor, body.oddRowsBgcolor, body.evenRowsBgcolor].map((colour) =>
    resolveColor(colour),
  );
  const border = resolveColor(body.borderColor) || resolveColor(head.borderColor);
  const style = styleOf(chartConfig);
  // Grouped and cross tables once stored the colours themselves.
  const hasOldDefaults =
    tableType !== 'BaseTable' && style === 1 && (followsTheme || isColourIn(themeColor, LEGACY_THEME_COLOR));
  const tokens: TableTokens = {};
  const isOwnHeader = isGiven(headColour) && !hasLinkedAlpha(headColour, '40', '80');
  if (style <= 2 && !(isOwnHeader && !(hasOldDefaults && isColourIn(headColour, LEGACY_THEME_COLOR)))) {
    tokens.headerBackground = withFixedAlpha(themeColor, 0.25);
  }
  if (style === 1) {
    const isOwnOdd = isGiven(odd) && !hasLinkedAlpha(odd, '1A', '40');
    if (!isOwnOdd || (hasOldDefaults && isColourIn(odd, '#ffffff')))
      tokens.oddRowBackground = withFixedAlpha(themeColor, 0.1);
    const isOwnEven = isGiven(even) && !isColourIn(even, TRANSPARENT, odd) && !hasLinkedAlpha(even, '1A');
    if (!isOwnEven) tokens.evenRowBackground = TRANSPARENT;
  }
  if (!isGiven(border) || isColourIn(border, LEGACY_THEME_COLOR, OLDER_BORDER_COLOR, TABLE_BORDER_COLOR)) {
    tokens.borderColor = TABLE_BORDER_COLOR;
  }
  return tokens;
}

/** How heavy the header is, unless its author says so. */
export function resolveTableStyleTokens(chartConfig: PlainRecord): TableTokens {
  if (isGiven(recordOf(recordOf(chartConfig.head).textStyle).fontWeight)) return {};
  const weight = { 1: '700', 2: '700', 3: '400' }[styleOf(chartConfig)];
  return weight ? { headerFontWeight: weight } : {};
}
