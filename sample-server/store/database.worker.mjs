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

const GROUPED = /^-?\d{1,3}([, ])\d{3}(?:\1\d{3})*(?:\.\d*)?$/;
const PLAIN = /^-?(?:\d+(?:\.\d*)?|\.\d+)(?:e[-+]?\d+)?$/i;

/**
 * The number that a text stands for, "1,399.48" or "12%"; of codes only where one is asked for. Workers run as they stand:
 * this is what `amountOf` and `askedAmount` do (renderer/kernel/numbers.ts), and a test holds it to them.
 * @param {unknown} value
 * @param {number} isAsked
 */
function amount(value, isAsked) {
  if (typeof value !== 'string') return value;
  const text = value.normalize('NFKC').replace(/。/g, '.').replace(/−/g, '-').trim();
  const isShare = text.endsWith('%');
  const bare = (isShare ? text.slice(0, -1).trim() : text).replace(/^\+/, '').replace(/^(-?)\s*[¥$€£]\s*/, '$1');
  const digits = GROUPED.test(bare) ? bare.replace(/[, ]/g, '') : bare;
  const isCode = /^(?:0\d|[+-]?\d{16,}$)/.test(digits);
  if (!PLAIN.test(digits) || (isCode && !isAsked) || !Number.isFinite(Number(digits))) return null;
  return isShare ? tidy(Number(digits) / 100) : Number(digits);
}
database.create_function('amount', amount);

const DAY = /^(\d{4})(?:[-/.年](\d{1,2})[-/.月](\d{1,2})日?|(\d\d)(\d\d))(?:[ T]+(.*))?$/;

/**
 * A day in the one way in which conditions compare it: "2025-01-22" for "2025/1/22", "2025年1月22日" and "20250122".
 * @param {unknown} value
 */
function plainDay(value) {
  const [, year, month = '', day = '', nextMonth = month, nextDay = day, time] =
    DAY.exec(String(value ?? '').trim()) ?? [];
  return year ? `${year}-${nextMonth.padStart(2, '0')}-${nextDay.padStart(2, '0')}${time ? ` ${time}` : ''}` : value;
}
database.create_function('plain_day', plainDay);

/** @type {Map<unknown, number>} */
const marks = new Map();

/**
 * Tells a masked value from others, and nothing else about it (store/rights.ts).
 * @param {unknown} value
 */
function mark(value) {
  if (value === null) return null;
  if (!marks.has(value)) marks.set(value, marks.size);
  return `\u{10fffd}${marks.get(value)}`;
}
database.create_function('mark', mark);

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
