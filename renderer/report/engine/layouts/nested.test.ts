/*
 * Lays out small template sheets over order records and checks what groups within groups produce.
 * A case builds cells and groups with `sketch`, runs them through `expand` with its data, and
 * compares printed lines, merges or formula bindings with values worked out by hand. Printed
 * formulas keep the text of the template, so `references` is needed to tell which output cells
 * they are bound to. The tests share one table of six orders, except that the last generates its
 * own records and adds up the expected totals independently of the layout. Cell names in the
 * expectations count rows from one, row indexes from zero.
 */
import { expect, test } from 'vitest';
import type { RawRows, TemplateSheet } from '../../../contracts/reportTemplate';
import type { CellValue, FormulaReference, SheetRecord } from '../../../contracts/sheet';
import { cellName, parseCellKey } from '../../../kernel/cells/addresses';
import { by, expand, list, shown, sketch, sum, table } from '../fixtures/sketch';

/**
 * The amounts are powers of two, so a sum tells exactly which orders are in it: 58 is 2 + 8 + 16 +
 * 32, all of East, and 5 is 1 + 4, all of West. Rows are out of order on purpose of grouping: Bari
 * comes before Aden here but after it in the sheet.
 */
const orders = table(`
  region city product amount
  West   Cork Pens    1
  East   Bari Pens    2
  West   Cork Desks   4
  East   Aden Pens    8
  East   Bari Desks   16
  East   Bari Pens    32
`);
const merged = { merge: true };

/**
 * A set gives all its keys and a scalar its single one. Other kinds, such as the literal number
 * behind `=&A1`, point to no cell and give an empty list, so such a formula appears in
 * `references` with an empty string.
 */
const keysOf = (reference: FormulaReference) =>
  reference.kind === 'set' ? reference.runtimeKeys : reference.kind === 'scalar' ? [reference.runtimeKey] : [];
const addressOf = (key: string) => {
  const { row, col } = parseCellKey(key);
  return cellName(row, col);
};
/** What the formulas of a sheet refer to, by their cell. */
const references = ({ rows }: SheetRecord): Record<string, string> =>
  Object.fromEntries(
    Array.from({ length: rows.len }, (_, row) =>
      Object.entries(rows[row]!.cells).flatMap(([col, { formulaBinding }]) =>
        formulaBinding
          ? [[cellName(row, Number(col)), formulaBinding.refs.flatMap(keysOf).map(addressOf).join(' ')]]
          : [],
      ),
    ).flat(),
  );

// The outer group repeats rows 2 to 6 for each region and the inner one lists cities in row 4,
// while rows 1 and 7 stand once. Both regions share the product columns, which is why column C of
// the template ends up in D.
test('each region has a table of its cities by products, and formulas stay in their own region', () => {
  const record = expand(
    sketch(
      {
        A1: 'Report',
        A2: by('region', 'none'),
        B2: sum('amount', 'none'),
        A3: 'City',
        B3: by('product', 'right'),
        C3: 'Share',
        A4: by('city'),
        B4: sum('amount', 'both'),
        C4: { formula: '=SUM(B4)/C5', expansion: 'down' },
        A5: 'Sum',
        B5: { formula: '=SUM(B4)', expansion: 'right' },
        C5: '=SUM(B4)',
        A6: 'Average',
        B6: sum('amount', 'right', { aggregate: 'avg' }),
        A7: 'End',
        B7: {},
        C7: '=SUM(B4)',
      },
      { groups: [{ range: 'A1:C7', children: [{ range: 'A3:C5' }] }], merges: ['A1:C1'] },
    ),
    orders,
  );
  // East's Pens are 8 in Aden and 2 + 32 in Bari, so their average over three orders is 42 / 3 =
  // 14; averaging the two city totals would give 21.
  expect(shown(record)).toEqual([
    'Report - - -',
    'East 58 - -',
    'City Desks Pens Share',
    'Aden - 8 =SUM(B4)/C5',
    'Bari 16 34 =SUM(B4)/C5',
    'Sum =SUM(B4) =SUM(B4) =SUM(B4)',
    // Of orders, not of the cities' totals.
    'Average 16 14 -',
    'West 5 - -',
    'City Desks Pens Share',
    'Cork 4 1 =SUM(B4)/C5',
    'Sum =SUM(B4) =SUM(B4) =SUM(B4)',
    'Average 4 1 -',
    'End 20 43 =SUM(B4)',
  ]);
  // A reference to B4 widens to both product columns beside a city (D4) and to the cities of its
  // own column below them (B6). D13 stands outside the repeated rows and reaches the cities of
  // both regions, without their Sum and Average rows.
  expect(references(record)).toEqual({
    D4: 'B4 C4 D6',
    D5: 'B5 C5 D6',
    B6: 'B4 B5',
    C6: 'C4 C5',
    D6: 'B4 C4 B5 C5',
    D10: 'B10 C10 D11',
    B11: 'B10',
    C11: 'C10',
    D11: 'B10 C10',
    D13: 'B4 C4 B5 C5 B10 C10',
  });
  // The title's merge covered three template columns and grows by one, because the product column
  // is written twice.
  expect(record.merges).toEqual(['A1:D1']);
  // Zero-based rows with both ends included: East fills 1 to 6 and West 7 to 11. The title in row
  // 0 and End in row 12 belong to neither.
  expect(record.groupPagingRanges!.map(({ startRow, endRow }) => [startRow, endRow])).toEqual([
    [1, 6],
    [7, 11],
  ]);
});

// Both ways of repeating the rows must give the same bindings: `more` either adds an inner group
// or repeats the single group by region.
test.each<[string, object]>([
  ['within a group', { children: [{ range: 'A3:C3' }] }],
  ['in a region that is repeated', { repeat: { isRepeat: true, repeatKey: 'region' } }],
])('the value before is looked for %s', (_, more) => {
  const record = expand(
    sketch(
      {
        A1: by('region', 'none'),
        A3: by('product'),
        B3: sum('amount'),
        C3: { formula: '=B3[A3:-1]+&A3', expansion: 'down' },
      },
      { groups: [{ range: 'A1:C3', ...more }] },
    ),
    orders,
  );
  // The four entries are the product lines in C3, C4, C7 and C8. The first of each region has no
  // value before it, so C7 must not reach back to B4 in the region above.
  expect(Object.values(references(record))).toEqual(['', 'B3', '', 'B7']);
});

test('groups are numbered, and look back at the one before', () => {
  const record = expand(
    sketch(
      {
        A1: by('region'),
        B1: by('product'),
        C1: sum('amount'),
        D1: { formula: '=&A1', expansion: 'down' },
        E1: { formula: '=C1[A1:-1]', expansion: 'down' },
        A2: '=&A1',
        B2: 'all',
      },
      { groups: [{ range: 'A1:E2', children: [{ range: 'B1:E1' }] }] },
    ),
    orders,
  );
  // Each region takes three rows, two products and the row below them. The number must be the same
  // on all three, whether it comes from D1 beside a product or from A2 beneath.
  const numbers = [0, 1, 2, 3, 4, 5].map((row) => {
    const [reference] = Object.values(record.rows[row]!.cells).findLast(({ formula }) => formula === '=&A1')!
      .formulaBinding!.refs;
    // A reference of another kind yields false here, which cannot equal a number, so the
    // comparison fails instead of passing unnoticed.
    return reference?.kind === 'literal' && reference.value;
  });
  expect(numbers).toEqual([1, 1, 1, 2, 2, 2]);
  // Only part of the object is matched, since the `=&A1` formulas are bound too and add entries
  // with empty strings. Stepping back one region keeps the place within it: E4, West's first
  // product, takes C1, and E5 takes C2.
  expect(references(record)).toMatchObject({ E1: '', E2: '', E4: 'C1', E5: 'C2' });

  // The same where the region stands above its products.
  const below = expand(
    sketch(
      {
        A1: by('region', 'none'),
        A2: by('product'),
        B2: sum('amount'),
        C2: { formula: '=B2[A1:-1]', expansion: 'down' },
      },
      { groups: [{ range: 'A1:C2', children: [{ range: 'A2:C2' }] }] },
    ),
    orders,
  );
  // The region now has a row of its own, so East fills rows 1 to 3 and West 4 to 6; C5 therefore
  // looks back three rows to B2.
  expect(references(below)).toEqual({ C2: '', C3: '', C5: 'B2', C6: 'B3' });
});

test('groups nest to any depth; a value beside inner rows stands once for all of them', () => {
  const record = expand(
    sketch(
      {
        A1: by('region', 'down', merged),
        B1: by('city', 'down', merged),
        C1: list('product'),
        D1: list('amount'),
        C2: 'city',
        D2: sum('amount', 'none'),
        B3: 'region',
        D3: {},
        A4: 'all',
        D4: {},
      },
      { groups: [{ range: 'A1:D4', children: [{ range: 'B1:D2', children: [{ range: 'C1:D1' }] }] }] },
    ),
    orders,
  );
  // Listed fields keep a line per order, so Bari shows Pens twice, with 2 and 32. The empty D3 and
  // D4 are filled with the totals of their level: 58 and 5 for the regions, 63 for all.
  expect(shown(record)).toEqual([
    'East Aden Pens 8',
    '- - city 8',
    'East Bari Pens 2',
    'East Bari Desks 16',
    'East Bari Pens 32',
    '- - city 50',
    '- region - 58',
    'West Cork Pens 1',
    'West Cork Desks 4',
    '- - city 5',
    '- region - 5',
    'all - - 63',
  ]);
  // A merge runs on over rows below whose cell in that column is free. Bari's three orders and its
  // city row give B3:B6, where the text "region" in B7 ends it; column A is free there, so East
  // reaches A7.
  expect(record.merges).toEqual(['A1:A7', 'B1:B2', 'B3:B6', 'A8:A11', 'B8:B10']);
});

/**
 * `targetGroup` is matched with the label of the groups below; a target that names another range
 * leaves the totals as they are without paging.
 */
const invoices = { type: 3, targetGroup: 'Invoice' } as const;

// The last case pages by region as well, but its inner group has a Sum row of its own. The total
// behind it then counts as that of the whole report and stands once.
test.each<[string, TemplateSheet['paging'], string, string[]]>([
  ['the report', undefined, 'A2:C2', ['Total 63 B2 B3 B5 B6']],
  ['each region that has pages of its own', invoices, 'A2:C2', ['Total 58 B2 B3', 'Total 5 B7 B8']],
  [
    'the report where another group begins the pages',
    { ...invoices, targetGroup: 'E1:F2' },
    'A2:C2',
    ['Total 63 B2 B3 B5 B6'],
  ],
  ['the report behind those of the regions', invoices, 'A2:C3', ['Total 63 B2 B3 B6 B7']],
])('a total whose label stands first is that of %s', (_, paging, inner, expected) => {
  const record = expand(
    sketch(
      {
        ...{ A1: 'Region', B1: by('region', 'none'), A2: by('product'), B2: sum('amount') },
        ...(inner === 'A2:C3' && { A3: 'Sum', B3: {} }),
        ...{ A4: 'Total', B4: sum('amount', 'none'), C4: '=SUM(B2)' },
      },
      { groups: [{ range: 'A1:C4', label: 'Invoice', children: [{ range: inner }] }], paging },
    ),
    orders,
  );
  const places = references(record);
  // The formula's text is replaced by the cells it is bound to, so one string checks the value and
  // the references together. Lines count from zero and cell names from one, hence `row + 1`.
  const totals = shown(record).flatMap((line, row) =>
    line.startsWith('Total') ? line.replace('=SUM(B2)', places[`C${row + 1}`]!) : [],
  );
  expect(totals).toEqual(expected);
});

test('each invoice has the terms that stand below its total, also with borders', () => {
  const total = { A3: 'Total', B3: {}, A4: 'Terms', C4: {} };
  const cells = { A1: by('region', 'none'), A2: by('product'), B2: sum('amount'), ...total };
  const groups = [{ range: 'A1:C4', label: 'Invoice', children: [{ range: 'A2:B2' }] }];
  const below = (paging?: TemplateSheet['paging'], more: object = {}, merges: string[] = []) =>
    shown(expand(sketch({ ...cells, ...more }, { groups, paging, merges }), orders)).filter((line) => /^T/.test(line));
  expect(below(invoices)).toEqual(['Total 58 -', 'Terms - -', 'Total 5 -', 'Terms - -']);
  // Without paging the blank B3 still gives each region its total, but the terms move behind all
  // regions and stand once.
  expect(below()).toEqual(['Total 58 -', 'Total 5 -', 'Terms - -']);
  const merged = below(invoices, { B4: {} }, ['A4:C4']);
  // Both labels have five letters. Cutting the lines there leaves out what the merged cells beside
  // them print.
  expect(merged.map((line) => line.slice(0, 5))).toEqual(['Total', 'Terms', 'Total', 'Terms']);
});

// The expected strings hold one word per output row. A row below the first total repeats on each
// page if it works out something else, such as a tax, while a second total of the amounts stands
// once, after the last region.
test.each<[string, TemplateSheet['paging'], object, string]>([
  ['each page', invoices, {}, 'East East East East 58 West West 5'],
  ['the report', undefined, {}, 'East East East East West West 63'],
  [
    'each page, with the texts below it',
    invoices,
    { A3: 'Terms', A4: 'Bank' },
    'East East East East 58 Terms Bank West West 5 Terms Bank',
  ],
  [
    'each page, with its tax and what is to be paid',
    invoices,
    { A3: 'Tax', C3: '=ROUND(C2*0.06,2)', A4: 'To pay', C4: '=SUM(C2:C3)' },
    'East East East East 58 Tax To pay West West 5 Tax To pay',
  ],
  [
    'each page, with other figures and names',
    invoices,
    {
      ...{ A3: 'Tax', C3: '=ROUND(SUM(C1)*0.06,2)', A4: 'City', C4: by('city', 'none') },
      ...{ A5: 'Weight', C5: '=SUM(D1)', A6: 'Boxes', C6: '=SUM(E1)' },
      ...{ A7: 'Words', C7: '=TEXT(SUM(C1),"0")', A9: 'Terms' },
    },
    'East East East East 58 Tax City Weight Boxes Words  Terms West West 5 Tax City Weight Boxes Words  Terms',
  ],
  [
    'each page, and that of all on the last, also when worked out',
    invoices,
    { C2: '=SUM(C1)/100', A3: 'All', C3: '=SUM(C1)/100' },
    'East East East East =SUM(C1)/100 West West =SUM(C1)/100 All',
  ],
  ...['=SUM(C2)', '=SUM(C1)', '="All: "&SUM(C1[!0])', sum('amount', 'none')].map(
    (all): [string, typeof invoices, object, string] => [
      'each page, and that of all on the last',
      invoices,
      { A3: 'All', C3: all },
      'East East East East 58 West West 5 All',
    ],
  ),
])('a list of invoices with a single total has that of %s', (_, paging, texts, expected) => {
  const cells = {
    A1: by('region'),
    B1: list('city'),
    C1: list('amount'),
    B2: 'Total',
    C2: sum('amount', 'none'),
    ...texts,
  };
  // The group must reach down to the lowest added row: a cell A9 gives the range A1:C9. Row 2 is
  // the least, as the total stands there. Dropping one character for the column only works for
  // columns of a single letter.
  const last = Math.max(2, ...Object.keys(texts).map((name) => Number(name.slice(1))));
  const groups = [{ range: `A1:C${last}`, label: 'Invoice', noAggregate: true }];
  const { rows } = expand(sketch(cells, { groups, paging }), orders);
  const lines = Array.from({ length: rows.len }, (_, row) => rows[row]!.cells);
  // Column A names the row, and where it has no text the amount in column C does, as for the total
  // 58. A row with neither leaves an empty word, which explains the double space before Terms.
  expect(lines.map(({ 0: first, 2: amount }) => first?.text ?? amount?.text).join(' ')).toBe(expected);
});

test('two inner groups follow one another, each with its own filter; without data their rows stand once', () => {
  const sheet = sketch(
    {
      A1: by('region', 'none'),
      A2: by('city'),
      B2: sum('amount'),
      A3: by('product'),
      B3: sum('amount'),
      A4: 'cheap',
      B4: sum('amount', 'none'),
    },
    {
      groups: [
        {
          range: 'A1:B4',
          children: [{ range: 'A2:B2' }, { range: 'A3:B4', filter: { field: 'amount', operator: '<', value: 2 } }],
        },
      ],
    },
  );
  // None of East's orders is below 2, so its filtered group has no product line and its closing
  // row no sum, while the cities beside it still count all orders.
  expect(shown(expand(sheet, orders))).toEqual([
    'East -',
    'Aden 8',
    'Bari 50',
    'cheap ',
    'West -',
    'Cork 5',
    'Pens 1',
    'cheap 1',
  ]);
  // With no records at all, the rows of both inner groups are written once without values. The
  // region's own row is left out, so three lines remain instead of four.
  expect(shown(expand(sheet, { orders: { columnarRows: true, columns: ['region'], data: [] } }))).toEqual([
    '- -',
    '- -',
    'cheap -',
  ]);
});

/**
 * Stands in a key for a field that is summed over. It cannot clash with data, whose names start
 * with R, C or P or are gaps.
 */
const ALL = '*';

/** Orders with gaps in every column, and what a table of them must show. */
function gappyOrders(count: number) {
  // Gives the same scattered numbers from 0 to `size - 1` on every run. The unsigned shift keeps
  // them from being negative. For the first of 200 rows, 7919 >>> 7 is 61 and 61 % 5 is 1, so it
  // has a region: 104729 >>> 7 is 818, and 818 % 10 gives R8.
  const pick = (row: number, step: number, size: number) => (Math.imul(row + 1, step) >>> 7) % size;
  const rows = Array.from({ length: count }, (_, row): CellValue[] => [
    pick(row, 7919, 5) ? `R${pick(row, 104729, Math.ceil(count / 20))}` : null,
    pick(row, 1299709, 7) ? `C${pick(row, 15485863, 9)}` : '',
    pick(row, 32452843, 6) ? `P${pick(row, 49979687, 3)}` : null,
    pick(row, 67867967, 4) ? pick(row, 86028121, 100) : null,
  ]);
  const totals = new Map<string, number>();
  for (const [region, city, product, amount] of rows) {
    // Each order counts three times: for its city's line, for the sum of its region and for the
    // row of all.
    for (const key of [
      [region, city, product],
      [region, ALL, product],
      [ALL, ALL, product],
    ]) {
      const text = key.map((part) => part ?? '').join('|');
      // A missing amount adds 0 but still creates the key, so a combination that has only gaps is
      // expected as 0, not as absent.
      totals.set(text, (totals.get(text) ?? 0) + Number(amount ?? 0));
    }
  }
  const data: RawRows = { columnarRows: true, columns: ['region', 'city', 'product', 'amount'], data: rows };
  return { data, totals };
}

test.each([200, 60_000])('every number of %i orders with gaps is the one of its own records', (count) => {
  const { data, totals } = gappyOrders(count);
  const record = expand(
    sketch(
      {
        A1: by('region', 'none'),
        B1: by('product', 'right'),
        A2: by('city'),
        B2: sum('amount', 'both'),
        A3: 'sum',
        B3: {},
        A4: 'all',
        B4: {},
      },
      { groups: [{ range: 'A1:B4', children: [{ range: 'A2:B3' }] }] },
    ),
    data,
  );
  // The two counts must take different ways, so that the loop below reads rows from the sheet in
  // one run and from `rowProvider` in the other.
  expect(record.rowProvider !== undefined).toBe(count > 10_000);
  const found = new Map<string, number>();
  let region: CellValue;
  let products: CellValue[] = [];
  for (let row = 0; row < record.rows.len; row++) {
    const { cells } = (record.rowProvider?.getRow(row) ?? record.rows[row])!;
    const [name, ...values] = Array.from({ length: record.cols.len }, (_, col) => cells[col]?.text);
    const templateRow = record.or?.[row] ?? record.rowProvider!.getTemplateRow(row);
    // Template row 0 carries the region and the product names. They are kept for the rows that
    // follow, which show neither.
    if (templateRow === 0) {
      region = name;
      products = values;
      continue;
    }
    // Indexed by template row: 1 is a city's line, 2 the region's sum, 3 the row of all. Entry 0
    // only fills the place, as that row has been handled above.
    const [outer, inner] = [undefined, [region, name], [region, ALL], [ALL, ALL]][templateRow]!;
    values.forEach((value, place) => {
      // No record has this combination, so `totals` has no key for it either; storing 0 would make
      // the maps differ.
      if (value === null) return;
      found.set([outer, inner, products[place]].map((part) => part ?? '').join('|'), Number(value));
    });
  }
  expect(found).toEqual(totals);
});
