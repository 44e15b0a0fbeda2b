/*
 * Checks the expansion of whole report templates against the sheets that should come out. A test
 * sketches a template by cell address, expands it over a small table and compares the lines that
 * `shown` gives, where "-" stands for a cell with nothing to show. Merges, row and column maps,
 * widths and tree marks are compared separately where they matter. Several tests share the tables
 * below, so a changed record there changes the expected numbers of many of them.
 */
import { expect, test } from 'vitest';
import { by, expand, list, report, shown, sketch, sum, table } from '../fixtures/sketch';
import { processReportToSpreadData } from '../index';

/**
 * Neither regions nor cities come sorted, so a test can tell sorted groups from the order of
 * appearance. The sums that return below are Aden 25, Bari 30, Cork 200 and Dover 100, hence East
 * 55, West 300 and 355 in all.
 */
const orders = table(`
  region city   quarter amount
  West   Dover  Q2      100
  East   Aden   Q1      20
  West   Cork   Q1      40
  East   Bari   Q2      30
  West   Cork   Q2      160
  East   Aden   Q2      5
`);

// Only template row 3 repeats, once for each of the four cities. F3 lies outside the region and
// doesn't expand, so it stands beside the first record only, while G3 expands downwards and keeps
// pace with the records.
test('a list of groups stands between its head and its totals', () => {
  const sheet = sketch(
    {
      A1: 'Sales',
      A2: 'Region',
      A3: by('region', 'down', { merge: true }),
      B3: by('city'),
      C3: sum('amount'),
      D3: sum('amount', 'down', { aggregate: 'count' }),
      A4: 'All',
      C4: sum('amount', 'none'),
      F3: 'beside',
      G3: { text: 'each', expansion: 'down' },
      A6: 'end',
    },
    { groups: [{ range: 'A2:D4' }], merges: ['A1:D1', 'A4:B4'] },
  );
  const record = expand(sheet, orders);
  expect(shown(record)).toEqual([
    'Sales - - - - - -',
    'Region - - - - - -',
    'East Aden 25 2 - beside each',
    'East Bari 30 1 - - each',
    'West Cork 200 2 - - each',
    'West Dover 100 1 - - each',
    'All - 355 - - - -',
    '- - - - - - -',
    'end - - - - - -',
  ]);
  // The region column merges over its two cities each time, and the template's A4:B4 moves down by
  // the three added rows to A7:B7.
  expect(record.merges).toEqual(['A1:D1', 'A3:A4', 'A5:A6', 'A7:B7']);
  // Maps each output row to its template row, both counted from 0: rows 2 to 5 all come from
  // template row 2, and the totals in row 6 from row 3.
  expect(record.or).toEqual({ 0: 0, 1: 1, 2: 2, 3: 2, 4: 2, 5: 2, 6: 3, 7: 4, 8: 5 });
});

// The count and the sum of `amount` would sort differently: by sum Bari with 30 would stand before
// Aden with 25, by count Aden with 2 leads.
test('a header sort follows what its column shows, also a count', () => {
  const cells = { A1: by('region'), B1: by('city'), C1: sum('amount', 'down', { aggregate: 'count' }) };
  const sheet = sketch(cells, { groups: [{ range: 'A1:C1', sort: [{ field: 'amount', direction: 'desc' }] }] });
  expect(shown(expand(sheet, orders))).toEqual(['East Aden 2', 'East Bari 1', 'West Cork 2', 'West Dover 1']);
  // Without the region cell the cities are sorted across regions. Bari and Dover tie at a count of
  // 1 and Dover comes last; by sum the last would be Aden. Column A stays in place, though empty.
  const [last] = shown(expand({ ...sheet, rows: [{ index: 0, cells: sheet.rows![0]!.cells.slice(1) }] }, orders)).slice(
    -1,
  );
  expect(last).toBe('- Dover 1');
});

test('a list keeps the order that its cells ask for, also where its group has a rule without a field', () => {
  const cells = { A1: list('city'), B1: list('amount', 'down', { sort: 'desc' }) };
  const sorted = (sort?: { field: string; direction: 'asc' }[]) =>
    shown(expand(sketch(cells, { groups: [{ range: 'A1:B1', sort }] }), orders));
  // A rule with an empty field and an empty list of rules must both count as no rule at all, or
  // they would override the descending order that the amount cell asks for.
  expect(sorted([{ field: '', direction: 'asc' }])).toEqual(sorted());
  expect(sorted([])).toEqual(sorted());
});

// The product Desk stands in three rows running, but its merge ends at B2, because the region
// changes after the second row. The amounts are all 5 and ask for merging too, yet as numbers they
// stay apart.
test('a list merges equal neighbours where its cells ask for it, but never amounts', () => {
  const merged = { merge: true };
  const cells = {
    A1: list('region', 'down', { ...merged, sort: 'asc' }),
    B1: list('product', 'down', merged),
    C1: list('amount', 'down', { ...merged, fieldType: 'number' }),
  };
  const data = table(`
    region product amount
    East   Desk    5
    East   Desk    5
    West   Desk    5
    West   Lamp    5
  `);
  expect(expand(sketch(cells, { groups: [{ range: 'A1:C1' }] }), data).merges).toEqual(['A1:A2', 'B1:B2', 'A3:A4']);
});

// East and West have three records each, so column B grows to three columns and `end` moves from C
// to E. B3 lies outside the region and lists all six amounts in the order of the data, which
// widens the sheet to seven columns.
test('fields that are listed to the right have a column for each record of their row', () => {
  const cells = {
    A1: by('region'),
    B1: list('city', 'right', { sort: 'desc' }),
    C1: 'end',
    B3: list('amount', 'right'),
  };
  expect(shown(expand(sketch(cells, { groups: [{ range: 'A1:B1' }] }), orders))).toEqual([
    'East Bari Aden Aden end - -',
    'West Dover Cork Cork - - -',
    '- - - - - - -',
    '- 100 20 40 30 160 5',
  ]);
});

// Regions are sorted, but the records within one keep the order of the data: Aden 20, Bari 30,
// Aden 5. Nothing is added up, so Aden appears twice. The formula has no expansion of its own and
// still stands in each line.
test('a region with a detail field lists its records, and a formula stays beside each', () => {
  const sheet = sketch(
    { A1: by('region'), B1: list('city'), C1: list('amount'), D1: { formula: '=C1*2' } },
    {
      groups: [{ range: 'A1:D1' }],
    },
  );
  expect(shown(expand(sheet, orders))).toEqual([
    'East Aden 20 =C1*2',
    'East Bari 30 =C1*2',
    'East Aden 5 =C1*2',
    'West Dover 100 =C1*2',
    'West Cork 40 =C1*2',
    'West Cork 160 =C1*2',
  ]);
});

test('lists of one source keep their records side by side, also around a free column', () => {
  const sheet = sketch({ A1: by('region'), B1: by('city'), D1: by('amount') });
  // Amount is a dimension here, not a measure: Aden has a line for each of its amounts, and 5
  // comes before 20 although the data have them the other way round.
  expect(shown(expand(sheet, orders))[0]).toBe('East Aden - 5');
});

// Columns B and C stand once for Q1 and once for Q2. That adds two columns, so the total moves
// from D to F and the free cell from F to H. The bottom row adds up each quarter: 20 + 40 = 60 and
// 35 + 260 = 295.
test('a cross table repeats its columns for each key, in order, and moves on what stands beside it', () => {
  const sheet = sketch(
    {
      A1: 'Title',
      A2: 'Region',
      B2: by('quarter', 'right'),
      D2: 'Total',
      B3: 'sum',
      C3: 'count',
      A4: by('region'),
      B4: sum('amount', 'both'),
      C4: sum('amount', 'both', { aggregate: 'count' }),
      D4: sum('amount'),
      A5: 'All',
      B5: sum('amount', 'right'),
      D5: sum('amount', 'none'),
      F4: 'beside',
    },
    { groups: [{ range: 'A2:D5' }], merges: ['B2:C2', 'A2:A3', 'A1:D1'], columns: [{ index: 2, width: 40 }] },
  );
  const record = expand(sheet, orders);
  expect(shown(record)).toEqual([
    'Title - - - - - - -',
    'Region Q1 - Q2 - Total - -',
    '- sum count sum count - - -',
    'East 20 1 35 2 55 - beside',
    'West 40 1 260 2 300 - -',
    'All 60 - 295 - 355 - -',
  ]);
  // The heading merge B2:C2 is repeated over the second pair of columns as D2:E2, while the merges
  // to the left of the growth stay where they are.
  expect(record.merges).toEqual(['A1:D1', 'A2:A3', 'B2:C2', 'D2:E2']);
  // Maps each output column to its template column: 3 and 4 are the second copies of 1 and 2, and
  // the old column 3 now stands at 5.
  expect(record.oc).toEqual({ 0: 0, 1: 1, 2: 2, 3: 1, 4: 2, 5: 3, 6: 4, 7: 5 });
  // The width of 40 belongs to template column 2, so both of its copies, columns 2 and 4, must
  // have it.
  expect([1, 2, 3, 4].map((column) => record.cols[column]!.width)).toEqual([100, 40, 100, 40]);
});

// West's record has no quarter. Its amount isn't lost but stands in a column with an empty
// heading, ahead of Q1.
test('crossings without data are empty, and without any data one empty column is left', () => {
  const sheet = sketch({ B1: by('quarter', 'right'), A2: by('region'), B2: sum('amount', 'both'), A3: 'end' });
  expect(shown(expand(sheet, table('region quarter amount\nEast Q1 1\nWest - 2')))).toEqual([
    '- - Q1',
    'East - 1',
    'West 2 -',
    'end - -',
  ]);
  // Without records the row for the regions disappears, while the column that would hold the
  // quarters stays as a single empty one.
  expect(shown(expand(sheet, table('region quarter amount')))).toEqual(['- -', 'end -']);
});

// The outer key is written above each city, and the merge then joins equal neighbours: B1:C1 over
// Aden and Bari, D1:E1 over Cork and Dover.
test('an outer column dimension that asks for it stands once over its columns', () => {
  const sheet = sketch({
    B1: by('region', 'right', { merge: true }),
    B2: by('city', 'right'),
    A3: by('quarter'),
    B3: sum('amount', 'both'),
  });
  const record = expand(sheet, orders);
  expect(shown(record).slice(0, 2)).toEqual(['- East East West West', '- Aden Bari Cork Dover']);
  expect(record.merges).toEqual(['B1:C1', 'D1:E1']);
});

// Only rows 1 and 2 hold data, but the range reaches to row 3, so `line` belongs to the block and
// repeats with it. Each record takes three rows.
test('a block of rows stands once for each record, with its merges', () => {
  const sheet = sketch(
    { A1: 'Name', B1: by('city'), A2: 'Amount', B2: sum('amount'), A3: 'line', A4: 'end' },
    { groups: [{ range: 'A1:C3' }], merges: ['B2:C3'] },
  );
  const record = expand(sheet, table('city amount\nAden 1\nBari 2'));
  expect(shown(record)).toEqual([
    'Name Aden -',
    'Amount 1 -',
    'line - -',
    'Name Bari -',
    'Amount 2 -',
    'line - -',
    'end - -',
  ]);
  // The second block begins three rows further down, and so does its copy of the merge.
  expect(record.merges).toEqual(['B2:C3', 'B5:C6']);
  // Without data the form shows what would be there.
  expect(shown(expand(sheet, table('city amount')))).toEqual(['Name - -', 'Amount - -', 'line - -', 'end - -']);
});

// Without a setting the values come in the order of the data, West first. With "East, North" the
// space after the comma is ignored, and North, which has no records, leaves no trace.
test.each([
  ['', ['West', 'Dover 100', 'Cork 200', 'East', 'Aden 25', 'Bari 30']],
  ['East, North', ['East', 'Aden 25', 'Bari 30']],
])('a region repeats for each value of its key, chosen by "%s"', (repeatValue, expected) => {
  // A1 doesn't expand: it shows the first region among the records of its part, which is the value
  // that the part stands for. The key is written with the name of its source in front.
  const sheet = sketch(
    { A1: by('region', 'none'), A2: by('city'), B2: sum('amount') },
    { groups: [{ range: 'A1:B2', repeat: { isRepeat: true, repeatKey: 'orders.region', repeatValue } }] },
  );
  const lines = shown(expand(sheet, orders)).map((line) => line.replace(' -', ''));
  // Only the first line is checked for its place; for the others it is enough that they are there,
  // in whatever order.
  expect(lines.toSorted()).toEqual(expected.toSorted());
  expect(lines[0]).toBe(expected[0]);
});

// Four cities stand beside two regions. `end` must clear the longer list, so it moves from row 2
// to row 5, and the shorter list is filled up with empty cells.
test('regions that share rows start together, and what follows stands below the longer one', () => {
  const sheet = sketch(
    { A1: by('city'), C1: by('region'), D1: sum('amount'), A2: 'end' },
    { groups: [{ range: 'A1:A1' }, { range: 'C1:D1' }] },
  );
  expect(shown(expand(sheet, orders))).toEqual([
    'Aden - East 55',
    'Bari - West 300',
    'Cork - - -',
    'Dover - - -',
    'end - - -',
  ]);
});

// The left region keeps its four rows. On the right, the cities fill rows 1 to 4 and push `cities`
// from row 2 to row 5 and the second list from row 3 to row 6. `end` then follows below both
// sides, in row 8.
test('beside a tall region a list pushes down what stands below it', () => {
  const sheet = sketch(
    {
      ...{ A1: by('region', 'none'), A2: 'x', A3: 'y', A4: 'z' },
      ...{
        C1: by('city'),
        D1: { text: '*', expansion: 'down' },
        C2: 'cities',
        C3: by('region'),
        D3: 'regions',
        A5: 'end',
      },
    },
    { groups: [{ range: 'A1:A4' }, { range: 'C1:C1' }, { range: 'C3:C3' }] },
  );
  expect(shown(expand(sheet, orders))).toEqual([
    'West - Aden *',
    'x - Bari *',
    'y - Cork *',
    'z - Dover *',
    '- - cities -',
    '- - East regions',
    '- - West -',
    'end - - -',
  ]);
});

// A block has two rows here, and the cells beside it expand without belonging to the region. Each
// must follow its own template row, so x and y alternate instead of running x, x, y, y.
test('beside blocks of several rows each row keeps its cells', () => {
  const grown = (text: string) => ({ text, expansion: 'down' as const });
  const cells = { A1: by('region'), B1: grown('x'), A2: sum('amount'), B2: grown('y'), A3: 'end' };
  const sheet = sketch(cells, { groups: [{ range: 'A1:A2' }] });
  expect(shown(expand(sheet, orders))).toEqual(['East x', '55 y', 'West x', '300 y', 'end -']);
});

// The largest amount of all records is 160, and an unexpanded dimension shows its first value,
// West. No field is called `none`, so the last cell is bound but comes out as an empty text, not
// as a missing cell.
test('a cell outside all regions shows what its whole source gives', () => {
  const sheet = sketch({
    A1: sum('amount', 'none', { aggregate: 'max' }),
    B1: by('region', 'none'),
    C1: sum('none', 'none'),
  });
  expect(shown(expand(sheet, orders))).toEqual(['160 West ']);
});

// The records come out of order: Ann stands before Board, her parent. Guest names a parent that
// isn't in the data and so becomes a root of its own.
test('nodes of a tree are indented and fold what is beneath them', () => {
  const staff = table(`
    id parent name
    3  1      Ann
    1  -      Board
    4  3      Bo
    9  99     Guest
  `);
  const sheet = sketch(
    { A1: list('name'), A2: 'end' },
    {
      groups: [{ range: 'A1:A1' }],
      treeReport: { enabled: true, idField: 'id', parentField: 'parent', indentSize: 2, defaultExpanded: false },
    },
  );
  const { rows, styles } = expand(sheet, staff);
  // Each line holds the text, the number of rows beneath the node, its indent and whether it is
  // hidden. Board has Ann and Bo beneath it, hence 2. The indent grows by 2 for each level, and
  // what lies under a root starts out hidden, as the tree isn't expanded by default.
  const lines = [0, 1, 2, 3, 4].map((row) => {
    const { text, tree, styleRef } = rows[row]!.cells[0]!;
    return [text, tree?.expand, styleRef === undefined ? undefined : styles[styleRef]!.indent, rows[row]!.hide];
  });
  expect(lines).toEqual([
    ['Board', 2, undefined, undefined],
    ['Ann', 1, 2, true],
    ['Bo', undefined, 4, true],
    ['Guest', undefined, undefined, undefined],
    ['end', undefined, undefined, undefined],
  ]);
});

test('a tree without ids takes its dimensions for levels', () => {
  const sheet = sketch(
    { A1: by('region'), B1: by('city'), C1: sum('amount') },
    {
      groups: [{ range: 'A1:C1' }],
      treeReport: { enabled: true },
    },
  );
  const { rows } = expand(sheet, table('region city amount\neast a 1\neast b 1\nwest c 1'));
  // East has two cities, so its first row folds the one other row. West has a single row and
  // therefore nothing to fold, and the innermost dimension, the city, has no mark anywhere.
  expect([0, 1, 2].map((row) => [0, 1].map((column) => rows[row]!.cells[column]!.tree?.expand))).toEqual([
    [1, undefined],
    [undefined, undefined],
    [undefined, undefined],
  ]);
});

// Three tables from two sources share the rows of one region dimension. North exists only in sales
// and South only in staff, yet both get a line across all three tables. East takes two lines,
// since the third table lists its two cities there.
test('tables side by side over one dimension have each of its values on one row', () => {
  const sales = table(`
    region city quarter amount
    West   Cork Q1      1
    East   Aden Q1      2
    East   Bari Q2      3
    North  Dell Q2      4
  `);
  const staff = table(`
    region kind people
    East   old  5
    West   new  6
    West   new  7
    South  old  8
  `);
  const sheet = sketch(
    {
      B1: by('quarter', 'right'),
      D1: by('kind@staff', 'right'),
      A2: by('region', 'down', { merge: true }),
      B2: sum('amount', 'both'),
      C2: by('region@staff'),
      D2: sum('people@staff', 'both'),
      E2: by('region', 'down', { merge: true }),
      F2: by('city'),
      A3: 'end',
    },
    { groups: [{ range: 'A1:B2' }, { range: 'C1:D2' }, { range: 'E1:F2' }] },
  );
  const record = expand(sheet, { orders: sales, staff });
  // In the first and third table East is repeated on its second line, as they ask for merging; the
  // second table leaves that line empty. West's new staff add up to 6 + 7 = 13.
  expect(shown(record)).toEqual([
    '- Q1 Q2 - new old - -',
    'East 2 3 East - 5 East Aden',
    'East - - - - - East Bari',
    'North - 4 North - - North Dell',
    'South - - South - 8 South -',
    'West 1 - West 13 - West Cork',
    'end - - - - - - -',
  ]);
  expect(record.merges).toEqual(['A2:A3', 'G2:G3']);
  const none = { ...staff, data: [] };
  // With no staff records the kinds shrink to one empty column, while the regions from sales are
  // still shown in the second table.
  expect(shown(expand(sheet, { orders: sales, staff: none }))[1]).toBe('East 2 3 East - East Aden');
  expect(shown(expand(sheet, { orders: { ...sales, data: [] }, staff: none }))).toEqual(['- - - -', 'end - - -']);
});

// Both sources have a field called `amount`. East shows 1 + 4 = 5 from orders beside 100 from
// budget, and an average of 2.5 from orders alone. The total of 7 must not take in the 300 of the
// budget.
test('measures of two sources in one group each add up their own, though their fields have one name', () => {
  const orders = table('region amount\nEast 1\nWest 2\nEast 4');
  const budget = table('region amount\nEast 100\nNorth 200');
  const cells = {
    A1: by('region'),
    B1: sum('amount'),
    C1: sum('amount@budget'),
    D1: sum('amount', 'down', { aggregate: 'avg' }),
    A2: 'all',
    B2: sum('amount', 'none'),
  };
  const sheet = sketch(cells, { groups: [{ range: 'A1:D2' }] });
  expect(shown(expand(sheet, { orders, budget }))).toEqual(['East 5 100 2.5', 'North  200 ', 'West 2  2', 'all 7 - -']);
});

/**
 * The last two records have the same date in two notations, which must fall into one group whether
 * by day, month or year.
 */
const days = table(`
  day        region amount
  2025-12-30 East   1
  2026-01-05 East   10
  2026-01-20 West   20
  2026/2/3   East   300
  2026-02-03 West   4000
`);
const formats = { styles: ['yyyy', 'yyyy-MM', 'yyyy-MM-dd'].map((date) => ({ format: { date } })) };
const [BY_YEAR, BY_MONTH, BY_DAY] = [0, 1, 2].map((styleRef) => ({ styleRef }));

// No data group is given, so the extent of the table has to follow from its cells. Grouped by
// year, East has 10 + 300 = 310 for 2026 and West 20 + 4000 = 4020; West has nothing in 2025, so
// that crossing is empty.
test('a cross table without a data group has its totals in each row, below each column and in the corner', () => {
  const cells = {
    A1: 'Region',
    B1: { ...by('day', 'right'), ...BY_YEAR },
    C1: 'Total',
    A2: by('region'),
    B2: sum('amount'),
    C2: { formula: '=SUM(B2)', expansion: 'down' as const },
    A3: 'Total',
    B3: { formula: '=SUM(B2)', expansion: 'right' as const },
    C3: '=SUM(B2)',
  };
  expect(shown(expand(sketch(cells, formats), days))).toEqual([
    'Region 2025-01-01 2026-01-01 Total',
    'East 1 310 =SUM(B2)',
    'West - 4020 =SUM(B2)',
    'Total =SUM(B2) =SUM(B2) =SUM(B2)',
  ]);
});

// A cell's date format decides how its dates are grouped. The group is then shown by the first day
// of its month or year: 2025-12-30 stands under 2025-12-01 by month and under 2025-01-01 by year.
test('dates that show as months or years are grouped by these, down and across', () => {
  const across = {
    B1: { ...by('day', 'right'), ...BY_MONTH },
    A2: by('region'),
    B2: sum('amount', 'both'),
    C2: '=SUM(B2)',
  };
  expect(shown(expand(sketch(across, { ...formats, groups: [{ range: 'A1:C2' }] }), days))).toEqual([
    '- 2025-12-01 2026-01-01 2026-02-01 -',
    'East 1 10 300 =SUM(B2)',
    'West - 20 4000 =SUM(B2)',
  ]);
  const down = {
    A1: { ...by('day', 'down', { merge: true }), ...BY_YEAR },
    B1: { ...by('day'), ...BY_MONTH, links: [{ params: [{ key: 'day', type: 1, value: 'orders.day' }] }] as never },
    C1: sum('amount'),
  };
  const sort = [{ field: 'day', direction: 'desc' as const }];
  // The same field is grouped by year and, within it, by month. The descending sort applies to
  // both levels: February 2026 with 300 + 4000 = 4300 comes before January with 10 + 20 = 30, and
  // 2025 comes last.
  const grouped = expand(sketch(down, { ...formats, groups: [{ range: 'A1:C1', sort }] }), days);
  expect(shown(grouped)).toEqual(['2026-01-01 2026-02-01 4300', '2026-01-01 2026-01-01 30', '2025-01-01 2025-12-01 1']);
  expect(grouped.merges).toEqual(['A1:A2']);
  const { bindObj, PenetrateDict } = grouped.rows[0]!.cells[1]!;
  // A link passes on the month as 2026-02, not the first day that the cell holds, so that it
  // covers the whole group.
  expect([bindObj!.value, PenetrateDict]).toEqual(['orders.day', { 'orders.day': '2026-02' }]);
});

// 2025-12-30 belongs to the quarter that begins on 2025-10-01. The other four records share the
// next one: 10 + 20 + 300 + 4000 = 4330.
test('a cell that stands for a quarter begins with its first day, and a click takes all of its months along', () => {
  const links = [{ params: [{ key: 'day', type: 1, value: 'day' }] }] as never;
  const cells = { A1: { ...by('day'), styleRef: 0, links }, B1: sum('amount') };
  const styles = [{ format: { date: 'yyyy年第q季度' } }];
  const sheet = expand(sketch(cells, { styles, groups: [{ range: 'A1:B1' }] }), days);
  expect(shown(sheet)).toEqual(['2025-10-01 1', '2026-01-01 4330']);
  // The link lists the three months of the quarter, also March, which has no records.
  expect(sheet.rows[1]!.cells[0]!.PenetrateDict).toEqual({ day: '2026-01,2026-02,2026-03' });
});

// The full join keeps January, which only orders have, and March, which only the budget has. March
// must take its date from the budget, or its line would have none. January adds up 90 + 10 = 100.
test('months of two joined sources have their dates from whichever has them', () => {
  const orders = table('day amount\n2026-01-31 90\n2026-01-31 10\n2026-02-28 80');
  const budget = table('day plan\n2026-02-28 70\n2026-03-31 60');
  const cells = { A1: { ...by('day'), ...BY_MONTH }, B1: sum('amount'), C1: sum('plan@budget') };
  const relations = [{ source: 'budget', on: { local: 'day', foreign: 'day' } }];
  const groups = [{ range: 'A1:C1', join: { mainSource: 'orders', joinType: 'full', relations } }];
  const rows = ['2026-01-01 100 ', '2026-02-01 80 70', '2026-03-01  60'];
  expect(shown(expand(sketch(cells, { ...formats, groups }), { orders, budget }))).toEqual(rows);
});

/**
 * Three kinds of dates for a month: days in the middle of it, month ends as a book may keep them,
 * and month ends followed by a last month that is still running.
 */
const DAILY = '2026-01-12 2026-02-03 2026-03-04';
const BOOK = '2026-01-31 2026-02-28';
const RUNNING = `${BOOK} 2026-03-12`;
/**
 * The apostrophe in the sheet's name is doubled within the quotes of the reference, so finding the
 * sheet means undoing that.
 */
const [IN_BOOKS, IN_PLANS] = ["COUNTIF('Year''s books'!A:A,A1)", 'COUNTIF(Plans!A:A,A1)'];

// The date that stands for a month must equal the one that a formula looks up elsewhere, or
// COUNTIF would find nothing. Each case gives the days of the sheet, the dates listed in the other
// sheet, the months expected and, where it differs, the formula. With month ends listed only for
// January and February, March still becomes 2026-03-31. A comparison such as ">=" asks for the
// first day instead, even with the same book.
test.each([
  ['its first day', DAILY, '', '2026-01-01 2026-02-01 2026-03-01'],
  ['that of its book, also while the last month runs', RUNNING, '', RUNNING],
  ['that of a book in another sheet', DAILY, BOOK, `${BOOK} 2026-03-31`],
  ['that of a book that somebody has typed', DAILY, '', `${BOOK} 2026-03-31`, `=${IN_BOOKS}+COUNTIF(Typed!B:B,A1)`],
  ['that of a list which begins its months', '2026-01-31', '2026-01-01 2026-02-01', '2026-01-01'],
  [
    'its first day, whatever stands in a sheet without a formula to it',
    DAILY,
    BOOK,
    '2026-01-01 2026-02-01 2026-03-01',
    '=A1',
  ],
  [
    'its first day, where they count from it',
    DAILY,
    BOOK,
    '2026-01-01 2026-02-01 2026-03-01',
    `=${IN_BOOKS}+COUNTIF('Year''s books'!A:A,">="&A1)`,
  ],
  ['that of a list like its own, where another one begins its months', BOOK, BOOK, BOOK, `=${IN_BOOKS}+${IN_PLANS}`],
])('formulas find a month by one date: %s', (_, days, listed, expected, formula = `=${IN_BOOKS}`) => {
  // An empty string gives a table with a heading and no records, so the other sheet then lists no
  // dates.
  const rows = (dates: string) => table(`day\n${dates.replaceAll(' ', '\n')}`);
  const dataSources = [{ name: 'orders' }, { name: 'plans' }, { name: 'books' }];
  const cells = { A1: { ...by('day'), ...BY_MONTH }, B1: { formula, expansion: 'down' as const } };
  const months = sketch(cells, { ...formats, dataSources, groups: [{ range: 'A1:B1' }] });
  const plans = sketch({ A1: list('day@plans'), B1: `=${IN_PLANS}` }, { name: 'Plans', dataSources });
  const books = sketch({ A1: list('day@books') }, { name: "Year's books", dataSources });
  const typed = sketch({ B1: 'Month', B2: '2026-01-31', B3: '2026-02-28' }, { name: 'Typed' });
  const data = { orders: rows(days), plans: rows('2026-01-01 2026-02-01'), books: rows(listed) };
  // All four sheets are processed in one go, as the first can take its dates from the others; only
  // the first is checked.
  const [sheet] = processReportToSpreadData(report(months, plans, books, typed), data, {});
  expect(
    shown(sheet!)
      .map((line) => line.split(' ', 1)[0])
      .join(' '),
  ).toBe(expected);
});

// The five records have four different dates, because 2026/2/3 and 2026-02-03 are one day, so
// grouping by day gives four lines.
test('groups by day and lists show each date that there is', () => {
  const perDay = { A1: { ...by('day'), ...BY_DAY }, B1: sum('amount') };
  const groups = [{ range: 'A1:B1' }];
  expect(shown(expand(sketch(perDay, { ...formats, groups }), days))).toHaveLength(4);
  // A list, or a dimension in a group that doesn't aggregate, keeps a line for each of the five
  // records: the month format must not draw them together here.
  for (const field of [
    { ...list('day'), ...BY_MONTH },
    { ...by('day'), ...BY_MONTH },
  ]) {
    const listed = sketch(
      { A1: field, B1: list('amount') },
      { ...formats, groups: [{ ...groups[0]!, noAggregate: true }] },
    );
    expect(shown(expand(listed, days))).toHaveLength(5);
  }
});
