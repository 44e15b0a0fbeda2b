/*
 * Times report expansion and weighs its memory on made-up rows whose regions, cities and amounts
 * follow from the row number, so that each load gives the same data. Most measurements set a run
 * beside a baseline, either JSON.parse of the rows or a simpler or smaller report, which makes
 * their goals ratios instead of times of one machine. The rows are kept as JSON text and in
 * `rows`, which the first bench replaces with a newly parsed copy; later callbacks read whichever
 * copy is current. The memory figures depend on a garbage collection that is forced before each
 * reading.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { bench, figure } from '../../../e2e/kit/bench';
import type { RawData, ReportV2Config, TemplateCell, TemplateRow } from '../../contracts/reportTemplate';
import type { CellValue, WarnRule } from '../../contracts/sheet';
import { columnName } from '../../kernel/cells/addresses';
import { analyze } from './analyze/regions';
import { resolve } from './data/store';
import { by, countCells, expand, list, sketch, sum } from './fixtures/sketch';
import { processReportToSpreadData } from './index';
import { gridToSpreadData } from './output/sheet';
import { parse } from './read/parse';
import { expandSheet } from './sheet';
import { ReportFormulas } from './styles/ReportFormulas';

const FIELDS = ['region', 'city', ...Array.from({ length: 18 }, (_, place) => `measure${place}`)];

/**
 * 7919 leaves 19 when divided by 20, so 20 rows in a row have 20 different regions, while the city
 * changes after each 20. Row 1 is Region 19 in City 0, row 21 Region 19 in City 1. All 1,000 pairs
 * come once in every 1,000 rows, so equal groups never lie next to each other and have to be
 * sorted together.
 */
function orders(count: number): CellValue[][] {
  return Array.from({ length: count }, (_, row) => [
    `Region ${(row * 7919) % 20}`,
    `City ${Math.floor(row / 20) % 50}`,
    ...FIELDS.slice(2).map((_, place) => ((row * 31 + place * 17) % 10000) / 4),
  ]);
}

/**
 * The ranges and the checks on `col` rely on the order of FIELDS: columns A and B are the merged
 * dimensions, C to T the 18 measures. With `noAggregate` each record keeps a row of its own.
 */
const template: ReportV2Config = {
  version: '2.0',
  sheets: [
    {
      name: 'Orders',
      styles: [{}],
      groups: [{ range: 'A2:T2', noAggregate: true }],
      dataSources: [{ name: 'orders' }],
      rows: [
        { index: 0, cells: FIELDS.map((text, col) => ({ col, text })) },
        {
          index: 1,
          cells: FIELDS.map((field, col) => ({
            col,
            styleRef: 0,
            expandDown: true,
            binding: { source: 'orders', field, role: col < 2 ? 'dimension' : 'measure', merge: col < 2 },
          })),
        },
      ],
    },
  ],
};

const data = (rows: CellValue[][]): RawData => ({ orders: { columnarRows: true, columns: FIELDS, data: rows } });

const text = JSON.stringify(orders(100_000));
let rows: CellValue[][] = JSON.parse(text);
bench('expand 100,000 rows x 20 columns in two groups', {
  run: () => processReportToSpreadData(template, data(rows), {}),
  after: () => {
    // Another reply: what was read of the last one is of no use.
    rows = JSON.parse(text);
  },
  baseline: () => JSON.parse(text),
  goal: 'at most as long as JSON.parse of the rows',
});

/** The same with a row below each city and region, and 15 of its columns added up there: 15,300 cells in all. */
function withSubtotals(formulas: boolean): ReportV2Config {
  const [sheet] = template.sheets;
  const [head, detail] = sheet!.rows!;
  // Only columns D to R get a sum, such as =SUM(D2) in column 3. In the row of a region the label
  // stands in B and C stays empty.
  const below = (index: number, label: number): TemplateRow => ({
    index,
    cells: FIELDS.slice(0, 18).map((_, col) =>
      col === label
        ? { col, text: 'sum' }
        : { col, ...(formulas && col > 2 && { formula: `=SUM(${columnName(col)}2)` }) },
    ),
  });
  // The third column becomes a dimension in both variants, so that they differ only in their
  // formulas and the warning, and the comparison measures just these.
  const cells = detail!.cells.map((cell): TemplateCell => {
    if (cell.col === 2) return { ...cell, binding: { ...cell.binding!, role: 'dimension' } };
    if (!formulas) return cell;
    if (cell.col === 3) return { ...cell, warn: [WARNING] };
    return cell.col === 19 ? { col: 19, styleRef: 0, expandDown: true, formula: '=D2/E2' } : cell;
  });
  return {
    ...template,
    sheets: [
      {
        ...sheet!,
        groups: [{ range: 'A2:T4', noAggregate: true }],
        rows: [head!, { index: 1, cells }, below(2, 2), below(3, 1)],
      },
    ],
  };
}

/**
 * Has to be set before `withSubtotals(true)` is called below, since that call reads it.
 */
const WARNING: WarnRule = {
  filter: { logic: 1, params: [{ logic: 1, params: [{ column: '', data_type: 2, type: 3, value: 2400 }] }] },
  stylesConfig: { color: '#ff0000' },
};

const [plain, computed] = [withSubtotals(false), withSubtotals(true)];
bench('the same with subtotals, a formula on every row and a warning', {
  run: () => processReportToSpreadData(computed, data(rows), {}),
  baseline: () => processReportToSpreadData(plain, data(rows), {}),
  goal: 'at most 1.5 times as long as without them',
});
bench('the same, every row read', {
  run: () => countCells(processReportToSpreadData(computed, data(rows), {})[0]!),
  baseline: () => countCells(processReportToSpreadData(plain, data(rows), {})[0]!),
  rounds: 5,
});

/**
 * The first 50,000 rows in 50 datasets. Each part holds every pair of region and city exactly
 * once.
 */
const parts = Array.from({ length: 50 }, (_, part) => rows.slice(part * 1000, (part + 1) * 1000));
const partsText = JSON.stringify(parts);
/**
 * Every sheet names all 50 datasets but its cells read one: sheets 23 and 73 both show `orders23`.
 */
const manySheets: ReportV2Config = {
  version: '2.0',
  sheets: Array.from({ length: 100 }, (_, index) => ({
    ...template.sheets[0]!,
    name: `Orders ${index}`,
    dataSources: parts.map((_rows, part) => ({ name: `orders${part}` })),
    rows: template.sheets[0]!.rows!.map((row) => ({
      ...row,
      cells: row.cells.map((cell) => ({
        ...cell,
        ...(cell.binding && { binding: { ...cell.binding, source: `orders${index % 50}` } }),
      })),
    })),
  })),
};
bench('100 sheets over 50 datasets with 1,000 rows each', {
  run: () => {
    // A new outer array for each run makes each part a new reply, though its rows are the same
    // arrays.
    const own = parts.map((part, index) => [`orders${index}`, data(part.slice()).orders!] as const);
    return processReportToSpreadData(manySheets, Object.fromEntries(own), {});
  },
  baseline: () => JSON.parse(partsText),
  rounds: 5,
  goal: 'at most 4 times as long as JSON.parse of the rows',
});

const fewRows = rows.slice(0, 10_000);
const fewText = JSON.stringify(fewRows);
/**
 * The template is parsed once, outside the measured time; finding the rows, analysis, expansion
 * and output are inside it.
 */
const [model] = parse(template).sheets;
bench('10,000 such rows as stored records', {
  run: () => {
    const store = resolve(model!, data(fewRows), {});
    const output = { model: model!, v2Sheet: template.sheets[0]!, metadata: {}, isFirst: true };
    return gridToSpreadData(expandSheet(model!, analyze(model!).plans, store, new ReportFormulas([])), {
      ...output,
      budget: { cells: Number.POSITIVE_INFINITY },
    });
  },
  baseline: () => JSON.parse(fewText),
  goal: 'at most 80 ms',
});

figure('memory of 100,000 expanded rows', {
  measure: () => {
    // `measure` needs `collectGarbage`, which is declared further down, so it can't run before the
    // module has got past that line.
    const before = usedMemory();
    const own: CellValue[][] = JSON.parse(text);
    const withRows = usedMemory();
    const sheets = processReportToSpreadData(template, data(own), {});
    const added = usedMemory() - withRows;
    // If the rows take 40 MB and the sheets add 8, this tells 0.20.
    return `${(added / (withRows - before)).toFixed(2)} x the rows' own, ${sheets[0]!.rows.len} rows`;
  },
  goal: "at most a quarter of the rows' own",
});

/** Node collects garbage on demand only when asked to before. */
setFlagsFromString('--expose_gc');
/**
 * The flag adds `gc` to contexts that are made after it is set, hence a new context, and hence
 * this order.
 */
const collectGarbage: () => void = runInNewContext('gc');

function usedMemory(): number {
  collectGarbage();
  // Freed buffers only leave the count when the next collection begins.
  collectGarbage();
  // The contents of typed arrays, such as row orders, lie outside the heap that `heapUsed` counts.
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return heapUsed + arrayBuffers;
}

const dossiers = sketch(
  { A1: list('name'), B1: list('amount'), C1: { formula: '=B1/B2', expansion: 'down' }, B2: '=SUM(B1)' },
  { groups: [{ range: 'A1:C2', repeat: { isRepeat: true, repeatKey: 'customer' } }] },
);
/**
 * The three records of a customer lie far apart: with 8,000 customers, C0 has rows 0, 8000 and
 * 16000.
 */
const bills = (customers: number) =>
  Array.from({ length: customers * 3 }, (_, row) => ({
    customer: `C${row % customers}`,
    name: `N${row}`,
    amount: row,
  }));
/**
 * Twice the customers should take about twice as long. Work that grew with their square would take
 * four times as long and miss the goal.
 */
const [many, half] = [bills(8000), bills(4000)];
bench('a list of its own for each of 8,000 customers', {
  run: () => expand(dossiers, many),
  baseline: () => expand(dossiers, half),
  rounds: 3,
  goal: 'at most 2.5 times as long as for 4,000',
});

/** A report over a million rows, as it is opened and read. */
const million = () => {
  const cells: CellValue[][] = [];
  // Parses the text anew for each part, since rows pushed twice would share their memory and make
  // the rows' own share too small.
  for (let part = 0; part < 10; part++) for (const row of JSON.parse(text)) cells.push(row);
  return cells;
};

figure('the first 60 of 1,000,000 rows', {
  measure: () => {
    const parsing = performance.now();
    const own = million();
    const parsed = performance.now();
    // What parsing and the measurements before have left would be cleared away while the report opens.
    collectGarbage();
    const start = performance.now();
    const [sheet] = processReportToSpreadData(template, data(own), {});
    for (let row = 0; row < 60; row++) sheet!.rowProvider!.getRow(row);
    const time = performance.now() - start;
    return `${time.toFixed(0)} ms, ${(time / (parsed - parsing)).toFixed(2)} x the JSON.parse`;
  },
  goal: 'at most half of their JSON.parse',
});

figure('1,000,000 rows from top to end', {
  measure: () => {
    const before = usedMemory();
    const own = million();
    const withRows = usedMemory();
    const [sheet] = processReportToSpreadData(template, data(own), {});
    const provider = sheet!.rowProvider!;
    const opened = usedMemory();
    const times = Array.from({ length: 200 }, (_, step) => {
      // Spreads 200 windows of 60 rows evenly: step 0 begins at the first row, and step 199 at
      // `rowCount - 60`, so that it ends with the last one.
      const first = Math.floor((step * (provider.rowCount - 60)) / 199);
      const start = performance.now();
      for (let row = first; row < first + 60; row++) provider.getRow(row);
      return performance.now() - start;
    }).sort((one, other) => one - other);
    const scrolled = usedMemory();
    const share = (bytes: number) => (bytes / (withRows - before)).toFixed(2);
    // The times are sorted, so the one at 100 is the median. The second share is what stays in
    // memory after scrolling.
    return `60 rows in ${times[100]!.toFixed(2)} ms; ${share(opened - withRows)} x the rows' memory, ${share(scrolled - opened)} x more at the end`;
  },
  goal: "at most 2 ms; at most a quarter of the rows' memory, and no more at the end",
});

const groups = sketch(
  {
    A1: by('customer', 'none'),
    B1: by('product', 'right'),
    A2: by('day'),
    B2: sum('amount', 'both'),
    A3: 'Sum',
    B3: { formula: '=SUM(B2)', expansion: 'right' },
  },
  { groups: [{ range: 'A1:B3', children: [{ range: 'A2:B3' }] }] },
);
/**
 * Each customer has 20 records, 50,000 rows apart, two for each of ten days. The two differ in
 * product: C0 has P0 and P2 on D0, from rows 0 and 500,000.
 */
const sales = {
  columnarRows: true as const,
  columns: ['customer', 'day', 'product', 'amount'],
  data: Array.from({ length: 1_000_000 }, (_, row): CellValue[] => [
    `C${row % 50_000}`,
    `D${Math.floor(row / 50_000) % 10}`,
    `P${(row * 7) % 3}`,
    row % 1000,
  ]),
};
figure('1,000,000 rows in 50,000 groups, each with a cross table', {
  measure: () => {
    const start = performance.now();
    const { rowProvider, rows: made } = expand(groups, { ...sales, data: sales.data.slice() });
    // Reads the last row alone, which stands behind all the other groups.
    rowProvider!.getRow(made.len - 1);
    return `${(performance.now() - start).toFixed(0)} ms for ${made.len} rows`;
  },
});
