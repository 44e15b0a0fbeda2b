/*
 * Times formula cells on sheets built in memory: sums, conditional sums over a dataset, a running
 * total, shares, ranks, totals below a long report, and the display of computed values. The sheets
 * are built when the module loads, outside the runs. A run that is about computing first clears
 * the sheet's formula cache or raises the dataset's revision and then renders; the last bench does
 * neither, as it shows its cells once more.
 */
import { bench } from '../../../e2e/kit/bench';
import { cellName } from '../../kernel/cells/addresses';
import { expand, list, sketch } from '../engine/fixtures/sketch';
import { shownText } from '../grid/cells/cellText';
import { randomFrom, sheetOf, workbookOf } from '../grid/fixtures';
import type { DataProxy } from '../grid/model/DataProxy';
import { invalidateFormulaCache, renderFormulaCell } from './index';

/**
 * Rows count from 0 here and from 1 in the formulas, so a line writes its own row as row + 1.
 */
const sheetWith = (rows: number, line: (row: number) => unknown[]): DataProxy =>
  workbookOf(
    sheetOf(
      'Sheet',
      Array.from({ length: rows }, (_, row) => line(row)),
    ),
  ).datas[0]!;

const render = (sheet: DataProxy, row: number, column: number) =>
  renderFormulaCell(sheet, sheet.reader.getCell(row, column)!, row, column, '');

function renderColumn(sheet: DataProxy, column: number): unknown {
  let last: unknown;
  for (let row = 0; row < sheet.reader.rowCount; row++) last = render(sheet, row, column);
  return last;
}

const COLUMNS = 100;
const numbers = Array.from({ length: COLUMNS }, (_, column) => column + 0.5);
/**
 * Row 0 gets =SUM(A1:CV1) in column 100, right behind its numbers in columns 0 to 99.
 */
const sums = sheetWith(10_000, (row) => [...numbers, `=SUM(A${row + 1}:${cellName(row, COLUMNS - 1)})`]);
bench('10,000 cells, each a SUM over 100 others', {
  run: () => {
    invalidateFormulaCache(sums);
    return renderColumn(sums, COLUMNS);
  },
  // Reads and adds the same million cells, 10,000 rows of 100, without any formula.
  baseline: () => {
    let all = 0;
    for (let row = 0; row < sums.reader.rowCount; row++) {
      for (let column = 0; column < COLUMNS; column++) all += Number(sums.reader.getCell(row, column)?.text);
    }
    return all;
  },
  goal: 'at most 20 times as long',
});

const REGIONS = ['华东', '华南', '华北', '西南', '华中'];
const random = randomFrom(3);
const orders = {
  name: '订单',
  revision: 1,
  rows: Array.from({ length: 100_000 }, (_, row) => ({
    地区: REGIONS[random(5)],
    客户: `客户${row % 1000}`,
    金额: random(1000),
  })),
};
/**
 * Since 1000 is a multiple of 5, a customer comes with the same region each time: rows 7 and 1007
 * both ask for 客户7 in 华北. The 5,000 cells thus ask for 1,000 different pairs.
 */
const report = sheetWith(5000, (row) => [
  `客户${row % 1000}`,
  `=SUMIFS(GETFIELD("订单","金额"),GETFIELD("订单","客户"),A${row + 1},GETFIELD("订单","地区"),"${REGIONS[row % 5]}")`,
]);
Object.assign(report.spreadsheet!, { formulaDatasets: [orders] });

bench('5,000 SUMIFS cells over 100,000 rows that are new', {
  run: () => {
    // The rows stay the same objects; the new revision, passed on to the spreadsheet, is what
    // marks them as changed.
    orders.revision++;
    report.spreadsheet!.formulaDatasetRevision = orders.revision;
    return renderColumn(report, 1);
  },
  baseline: () => {
    let sum = 0;
    for (const row of orders.rows) if (row.客户 === '客户7' && row.地区 === '华东') sum += row.金额;
    const totals = new Map<string, number>();
    for (const { 客户, 地区, 金额 } of orders.rows) {
      const key = `${客户} ${地区}`;
      totals.set(key, (totals.get(key) ?? 0) + 金额);
    }
    return sum === totals.get('客户7 华东');
  },
  rounds: 5,
  goal: 'at most 8 times one scan and the grouping of the rows',
});

/**
 * B1 is =A1 and B2 is =B1+A2, so the one cell rendered, B20000, rests on all 19,999 formulas above
 * it.
 */
const total = sheetWith(20_000, (row) => [row, row === 0 ? '=A1' : `=B${row}+A${row + 1}`]);
bench('the last row of a running total over 20,000 rows', {
  run: () => {
    invalidateFormulaCache(total);
    return render(total, 19_999, 1);
  },
  goal: 'at most 50 ms',
});

/**
 * Each row names the same range; adding it up anew for each would take 400 million additions.
 */
const shares = sheetWith(20_000, (row) => [row, `=A${row + 1}/SUM(A$1:A$20000)`]);
bench('the share of a total on each of 20,000 rows', {
  run: () => {
    invalidateFormulaCache(shares);
    return renderColumn(shares, 1);
  },
  goal: 'at most 100 ms',
});

const ranks = sheetWith(20_000, (row) => [row, `=RANK(A${row + 1},A$1:A$20000)`]);
bench('the rank of each of 20,000 rows', {
  run: () => {
    invalidateFormulaCache(ranks);
    return renderColumn(ranks, 1);
  },
  goal: 'at most 100 ms',
});

const wide = Array.from({ length: 20 }, (_, column) => `f${column}`);
const letters = wide.map((_, column) => cellName(0, column).slice(0, -1));
const listed = expand(
  sketch(
    Object.fromEntries(
      letters.flatMap((letter, column) => [
        [`${letter}1`, list(`f${column}`)],
        [`${letter}2`, `=SUM(${letter}1)`],
      ]),
    ),
  ),
  {
    columnarRows: true,
    columns: wide,
    data: Array.from({ length: 100_000 }, (_, row) => wide.map((_, column) => row + column)),
  },
);
/**
 * The lists fill rows 0 to 99,999, which puts the totals in row 100,000.
 */
const long = workbookOf(listed).datas[0]!;
bench('20 totals below 100,000 rows of a report', {
  run: () => {
    invalidateFormulaCache(long);
    return wide.map((_, column) => render(long, 100_000, column));
  },
  rounds: 3,
  goal: 'at most 2 s',
});

const drawn = sheetWith(1000, (row) => [row, `=A${row + 1}/3`]);
const showColumn = (column: number) => {
  let last = '';
  for (let row = 0; row < 1000; row++) {
    const cell = drawn.getCell(row, column)!;
    last = shownText(drawn, cell, row, column, { decimal: 2, quantile: 1 }, () => ({
      TOTAL_PAGE: 1,
      CUR_PAGE: 1,
      $PARAM: [],
    })).text;
  }
  return last;
};
bench('1,000 computed cells shown once more', {
  run: () => showColumn(1),
  baseline: () => showColumn(0),
  goal: 'at most twice as long as plain numbers',
});
