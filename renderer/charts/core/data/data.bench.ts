/*
 * Measures the data layer on generated replies: loading and grouping, choosing and filtering,
 * drilling, building a table, and the memory that charts add. Most runs go through load, which
 * makes a DataHandler and hands it fields and rows. The replies of 100,000 and 1,000,000 rows are
 * built once while the module loads and stay out of the measured times; only the memory figure
 * creates its own.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { bench, figure } from '../../../../e2e/kit/bench';
import type { BoundField, SavedField } from '../../contracts';
import { DataHandler, type DataOwner } from './DataHandler';

const columns = ['region', 'product', 'city', 'month', 'sales', 'cost'];

/** A reply as it comes from the server: nothing in it is shared between its rows. */
function createReply(rows: number): unknown[][] {
  // Values follow from the row number, so every run sees the same data. Row 1 gets city 7919 % 300
  // = 119, region 119 % 6 = 5, product 31, month 02, sales 1.5 and cost 1. A city always lies in
  // the same region.
  const texts = Array.from({ length: rows }, (_, row) => {
    const city = (row * 7919) % 300;
    const month = String((row % 12) + 1).padStart(2, '0');
    return `["大区 ${city % 6}","产品系列 ${(row * 31) % 200}","城市 ${city}","2024-${month}-01",${(row % 997) + 0.5},${row % 13}]`;
  });
  return JSON.parse(`[${texts.join()}]`);
}

const small = createReply(100_000);
const large = createReply(1_000_000);
const bars = { dimensions: ['region', 'product'], measures: ['sales', 'cost'] };

function load(
  fields: { dimensions: SavedField[]; measures: SavedField[] },
  data: unknown[][],
  definitions: DataOwner['definitions'] = { type: 'Bar' },
): DataHandler {
  // The fields are copied because the same definitions, such as bars, serve many handlers, and no
  // change made by one may reach the next.
  const handler = new DataHandler({ definitions });
  handler.updateData(structuredClone(fields), { columns, data });
  return handler;
}

/** A new list is a new reply to the data layer, of which nothing is known yet. */
const fresh = (rows: unknown[][]) => rows.slice();

bench('a chart of 100,000 rows', { run: () => load(bars, fresh(small)).df, goal: 'at most 30 ms' });

bench('a chart of 1,000,000 rows', {
  run: (): unknown => load(bars, fresh(large)).df,
  baseline: () => groupPlainly(large),
  goal: 'at most 200 ms',
});

/** The least that any grouping has to do with these rows. */
function groupPlainly(rows: unknown[][]): unknown {
  // Groups by region and product, and adds up sales and cost, which stand at positions 4 and 5 of
  // columns. A change to that order has to be made here too.
  const groups = new Map<string, number[]>();
  for (const row of rows) {
    const key = `${row[0]},${row[1]}`;
    const sums = groups.get(key) ?? [0, 0];
    sums[0]! += row[4] as number;
    sums[1]! += row[5] as number;
    groups.set(key, sums);
  }
  return groups;
}

const dimensions = ['region', 'product', 'city', 'month'];

bench('20 charts on one reply of 100,000 rows', {
  run() {
    // One list for all 20 charts, so that whatever is kept for a reply can be shared between them.
    // The dimensions come as four pairs, each used five times; chart 3 wraps around to month and
    // region.
    const data = fresh(small);
    return Array.from({ length: 20 }, (_, chart) =>
      load({ dimensions: [dimensions[chart % 4]!, dimensions[(chart + 1) % 4]!], measures: ['sales', 'cost'] }, data),
    );
  },
  goal: 'well under the second in which all are drawn',
});

const selectable = load(
  {
    dimensions: ['month', { name: 'region', usage: 'filter' }, { name: 'city', usage: 'filter' }],
    measures: ['sales'],
  },
  small,
);
/**
 * Counts on across runs, so consecutive runs choose different regions: 1 to 5, then 0, then 1
 * again. Repeating one choice could measure no change at all.
 */
let choice = 0;
bench('a choice in the selector bar, 100,000 rows', {
  run: () => selectable.updateBySelector([{ name: 'region', value: `大区 ${++choice % 6}` }]),
  goal: 'at most 50 ms',
});

/**
 * The replies hold only cities 0 to 299, so 700 of these values match nothing, while every row
 * still passes.
 */
const cities = Array.from({ length: 1000 }, (_, city) => `城市 ${city}`);
bench('20 charts on one reply of 100,000 rows, 1000 values chosen in a filter control', {
  run() {
    const data = fresh(small);
    for (let chart = 0; chart < 20; chart++) {
      const handler = new DataHandler({ definitions: { type: 'Bar' } });
      // The parameters are set before the data arrives, so the rows are already filtered when they
      // are first worked on.
      handler.setFilterParams([{ name: 'city', value: cities, data_type: 3 }]);
      handler.updateData(structuredClone(bars), { columns, data });
    }
  },
  goal: 'well under the second in which all are drawn',
});

const levels = ['region', 'city', 'product'].map((name) => ({ name })) as BoundField[];
const drillable = load({ dimensions: [{ name: 'region', drill: levels }], measures: ['sales'] }, small);
bench('a drill step down and up, 100,000 rows', {
  // Going up again brings the handler back to its first level, so each run starts from the same
  // state. One run therefore holds two steps, while the goal is meant for each.
  run() {
    drillable.drillDown({ name: 'region', value: '大区 3' });
    drillable.drillUp();
  },
  goal: 'at most 50 ms each way',
});

const details: SavedField[] = [
  { name: 'city' },
  { name: 'sales', type: 2, sort: 2, format: { multiplying: 2, decimal: 2, quantile: 1 } },
  { name: 'cost', type: 2, format: { decimal: 1 } },
];
bench('a formatted and sorted table of 100,000 rows', {
  run: () =>
    load({ dimensions: [], measures: details }, small, { type: 'BaseTable', noDefaultAgg: true }).getTableData(),
  goal: 'at most 300 ms',
});

figure('memory that 20 charts add to their reply of 100,000 rows', {
  measure() {
    const before = usedMemory();
    const data = createReply(100_000);
    const withReply = usedMemory();
    const charts = dimensions.flatMap((name) =>
      Array.from({ length: 5 }, () => load({ ...bars, dimensions: [name] }, data)),
    );
    // Asks every chart for its table, so that what this leaves in memory counts too.
    for (const chart of charts) chart.getTableData();
    const reply = withReply - before;
    // The reply itself counts as 1: if it takes 40 MB and the charts add 20 MB, the figure is
    // 1.50.
    return `${(1 + (usedMemory() - withReply) / reply).toFixed(2)} x the reply, ${charts.length} charts`;
  },
  goal: 'at most 2.5 x the reply',
});

/** Node collects garbage on demand only when asked to before. */
setFlagsFromString('--expose_gc');
/**
 * The flag adds gc only to contexts created after it is set, so the call above has to come first
 * and a new context is needed to get hold of it. Since this is a const, measure may run only after
 * the module has loaded.
 */
const collectGarbage: () => void = runInNewContext('gc');

function usedMemory(): number {
  collectGarbage();
  // Freed buffers only leave the count when the next collection begins.
  collectGarbage();
  // The contents of typed arrays lie outside the JavaScript heap, so heapUsed alone would miss
  // columns kept in them.
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return heapUsed + arrayBuffers;
}
