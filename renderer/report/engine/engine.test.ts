/*
 * Runs the report engine on small templates drawn as cell maps and checks what comes out: rows,
 * merges, icons, paging and the plans made for regions. Some tests use the public entry point and
 * others the sketch helpers, while the region tests stop after parsing and analysis and the last
 * one drives the merge index alone. Addresses such as A2 in a template count rows from one, but
 * rows and columns in the results count from zero.
 */
import { expect, test, vi } from 'vitest';
import type { TemplateGroup } from '../../contracts/reportTemplate';
import type { Rect } from '../../contracts/sheet';
import { analyze } from './analyze/regions';
import { rawData, template } from './fixtures/salesByRegion';
import { by, expand, list, report, shown, sketch, sum, table } from './fixtures/sketch';
import { processReportToSpreadData } from './index';
import { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import { parse } from './read/parse';

test('progress is told sheet by sheet, and a template that fails tells none', () => {
  const config = report(sketch({ A1: 'a' }), sketch({ A1: 'b' }));
  const onProgress = vi.fn();
  processReportToSpreadData(config, {}, {}, {}, onProgress);
  // The first number is of sheets already done, so the first call says 0 and the closing call
  // repeats the total.
  expect(onProgress.mock.calls).toEqual([
    [0, 2, 'Processing sheet 1/2...'],
    [1, 2, 'Processing sheet 2/2...'],
    [2, 2, 'Complete'],
  ]);
  const unheard = vi.fn();
  expect(() => processReportToSpreadData(report(), {}, {}, {}, unheard)).toThrow('sheets must be a non-empty array');
  expect(unheard).not.toHaveBeenCalled();
});

test('a dataset gives the same sheet in both of its forms, and neither it nor the template is changed', () => {
  const { columns, data } = rawData.ds_17 as { columns: string[]; data: unknown[][] };
  // Pairs each value with the column name at its place, which turns the table into a list of
  // records.
  const records = data.map((row) => Object.fromEntries(row.map((value, place) => [columns[place]!, value])));
  // A deep copy is needed here: a mere reference would change along with the originals, and the
  // comparison would hold regardless.
  const before = structuredClone({ template, rawData });
  const [sheet] = processReportToSpreadData(template, rawData, {});
  expect(processReportToSpreadData(template, { ds_17: records as never }, {})).toEqual([sheet]);
  expect({ template, rawData }).toEqual(before);
  expect(sheet!.rows[2]!.cells[1]).toEqual({
    text: 'Aden',
    styleRef: 2,
    o_r: 2,
    o_c: 1,
    bindObj: { value: 'orders.city', data_type: '3', source: 'orders', field: 'city' },
  });
});

test('a dataset that the report has lost leaves the others', () => {
  // The source lost is declared, but no data is passed for it. Row 2, bound to it alone, shows
  // nothing, and row 3 still shows its city.
  const dataSources = [{ name: 'orders' }, { name: 'lost' }];
  const cells = {
    A1: list('city'),
    A2: by('name@lost'),
    B2: sum('amount@lost'),
    A3: list('city'),
    B3: list('name@lost'),
  };
  const record = expand(sketch(cells, { dataSources }), table('city\nCork'));
  expect(shown(record)).toEqual(['Cork', 'Cork']);
});

test('the cells of a row may come in any order', () => {
  // The dash stands for B1, which the template leaves out.
  expect(shown(expand(sketch({ C1: 'c', A1: 'a' }), []))).toEqual(['a - c']);
});

/**
 * Both cells stand on template row 2, which the expectations below call row 1.
 */
const grown = { A2: by('region'), B2: sum('amount') };
/**
 * Quarters go right, regions go down and the amount grows both ways, so the region of the sheet
 * takes template rows 2 and 3, told as 1-2.
 */
const crossed = { B2: by('quarter', 'right'), A3: by('region'), B3: sum('amount', 'both') };
/**
 * Both groups share row 2. None of the cells in grown lies in C2:D2, so the plan for that group
 * names no source.
 */
const two = { groups: [{ range: 'A2:B2' }, { range: 'C2:D2', label: 'right' }] };
// Each expectation gives first row, last row, layout and source, then list, the column count and
// tree where they apply. Diagnostics follow the plans, so a setting that takes effect on no region
// shows up with its target as written, as with RIGHT. A target may spell a range in its own way:
// a2-b2 finds A2:B2. A heading that ends at 3e9 changes nothing in the plan.
test.each<[string, object, object, string[]]>([
  ['a group', grown, { groups: [{ range: 'A1:B3' }] }, ['0-2 expand orders']],
  ['no group: a cross table', crossed, {}, ['1-2 expand orders']],
  ['no group: a list', grown, {}, ['1-1 expand orders list']],
  ['lists of two sources', { ...grown, C2: list('x@users') }, {}, ['1-1 expand orders list', '1-1 expand users list']],
  ['several rows of data', { ...grown, A3: by('city') }, { groups: [{ range: 'A1:B3' }] }, ['0-2 blockRepeat orders']],
  [
    'a key to repeat by',
    grown,
    { groups: [{ range: 'A1:B3', repeat: { isRepeat: true, repeatKey: 'region' } }] },
    ['0-2 groupRepeat orders'],
  ],
  [
    'columns for a group by its label',
    grown,
    { ...two, columnsReport: { targetGroup: 'RIGHT' } },
    ['1-1 expand orders', '1-1 expand ', 'columnsReport: RIGHT'],
  ],
  [
    'columns for a group by its range',
    grown,
    { ...two, columnsReport: { targetGroup: 'a2-b2', count: '3' } },
    ['1-1 columns orders list 3', '1-1 expand '],
  ],
  ['columns for whatever is bound', grown, { columnsReport: { columns: 2 } }, ['1-1 columns orders list 2']],
  [
    'columns below a heading that has no end',
    grown,
    { columnsReport: { columns: 2, repeatRowHead: { start: 1, end: 3e9 } } },
    ['1-1 columns orders list 2'],
  ],
  [
    'columns that are switched off',
    grown,
    { ...two, columnsReport: { enabled: false, count: 2 } },
    ['1-1 expand orders', '1-1 expand '],
  ],
  [
    'a tree',
    grown,
    { ...two, treeReport: { idField: 'a', parentField: 'b' } },
    ['1-1 expand orders tree', '1-1 expand '],
  ],
])('the regions of a sheet with %s', (_, cells, more, expected) => {
  const [model] = parse(report(sketch(cells as never, more))).sheets;
  const { plans, diagnostics } = analyze(model!);
  const found = plans.map(({ range, layout, sourceId, noAggregate, columns, tree }) =>
    [`${range!.sr}-${range!.er} ${layout} ${sourceId}`, noAggregate && 'list', columns?.count, tree && 'tree']
      .filter(Boolean)
      .join(' '),
  );
  expect([...found, ...diagnostics.map(({ setting, target }) => `${setting}: ${target}`)]).toEqual(expected);
});

test('the report decides whether its sheets are laid out in columns or as a tree', () => {
  const settings = { columnsReport: { enabled: true }, treeReport: { enabled: true } };
  const [model] = parse(report(sketch(grown, { groups: [{ range: 'A2:B2' }], ...settings }))).sheets;
  // One parsed model serves all the cases; the type is set on a copy.
  const planOf = (viewReportType?: number | string) => analyze({ ...model!, viewReportType }).plans[0]!;
  // With no type both settings of the sheet hold. 0 switches both off, 1 keeps the columns alone,
  // also when written as text, and 2 keeps the tree alone.
  expect([undefined, 0, '1', 2].map((type) => [planOf(type).layout, Boolean(planOf(type).tree)])).toEqual([
    ['columns', true],
    ['expand', false],
    ['columns', false],
    ['expand', true],
  ]);
});

test('a cell takes along what its links ask for, also where it has no value', () => {
  // A param of type 1 names a field to take along. The one of type 2 names amount, which must turn
  // up in none of the results.
  const link = (value: string) => ({
    params: [
      { key: 'k', type: 1, value },
      { key: 'x', type: 2, value: 'amount' },
    ],
  });
  const linked = (name: string, ...fields: string[]) => ({ ...list(name), links: fields.map(link) }) as never;
  const sheet = sketch({
    A1: linked('region', 'orders.region', 'region', 'lost'),
    B1: linked('city', 'city'),
    C1: { text: 'plain', links: [link('region')] as never, expansion: 'down' },
  });
  const { cells } = expand(sheet, table('region city\nEast -')).rows[0]!;
  // Names stay as the link spells them, so orders.region and region both appear. The field lost
  // has no column and adds no entry, while the missing city is kept as null. The plain text cell
  // gets nothing although it has a link.
  expect([cells[0]!.PenetrateDict, cells[1]!.PenetrateDict, cells[2]!.PenetrateDict]).toEqual([
    { 'orders.region': 'East', region: 'East' },
    { city: null },
    undefined,
  ]);
});

test('a header with a filter finds the data below it', () => {
  // B1 is listed before A1, so icons must be matched by address and not by order.
  const header: TemplateGroup['header'] = {
    open: true,
    columns: [
      { column: 'B1', type: [1, 2] },
      { column: 'A1', type: [2] },
    ],
  };
  const sheet = sketch({ A1: 'Region', B1: 'Amount', ...grown }, { groups: [{ range: 'A1:B2', header }] });
  const { cells } = expand(sheet, table('region amount\nEast 1')).rows[0]!;
  // Type [1, 2] gives the filter icon and then the sort icon. The linked cell is B2, right below
  // the header, at zero-based template row 1 and column 1.
  expect(cells[1]).toEqual({
    text: 'Amount',
    icon: [
      { icon: 'filter', event: 'filter' },
      { icon: 'sort', event: 'sort' },
    ],
    linkedDataCell: {
      bindObj: { value: 'orders.amount', data_type: '3', source: 'orders', field: 'amount' },
      o_r: 1,
      o_c: 1,
    },
  });
  expect(cells[0]!.icon).toHaveLength(1);
});

test('settings of the sheet win over those of the report, which serve only the first sheet', () => {
  const more = {
    columns: [
      { index: 0, width: 30 },
      { index: 1, hide: true },
    ],
    freeze: 'A2',
    waterMask: { text: 'draft' },
    print: { paper: { type: 2 } },
  };
  // Column B sets only hide and column C has no entry at all, so both must take their width from
  // the default of 80.
  const first = sketch({ A1: 'a', B1: 'b', C1: 'c' }, { ...more, defaultColWidth: 80, defaultRowHeight: 30 });
  const second = sketch({ A1: 'a' }, { paging: { type: 'perGroup', groupRange: 'A3:D4' } });
  // The spread keeps the cells of the row, and its own height of 50 must win over the default of
  // 30.
  first.rows![0] = { ...first.rows![0]!, height: 50, hide: true };
  // The viewReportType of 0 must win over the 2 in the report, so a zero may not be taken for a
  // missing value.
  const metadata = { _sheetPaging: { type: 1, count: 5 }, showSheetTabs: 0, viewReportType: 0, unknown: 1 };
  const records = processReportToSpreadData({ ...report(first, second), viewReportType: 2 }, {}, {}, metadata);
  expect(records[0]).toMatchObject({
    cols: { len: 3, 0: { width: 30 }, 1: { width: 80, hide: true }, 2: { width: 80 } },
    rows: { len: 1, 0: { height: 50, hide: true } },
    freeze: 'A2',
    waterMask: { text: 'draft' },
    printOptions: { paper: { type: 2 } },
    _sheetPaging: { type: 1, count: 5 },
    showSheetTabs: 0,
    viewReportType: 0,
  });
  expect(records[0]).not.toHaveProperty('unknown');
  // The one groupRange serves as target and as range, and perGroup becomes type 3. The paging of
  // the report does not reach this sheet, but showSheetTabs does.
  const groupPaging = { type: 3, targetGroup: 'A3:D4', groupRange: 'A3:D4', forceNewPage: true };
  expect(records[1]).toMatchObject({ _sheetPaging: groupPaging, showSheetTabs: 0 });
});

test('rows that are made on demand are those that would have been stored', () => {
  // Three regions get 10,000 records each, so below the title on row 0 they begin at rows 1,
  // 10,001 and 20,001.
  const lines = Array.from({ length: 30_000 }, (_, row) => `R${row % 3} C${row % 7} ${row}`);
  const cells = {
    A1: 'Title',
    A2: by('region', 'down', { merge: true }),
    B2: list('city'),
    C2: list('amount'),
    D2: list('amount'),
    E2: list('city'),
    A3: 'end',
  };
  const data = table(`region city amount\n${lines.join('\n')}`);
  // Paging by paper cuts the sheet into others, for which its rows must be there.
  const [lazy, kept] = [undefined, { type: 2 as const }].map((paging) =>
    expand(sketch(cells, { groups: [{ range: 'A2:E2' }], merges: ['A1:C1'], paging }), { orders: data }),
  );
  const provider = lazy!.rowProvider!;
  expect([provider.rowCount, provider.colCount, kept!.rowProvider]).toEqual([30_002, 5, undefined]);
  // The sample covers the title, the first data rows, the surroundings of the first region
  // boundary, the last data row and the closing row.
  for (const row of [0, 1, 2, 9_999, 10_001, 30_000, 30_001]) expect(provider.getRow(row)).toEqual(kept!.rows[row]);
  expect(provider.getRow(30_002)).toBeUndefined();
  expect(lazy!.merges).toEqual(kept!.merges);
  // Three rows of 20 pass the limit of 50, so the answer is the row after them, 3, and the last
  // row taken starts at 40 and is 20 high. A limit of 5000 is not reached within 100 rows, whose
  // last one starts at 99 × 20 = 1980.
  expect(provider.rangeReduceIf(0, 100, 50, 20)).toEqual([3, 40, 20]);
  expect(provider.rangeReduceIf(0, 100, 5000, 20)).toEqual([100, 1980, 20]);
  // Batches hold up to 200 rows of two columns. The first has 398 cells and not 400, because the
  // title row has none in B and C.
  const batches = [...provider.iterateRange({ sr: 0, sc: 1, er: 449, ec: 2 })];
  expect(batches.map(({ range, cells: found }) => [range.sr, range.er, found.length])).toEqual([
    [0, 199, 398],
    [200, 399, 400],
    [400, 449, 100],
  ]);
  // A fork must go on serving rows after the provider it came from is destroyed.
  const fork = provider.fork!();
  const [column] = fork.iterateRange({ sr: 0, sc: 0, er: 2, ec: 0 });
  expect(column!.cells.map(({ cell }) => cell)).toEqual([0, 1, 2].map((row) => kept!.rows[row]!.cells[0]));
  provider.destroy();
  expect([provider.getRow(1), fork.getRow(1)?.cells[0]?.text]).toEqual([undefined, 'R0']);
});

test.each([
  ['a report that is large as a whole makes the rows of its large sheets on demand', 30, [true, true, false]],
  ['a smaller one stores them all', 20, [false, false, false]],
])('%s', (_, thousands, made) => {
  // Two long sheets of two columns make 120,000 cells from 30,000 records, but 80,000 from 20,000.
  // The third sheet is small and stays stored in both cases.
  const orders = Array.from({ length: thousands * 1000 }, (_line, row) => ({ city: `C${row}`, amount: row }));
  const dataSources = [{ name: 'orders' }];
  const long = sketch({ A1: list('city'), B1: list('amount') }, { dataSources });
  const records = processReportToSpreadData(report(long, long, sketch({ A1: 'Sum' })), { orders }, {});
  expect(records.map(({ rowProvider }) => rowProvider !== undefined)).toEqual(made);
  const { rows, rowProvider } = records[0]!;
  expect((rowProvider?.getRow(999) ?? rows[999])?.cells).toMatchObject({ 0: { text: 'C999' }, 1: { text: 999 } });
});

test('a merge is found among many, also below one that is very long', () => {
  let looks = 0;
  // The merge at place 3 covers rows 6 and 7 in columns C and D.
  const merges: Rect[] = Array.from({ length: 50_000 }, (_, place) => ({
    sr: place * 2,
    sc: 2,
    // Counting the reads of the bottom edge measures the work of a search without a clock.
    get er() {
      looks++;
      return place * 2 + 1;
    },
    ec: 3,
  }));
  // The long merge begins first and ends last, so it covers each row searched below and only its
  // column rules it out.
  const index = new MergeIntervalIndex([{ sr: 0, sc: 0, er: 100_000, ec: 0 }, ...merges]);
  for (let row = 0; row < 100_000; row++) {
    // Row 7 must find the merge that starts at 7 - 1 = 6. Column B lies between the long merge and
    // the others and must find nothing.
    if (index.find(row, 3)?.sr !== row - (row % 2) || index.find(row, 1)) throw new Error(`row ${row}`);
  }
  // A walk over the merges above each cell would look at thousands for each.
  expect(looks / 200_000).toBeLessThan(20);
  // Rows 3 and 4 touch two neighbours, the merge on rows 2 and 3 and the one on rows 4 and 5. The
  // long merge comes along through column A.
  expect([...index.query({ sr: 3, sc: 0, er: 4, ec: 2 })].map(({ sr, sc }) => [sr, sc])).toEqual([
    [0, 0],
    [2, 2],
    [4, 2],
  ]);
});
