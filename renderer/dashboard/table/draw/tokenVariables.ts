/*
 * Maps the tokens of a table theme to CSS custom properties, so that stylesheets can read the look
 * of a table from variables. The record is first built with bare names, and the prefix is put on
 * in one pass at the end.
 */
import type { StyleRecord } from '../../../widgets/base/styles';
import type { TableTokens } from '../theme/tokens';

/**
 * Typed as unknown so that `includes` takes whatever the token holds; a value outside the list,
 * such as 'justify', becomes 'left'.
 */
const ALIGNMENTS: unknown[] = ['left', 'center', 'right'];

/** The look of a table as custom properties. */
export function tokenVariables(tokens: TableTokens): StyleRecord {
  // These defaults step in for undefined alone, so a border width of 0 stays '0px'. The font sizes
  // below use `||` instead, which turns 0 into 12 as well.
  const { fontSize, headerFontSize, headerBorderWidth = 1, bodyBorderWidth = 1, bodyTextAlign } = tokens;
  const variables: StyleRecord = {
    surface: tokens.surface,
    'text-color': tokens.text,
    'header-bg': tokens.headerBackground,
    'header-text': tokens.headerText,
    'odd-row-bg': tokens.oddRowBackground,
    'even-row-bg': tokens.evenRowBackground,
    'odd-row-text': tokens.oddRowText,
    'even-row-text': tokens.evenRowText,
    'border-color': tokens.borderColor,
    'hover-bg': tokens.hoverBackground,
    'selected-row-bg': tokens.selectedBackground,
    'focus-color': tokens.focusColor,
    'font-family': tokens.fontFamily,
    'font-size': `${fontSize || 12}px`,
    'header-text-align': tokens.headerTextAlign,
    'header-font-family': tokens.headerFontFamily,
    'header-font-size': `${headerFontSize || 12}px`,
    'header-font-weight': tokens.headerFontWeight,
    'header-font-style': tokens.headerFontStyle,
    'header-text-decoration': tokens.headerTextDecoration,
    'header-border-color': tokens.headerBorderColor,
    'header-border-style': tokens.headerBorderStyle,
    'header-border-width': `${headerBorderWidth}px`,
    'body-text-align': ALIGNMENTS.includes(bodyTextAlign) ? bodyTextAlign : 'left',
    'body-font-weight': tokens.bodyFontWeight,
    'body-font-style': tokens.bodyFontStyle,
    'body-text-decoration': tokens.bodyTextDecoration,
    'body-border-style': tokens.bodyBorderStyle,
    'body-border-width': `${bodyBorderWidth}px`,
  };
  // 'surface' becomes '--lm-table-surface'. Tokens that are not set keep their key with the value
  // undefined.
  return Object.fromEntries(Object.entries(variables).map(([name, value]) => [`--lm-table-${name}`, value]));
}
