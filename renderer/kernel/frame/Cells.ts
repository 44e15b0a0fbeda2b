import { Column } from './Column';

/**
 * The cells of a frame, kept by column. They never change: an operation makes new cells, which share every column
 * that it leaves as it was. Row lists are made when somebody reads them.
 */
export class Cells {
  #rows: unknown[][] | undefined;

  constructor(
    readonly size: number,
    readonly columns: readonly Column[],
    rows?: unknown[][],
  ) {
    this.#rows = rows;
  }

  /** Cells over rows that all hold `width` values. */
  static ofRows(rows: unknown[][], width: number, columns = columnsOfRows(rows, width)): Cells {
    for (let row = 0; row < rows.length; row++) {
      const length = Array.isArray(rows[row]) ? rows[row]!.length : 0;
      if (length !== width) throw new Error(`Row ${row} must have ${width} elements, got ${length}`);
    }
    return new Cells(rows.length, columns, rows);
  }

  /**
   * The cells of a server's reply. All who show the same reply get the same cells, so that its columns are read and
   * coded once. Nobody may change the rows of a reply.
   */
  static ofReply(rows: unknown[][], width: number): Cells {
    const reply = replyOf(rows, width);
    reply.cells ??= Cells.ofRows(rows, width, reply.columns);
    return reply.cells;
  }

  get rows(): unknown[][] {
    if (!this.#rows) {
      const lists = this.columns.map((column) => column.values);
      const rows = new Array<unknown[]>(this.size);
      for (let row = 0; row < this.size; row++) {
        const cells = new Array<unknown>(lists.length);
        for (let position = 0; position < lists.length; position++) cells[position] = lists[position]![row];
        rows[row] = cells;
      }
      this.#rows = rows;
    }
    return this.#rows;
  }

  takeRows(rows: ArrayLike<number>): Cells {
    return new Cells(
      rows.length,
      this.columns.map((column) => column.take(rows)),
    );
  }

  takeColumns(positions: readonly number[]): Cells {
    return new Cells(
      this.size,
      positions.map((position) => this.columns[position]!),
    );
  }
}

const columnsOfRows = (rows: readonly unknown[][], width: number): readonly Column[] =>
  Array.from({ length: width }, (_, position) => Column.ofRows(rows, position));

interface Reply {
  size: number;
  columns: readonly Column[];
  /** Only of a reply whose rows are known to be whole. */
  cells?: Cells;
}

const replies = new WeakMap<readonly unknown[][], Reply>();

function replyOf(rows: readonly unknown[][], width: number): Reply {
  const known = replies.get(rows);
  if (known?.columns.length === width && known.size === rows.length) return known;
  const reply = { size: rows.length, columns: columnsOfRows(rows, width) };
  replies.set(rows, reply);
  return reply;
}

/** The same columns for whoever takes a reply as it is: no row is looked at before its value is asked for. */
export const columnsOfReply = (rows: readonly unknown[][], width: number): readonly Column[] =>
  replyOf(rows, width).columns;
