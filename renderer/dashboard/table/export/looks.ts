/*
 * Settles how a cell looks and what it says when it is exported, where no stylesheet fills the
 * gaps. Both functions for looks fold tokens into a `CellLook`, one for the header and one for
 * body cells, whose own style goes first. The drawing code can then use fonts, sizes and lines
 * without further defaults.
 */
import { warnText } from '../../../charts/types/shared/warnText';
import type { TableCell } from '../model/contracts';
import type { TableTokens } from '../theme/tokens';
import type { ExportSnapshot } from './snapshot';

/** How a cell looks in a file. */
export interface CellLook {
  /**
   * Left out when neither cell nor theme names a colour; the painter then fills nothing, and
   * writes text in black.
   */
  background?: string;
  color?: string;
  fontFamily: string;
  /** In pixels. */
  fontSize: number;
  fontWeight: string | number;
  fontStyle: string;
  textDecoration: string;
  horizontal: string;
  borderColor?: string;
  borderStyle: string;
  borderWidth: number;
  /**
   * Header cells always wrap, while body cells follow the snapshot.
   */
  wraps: boolean;
}

const DEFAULT_FONT = 'Arial';

/**
 * Most values go from the header's own token to that of the whole table, and then to a constant.
 */
export const headerLook = (tokens: TableTokens): CellLook => ({
  background: tokens.headerBackground ?? tokens.surface,
  color: tokens.headerText ?? tokens.text,
  fontFamily: tokens.headerFontFamily ?? tokens.fontFamily ?? DEFAULT_FONT,
  fontSize: tokens.headerFontSize ?? tokens.fontSize ?? 12,
  fontWeight: tokens.headerFontWeight ?? '600',
  fontStyle: tokens.headerFontStyle ?? 'normal',
  textDecoration: tokens.headerTextDecoration ?? 'none',
  horizontal: tokens.headerTextAlign ?? 'center',
  borderColor: tokens.headerBorderColor ?? tokens.borderColor,
  borderStyle: tokens.headerBorderStyle ?? 'solid',
  borderWidth: tokens.headerBorderWidth || 1,
  wraps: true,
});

/** The cell's own style wins over that of the table. */
export function getBodyCellStyle({ style }: Pick<TableCell, 'style'>, row: number, snapshot: ExportSnapshot): CellLook {
  const { tokens, wrapsText } = snapshot;
  // Rows count from 0, so index 0 is the first and therefore odd row. The index has to be that of
  // the whole table; one that began again on each page would break the striping.
  const isOdd = row % 2 === 0;
  const ground = isOdd ? tokens.oddRowBackground : tokens.evenRowBackground;
  // Sizes in a cell's style are texts: '14px' is read as 14, while a missing one gives NaN. That
  // is why `||` follows `parseFloat`, as `??` would let NaN through.
  return {
    background: style.backgroundColor ?? ground ?? tokens.surface,
    color: style.color ?? (isOdd ? tokens.oddRowText : tokens.evenRowText) ?? tokens.text,
    fontFamily: style.fontFamily ?? tokens.fontFamily ?? DEFAULT_FONT,
    fontSize: Number.parseFloat(style.fontSize ?? '') || tokens.fontSize || 12,
    fontWeight: style.fontWeight ?? tokens.bodyFontWeight ?? 'normal',
    fontStyle: style.fontStyle ?? tokens.bodyFontStyle ?? 'normal',
    textDecoration: style.textDecoration ?? tokens.bodyTextDecoration ?? 'none',
    horizontal: style.textAlign ?? 'left',
    borderColor: style.borderColor ?? tokens.borderColor,
    borderStyle: style.borderStyle ?? tokens.bodyBorderStyle ?? 'solid',
    borderWidth: Number.parseFloat(style.borderWidth ?? '') || tokens.bodyBorderWidth || 1,
    wraps: wrapsText,
  };
}

/** What a cell says, also where a rule writes it in another way. */
export const writtenText = ({ text, value, writing }: TableCell): string =>
  writing ? (warnText(text, value, writing).textContent ?? '') : text;
