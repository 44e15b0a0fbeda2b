import type { Id } from '../../renderer/contracts/widget';
import type { Account } from '../data/company';
import { RefusedRequest } from '../http';
import { Database, type QueryLimits, type QueryResult, type Select } from './Database';
import type { Cell, SampleColumn, SampleTable } from './tables';
import { quoted, whereText } from './where';

export type { QueryResult, Select } from './Database';
export type { Cell, SampleColumn, SampleTable } from './tables';
export { quoted } from './where';

export type SheetParams = { name: string; value: unknown }[];

interface StoredSheet {
  table: SampleTable;
  sqlName: string;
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
  add(table: SampleTable): void {
    this.#sheets.set(String(table.id), { table, sqlName: this.#database(table.organisation ?? 1).add(table) });
  }

  tables(organisation: number): SampleTable[] {
    return [...this.#sheets.values()]
      .map(({ table }) => table)
      .filter((table) => (table.organisation ?? 1) === organisation);
  }

  /** A sheet's rows as this reader may see them, filtered by its parameters. */
  sheet(id: Id, reader: Account, params: SheetParams = []): Select {
    const { table, sqlName } = this.#find(id, reader);
    const masked = this.maskedColumns(id, reader);
    const columns = stored(table).map(({ name }) => (masked.includes(name) ? `null as ${quoted(name)}` : quoted(name)));
    const filters = filtersOf(table, params);
    const rows = `select ${columns.join(', ')} from ${quoted(sqlName)}`;
    if (filters.length === 0) return { sql: rows, values: [] };
    // The filters see what the reader sees, or they would tell what a mask hides.
    const tests = filters.map(({ column, values }) => `${quoted(column)} in (${values.map(() => '?').join()})`);
    return {
      sql: `select * from (${rows}) where ${tests.join(' and ')}`,
      values: filters.flatMap(({ values }) => values),
    };
  }

  columns(id: Id, reader: Account): (SampleColumn & { valid: boolean })[] {
    return this.#find(id, reader).table.columns.map((column) => ({ ...column, valid: true }));
  }

  /** Columns of which this reader sees no values. */
  maskedColumns(id: Id, reader: Account): string[] {
    return reader.role === 'viewer' ? (this.#find(id, reader).table.confidential ?? []) : [];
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

const stored = ({ columns }: SampleTable) => columns.filter(({ formula }) => !formula);

/** Parameters carry the names that the sheet gives them, or that of a column; several values are joined by commas. */
function filtersOf(table: SampleTable, given: SheetParams): { column: string; values: Cell[] }[] {
  const defined = table.params ?? [];
  const named = new Map(given.map(({ name, value }) => [name, String(value ?? '')]));
  for (const { name, required, default: usual } of defined) {
    if (!named.get(name) && usual) named.set(name, usual);
    if (!named.get(name) && required) throw new RefusedRequest(400, `缺少参数：${name}`);
  }
  return [...named].flatMap(([name, value]) => {
    const column = defined.find((param) => param.name === name)?.column ?? name;
    const isKnown = stored(table).some((entry) => entry.name === column);
    return value && isKnown ? [{ column, values: value.split(',') }] : [];
  });
}
