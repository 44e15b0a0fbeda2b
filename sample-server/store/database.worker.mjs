import { parentPort } from 'node:worker_threads';
import initSqlJs from 'sql.js';

/**
 * One database in a thread of its own, which its owner ends when a query takes too long. Whatever is asked can only
 * read: it stands inside a SELECT, and writing is switched off meanwhile.
 */

const SQL = await initSqlJs();
const database = new SQL.Database();

/** @param {string} name */
const quoted = (name) => `"${name.replaceAll('"', '""')}"`;

/**
 * Without the traces of binary arithmetic, as databases with exact numbers give their sums.
 * @param {unknown} value
 */
const tidy = (value) => (typeof value === 'number' && !Number.isInteger(value) ? Number(value.toPrecision(15)) : value);

/** @type {Record<string, (job: any) => unknown>} */
const jobs = {
  /** @param {{ table: string, columns: { name: string, type: string }[] }} job */
  create({ table, columns }) {
    const list = columns.map(({ name, type }) => `${quoted(name)} ${type}`).join();
    database.run(`drop table if exists ${quoted(table)}; create table ${quoted(table)} (${list})`);
  },

  /** @param {{ table: string, rows: import('./tables').Cell[][] }} job */
  insert({ table, rows }) {
    if (!rows[0]) return;
    database.run('begin');
    try {
      const statement = database.prepare(`insert into ${quoted(table)} values (${rows[0].map(() => '?').join()})`);
      for (const row of rows) statement.run(row);
      statement.free();
      database.run('commit');
    } catch (error) {
      database.run('rollback'); // or every later query would fail
      throw error;
    }
  },

  /** @param {{ sql: string, values: import('./tables').Cell[], rows: number }} job */
  select({ sql, values, rows }) {
    database.run('pragma query_only = on');
    try {
      // The line break ends a comment in the last line.
      const statement = database.prepare(`select * from (${sql}\n) limit ${rows}`, values);
      const data = [];
      while (statement.step()) data.push(statement.get().map(tidy));
      const columns = statement.getColumnNames();
      statement.free();
      return { columns, data };
    } finally {
      database.run('pragma query_only = off');
    }
  },
};

parentPort?.on('message', ({ kind, ...job }) => {
  try {
    parentPort?.postMessage({ value: jobs[kind]?.(job) });
  } catch (error) {
    parentPort?.postMessage({ error: error instanceof Error ? error.message : String(error) });
  }
});
