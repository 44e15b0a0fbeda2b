/*
 * Works out how many cells make up a page and which CSS the grid and its cells get. The page size
 * comes first, since the column tracks are computed from it. One box function serves both the grid
 * and its cells, as they share the same background and border settings. Nothing is remembered
 * between calls.
 */
import { normalizeBackgroundImageValue } from '../../../../charts/core/frame/backgrounds';
import { backgroundText, cssLength, cssRadius, getImageStyle } from '../../../../charts/core/frame/cssValues';
import { resolveColorForDom } from '../../../../charts/core/theme/domStyles';
import { isRecord, type PlainRecord } from '../../../../kernel/records';
import type { StyleRecord } from '../../../../widgets/base/styles';

/** How a grid of repeated widgets is paged and drawn. Settings in, numbers and styles out. */

/** A count is "auto" or fixed, and then has a number. */
export interface GridSettings extends PlainRecord {
  gap?: unknown;
  colCountType?: string;
  colCount?: unknown;
  rowCountType?: string;
  rowCount?: unknown;
  pagination?: { use?: boolean; show?: boolean; position?: string };
}

export interface CellSettings extends PlainRecord {
  widthType?: string;
  width?: unknown;
  heightType?: string;
  height?: unknown;
  padding?: unknown;
}

/** Without pages, one of them holds all cells. */
export interface Paging {
  isPaged: boolean;
  pageSize: number;
}

const isAuto = (type: unknown): boolean => type === 'auto';

/**
 * Cuts fractions and never goes below 1: "2.7" gives 2, while undefined, 0 and -3 all give 1.
 */
const countOf = (count: unknown): number => Math.max(1, Math.floor(Number(count)) || 1);

export function pagingOf({ pagination, ...grid }: GridSettings, cellsCount: number): Paging {
  const { colCountType, rowCountType, colCount, rowCount } = grid;
  // Two automatic counts leave nothing to compute a page size from, so the switch is then ignored.
  // One fixed count is enough: with 2 fixed columns and no row count, a page holds 1 * 2 = 2
  // cells.
  if (!pagination?.use || (isAuto(colCountType) && isAuto(rowCountType)))
    return { isPaged: false, pageSize: Math.max(1, cellsCount) };
  return { isPaged: true, pageSize: countOf(rowCount) * countOf(colCount) };
}

const trackOf = (type: unknown, size: unknown, automatic: string): string =>
  (!isAuto(type) && cssLength(size)) || automatic;

export function gridStyleOf(grid: GridSettings, cells: CellSettings, pageSize: number): StyleRecord {
  const width = trackOf(cells.widthType, cells.width, 'minmax(100px, 1fr)');
  const height = trackOf(cells.heightType, cells.height, 'minmax(100px, auto)');
  // With 3 rows, 2 columns and 10 cells on a single page, ceil(10 / 3) makes 4 columns. Paged, the
  // same settings give 6 cells and keep 2.
  const rows = isAuto(grid.rowCountType) ? undefined : countOf(grid.rowCount);
  const columns = isAuto(grid.colCountType) ? 'auto-fit' : countOf(grid.colCount);
  // A page fits into its rows, whatever the columns say.
  const needed = rows !== undefined && pageSize > rows ? Math.ceil(pageSize / rows) : columns;
  // Rows outside the template take their height from gridAutoRows; with an automatic row count
  // that is every row.
  return {
    gap: cssLength(grid.gap),
    gridTemplateColumns: `repeat(${needed}, ${width})`,
    gridTemplateRows: rows === undefined ? '' : `repeat(${rows}, ${height})`,
    gridAutoRows: height,
  };
}

/** What lies behind a part of the grid and around it. */
export function boxStyleOf(box: PlainRecord): StyleRecord {
  const { backgroundColor, backgroundSize, borderRadius, borderWidth, borderColor } = box;
  // The gradient counts only where normalising the picture yields null or undefined.
  const picture = normalizeBackgroundImageValue(box.backgroundImage) ?? backgroundText(box.gradientBgColor);
  const isSquare = isRecord(borderRadius) && 'useVal' in borderRadius && !borderRadius.useVal;
  return {
    backgroundColor: resolveColorForDom(backgroundColor),
    backgroundImage: picture,
    ...(picture ? getImageStyle(backgroundSize) : {}),
    borderRadius: isSquare ? '' : cssRadius(borderRadius),
    border: borderWidth ? `${cssLength(borderWidth)} solid ${resolveColorForDom(borderColor)}` : '',
  };
}
