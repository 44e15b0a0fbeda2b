import type { TableRow } from './contracts';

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
    const span = merged && spanAt(merged, placeOf(merged.starts, row));
    return span && span.rowSpan > 1 ? span : undefined;
  }

  /** The merged cells of which a part lies in these rows and columns. */
  query(rows: Range, columns: Range): CellSpan[] {
    const found: CellSpan[] = [];
    if (rows.end <= rows.start) return found;
    for (const merged of this.columns) {
      if (merged.column < columns.start || merged.column >= columns.end) continue;
      for (let place = placeOf(merged.starts, rows.start); merged.starts[place]! < rows.end; place++) {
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

function spanAt({ column, starts }: MergedColumn, place: number): CellSpan {
  const row = starts[place]!;
  return { row, column, rowSpan: starts[place + 1]! - row, colSpan: 1 };
}

/** The place of the last start at or before a row. */
function placeOf(starts: Int32Array, row: number): number {
  let [low, high] = [0, starts.length - 2];
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (starts[middle]! <= row) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** Whether a row is part of the groups of a dimension: a total is, from its own dimension outwards. */
const joins = ({ type, totalScopeLevel = -1 }: TableRow, level: number) => type !== 'total' || totalScopeLevel >= level;

/**
 * Merges equal dimension values that stand below each other, as long as all outer ones are equal too. `columns` has by
 * dimension level the column that shows it, -1 for none.
 */
export function mergeDimensions(rows: readonly TableRow[], columns: readonly number[]): MergedColumn[] {
  // The outermost level at which a row begins something new.
  const newFrom = new Int32Array(rows.length);
  for (let row = 1; row < rows.length; row++) {
    const [tuple = [], above = []] = [rows[row]!.dimensionTuple, rows[row - 1]!.dimensionTuple];
    let level = 0;
    while (level < columns.length && level < tuple.length && Object.is(tuple[level], above[level])) level++;
    newFrom[row] = level;
  }
  return columns.flatMap((column, level) => {
    if (column < 0) return [];
    const starts: number[] = [];
    for (let row = 0; row < rows.length; row++) {
      const isNew = row === 0 || newFrom[row]! <= level || !joins(rows[row]!, level) || !joins(rows[row - 1]!, level);
      if (isNew) starts.push(row);
    }
    return [{ column, starts: Int32Array.from([...starts, rows.length]) }];
  });
}
