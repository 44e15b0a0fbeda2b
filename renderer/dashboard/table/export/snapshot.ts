import type { TableModel } from '../model/contracts';
import type { TableTokens } from '../theme/tokens';

/** A table as its reader sees it, with all its rows. Sizes are in pixels. */
export interface ExportSnapshot {
  model: TableModel;
  tokens: TableTokens;
  columnWidths: readonly number[];
  rowHeights: ArrayLike<number> | number;
  /** Of one row of the header. */
  headerHeight: number;
  wrapsText: boolean;
}

export const heightOf = ({ rowHeights }: ExportSnapshot, row: number): number =>
  typeof rowHeights === 'number' ? rowHeights : rowHeights[row]!;
