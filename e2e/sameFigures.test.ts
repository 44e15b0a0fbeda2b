/*
 * Checks that the places which add up, count or filter rows agree on the same messy data. Random
 * but repeatable orders are made once when the module loads, each with its plain value (`cents`,
 * `day`, `month`) beside the cells as somebody might have written them. The tests work out the
 * expected answer from the plain values, then hand the written cells to the chart, table, report,
 * form, pipeline and document code, and to SQL on the sample server. Rows and store are shared by
 * the tests, which do not change them.
 */
import { afterAll, expect, test } from 'vitest';
import type { BoundField } from '../renderer/charts/contracts';
import { conditionTest } from '../renderer/charts/core/data/conditions';
import { DataHandler } from '../renderer/charts/core/data/DataHandler';
import { aggregate } from '../renderer/charts/core/options/encodings/rows';
import type { Condition } from '../renderer/contracts/condition';
import type { RawRows } from '../renderer/contracts/reportTemplate';
import { field, sumOf, tableOf, textsOf } from '../renderer/dashboard/table/testTable';
import { conditionTest as headerTest } from '../renderer/dashboard/table/view/filter';
import { aggregateDocumentFieldValues } from '../renderer/documents/analysis/fields/aggregate';
import { functionLibrary } from '../renderer/forms/render/reactions/functions';
import { columnDateText } from '../renderer/kernel/dates';
import { executePipeline } from '../renderer/kernel/processing/pipeline';
import { compileFilter } from '../renderer/report/engine/data/filter';
import { by, expand, shown, sketch, sum } from '../renderer/report/engine/fixtures/sketch';
import { SampleStore } from '../sample-server/store';
import { type Cell, date, number, type SampleTable, text } from '../sample-server/store/tables';

/** Rows as databases and people give them: amounts that are missing or came as texts of any kind, days in any pattern, long ids. */
let seed = 7;
/**
 * Each draw moves the shared `seed`, and the fixed start gives the same rows in every run. From 7
 * the first step is 7 * 48271 = 337897, so dice(4) gives 1. The product stays below 2^53, so it is
 * exact. Adding or reordering draws changes all rows after it.
 */
function dice(sides: number): number {
  seed = (seed * 48271) % 2147483647;
  return seed % sides;
}
const two = (value: number) => String(value).padStart(2, '0');
/**
 * Seven ways to write one day, as text, as the number 20240305 or as milliseconds. Two of them
 * carry an hour close to midnight, so a reading that shifts hours can land on the wrong day.
 */
const patterns: ((month: number, day: number) => string | number)[] = [
  (month, day) => `2024-${two(month)}-${two(day)}`,
  (month, day) => `2024-${two(month)}-${two(day)} 23:30:00`,
  (month, day) => `2024/${month}/${day}`,
  (month, day) => `2024年${month}月${day}日`,
  (month, day) => `2024${two(month)}${two(day)}`,
  (month, day) => Number(`2024${two(month)}${two(day)}`),
  (month, day) => Date.UTC(2024, month - 1, day, 23),
];
/**
 * Groups thousands and keeps two decimals: 1234.5 becomes 1,234.50.
 */
const grouped = (amount: number) => amount.toLocaleString('en-US', { minimumFractionDigits: 2 });
/**
 * One amount in six spellings. 1234.5 also comes as 1234.50, 1,234.50, with a currency sign, in
 * full-width digits (adding 0xfee0 turns U+0030 into U+FF10) and as 123450%, which equals it only
 * when the percent sign divides by 100.
 */
const amounts: ((amount: number) => string | number)[] = [
  (amount) => amount,
  (amount) => amount.toFixed(2),
  grouped,
  (amount) => `￥${grouped(amount)}`,
  (amount) => grouped(amount).replace(/\d/g, (digit) => String.fromCharCode(digit.charCodeAt(0) + 0xfee0)),
  (amount) => `${(amount * 100).toFixed(0)}%`,
];
const shops = ['甲', '乙', '丙'];
/**
 * The order is that of `cells` below; tests find a cell by the index of its name here.
 */
const columns = ['shop', 'amount', 'day', 'id'];
const orders = Array.from({ length: 600 }, () => {
  // About a quarter of the orders have no amount. The others run from -5000 to 94999 cents, so
  // negative amounts are among them.
  const cents = dice(4) === 0 ? undefined : dice(100_000) - 5000;
  // Days stop at 28, so that every month has them.
  const [month, day] = [dice(12) + 1, dice(28) + 1];
  // The ids have 18 digits and differ in the last two. Beyond 2^53 a number cannot tell such
  // neighbours apart, so code that compares them as numbers keeps too many rows.
  const [shop, id] = [shops[dice(3)]!, `1101011990030777${two(dice(50))}`];
  // A missing amount is written either as null or as an empty text; both have to mean the same.
  const written = cents === undefined ? [null, ''][dice(2)] : amounts[dice(amounts.length)]!(cents / 100);
  return {
    ...{ shop, cents, id, month: `2024-${two(month)}`, day: `2024-${two(month)}-${two(day)}` },
    cells: [shop, written as Cell, patterns[dice(patterns.length)]!(month, day), id],
  };
});
const rows = orders.map(({ cells }) => cells);
/** The same with codes and words among the amounts, which no total takes for numbers. */
const entries = [
  ...rows,
  ...shops.flatMap((shop) => [shop, shop].map((_, at) => [shop, ['007', '待定'][at]!, '2024', ''])),
];
/**
 * The same rows keyed by column name, which is the form the pipeline takes.
 */
const records = entries.map((cells) => Object.fromEntries(columns.map((name, place) => [name, cells[place]])));

/**
 * A fixed clock, so nothing depends on the day of the run. Months count from zero: this is 15 June
 * 2026.
 */
const store = new SampleStore(() => new Date(2026, 5, 15));
afterAll(() => store.close());
const table: SampleTable = {
  ...{ id: 1, name: 'orders', folder: '' },
  columns: [text('shop'), number('amount'), date('day'), text('id')],
  // A database has its moments as texts: only the way to the page makes milliseconds of them.
  rows: () => rows.map((cells) => cells.with(2, columnDateText(cells[2]) as Cell)),
};
store.add(table);
// The second table has the codes and words too, and its days stay as they were written.
store.add({ ...table, id: 2, name: 'entries', rows: () => entries });
const ask = async (sql: string, values: Cell[] = []) => (await store.run(1, { sql, values })).data;

/**
 * Runs the chart's data step without drawing and returns its computed rows, such as a shop with
 * its sum. A chart that produced no frame gives undefined.
 */
function chart(dimension: object, measure: object, data = rows): unknown[][] {
  const handler = new DataHandler({ definitions: { type: 'Bar' } });
  const fields = { dimensions: [dimension as BoundField], measures: [measure as BoundField] };
  handler.updateData(fields, { columns, data });
  return handler.df?.$data as unknown[][];
}

test('amounts add up to the same in a chart, a table, a report, a form, a data sheet and the server', async () => {
  const totals = shops.map((shop) => {
    const own = orders.filter((order) => order.shop === shop);
    // Whole cents are added and divided once at the end, so the expected total has no rounding
    // drift. An order without an amount counts as 0.
    return [shop, own.reduce((total, { cents = 0 }) => total + cents, 0) / 100];
  });
  // Groups may come in any order, so they are picked in the order of `shops` before comparing.
  const sorted = (found: readonly unknown[][]) => shops.map((shop) => found.find(([name]) => name === shop));
  expect(sorted(chart({ name: 'shop' }, { name: 'amount', type: 2, aggregate: 1 }, entries))).toEqual(totals);

  const [dimensions, measures] = [[field('shop')], [sumOf('amount')]];
  // The table gets just the shop and the amount, the two columns its fields name.
  const grouped = tableOf('GroupTable', { rows: entries.map((cells) => cells.slice(0, 2)), dimensions, measures });
  expect(textsOf(grouped).toSorted()).toEqual(totals.map((line) => line.join(' ')).toSorted());

  // The group over A1:B1 repeats that row for each shop, with the shop in A and its sum in B.
  const report = sketch({ A1: by('shop'), B1: sum('amount') }, { groups: [{ range: 'A1:B1' }] });
  const sheet = expand(report, { columnarRows: true, columns, data: entries } as RawRows);
  expect(shown(sheet).toSorted()).toEqual(totals.map((line) => line.join(' ')).toSorted());

  const inForm = (shop: string) =>
    functionLibrary.SUM!(entries.filter(([own]) => own === shop).map(([, amount]) => amount));
  expect(shops.map((shop) => [shop, inForm(shop)])).toEqual(totals);

  const fields = table.columns.map((column) => ({ ...column, o_name: column.name, valid: true }));
  // With no row fields everything falls into one row, and the shops become its columns: one record
  // with 甲, 乙 and 丙 as keys.
  const config = { indexField: 'shop', rowFields: [], rowValues: shops, valueFields: ['amount'] };
  const step = { id: '1', type: 'expand_columns', config, configStatus: 'submitted' } as const;
  const turned = executePipeline(records, fields, [{ ...step, validationStatus: 'unknown', executionStatus: 'idle' }]);
  expect(turned.data).toEqual([Object.fromEntries(totals)]);

  // The rows with codes and words have an empty id, so this condition leaves them out of the
  // server's sum.
  expect(sorted(await ask(`select shop, sum(amount) from entries where id <> '' group by 1`))).toEqual(totals);
});

test.each(['mean', 'min', 'max', 'count'] as const)(
  'a bar, its label, a document and the server have the same %s',
  async (name) => {
    // Despite the name these are amounts, already divided by 100. Orders with no amount or with
    // zero are left out.
    const cents = orders.flatMap((order) => (order.shop === '甲' && order.cents ? order.cents / 100 : []));
    const plain = {
      ...{ mean: cents.reduce((sum, amount) => sum + amount, 0) / cents.length, count: cents.length },
      ...{ min: Math.min(...cents), max: Math.max(...cents) },
    }[name];
    // The code 007 and plain zeros go, to match the values that `plain` is made of.
    const own = entries.filter(([shop, amount]) => shop === '甲' && !['007', '0', '0.00'].includes(String(amount)));
    // A word comes first, and is no smallest value for that.
    const given = name === 'count' ? own.filter(([, amount]) => amount !== '待定') : own.toReversed();
    const [[, bar] = []] = chart({ name: 'shop' }, { name: 'amount', type: 2, aggregate: name }, given);
    const field = { uuid: 'amount', name: 'amount', type: 2, encodingRole: 'measure', aggregate: name } as BoundField;
    const label = aggregate(
      given.map(([shop, amount]) => ({ shop, amount })),
      field,
    );
    const inDocument = aggregateDocumentFieldValues(
      given.map(([, amount]) => amount),
      name === 'mean' ? 'avg' : name,
    );
    const sql = name === 'mean' ? 'avg' : name;
    // An empty text becomes null, which SQL aggregates skip.
    const [[server]] = (await ask(`select ${sql}(nullif(amount, '')) from orders where shop = '甲'`)) as [[number]];
    // The rows are added in different orders, so the last digits of a mean may differ; five
    // decimals have to agree.
    for (const found of [bar, label, inDocument, server]) expect(found).toBeCloseTo(plain, 5);
  },
);

test.each([
  ['month', 'yyyy-MM'],
  ['day', 'yyyy-MM-dd'],
] as const)('a chart by %s has one point for each, however the days are written', (period, date) => {
  const found = chart({ name: 'day', type: 1, format: { date } }, { name: 'id', type: 3, aggregate: 2 });
  const counts = new Map<string, number>();
  for (const order of orders) counts.set(order[period], (counts.get(order[period]) ?? 0) + 1);
  // The length is checked before the map is built, because a map would merge two points of the
  // same month and hide the split.
  expect(found).toHaveLength(counts.size);
  expect(new Map(found as [string, number][])).toEqual(counts);
});

const someId = orders[3]!.id;
// Each case pairs a condition with the same rule on the plain order. 5 in the condition is 500 in
// cents, and a missing amount is not more than 5, as undefined compares false. Days compare as
// texts, which works because they are padded with zeros.
test.each<[string, Condition, (order: (typeof orders)[0]) => boolean]>([
  ['more than 5', { column: 'amount', data_type: 2, type: 3, value: 5 }, ({ cents }) => cents! > 500],
  ['equal to nothing', { column: 'amount', data_type: 2, type: 1, value: '' }, ({ cents }) => cents === undefined],
  ['not equal to nothing', { column: 'amount', data_type: 2, type: 2, value: '' }, ({ cents }) => cents !== undefined],
  ['any day', { column: 'day', data_type: 1, type: 2, value: '' }, () => true],
  ['a day', { column: 'day', data_type: 1, type: 1, value: '2024-03-05' }, ({ day }) => day === '2024-03-05'],
  ['from a day on', { column: 'day', data_type: 1, type: 4, value: '2024/6/7' }, ({ day }) => day >= '2024-06-07'],
  ['an id', { column: 'id', data_type: 2, type: 1, value: someId }, ({ id }) => id === someId],
  ['another id', { column: 'id', data_type: 2, type: 2, value: someId }, ({ id }) => id !== someId],
])('a chart, a table, a report and the server keep the same rows: %s', async (_what, condition, holds) => {
  // Places of rows are compared, not just their number, so keeping a wrong row in exchange for a
  // right one is noticed.
  const expected = orders.flatMap((order, place) => (holds(order) ? place : []));
  const keep = (test: (cells: Cell[]) => boolean) => rows.flatMap((cells, place) => (test(cells) ? place : []));
  const place = columns.indexOf(condition.column!);
  expect(keep((cells) => conditionTest(condition)(cells[place]))).toEqual(expected);
  expect(keep((cells) => headerTest(condition)(cells[place]))).toEqual(expected);
  const inReport = compileFilter<Cell[]>(
    [{ params: [condition] }] as never,
    (name) => (cells) => cells[columns.indexOf(name)],
  );
  expect(keep(inReport!)).toEqual(expected);
  // The condition comes back as SQL with its values apart, and both go to the query together. Here
  // the number of rows is compared, not their places.
  const { sql, values } = store.where({ params: [condition] });
  expect(await ask(`select count(*) from orders where ${sql}`, values)).toEqual([[expected.length]]);
});
