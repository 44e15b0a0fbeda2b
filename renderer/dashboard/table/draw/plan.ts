import type { HeaderCell } from '../model/contracts';
import type { Range } from '../model/spans';
import type { AxisGeometry } from './geometry';

export const DEFAULT_ROW_HEIGHT = 25;
export const DEFAULT_COLUMN_WIDTH = 100;
/** What frozen columns leave of a narrow table for the others. */
const MIN_SCROLLABLE_WIDTH = 120;

/** What of a table is in view. */
export interface RenderPlan {
  scrollLeft: number;
  scrollTop: number;
  maxScrollLeft: number;
  maxScrollTop: number;
  frozenColumnCount: number;
  frozenWidth: number;
  scrollRows: Range;
  /** Never one of the frozen columns. */
  scrollColumns: Range;
}

interface PlanRequest {
  rowGeometry: AxisGeometry;
  columnGeometry: AxisGeometry;
  /** Of the body, without the header. */
  viewportWidth: number;
  viewportHeight: number;
  scrollLeft?: number;
  scrollTop?: number;
  frozenColumnCount?: number;
  overscanRows?: number;
  overscanColumns?: number;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** As many of the leading columns as stay in place without taking all the room. */
export function fitFrozenColumns(columns: AxisGeometry, wanted: number, viewportWidth: number): number {
  let count = clamp(wanted, 0, columns.count);
  if (columns.totalSize <= viewportWidth) return count;
  const scrolling = Math.min(viewportWidth, Math.max(MIN_SCROLLABLE_WIDTH, viewportWidth / 3));
  while (count > 0 && columns.getOffset(count) > viewportWidth - scrolling) count--;
  return count;
}

export function createRenderPlan({
  rowGeometry,
  columnGeometry,
  viewportWidth,
  viewportHeight,
  scrollLeft = 0,
  scrollTop = 0,
  frozenColumnCount = 0,
  overscanRows = 2,
  overscanColumns = 1,
}: PlanRequest): RenderPlan {
  const frozen = fitFrozenColumns(columnGeometry, frozenColumnCount, viewportWidth);
  const frozenWidth = columnGeometry.getOffset(frozen);
  const maxScrollLeft = Math.max(0, columnGeometry.totalSize - viewportWidth);
  const maxScrollTop = Math.max(0, rowGeometry.totalSize - viewportHeight);
  const left = clamp(scrollLeft, 0, maxScrollLeft);
  const top = clamp(scrollTop, 0, maxScrollTop);
  const bodyWidth = Math.max(0, viewportWidth - frozenWidth);
  const columns = columnGeometry.getVisibleRange(left + frozenWidth, bodyWidth, overscanColumns);
  return {
    scrollLeft: left,
    scrollTop: top,
    maxScrollLeft,
    maxScrollTop,
    frozenColumnCount: frozen,
    frozenWidth,
    scrollRows: rowGeometry.getVisibleRange(top, viewportHeight, overscanRows),
    scrollColumns: { start: Math.max(frozen, columns.start), end: Math.max(frozen, columns.end) },
  };
}

/** A cell of the header in its place. */
export interface PlacedHeaderCell extends HeaderCell {
  rowIndex: number;
  columnIndex: number;
}

/** Places header cells row by row, each in the first column that those above leave free. */
export function placeHeader(rows: readonly (readonly HeaderCell[])[], columnCount: number): PlacedHeaderCell[] {
  const taken = rows.map(() => new Set<number>());
  return rows.flatMap((cells, rowIndex) => {
    let column = 0;
    return cells.flatMap((cell) => {
      while (taken[rowIndex]!.has(column)) column++;
      if (column >= columnCount) return [];
      const placed = { ...cell, rowIndex, columnIndex: column };
      for (const row of taken.slice(rowIndex, rowIndex + cell.rowSpan)) {
        for (let place = column; place < column + cell.colSpan; place++) row.add(place);
      }
      column += cell.colSpan;
      return [placed];
    });
  });
}
