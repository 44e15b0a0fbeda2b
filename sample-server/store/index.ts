import type { ParamValues } from '../../renderer/contracts/data';
import { type DataBlock, FieldType, type Id } from '../../renderer/contracts/widget';
import { amountOf } from '../../renderer/kernel/numbers';
import { listOf } from '../../renderer/kernel/records';
import { mergeColumns } from '../../renderer/kernel/sheetFields';
import type { Account } from '../data/company';
import { RefusedRequest } from '../http';
import { checkOwnIds } from '../ownIds';
import { bindSql } from './bind';
import { Database, names, type QueryLimits, type QueryResult, type Select } from './Database';
import { type Mask, maskOf, openToAll, type ReadRights, shownRows, shownValue } from './rights';
import type { Cell, SampleColumn, SampleTable, StoredTable } from './tables';
import { numberOrText, quoted, whereText } from './where';

export { bindSql } from './bind';
export type { QueryResult, Select } from './Database';
export type { Cell, Derivation, SampleColumn, SampleTable, StoredTable } from './tables';
export { quoted } from './where';

/** A column as the sheet shows it: users may give it another name than its source has. */
export interface SheetColumn extends SampleColumn {
  o_name: string;
  valid: boolean;
}

interface StoredSheet {
  table: StoredTable;
  /** Absent where a query gives the rows. */
  sqlName?: string;
  columns: SheetColumn[];
  /** What readers get in place of the sheet's own rows. */
  processed?: Processing & { results: Map<string, ProcessedRows> };
}

/** Gives rows for its columns, from those that its source has at the time. */
interface Processing {
  columns: SheetColumn[];
  /** What follows from other sheets does so for each reader. */
  source(reader?: Account): Select;
  process(data: Cell[][]): Cell[][];
}

interface ProcessedRows {
  id: number;
  sqlName: string;
  source(): Select;
  /** The rows from which these were made. */
  known?: string;
}

/** The relational database behind all sample data, and what each reader sees of its sheets. */
export class SampleStore {
  readonly #sheets = new Map<string, StoredSheet>();
  readonly #databases = new Map<number, Database>();
  readonly #now: () => Date;
  readonly #rights: ReadRights;

  constructor(now: () => Date, rights = openToAll) {
    this.#now = now;
    this.#rights = rights;
  }

  /** Adds a table of the demo, whose id nobody else may have. */
  addNew(table: StoredTable): void {
    checkOwnIds('sheets', [...Array.from(this.#sheets.values(), (sheet) => sheet.table), table]);
    this.add(table);
  }

  /**
   * Adds a table, or replaces the one with its id: at once a sheet of the data centre and a table for SQL. What users have
   * set in the sheet stays.
   */
  add(table: StoredTable): void {
    const { table: before, columns: known = [], processed } = this.#sheets.get(String(table.id)) ?? {};
    const columns = mergeColumns(known, givenBy(table), before && givenBy(before)) as SheetColumn[];
    const sqlName = 'rows' in table ? this.#database(table.organisation ?? 1).add(table) : undefined;
    this.#sheets.set(String(table.id), { table, sqlName, columns, processed });
  }

  /** From here on readers get the rows of this processing; without any, the sheet's own again. */
  process(id: Id, reader: Account, processing?: Processing): void {
    const sheet = this.#find(id, reader);
    if (!processing) return void delete sheet.processed;
    sheet.processed = { ...processing, results: new Map() };
  }

  /** The name of the table with the processed rows. All who see the same of its source share one. */
  #processedName({ table, processed }: StoredSheet, reader: Account): string {
    const { results, source } = processed!;
    const own = 'derive' in table ? reader : undefined;
    const key = own ? JSON.stringify(source(own)) : '';
    const known = results.get(key);
    if (known) return known.sqlName;
    const id = -1000 * table.id - results.size; // beside those of the sheets
    const sqlName = this.#storeProcessed(table, processed!.columns, id, []);
    results.set(key, { id, sqlName, source: () => source(own) });
    return sqlName;
  }

  #storeProcessed(table: StoredTable, columns: SheetColumn[], id: number, rows: Cell[][]): string {
    const stored = columns.map((column) => ({ ...column, name: column.o_name }));
    const own = { id, name: `${table.name}（加工后）`, folder: '', columns: stored };
    return this.#database(table.organisation ?? 1).add({ ...own, rows: () => rows });
  }

  /** Processes anew what a query reads from and whose source has other rows by now, the source's own sources first. */
  async #refresh(organisation: number, sql: string, seen = new Set<ProcessedRows>()): Promise<void> {
    for (const { table, processed } of [...this.#sheets.values()]) {
      if (!processed || (table.organisation ?? 1) !== organisation) continue;
      for (const rows of processed.results.values()) {
        if (seen.has(rows) || !names(sql, rows.sqlName)) continue;
        seen.add(rows);
        const select = rows.source();
        await this.#refresh(organisation, select.sql, seen);
        const { data } = await this.#database(organisation).run(select);
        const source = JSON.stringify(data);
        if (source === rows.known) continue;
        this.#storeProcessed(table, processed.columns, rows.id, processed.process(data));
        rows.known = source;
      }
    }
  }

  /** Gives the way back. */
  remove(id: Id): () => void {
    const sheet = this.#sheets.get(String(id));
    this.#sheets.delete(String(id));
    return () => void (sheet && this.#sheets.set(String(id), sheet));
  }

  tables(organisation: number): StoredTable[] {
    return [...this.#sheets.values()]
      .map(({ table }) => table)
      .filter((table) => (table.organisation ?? 1) === organisation);
  }

  /** 1 for a sheet that is not known. */
  organisationOf(id: Id): number {
    return this.#sheets.get(String(id))?.table.organisation ?? 1;
  }

  /**
   * A sheet's rows as this reader may see them, filtered by its parameters; `isRaw`: before their processing, `isMarked`:
   * masked values are told apart.
   */
  sheet(id: Id, reader: Account, params: ParamValues = [], { isRaw = false, isMarked = false } = {}): Select {
    const found = this.#find(id, reader);
    const { table, processed } = found;
    const isProcessed = !isRaw && processed !== undefined;
    const { columns } = isProcessed ? processed : found;
    const sqlName = isProcessed ? this.#processedName(found, reader) : found.sqlName;
    const { rows: rules, columns: entries, records } = this.#rights.sheetRights(id, reader);
    const stored = columns.filter(({ formula }) => !formula);
    // What a query gives, and a column that was declared later, may hold numbers as texts.
    const isStoredNumber = (name: string) =>
      'rows' in table && table.columns.some((column) => column.name === name && column.data_type === FieldType.number);
    const shown = stored.map((column) => {
      const { sql, values } = shownValue(column.o_name, entries, this.#rights, isMarked);
      const isDeclared =
        column.data_type === FieldType.number && sql === quoted(column.o_name) && !isStoredNumber(column.o_name);
      return { sql: `${isDeclared ? numberOrText(sql) : sql} as ${quoted(column.name)}`, values };
    });
    const source = sqlName ? { sql: quoted(sqlName), values: [] } : rowsOf(table, reader, params, isMarked);
    const names = stored.map(({ o_name }) => o_name);
    const kept = rules && shownRows(rules, names, this.#rights.attributesOf(reader), this.#now());
    const own = records && {
      sql: `${quoted('编号')} in (select value from json_each(?))`,
      values: [JSON.stringify(records)],
    };
    const limits = [kept, own].filter((limit) => limit !== undefined && limit !== null);
    const where = limits.length > 0 ? ` where ${limits.map(({ sql }) => sql).join(' and ')}` : '';
    const rows = {
      sql: `select ${shown.map(({ sql }) => sql).join(', ')} from ${source.sql}${where}`,
      values: [...shown.flatMap(({ values }) => values), ...source.values, ...limits.flatMap(({ values }) => values)],
    };
    const filters = 'rows' in table ? filtersOf(table, columns, params) : [];
    if (filters.length === 0) return rows;
    // The filters see what the reader sees, or they would tell what a mask hides.
    const tests = filters.map(({ column, values }) => `${quoted(column)} in (${values.map(() => '?').join()})`);
    return {
      sql: `select * from (${rows.sql}) where ${tests.join(' and ')}`,
      values: [...rows.values, ...filters.flatMap(({ values }) => values)],
    };
  }

  columns(id: Id, reader: Account, { isRaw = false } = {}): SheetColumn[] {
    const { columns, processed } = this.#find(id, reader);
    return (!isRaw && processed?.columns) || columns;
  }

  /** Shows a sheet's columns under other names. */
  changeColumns(id: Id, reader: Account, columns: SheetColumn[]): void {
    this.#find(id, reader).columns = columns;
  }

  /** The stored columns that this reader doesn't see as they are, by their names in the source. */
  masks(id: Id, reader: Account): Map<string, Mask> {
    const { table, processed } = this.#find(id, reader);
    const { columns: entries } = this.#rights.sheetRights(id, reader);
    const made = 'derive' in table && !processed ? table.masks?.(reader) : undefined;
    return new Map(
      this.columns(id, reader).flatMap(({ formula, o_name }) => {
        const own = maskOf(o_name, entries);
        const mask = own === 'hidden' ? own : (made?.get(o_name) ?? own);
        return formula || !mask ? [] : [[o_name, mask] as const];
      }),
    );
  }

  /** The same by the names that columns show, as answers tell it. */
  maskedColumns(id: Id, reader: Account): NonNullable<DataBlock['masked_columns']> {
    const masks = this.masks(id, reader);
    return Object.fromEntries(
      this.columns(id, reader).flatMap(({ name, o_name }) => {
        const mask = masks.get(o_name);
        return mask ? [[name, { mask_type: mask === 'hidden' ? 'col_permission' : 'masking_rule' }]] : [];
      }),
    );
  }

  /** A condition tree with the codes of the pages as a WHERE text; "1=1" without conditions. */
  where(tree: unknown): Select {
    return whereText(tree, this.#now());
  }

  /**
   * The one way in, also for text that a user wrote: it can only read, and is ended after 10 s. What the database
   * refuses, the request is refused with.
   */
  async run(organisation: number, select: Select, limits?: QueryLimits): Promise<QueryResult> {
    await this.#refresh(organisation, select.sql);
    return this.#database(organisation).run(select, limits);
  }

  close(): void {
    for (const database of this.#databases.values()) database.close();
  }

  #database(organisation: number): Database {
    const database = this.#databases.get(organisation) ?? new Database(this.#now);
    this.#databases.set(organisation, database);
    return database;
  }

  #find(id: Id, reader: Account): StoredSheet {
    const found = this.#sheets.get(String(id));
    if (!found || !reader.organisations.includes(found.table.organisation ?? 1)) {
      throw new RefusedRequest(404, '数据表不存在');
    }
    return found;
  }
}

const givenBy = ({ columns }: StoredTable): SheetColumn[] =>
  columns.map((column) => ({ ...column, o_name: column.name, valid: true }));

/** The rows of a sheet that follows from others. */
function rowsOf(table: StoredTable, reader: Account, params: ParamValues, isMarked: boolean): Select {
  if ('derive' in table) {
    const { sql, values } = table.derive(reader, params, { isMarked });
    return { sql: `(${sql}\n)`, values };
  }
  if (!('query' in table)) throw new RefusedRequest(500, '数据表没有数据');
  const { sql, values } = bindSql(table.query.trim().replace(/;$/, ''), table.queryParams, params);
  return { sql: `(${sql}\n)`, values };
}

/**
 * Parameters carry the names that the sheet gives them, or that of a column, which a link may have from before it got
 * another one; several values are joined by commas.
 */
function filtersOf(
  { params: defined = [] }: SampleTable,
  columns: SheetColumn[],
  given: ParamValues,
): { column: string; values: Cell[] }[] {
  const named = new Map(given.map(({ name, value }) => [name, String(value ?? '')]));
  for (const { name, required, default: usual } of defined) {
    if (!named.get(name) && usual) named.set(name, usual);
    if (!named.get(name) && required) throw new RefusedRequest(400, `缺少参数：${name}`);
  }
  return [...named].flatMap(([name, value]) => {
    const source = defined.find((param) => param.name === name)?.column;
    const stored = columns.filter(({ formula }) => !formula);
    const own = source ? undefined : stored.find((entry) => entry.name === name);
    const column = own ?? stored.find(({ o_name }) => o_name === (source ?? name));
    const wanted = value.split(',');
    // A column may hold a number as a text or as such.
    const values =
      column?.data_type === FieldType.number ? wanted.flatMap((one) => [one, ...listOf(amountOf(one))]) : wanted;
    return value && column ? [{ column: column.name, values }] : [];
  });
}
