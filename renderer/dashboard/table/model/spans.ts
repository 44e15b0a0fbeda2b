import type { TableCell, TableRow } from './contracts';
import { breaksOf, groupAt, startsWhere } from './segments';

/** A merged cell: where it begins, and how far it reaches. */
export interface CellSpan {
  row: number;
  column: number;
  rowSpan: number;
  colSpan: number;
}

/** Rows or columns from `start` up to, but not with, `end`. */
export interface Range {
  start: number;
  end: number;
}

/** The cells of one column: the rows in which each begins, and behind them the count of all rows. */
interface MergedColumn {
  column: number;
  starts: Int32Array;
}

/** A text of a total that takes the place of several dimensions. */
export interface LabelSpan {
  column: number;
  colSpan: number;
}

/**
 * The merged cells of a table. Groups may have a hundred thousand rows, so only their first ones are kept, and the spans
 * of a view are made when it is drawn.
 */
export class SpanIndex {
  constructor(
    private readonly columns: readonly MergedColumn[] = [],
    private readonly labelOf: (row: number) => LabelSpan | undefined = () => undefined,
  ) {}

  /** The merged cell that holds this one. */
  get(row: number, column: number): CellSpan | undefined {
    const label = this.labelOf(row);
    if (label && column >= label.column && column < label.column + label.colSpan) return { row, rowSpan: 1, ...label };
    const merged = this.columns.find((one) => one.column === column);
    const span = merged && spanAt(merged, groupAt(merged.starts, row));
    return span && span.rowSpan > 1 ? span : undefined;
  }

  /** The merged cells of which a part lies in these rows and columns. */
  query(rows: Range, columns: Range): CellSpan[] {
    const found: CellSpan[] = [];
    if (rows.end <= rows.start) return found;
    for (const merged of this.columns) {
      if (merged.column < columns.start || merged.column >= columns.end) continue;
      for (let place = groupAt(merged.starts, rows.start); merged.starts[place]! < rows.end; place++) {
        const span = spanAt(merged, place);
        if (span.rowSpan > 1) found.push(span);
      }
    }
    for (let row = rows.start; row < rows.end; row++) {
      const label = this.labelOf(row);
      if (!label || label.column >= columns.end || label.column + label.colSpan <= columns.start) continue;
      found.push({ row, rowSpan: 1, ...label });
    }
    return found;
  }
}

/** What a merged cell shows. It speaks for its group, and not for a total that comes first in that. */
export function mergedCell(rows: readonly TableRow[], { row, column, rowSpan }: CellSpan): TableCell {
  let speaker = row;
  while (speaker < row + rowSpan - 1 && rows[speaker]!.type === 'total') speaker++;
  return rows[speaker]!.cell(column);
}

function spanAt({ column, starts }: MergedColumn, place: number): CellSpan {
  const row = starts[place]!;
  return { row, column, rowSpan: starts[place + 1]! - row, colSpan: 1 };
}

/** Whether a row is part of the groups of a dimension: a total is, from its own dimension outwards. */
const joins = ({ type, totalScopeLevel = -1 }: TableRow, level: number) => type !== 'total' || totalScopeLevel >= level;

/**
 * Merges equal dimension values that stand below each other, as long as all outer ones are equal too. `columns` has by
 * dimension level the column that shows it, -1 for none.
 */
export function mergeDimensions(rows: readonly TableRow[], columns: readonly number[]): MergedColumn[] {
  const valueAt = (row: number, level: number) => rows[row]!.dimensionTuple?.[level];
  const breaks = breaksOf(rows.length, columns.length, (row, level) =>
    Object.is(valueAt(row, level), valueAt(row - 1, level)),
  );
  return columns.flatMap((column, level) => {
    if (column < 0) return [];
    const starts = startsWhere(
      rows.length,
      (row) => breaks[row]! <= level || !joins(rows[row]!, level) || !joins(rows[row - 1]!, level),
    );
    return [{ column, starts }];
  });
}
