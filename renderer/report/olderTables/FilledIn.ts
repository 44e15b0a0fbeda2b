import type { CellValue } from '../../contracts/sheet';
import { FieldType } from '../../contracts/widget';
import { typeOf } from '../../dashboard/table/model/columns';
import type { TableColumn, TableModel, TableRow } from '../../dashboard/table/model/contracts';
import { typedNumber } from '../../kernel/numbers';
import type { DataProxy } from '../grid/model/DataProxy';
import { formulaOf } from '../grid/model/formulaTypes';
import { valueOfCell } from '../grid/reader';
import { isTotal, totalsOver } from './filledTotals';
import type { BuiltModel } from './model';
import { ownText } from './sheet';

/** What a reader has put into a cell, and what it came to if that was a formula. */
interface Filled {
  text: CellValue;
  value: CellValue;
  /** The key of its column. */
  column: string;
  /** Of a formula: where it was typed. Elsewhere the cells that it names hold something else. */
  at?: { order: string; ri: number; ci: number };
}

/** Numbers are typed in many ways. */
const numberOf = (column: TableColumn, value: CellValue): CellValue => {
  const typed = typeof value === 'string' && typeOf(column) === FieldType.number ? typedNumber(value) : undefined;
  return typed === undefined ? value : Number(typed);
};

/** The records of many rows are named again with each letter that is typed. */
const names = new WeakMap<TableRow, string>();

/** The record of a row, which is the same under another definition. */
function nameOf({ places }: BuiltModel, row: TableRow): string {
  const { dimensionTuple, position } = row;
  if (!dimensionTuple) return String(places?.[position] ?? position);
  let name = names.get(row);
  if (name === undefined) {
    name = JSON.stringify(dimensionTuple);
    names.set(row, name);
  }
  return name;
}

const levelOf = ({ model }: BuiltModel, { index }: TableColumn) =>
  model.meta.dimensionColumnIndexes?.indexOf(index) ?? -1;

/** Nothing to be typed stands here, but the name of a group does so also beside its total. */
const isSum = (built: BuiltModel, row: TableRow, column: TableColumn) =>
  isTotal(row, column) && !(row.dimensionTuple && levelOf(built, column) in row.dimensionTuple);

/** The name of a group stands in all of its rows at once. */
function keyOf(built: BuiltModel, row: TableRow, column: TableColumn): string {
  const level = levelOf(built, column);
  const name = level < 0 ? nameOf(built, row) : JSON.stringify(row.dimensionTuple?.slice(0, level + 1));
  return `${name}:${column.key}`;
}

type Entries = ReadonlyMap<string, Filled>;

/** What readers have filled in. It belongs to the records of the rows, and outlasts a turned page. */
export class FilledIn {
  #now: Entries = new Map();
  /** The same when the page was turned to: what came since can be taken back. */
  #before = this.#now;
  #order = '';
  #table: { now: Entries; of: TableModel; model: TableModel } | undefined;

  clear(): void {
    this.#now = this.#before = new Map();
  }

  /** Another page is about to be shown. `order` names the rows on it and their places. */
  turn(order: string): void {
    this.#before = this.#now;
    this.#order = order;
  }

  /**
   * What the cells of the next page say in place of their own texts. Totals follow what is typed there. Formulas stand in
   * the order in which they were typed, and in any other one what they came to.
   */
  texts(built: BuiltModel, order = this.#order): (row: TableRow, column: TableColumn) => CellValue {
    const known = this.#now;
    return (row, column) => {
      if (isSum(built, row, column)) return this.#total(built, row, column);
      const filled = known.size > 0 ? known.get(keyOf(built, row, column)) : undefined;
      if (!filled?.at || filled.at.order === order) return filled?.text;
      return typeof filled.value === 'string' ? ownText(filled.value) : (filled.value ?? '');
    };
  }

  #total(built: BuiltModel, { position }: TableRow, { index }: TableColumn): CellValue {
    const { source } = built.model;
    if (this.#now.size === 0 || position >= source.rowCount) return undefined;
    const value = this.over(built).source.value(position, index);
    return Object.is(value, source.value(position, index)) ? undefined : ((value ?? '') as CellValue);
  }

  /** Takes what stands on a page otherwise than the table made it: typed, pasted or cleared. */
  read(data: DataProxy, { columns, rows, headerRows }: TableModel, built: BuiltModel): void {
    const order = this.#order;
    const filled = new Map(this.#before);
    // What they refer to may have changed since.
    for (const [key, { at, ...known }] of this.#before) {
      const cell = at?.order === order && data.getCell(at.ri, at.ci);
      if (!cell) continue;
      const value = numberOf(columns[at.ci]!, valueOfCell(data, cell, at.ri, at.ci));
      filled.set(key, { ...known, at, value });
    }
    data.rows.each((ri, { cells }) => {
      const row = rows[ri - headerRows.length];
      const made = row && data.rowProvider?.getRow(ri)?.cells;
      for (const column of made ? columns : []) {
        const cell = cells[column.index] ?? {};
        const text = cell.text ?? '';
        if (isTotal(row!, column) || text === (made![column.index]?.text ?? '')) continue;
        const value = numberOf(column, valueOfCell(data, cell, ri, column.index));
        const at = formulaOf(text) === undefined ? undefined : { order, ri, ci: column.index };
        filled.set(keyOf(built, row!, column), { text, value, column: column.key, at });
      }
    });
    this.#now = filled;
  }

  /** The table with these values in place of others, and with the totals that they make. */
  over(built: BuiltModel): TableModel {
    const now = this.#now;
    const { model } = built;
    if (now.size === 0) return model;
    if (this.#table?.now !== now || this.#table.of !== model) {
      const named = new Set(Array.from(now.values(), ({ column }) => column));
      const places = new Map<number, Map<number, CellValue>>();
      for (const column of model.columns.filter(({ key }) => named.has(key))) {
        const own = new Map<number, CellValue>();
        for (const row of model.rows) {
          const filled = isSum(built, row, column) ? undefined : now.get(keyOf(built, row, column));
          if (filled) own.set(row.position, filled.value);
        }
        if (own.size > 0) places.set(column.index, own);
      }
      this.#table = { now, of: model, model: { ...model, source: totalsOver(built, places) } };
    }
    return this.#table.model;
  }
}
