import type { ParamValues } from '../../renderer/contracts/data';
import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import { RefusedRequest } from '../http';
import { bindSql } from './bind';
import { Database, type QueryLimits, type QueryResult, type Select } from './Database';
import { openToAll, type ReadRights, shownRows, shownValue } from './rights';
import type { Cell, QuerySheet, SampleColumn, SampleTable } from './tables';
import { quoted, whereText } from './where';

export { bindSql } from './bind';
export type { QueryResult, Select } from './Database';
export type { Cell, QuerySheet, SampleColumn, SampleTable } from './tables';
export { quoted } from './where';

/** A column as the sheet shows it: users may give it another name than its source has. */
export interface SheetColumn extends SampleColumn {
  o_name: string;
  valid: boolean;
}

interface StoredSheet {
  table: SampleTable | QuerySheet;
  /** Absent where a query gives the rows. */
  sqlName?: string;
  columns: SheetColumn[];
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

  /** Adds a table, or replaces the one with its id: at once a sheet of the data centre and a table for SQL. */
  add(table: SampleTable | QuerySheet): void {
    const columns = table.columns.map((column) => ({ ...column, o_name: column.name, valid: true }));
    const sqlName = 'query' in table ? undefined : this.#database(table.organisation ?? 1).add(table);
    this.#sheets.set(String(table.id), { table, sqlName, columns });
  }

  remove(id: Id): void {
    this.#sheets.delete(String(id));
  }

  tables(organisation: number): (SampleTable | QuerySheet)[] {
    return [...this.#sheets.values()]
      .map(({ table }) => table)
      .filter((table) => (table.organisation ?? 1) === organisation);
  }

  /** 1 for a sheet that is not known. */
  organisationOf(id: Id): number {
    return this.#sheets.get(String(id))?.table.organisation ?? 1;
  }

  /** A sheet's rows as this reader may see them, filtered by its parameters. */
  sheet(id: Id, reader: Account, params: ParamValues = []): Select {
    const { table, sqlName, columns } = this.#find(id, reader);
    const { rows: rules, columns: entries } = this.#rights.sheetRights(id, reader);
    const stored = columns.filter(({ formula }) => !formula);
    const shown = stored.map((column) => {
      const { sql, values } = shownValue(column.o_name, entries, this.#rights);
      return { sql: `${sql} as ${quoted(column.name)}`, values };
    });
    const source = this.#source(table, sqlName, params);
    const names = stored.map(({ o_name }) => o_name);
    const kept = rules && shownRows(rules, names, this.#rights.attributesOf(reader), this.#now());
    const rows = {
      sql: `select ${shown.map(({ sql }) => sql).join(', ')} from ${source.sql}${kept ? ` where ${kept.sql}` : ''}`,
      values: [...shown.flatMap(({ values }) => values), ...source.values, ...(kept?.values ?? [])],
    };
    const filters = 'query' in table ? [] : filtersOf(table, columns, params);
    if (filters.length === 0) return rows;
    // The filters see what the reader sees, or they would tell what a mask hides.
    const tests = filters.map(({ column, values }) => `${quoted(column)} in (${values.map(() => '?').join()})`);
    return {
      sql: `select * from (${rows.sql}) where ${tests.join(' and ')}`,
      values: [...rows.values, ...filters.flatMap(({ values }) => values)],
    };
  }

  #source(table: SampleTable | QuerySheet, sqlName: string | undefined, params: ParamValues): Select {
    if (!('query' in table)) return { sql: quoted(sqlName ?? ''), values: [] };
    const { sql, values } = bindSql(table.query.trim().replace(/;$/, ''), table.queryParams, params);
    return { sql: `(${sql}\n)`, values };
  }

  columns(id: Id, reader: Account): SheetColumn[] {
    return this.#find(id, reader).columns;
  }

  /** Shows a sheet's columns under other names. */
  changeColumns(id: Id, reader: Account, columns: SheetColumn[]): void {
    this.#find(id, reader).columns = columns;
  }

  /** Columns of which this reader sees no values. */
  maskedColumns(id: Id, reader: Account): string[] {
    const { columns } = this.#find(id, reader);
    const shown = this.#rights.sheetRights(id, reader).columns;
    if (!shown) return [];
    const known = new Set(shown.map(({ o_name }) => o_name));
    return columns.filter(({ formula, o_name }) => !formula && !known.has(o_name)).map(({ name }) => name);
  }

  /** A condition tree with the codes of the pages as a WHERE text; "1=1" without conditions. */
  where(tree: unknown): Select {
    return whereText(tree, this.#now());
  }

  /**
   * The one way in, also for text that a user wrote: it can only read, and is ended after 10 s. What the database
   * refuses, the request is refused with.
   */
  run(organisation: number, select: Select, limits?: QueryLimits): Promise<QueryResult> {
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

/** Parameters carry the names that the sheet gives them, or that of a column; several values are joined by commas. */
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
    const column = columns.find((entry) => !entry.formula && (source ? entry.o_name === source : entry.name === name));
    return value && column ? [{ column: column.name, values: value.split(',') }] : [];
  });
}
