import type { CSSProperties } from 'react';
import { normalizeDensity, tableDensityRowHeights } from '../../core/theme';

const HEADER_HEIGHT = 40;
/** Of a header that has more of them. */
const HEADER_ROW = 28;

export const headerHeight = (rows: number): number => (rows > 1 ? rows * HEADER_ROW : HEADER_HEIGHT);

const CELL_PADDING = '0 12px';
const BODY_FONT_SIZE = 13;

/** Heights of a list's rows and header at a density. */
export function tableStyles(density: unknown = 'compact') {
  const line = (height: number): CSSProperties => ({ height, lineHeight: `${height}px` });
  const headerRow = line(HEADER_HEIGHT);
  const bodyRow = line(tableDensityRowHeights[normalizeDensity(density)]);
  return {
    headerRow,
    headerCell: { ...headerRow, padding: CELL_PADDING },
    bodyRow,
    bodyCell: { ...bodyRow, padding: CELL_PADDING, fontSize: BODY_FONT_SIZE },
  };
}
