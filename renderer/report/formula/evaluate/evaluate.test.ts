/*
 * Checks what formulas show, from the rows of expanded reports to references across sheets,
 * circles, caching and dataset reads. The report tests expand a template with rows, load the
 * record into a workbook and render its cells; the others mostly fill small sheets by hand. Rows
 * and columns count from 0, so row 0 and column 2 mean C1. LMFORMULAJS is one object shared by the
 * tests, so functions put there for a test are deleted again.
 */
import { expect, test, vi } from 'vitest';
import type { SheetCell, SheetRecord } from '../../../contracts/sheet';
import { expected, rawData, template } from '../../engine/fixtures/salesByRegion';
import { by, expand, list, sketch, sum, table } from '../../engine/fixtures/sketch';
import { processReportToSpreadData } from '../../engine/index';
import { sheetOf, workbookOf } from '../../grid/fixtures';
import type { DataProxy } from '../../grid/model/DataProxy';
import { invalidateFormulaCache, renderFormulaCell, renderFormulaText } from '../index';
import { LMFORMULAJS } from '../library';

/**
 * The cell must exist: the `!` silences the type checker but checks nothing at run time.
 */
const render = (sheet: DataProxy, row: number, col: number) =>
  renderFormulaCell(sheet, sheet.getCell(row, col)!, row, col, '');

/** What the cells of a column show, as far as they hold formulas. */
function column(record: SheetRecord, col: number): unknown[] {
  const [sheet] = workbookOf(record).datas as [DataProxy];
  // Headers and plain values drop out, so a place in the result counts formula cells and is not a
  // row number.
  return Array.from({ length: sheet.rows.len }, (_, row) => row)
    .filter((row) => String(sheet.getCell(row, col)?.text).startsWith('='))
    .map((row) => render(sheet, row, col));
}

// In the expected rows the first entry is skipped, and an array marks a computed cell with its
// number in second place. `Number` lets a result shown as text compare equal.
test('a grouped report computes what was worked out by hand', () => {
  const [sheet] = workbookOf(processReportToSpreadData(template, rawData, {})[0]!).datas as [DataProxy];
  for (const [row, [, ...cells]] of expected.entries()) {
    for (const [col, cell] of cells.entries()) {
      if (Array.isArray(cell)) expect(Number(render(sheet, row, col))).toBe(cell[1]);
    }
  }
});

/**
 * North has no amount. It counts as 0 in the results below, while its row stays in the list.
 */
const orders = table(`
  region amount code
  East   10     a1
  West   30     b2
  North  -      c3
`);
/**
 * The header takes row 0 and D2 grows down with the list, so column 3 holds one result for each
 * order.
 */
const perOrder = (formula: string) =>
  column(
    expand(
      sketch({
        A1: 'Region',
        A2: list('region'),
        B2: sum('amount'),
        C2: list('code'),
        D2: { formula, expansion: 'down' },
      }),
      orders,
    ),
    3,
  );

// A plain reference follows its row, while `[!0]` reaches the whole list: the shares are 10/40,
// 30/40 and 0/40.
test.each<[string, unknown[]]>([
  ['=A2&"-"&C2', ['East-a1', 'West-b2', 'North-c3']],
  ['=B2/SUM(B2[!0])', [0.25, 0.75, 0]],
  ['=B2*2+1', [21, 61, 1]],
  ['=ROW(B2)', [2, 3, 4]],
  ['=COUNTIF(A2[!0],A2)', [1, 1, 1]],
  ['=INDEX(A2:C2,1,3)', ['a1', 'b2', 'c3']],
  ['=B2[foo]', ['#REF!', '#REF!', '#REF!']],
])('%s in every row of a list', (formula, results) => {
  expect(perOrder(formula)).toEqual(results);
});

// The formulas stand in D3 to D6, below the list, where A2:C2 covers the three expanded rows. That
// gives 10+30+0 = 40 for the sum, the texts adding nothing.
test('a total finds the whole list as a table', () => {
  const lookups = ['=VLOOKUP("West",A2:C2,3,FALSE)', '=INDEX(A2:C2,3,1)', '=SUM(A2:C2)', '=ROWS(B2:C2)'];
  const cells = Object.fromEntries(lookups.map((formula, place) => [`D${place + 3}`, formula]));
  const record = expand(sketch({ A2: list('region'), B2: sum('amount'), C2: list('code'), ...cells }), orders);
  expect(column(record, 3)).toEqual(['b2', 'North', 40, 3]);
});

// 3000 is 7*428+4, so the codes 0 to 3 occur 429 times each. The rows form 1500 groups of two,
// with subtotals between them that split the counted area.
test('formulas that look through the same thousands of cells read them once, also between subtotals', () => {
  const rows = Array.from({ length: 3000 }, (_, place) => ({ group: place >> 1, code: place % 7 }));
  const cells = {
    A1: by('group'),
    B1: list('code'),
    C1: { formula: '=COUNTIF(B1[!0],B1)', expansion: 'down' as const },
    A2: 'sum',
    A3: 'all',
  };
  const [sheet] = workbookOf(expand(sketch(cells, { groups: [{ range: 'A1:C3' }] }), rows)).datas as [DataProxy];
  expect(render(sheet, 0, 2)).toBe(429);
  // The spy starts after the first result, so it counts what the second formula reads although its
  // criterion is another one. Fewer than 10 reads means that the list was kept.
  const read = vi.spyOn(sheet.reader, 'getCell');
  expect(render(sheet, 1, 2)).toBe(429);
  expect(read.mock.calls.length).toBeLessThan(10);
});

// The binding leads B1 to row 1, column 1, which holds 20, so the sum is 1+20 and not 1+2.
test('a formula that was changed since still finds its cells', () => {
  const binding = {
    source: '=A1+B1',
    refs: [{ kind: 'scalar', token: 'B1', templateRow: 0, templateCol: 1, runtimeKey: '1,1' }],
  };
  const [sheet] = workbookOf(
    sheetOf('Sheet', [
      [1, 2],
      [10, 20],
    ]),
  ).datas as [DataProxy];
  const current = { row: 0, col: 2, formulaBinding: binding } as Parameters<typeof renderFormulaText>[2];
  expect(renderFormulaText(sheet, '=A1+B1', current)).toBe(21);
  // The text no longer equals the bound source. The quoted B1 stays text, b1 still finds 20 in
  // spite of its small letter, and B10 is an empty cell of its own, not B1 with a 0 behind it.
  expect(renderFormulaText(sheet, '="B1"&b1&B10', current)).toBe('B120');
});

/**
 * Each key is the row and column a token leads to, counted from 0: '0,1' is B1.
 */
const bound = (text: string, ...keys: [token: string, runtimeKey: string][]): SheetCell => ({
  text,
  formulaBinding: {
    source: text,
    refs: keys.map(([token, runtimeKey]) => ({ kind: 'scalar', token, runtimeKey, templateRow: 0, templateCol: 0 })),
  },
});

test('formulas that lead back to themselves count as 0 where the circle closes', () => {
  const [sheet, other] = workbookOf(
    sheetOf('Sheet', [
      [bound('=B1+1', ['B1', '0,1']), bound('=A1+1', ['A1', '0,0'])],
      ['=A2+1', '=SUM(A2:B3)', '=Other!A1+1'],
      ['=A3'],
    ]),
    sheetOf('Other', [['=Sheet!C2+1']]),
  ).datas as [DataProxy, DataProxy];
  // A1 asks for B1, that for A1, and that for B1, which is being computed.
  expect(render(sheet, 0, 0)).toBe(3);
  // A2 finds 0 for itself, which leaves 0+1.
  expect(render(sheet, 1, 0)).toBe(1);
  // The area holds this very cell and A3, which names itself; both count as 0, so only the 1 of A2
  // remains.
  expect(render(sheet, 1, 1)).toBe(1);
  // The circle through the other sheet runs like that of A1 and B1: 0+1, then 2, then 3.
  expect(render(sheet, 1, 2)).toBe(3);
  expect(render(other, 0, 0)).toBeTypeOf('number');
});

// Following each path through thirty cells that name one another would grow beyond reach. Only the
// type is checked, as the number depends on where circles are cut.
test('thirty totals that all add up each other end at once', () => {
  const [sheet] = workbookOf(
    sheetOf(
      'Sheet',
      Array.from({ length: 30 }, () => ['=SUM(A1:A30)+1']),
    ),
  ).datas;
  expect(render(sheet as DataProxy, 0, 0)).toBeTypeOf('number');
});

// The last cell is asked for first, with no results kept yet, so one request has to work through a
// chain of 20,000 cells.
test('a running total may be as long as it likes', () => {
  const rows = Array.from({ length: 20_000 }, (_, row) => [1, row === 0 ? '=A1' : `=B${row}+A${row + 1}`]);
  const [sheet] = workbookOf(sheetOf('Sheet', rows)).datas as [DataProxy];
  expect(render(sheet, 19_999, 1)).toBe(20_000);
});

test.each<[string, unknown]>([
  ['=SUM(Jan:Mar!A1)', 6],
  ['=SUM(jan:MAR!A1:A2)', 66],
  ['=SUM(Mar:Jan!A1)', '#REF!'],
  ["='My ''Q'' sheet'!B2", 'x'],
  ['=销售!$A$1', 7],
  ['="Jan!A1"', 'Jan!A1'],
  ['=ROWS(Jan!A:A)', 2],
])('%s over the sheets of a workbook', (formula, result) => {
  // Jan, Feb and Mar hold 1, 2, 3 in A1 and 10, 20, 30 in A2, hence 6 and 6+60 = 66. A span of
  // sheets must follow their order, so Mar:Jan fails.
  const { datas } = workbookOf(
    ...['Jan', 'Feb', 'Mar'].map((name, place) => sheetOf(name, [[place + 1], [(place + 1) * 10]])),
    sheetOf("My 'Q' sheet", [[], ['', 'x']]),
    sheetOf('销售', [[7]]),
  );
  expect(renderFormulaText(datas[0]!, formula)).toBe(result);
});

test.each<[string, unknown]>([
  ['text', 'text'],
  ['=', ''],
  ['=1/3', '0.333333'],
  ['=100/7*7', 100],
  ['={1,2;3,4}', '1,2,3,4'],
  ['=FOO(1)+"a"', '=FOO(1)+"a"'],
  ['=SUM(1', '=SUM(1'],
  ['=BOOM()', '=BOOM()'],
])('%s shows its result, or its text where there is none', (formula, shown) => {
  const [sheet] = workbookOf(sheetOf('Sheet', [[]]), {}).datas;
  // Counted before BOOM is added, so the last check shows whether rendering left a function
  // behind.
  const before = Object.getOwnPropertyNames(LMFORMULAJS).length;
  LMFORMULAJS.BOOM = () => {
    throw new TypeError('boom');
  };
  try {
    expect(renderFormulaText(sheet!, formula)).toBe(shown);
  } finally {
    // Runs even when the expectation fails, so that later tests don't find BOOM.
    delete LMFORMULAJS.BOOM;
  }
  expect(Object.getOwnPropertyNames(LMFORMULAJS)).toHaveLength(before);
});

test('what a cell shows follows every change, and nothing else is computed twice', () => {
  let calls = 0;
  LMFORMULAJS.TALLY = (value: unknown) => {
    calls++;
    return value;
  };
  const { datas, ...workbook } = workbookOf(
    sheetOf('Sheet', [[5, '=TALLY(A1)', '=B1*2', '=NOW()', '=TALLY(1)+0*YEAR(D1)']]),
  );
  const [sheet] = datas as [DataProxy];
  // `calls` stands last because array entries are evaluated in order. C1 needs B1, and the one
  // call made for it also serves the two renders after it.
  expect([render(sheet, 0, 2), render(sheet, 0, 1), render(sheet, 0, 2), calls]).toEqual([10, 5, 10, 1]);
  sheet.setCellText(0, 0, 7);
  expect([render(sheet, 0, 2), calls]).toEqual([14, 2]);
  // The moment is another one each time, and so is what comes of it.
  render(sheet, 0, 4);
  render(sheet, 0, 4);
  // E1 doesn't call NOW itself but reads D1, which does, so both renders call TALLY: 2+2.
  expect(calls).toBe(4);
  // Given a sixth argument, the call computes B1 again instead of taking the kept result.
  expect(renderFormulaCell(sheet, sheet.getCell(0, 1)!, 0, 1, '', () => 1)).toBe(7);
  expect(calls).toBe(5);
  invalidateFormulaCache(sheet.spreadsheet!);
  expect([render(sheet, 0, 1), calls, workbook.getSheetByName('sheet')]).toEqual([7, 6, sheet]);
  delete LMFORMULAJS.TALLY;
});

/**
 * Made anew for each test, since rows and revision get changed. Only the third row has the field
 * 备注.
 */
const dataset = () => ({
  name: '订单',
  oname: 'orders',
  revision: 1 as number | undefined,
  rows: [
    { 地区: '华东', 金额: 10 },
    { 地区: '华南', 金额: 20 },
    { 地区: '华东', 金额: 40, 备注: 'x' },
  ],
});

// Rows count from 1, and a range that runs past the end stops at the last row. A single row
// outside 1 to 3 gives #REF!, a malformed row or range #VALUE!. The SUMIFS adds the rows whose
// region equals A1: 10+40.
test.each<[string, unknown]>([
  ['=SUM(GETFIELD("订单","金额"))', 70],
  ['=GETFIELD("ORDERS","金额",1)', 10],
  ['=GETFIELD("订单","金额","2-2")', 20],
  ['=GETFIELD("订单","金额",-2)', '20,40'],
  ['=GETFIELD("订单","金额","2-")', '20,40'],
  ['=GETFIELD("订单","金额","2-9")', '20,40'],
  ['=GETFIELD("订单","地区, 金额",1)', '华东,10'],
  ['=COUNTA(GETFIELD("订单","备注"))', 1],
  ['=SUMIFS(GETFIELD("订单","金额"),GETFIELD("订单","地区"),A1)', 50],
  ['=GETFIELD("订单","金额",0)', '#REF!'],
  ['=GETFIELD("订单","金额",4)', '#REF!'],
  ['=GETFIELD("订单","金额",2.5)', '#VALUE!'],
  ['=GETFIELD("订单","金额","3-1")', '#VALUE!'],
  ['=GETFIELD("订单","价格")', '#REF!'],
  ['=GETFIELD("订单","")', '#VALUE!'],
  ['=GETFIELD("库存","金额")', '#NAME?'],
])('%s', (formula, result) => {
  const workbook = workbookOf(sheetOf('Sheet', [['华东']]));
  Object.assign(workbook, { formulaDatasets: [dataset()], formulaDatasetRevision: 1 });
  expect(renderFormulaText(workbook.datas[0]!, formula)).toBe(result);
});

test('new rows show with their revision; without one they are read each time', () => {
  const orders = dataset();
  const workbook = workbookOf(sheetOf('Sheet', [['=SUM(GETFIELD("订单","金额"))', '=A1+1']]));
  Object.assign(workbook, { formulaDatasets: [orders], formulaDatasetRevision: 1 });
  const [sheet] = workbook.datas as [DataProxy];
  const shown = () => [render(sheet, 0, 0), render(sheet, 0, 1)];
  expect(shown()).toEqual([70, 71]);
  orders.rows[0]!.金额 = 0;
  // The amount has changed but the revision hasn't, so the kept results still show.
  expect(shown()).toEqual([70, 71]);
  orders.revision = 2;
  // A new number on the workbook makes `cacheOf` start an empty cache, so B1 follows too, though
  // it names no dataset: 0+20+40, then 61.
  Object.assign(workbook, { formulaDatasetRevision: 2 });
  expect(shown()).toEqual([60, 61]);
  Object.assign(workbook, { formulaDatasetRevision: undefined });
  orders.revision = undefined;
  expect(shown()).toEqual([60, 61]);
  orders.rows[1]!.金额 = 0;
  expect(shown()).toEqual([40, 41]);
});
