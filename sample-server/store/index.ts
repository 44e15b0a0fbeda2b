import type { ParamValues } from '../../renderer/contracts/data';
import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import { RefusedRequest } from '../http';
import { bindSql } from './bind';
import { Database, type QueryLimits, type QueryResult, type Select } from './Database';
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

  constructor(now: () => Date) {
    this.#now = now;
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

  /** A sheet's rows as this reader may see them, filtered by its parameters. */
  sheet(id: Id, reader: Account, params: ParamValues = []): Select {
    const { table, sqlName, columns } = this.#find(id, reader);
    const masked = this.maskedColumns(id, reader);
    const shown = columns
      .filter(({ formula }) => !formula)
      .map(({ name, o_name }) => `${masked.includes(name) ? 'null' : quoted(o_name)} as ${quoted(name)}`)
      .join(', ');
    if ('query' in table) {
      const { sql, values } = bindSql(table.query.trim().replace(/;$/, ''), table.queryParams, params);
      return { sql: `select ${shown} from (${sql}\n)`, values };
    }
    const rows = `select ${shown} from ${quoted(sqlName ?? '')}`;
    const filters = filtersOf(table, columns, params);
    if (filters.length === 0) return { sql: rows, values: [] };
    // The filters see what the reader sees, or they would tell what a mask hides.
    const tests = filters.map(({ column, values }) => `${quoted(column)} in (${values.map(() => '?').join()})`);
    return {
      sql: `select * from (${rows}) where ${tests.join(' and ')}`,
      values: filters.flatMap(({ values }) => values),
    };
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
    const { table, columns } = this.#find(id, reader);
    const hidden = reader.role === 'viewer' ? (table.confidential ?? []) : [];
    return columns.filter(({ o_name }) => hidden.includes(o_name)).map(({ name }) => name);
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
