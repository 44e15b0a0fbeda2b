import type { CellValue } from '../../contracts/sheet';
import { fieldOf, typeOf } from '../../dashboard/table/model/columns';
import type { TableColumn, TableModel, TableRow } from '../../dashboard/table/model/contracts';
import { aggregateValues, resolveAggregationName } from '../../dashboard/table/model/totals';
import type { DataProxy } from '../grid/model/DataProxy';
import { valueOfCell } from '../grid/reader';
import type { BuiltModel } from './model';
import { TOTAL } from './totals';

const NUMBER = 2;

/** What a reader has put into a cell, and what it came to if that was a formula. */
interface Filled {
  text: CellValue;
  value: CellValue;
}

/** Stays the same under another definition. */
const keyOf = ({ places }: BuiltModel, { dimensionTuple, position }: TableRow, column: TableColumn): string =>
  `${dimensionTuple ? JSON.stringify(dimensionTuple) : (places?.[position] ?? position)}:${column.key}`;

/** What readers have filled in. It belongs to the records of the rows, and outlasts a turned page. */
export class FilledIn {
  #now: ReadonlyMap<string, Filled> = new Map();
  /** The same when the page was turned to: what came since can be taken back. */
  #before = this.#now;

  clear(): void {
    this.#now = this.#before = new Map();
  }

  /** Another page is about to be shown. */
  turn(): void {
    this.#before = this.#now;
  }

  /** What the rows of the next page say in place of their own texts. */
  texts(built: BuiltModel): (row: TableRow, column: TableColumn) => CellValue {
    const known = this.#now;
    return (row, column) => (known.size > 0 ? known.get(keyOf(built, row, column))?.text : undefined);
  }

  /** Takes what stands on a page otherwise than the table made it: typed, pasted or cleared. */
  read(data: DataProxy, { columns, rows, headerRows }: TableModel, built: BuiltModel): void {
    const filled = new Map(this.#before);
    data.rows.each((ri, { cells }) => {
      const row = rows[ri - headerRows.length];
      const made = row && data.rowProvider?.getRow(ri)?.cells;
      for (const column of made ? columns : []) {
        const cell = cells[column.index] ?? {};
        const text = cell.text ?? '';
        if (text === (made![column.index]?.text ?? '')) continue;
        filled.set(keyOf(built, row!, column), { text, value: valueOfCell(data, cell, ri, column.index) });
      }
    });
    this.#now = filled;
  }

  /** The table with these values in place of others, to sort and choose by. */
  over(built: BuiltModel): TableModel {
    const { model, write } = built;
    const filled = this.#now;
    if (filled.size === 0) return model;
    const { source, rows, columns } = model;
    const find = (row: number, column: number) => filled.get(keyOf(built, rows[row]!, columns[column]!));
    const value = (row: number, column: number) => (find(row, column) ?? { value: source.value(row, column) }).value;
    const text = (row: number, column: number) =>
      find(row, column) ? write(columns[column]!, value(row, column)) : source.text(row, column);
    return { ...model, source: { rowCount: source.rowCount, columns: source.columns, value, text } };
  }

  /** A sum of some of the rows; nothing where it is as the table made it. */
  total(total: TableRow, column: TableColumn, rows: readonly TableRow[], built: BuiltModel): string | undefined {
    const isSum = column.kind === 'measure' && resolveAggregationName(fieldOf(column)?.aggregate ?? 'sum') === 'sum';
    const group = total.key === TOTAL ? [] : total.dimensionTuple;
    if (!isSum || !group || this.#now.size === 0 || typeOf(column) !== NUMBER) return undefined;
    const inside = rows.filter(
      ({ type, dimensionTuple }) => type === 'data' && group.every((value, level) => value === dimensionTuple?.[level]),
    );
    const filled = inside.map((row) => this.#now.get(keyOf(built, row, column)));
    if (filled.every((one) => one === undefined)) return undefined;
    const { source } = built.model;
    const values = inside.map(
      ({ position }, place) => (filled[place] ?? { value: source.value(position, column.index) }).value,
    );
    return built.write(column, aggregateValues(values, 'sum'));
  }
}
