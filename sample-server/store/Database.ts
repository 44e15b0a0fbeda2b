import { setImmediate as breathe } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { FieldType } from '../../renderer/contracts/widget';
import { amountOf, askedAmount } from '../../renderer/kernel/numbers';
import { RefusedRequest } from '../http';
import type { Cell, SampleTable } from './tables';

/** A SELECT with its values: to run, or to stand in the "from (...)" of another. */
export interface Select {
  sql: string;
  values: Cell[];
}

export interface QueryResult {
  columns: string[];
  data: Cell[][];
}

export interface QueryLimits {
  rows?: number;
  seconds?: number;
}

interface StoredTable {
  /** In SQL: the sheet's name, with its id where an earlier table has the same. */
  sqlName: string;
  table: SampleTable;
}

interface Query {
  select: Select;
  limits: QueryLimits;
  resolve(result: QueryResult): void;
  reject(reason: unknown): void;
}

const SECONDS = 10;
/** How long a query waits for a busy thread before it gets one of its own. */
const PATIENCE_MS = 300;
const MOST_THREADS = 3;
const ROWS_AT_ONCE = 5000;

/**
 * The tables of one organisation. Queries run one after the other; while one takes long, a second thread answers the
 * others. A thread gets a table when a query first names it.
 */
export class Database {
  readonly #tables: StoredTable[] = [];
  readonly #threads: DatabaseThread[] = [];
  readonly #waiting: Query[] = [];
  readonly #now: () => Date;
  #timer?: NodeJS.Timeout;

  constructor(now: () => Date) {
    this.#now = now;
  }

  /** Adds a table, or replaces the one with its id, and returns its name in SQL. */
  add(table: SampleTable): string {
    const known = this.#tables.find((entry) => entry.table.id === table.id);
    if (known) {
      known.table = table;
      return known.sqlName;
    }
    const isTaken = this.#tables.some(({ sqlName }) => sqlName.toLowerCase() === table.name.toLowerCase());
    const sqlName = isTaken ? `${table.name}_${table.id}` : table.name;
    this.#tables.push({ sqlName, table });
    return sqlName;
  }

  run(select: Select, limits: QueryLimits = {}): Promise<QueryResult> {
    return new Promise((resolve, reject) => {
      this.#waiting.push({ select, limits, resolve, reject });
      this.#next();
    });
  }

  close(): void {
    clearTimeout(this.#timer);
    for (const thread of this.#threads) thread.end();
  }

  #next(): void {
    clearTimeout(this.#timer);
    if (!this.#waiting.length) return;
    const free = this.#threads.find(({ busy }) => !busy);
    if (free) void this.#answer(free, this.#waiting.shift()!);
    else if (!this.#threads.length) this.#addThread();
    else if (this.#threads.length < MOST_THREADS) this.#timer = setTimeout(() => this.#addThread(), PATIENCE_MS);
  }

  #addThread(): void {
    this.#threads.push(new DatabaseThread());
    this.#next();
  }

  async #answer(thread: DatabaseThread, { select, limits, resolve, reject }: Query): Promise<void> {
    thread.busy = true;
    this.#next();
    try {
      for (const { sqlName, table } of this.#tables) {
        if (names(select.sql, sqlName)) await thread.load(sqlName, table, this.#now());
      }
      resolve(await thread.select(select, limits));
    } catch (error) {
      reject(error);
    }
    thread.busy = false;
    this.#next();
  }
}

/** Whether a text names a table. At worst a table is loaded for a word in a comment. */
export function names(sql: string, table: string): boolean {
  for (let place = sql.indexOf(table); place >= 0; place = sql.indexOf(table, place + 1)) {
    const isPart = /[\p{L}\p{N}_]/u;
    if (!isPart.test(sql[place - 1] ?? '') && !isPart.test(sql[place + table.length] ?? '')) return true;
  }
  return false;
}

/** A thread with its copy of the tables. After a query that took too long it begins anew, empty. */
class DatabaseThread {
  busy = false;
  #worker?: Worker;
  readonly #loaded = new Map<string, SampleTable>();

  async load(name: string, table: SampleTable, now: Date): Promise<void> {
    if (this.#loaded.get(name) === table && !table.live) return;
    const withCodes = new Set<number>();
    while (!(await this.#fill(name, table, now, withCodes)));
    this.#loaded.set(name, table);
  }

  /** False when a column of numbers turns out to hold codes: "007" would be 7 in it. */
  async #fill(name: string, table: SampleTable, now: Date, withCodes: Set<number>): Promise<boolean> {
    const stored = table.columns.filter(({ formula }) => !formula);
    // Numbers that come as texts from a request compare as numbers then, and written amounts are numbers from the start.
    // Dates stay as they are, texts or milliseconds.
    const types = { 1: '', 2: 'numeric', 3: 'text' };
    const columns = stored.map((column, place) => ({
      ...{ name: column.name, type: withCodes.has(place) ? '' : types[column.data_type] },
    }));
    await this.#ask({ kind: 'create', table: name, columns });
    let rows: Cell[][] = [];
    const flush = async () => {
      await this.#ask({ kind: 'insert', table: name, rows });
      rows = [];
      await breathe();
    };
    const isNumber = stored.map(({ data_type }) => data_type === FieldType.number);
    const numberIn = (cell: Cell, place: number): Cell => {
      const found = amountOf(cell) ?? cell;
      if (typeof found === 'string' && askedAmount(found) !== undefined) withCodes.add(place);
      return found;
    };
    const known = withCodes.size;
    for (const row of table.rows(now)) {
      rows.push(row.map((cell, place) => (isNumber[place] ? numberIn(cell, place) : cell)));
      if (withCodes.size > known) return false;
      if (rows.length === ROWS_AT_ONCE) await flush();
    }
    await flush();
    return true;
  }

  async select({ sql, values }: Select, { rows = 1_000_000, seconds = SECONDS }: QueryLimits): Promise<QueryResult> {
    const text = sql.trim().replace(/;$/, '');
    return (await this.#ask({ kind: 'select', sql: text, values, rows }, seconds)) as QueryResult;
  }

  end(): void {
    void this.#worker?.terminate();
    this.#worker = undefined;
    this.#loaded.clear();
  }

  #ask(job: object, seconds?: number): Promise<unknown> {
    this.#worker ??= new Worker(new URL('./database.worker.mjs', import.meta.url));
    const worker = this.#worker;
    worker.ref();
    return new Promise((resolve, reject) => {
      const answered = (answer: { value?: unknown; error?: string }) => {
        settle();
        if (answer.error === undefined) resolve(answer.value);
        else reject(new RefusedRequest(400, answer.error));
      };
      const failed = (reason: unknown) => {
        settle();
        this.end();
        reject(new RefusedRequest(400, reason instanceof Error ? reason.message : String(reason)));
      };
      const ended = () => failed('数据库已停止');
      const timer = seconds && setTimeout(() => failed(`查询超过 ${seconds} 秒，已停止`), seconds * 1000);
      const settle = () => {
        clearTimeout(timer || undefined);
        worker.off('message', answered).off('error', failed).off('exit', ended);
        worker.unref(); // an idle database doesn't keep the server alive
      };
      worker.on('message', answered).on('error', failed).on('exit', ended);
      worker.postMessage(job);
    });
  }
}
