/*
 * Expands the same templates in several ways and compares what a reader would see. The first test
 * sets the older engine against the newer one. The second keeps to the newer engine and compares
 * stored rows with rows made on demand, both directly and after the sheet was packed, cloned and
 * unpacked as for a worker. Both run over one table of cases and reduce each sheet with seen, so
 * differences that seen leaves out don't count.
 */
import { expect, test } from 'vitest';
import type { RawData, RawRows, TemplateSheet } from '../../contracts/reportTemplate';
import type { FormulaReference, SheetRecord } from '../../contracts/sheet';
import { by, expand, list, report, sketch, sum, table } from '../engine/fixtures/sketch';
import { DEFAULT_EXECUTION_BUDGET } from '../engine/plan/estimate';
import { SheetPacker } from '../worker/pack';
import { unpackSheets } from '../worker/unpack';
import { expandOlder } from './report';

/**
 * Writes a reference as text that can be compared. The keys of a set are sorted on a copy, so two
 * engines may gather the same cells in a different order: keys b and a give {a b} either way. A
 * kind without keys or value is written as its own name.
 */
const address = (reference: FormulaReference) =>
  reference.kind === 'scalar'
    ? reference.runtimeKey
    : reference.kind === 'set'
      ? `{${[...reference.runtimeKeys].sort().join(' ')}}`
      : reference.kind === 'literal'
        ? reference.value
        : reference.kind;

/** All that readers see of a sheet: its cells with what their formulas mean, merges, heights and widths. */
const seen = ({ rows, cols, merges, styles }: SheetRecord) => ({
  cells: Array.from({ length: rows.len }, (_, row) =>
    Array.from({ length: cols.len }, (_, column) => {
      // Missing rows and cells read as empty, so an engine may leave out a blank cell that the
      // other one stores.
      const { text, formulaBinding, tree, styleRef, icon, PenetrateDict } = rows[row]?.cells[column] ?? {};
      // A formula cell is compared by its source and by the cells its references mean, and its
      // text is ignored. Two formulas that happen to come to the same number but point at
      // different cells therefore differ.
      const value = formulaBinding ? `${formulaBinding.source} ${formulaBinding.refs.map(address).join(' ')}` : text;
      // What else shows in a cell: whether a tree node is open, how many icons it has, its colour
      // and its link values. Without a styleRef the lookup at -1 finds no style, hence no colour.
      const look = [
        tree && `+${tree.expand}`,
        icon?.length,
        styles[styleRef ?? -1]?.color,
        ...Object.values(PenetrateDict ?? {}),
      ];
      // Parts that are absent drop out, so a red cell with the text East reads "East|red". A
      // closed node stays visible, because "+false" is a text and not an empty value. An icon
      // count of 0 is dropped like a missing one.
      return [value ?? '', ...look.filter(Boolean)].join('|');
    }).join(' ; '),
  ),
  merges: merges.toSorted(),
  heights: Array.from({ length: rows.len }, (_, row) => [rows[row]?.height, rows[row]?.hide]),
});

/**
 * The data of each case that brings none of its own. Years and months stand out of order, so
 * grouping has to gather rows that aren't neighbours. The amounts add up to 40 for 2022 (10 + 11 +
 * 12 + 7), 41 for 2023 and 31 for 2024, 112 in all; month 1 of 2022 has two rows, 10 and 7, that
 * make 17.
 */
const sales = table(`
  year month region amount quantity
  2022 1     East   10     1
  2023 2     West   21     2
  2022 2     West   11     3
  2022 3     East   12     4
  2023 1     East   20     5
  2022 1     West   7      6
  2024 2     -      31     7
`);

/**
 * Wraps one condition in the two levels of logic and params that filters nest. The cast lets the
 * result stand both as a group's filter and as that of a warning.
 */
const rule = (condition: object) => ({ logic: 1, params: [{ logic: 1, params: [condition] }] }) as never;

/**
 * The two January rows are parted by a February one. Grouped by month they have to come together
 * as 1 + 3 = 4, while grouping by day, or joining neighbours only, would leave three rows.
 */
const days = table(`
  day        amount
  2026-01-05 1
  2026-02-03 2
  2026-01-20 3
`);

/**
 * A warning in which just the column, the value and the colour vary. The cases pass either an
 * empty column or a pair of numbers with a colon, and put the warnings on formula cells as well as
 * on fields.
 */
const above = (column: string, value: number, color: string) => ({
  act_on: 1,
  filter: rule({ column, type: 3, value, data_type: 2 }),
  stylesConfig: { color },
});

/**
 * Each case has a name for the test title, a sheet and, if sales won't do, its own data: one
 * table, or several by name where sources are joined. Both tests run through all of them, so a new
 * case has to work in the older engine too, and also when its rows are made on demand. No expected
 * result is written down; a case only says that the ways of expanding it agree.
 */
const cases: [name: string, sheet: TemplateSheet, data?: RawRows | Record<string, RawRows>][] = [
  ['a list', sketch({ A1: 'Year', A2: list('year'), B2: list('amount', 'down', { sort: 'desc' }), A3: 'end' })],
  [
    'a list whose equal neighbours are merged',
    sketch(
      {
        A1: list('year', 'down', { merge: true, sort: 'asc' }),
        B1: list('region', 'down', { merge: true }),
        C1: list('amount', 'down', { merge: true, fieldType: 'number' }),
        C2: '=SUM(C1)',
      },
      { groups: [{ range: 'A1:C1', noAggregate: true }] },
    ),
  ],
  [
    'groups with subtotals',
    sketch(
      {
        A1: 'Year',
        A2: by('year', 'down', { merge: true }),
        B2: by('month'),
        C2: sum('amount'),
        D2: { formula: '=C2/C3+SUM(C2[!0])', expansion: 'down' },
        B3: 'sum',
        C3: '=SUM(C2)',
        D3: '=A2',
        A4: 'all',
        C4: '=SUM(C2)',
      },
      { groups: [{ range: 'A2:D4' }], merges: ['A4:B4'] },
    ),
  ],
  ...[3, 4].map((last): [string, TemplateSheet] => [
    `invoices with a footer of ${last - 2} rows`,
    sketch(
      {
        ...{ A1: 'Region', A2: by('region'), B2: list('year'), C2: list('amount'), B3: 'Total', C3: '=SUM(C2)' },
        ...(last > 3 && { A4: 'Terms' }),
      },
      { groups: [{ range: `A2:C${last}`, noAggregate: true }], paging: { type: 3 } },
    ),
  ]),
  [
    'fields that are listed to the right',
    sketch(
      {
        A1: 'Months',
        B1: list('month', 'right', { sort: 'desc' }),
        C1: '=SUM(B1)',
        A3: by('year'),
        B3: list('region', 'right', { sort: 'asc' }),
        B4: { ...list('amount', 'right'), text: '' },
        C3: 'end',
        E6: list('quantity', 'right'),
        F6: 'beside',
      },
      { groups: [{ range: 'A1:C1', noAggregate: true }, { range: 'A3:B4' }] },
    ),
  ],
  [
    'a cross table',
    sketch(
      {
        B1: by('month', 'right'),
        C1: 'all',
        A2: by('year'),
        B2: sum('amount', 'both'),
        C2: '=SUM(B2)',
        A3: 'all',
        B3: { formula: '=SUM(B2)', expansion: 'right' },
        C3: '=SUM(B2)',
        E2: 'beside',
      },
      { groups: [{ range: 'A1:C3' }] },
    ),
  ],
  [
    'references by the values around them',
    sketch(
      {
        A1: 'Year',
        A2: by('year', 'down', { merge: true }),
        B2: by('month'),
        C2: sum('amount'),
        ...Object.fromEntries(
          [
            '=COUNTA(A2[!0])',
            '=C2[!2]+$C2+A1',
            '=&B2+&A2',
            '=C2[A2:-1]',
            '=C2[B2:1]+C2[B2:!1]',
            '=SUM(C2[B2])',
            '=C2[A2:-1,B2:+0]',
            '=C2[A2:!1,B2:1]',
            '=C2[foo]',
            '=SUM(C2{A2=$A2 && B2<=$B2})',
            '=SUM(C2{A2=$Z9})',
            '=COUNT(C2{A2<>$Z9})',
            '=SUM(B2:C2)+Z9+Other!A1',
            '=A2&" total"',
            '=SUMIF(A2[!0],$A2,C2[!0])+COUNTIF(A2[!0],2022)',
          ].map((formula, place) => [`${String.fromCharCode(68 + place)}2`, { formula, expansion: 'down' as const }]),
        ),
      },
      { groups: [{ range: 'A2:S2' }] },
    ),
  ],
  [
    'cards with a total',
    sketch(
      { A1: 'Cards', A2: list('region'), B2: 'x', A3: list('amount'), B3: '=A3*2+A5', A5: '=SUM(A3)' },
      { groups: [{ range: 'A2:B3' }], merges: ['A2:B2'] },
    ),
  ],
  [
    'a group that stands once for each year',
    sketch(
      {
        A1: by('year', 'none'),
        B1: '=SUM(B2)',
        A2: list('month'),
        B2: list('amount'),
        C2: { formula: '=B2/B3+A1', expansion: 'down' },
        B3: '=SUM(B2)',
        B4: '=SUM(B2)',
      },
      { groups: [{ range: 'A1:C3', repeat: { isRepeat: true, repeatKey: 'year', repeatValue: '2023, 2022' } }] },
    ),
  ],
  [
    'labels in three columns',
    sketch(
      { A1: 'Title', A2: list('region'), A3: list('amount'), B3: '=A3*2', A4: 'foot' },
      {
        groups: [{ range: 'A2:B3' }],
        merges: ['A2:B2'],
        columnsReport: { count: 3, itemsPerColumn: 1, direction: 'right', itemGapCols: 1 },
      },
    ),
  ],
  [
    'cards that add up, with a header that sorts',
    sketch(
      { A1: 'Region', A2: by('region'), B2: sum('amount'), A3: sum('quantity') },
      {
        groups: [
          {
            range: 'A2:B3',
            noAggregate: false,
            header: { open: true, range: 'A1:A1', columns: [{ column: 'A1', type: [1, 2] }] },
          },
        ],
        columnsReport: { count: 2, itemsPerColumn: 2 },
      },
    ),
  ],
  [
    'warnings and formats that follow values',
    sketch(
      {
        A1: by('year'),
        B1: {
          ...sum('amount'),
          warn: [
            {
              act_on: 1,
              filter: rule({ column: '', type: 5, value: 32, data_type: 2 }),
              stylesConfig: { color: 'red' },
            },
            {
              act_on: 2,
              filter: rule({ column: '0:0', type: 1, value: 2023, data_type: 2 }),
              stylesConfig: { color: 'blue' },
            },
          ],
        },
        C1: sum('quantity'),
      },
      {
        groups: [{ range: 'A1:C1' }],
        styles: [{}],
        conditionalFormats: [
          { range: 'C1:C1', rules: [{ condition: 'greaterThan', values: [6], style: { color: 'green' } }] },
        ],
      },
    ),
  ],
  [
    'warnings that follow what formulas come to',
    sketch(
      {
        A1: { ...by('year'), warn: [above('0:2', 40, 'blue')] },
        B1: sum('amount'),
        C1: { formula: '=B1*2', expansion: 'down', warn: [above('', 70, 'red')] },
        C2: { formula: '=SUM(C1)', warn: [above('1:2', 200, 'red')] },
      },
      { groups: [{ range: 'A1:C1' }], styles: [{}] },
    ),
  ],
  [
    'dates that a filter lets pass',
    sketch(
      { A1: list('day'), B1: list('amount') },
      {
        groups: [
          { range: 'A1:B1', filter: rule({ column: 'orders.day', type: 4, value: '2024-01-31', data_type: 1 }) },
        ],
      },
    ),
    table('day amount\n2024-01-30 1\n2024-01-31 0\n2024-02-01 3\n- 4'),
  ],
  [
    'tables side by side over the same years',
    sketch(
      {
        A1: by('year', 'down', { merge: true }),
        B1: by('month'),
        C1: sum('amount'),
        E1: by('year'),
        F1: sum('amount'),
        H2: by('region', 'right'),
      },
      {
        groups: [
          { range: 'A1:C1' },
          { range: 'E1:F1', filter: rule({ column: 'year', type: 5, value: 2024, data_type: 2 }) },
        ],
      },
    ),
  ],
  [
    'a tree of dimensions',
    sketch(
      { A1: by('year'), B1: by('month'), C1: sum('amount') },
      { groups: [{ range: 'A1:C1' }], treeReport: { enabled: true, defaultExpanded: false } },
    ),
  ],
  [
    'a tree by ids',
    sketch(
      { A1: list('name'), B1: list('size') },
      { groups: [{ range: 'A1:B1' }], treeReport: { enabled: true, idField: 'id', parentField: 'parent' } },
    ),
    table('id parent name size\n1 - root 1\n2 1 b 2\n3 1 a 3\n4 3 leaf 4\n5 - other 5'),
  ],
  [
    'a join with a filter and a sort',
    sketch(
      { A1: by('region'), B1: by('head@heads'), C1: sum('amount'), D1: sum('quota@heads') },
      {
        groups: [
          {
            range: 'A1:D1',
            join: {
              mainSource: 'orders',
              joinType: 'left',
              relations: [{ source: 'heads', on: { local: 'region', foreign: 'region' } }],
            },
            filter: {
              logic: 1,
              params: [{ logic: 1, params: [{ column: 'orders.amount', type: 3, value: 10, data_type: 2 }] }],
            },
            sort: [{ field: 'amount', direction: 'desc' }],
          },
        ],
      },
    ),
    { orders: sales, heads: table('region head quota\nEast Ann 5\nNorth Bob 6\nWest Cid 7\nWest Eve 8') },
  ],
  [
    'groups beside and below one another',
    sketch(
      {
        A1: list('region'),
        C1: by('year'),
        D1: sum('amount'),
        F1: 'free',
        A2: 'below',
        A3: list('amount'),
        C3: '=SUM(D1)',
        F3: list('quantity'),
        H3: { formula: '=F3+A3', expansion: 'down' },
        A4: '=SUM(A3)',
        H9: 'far',
      },
      { groups: [{ range: 'C1:D1' }], merges: ['A2:B2', 'F1:G1'] },
    ),
  ],
  [
    'a table with two heads, and a formula in each of its columns',
    sketch(
      {
        B1: by('year', 'right', { merge: true }),
        B2: by('month', 'right'),
        C2: { text: 'share', expansion: 'right' },
        A3: by('region', 'down', { sort: 'desc' }),
        B3: sum('amount', 'both'),
        C3: { formula: '=B3/SUM(B3[!0])', expansion: 'both' },
        D3: sum('quantity'),
      },
      { groups: [{ range: 'A1:D3' }], merges: ['B1:C1'] },
    ),
  ],
  [
    'a value beside the groups within it',
    sketch(
      {
        A1: by('region', 'down', { merge: true }),
        B1: by('year', 'down', { merge: true }),
        C1: sum('amount'),
        C2: '=SUM(C1)',
        C3: '=SUM(C1)',
        A4: 'all',
      },
      { groups: [{ range: 'A1:C4', children: [{ range: 'B1:C2' }] }] },
    ),
  ],
  [
    'groups within groups',
    sketch(
      {
        A1: 'Year',
        A2: by('year'),
        B3: by('month'),
        C3: sum('amount'),
        C4: '=SUM(C3)',
        A5: 'all',
        C5: '=SUM(C3)',
      },
      { groups: [{ range: 'A2:C5', children: [{ range: 'B3:C3' }] }] },
    ),
  ],
  [
    'tables within groups, whose columns are named above them',
    sketch(
      {
        A1: by('region', 'none'),
        B1: by('month', 'right'),
        C1: 'all',
        A2: by('year'),
        B2: sum('amount', 'both'),
        C2: { formula: '=SUM(B2)', expansion: 'down' },
        A3: 'sum',
        B3: {},
        C3: '=SUM(B2)',
        A4: 'all',
        B4: { formula: '=SUM(B2)', expansion: 'right' },
        C4: '=SUM(C3)',
      },
      { groups: [{ range: 'A1:C4', children: [{ range: 'A2:C3' }] }] },
    ),
  ],
  [
    'groups with numbers, beside and below their values',
    sketch(
      {
        A1: by('year'),
        B1: by('month'),
        C1: sum('amount'),
        D1: { formula: '=&A1+&B1+C1[A1:-1]', expansion: 'down' },
        A2: '=&A1',
        A3: by('region', 'none'),
        A4: by('month'),
        B4: { formula: '=&A3+A4[A3:-1]', expansion: 'down' },
        C4: 'x',
        E4: by('year'),
      },
      {
        groups: [
          { range: 'A1:D2', children: [{ range: 'B1:D1' }] },
          { range: 'A3:E4', children: [{ range: 'A4:B4' }, { range: 'E4:E4' }] },
        ],
      },
    ),
  ],
  [
    'the first and the last value, asked for below their group',
    sketch(
      { A1: by('year'), B1: sum('amount'), A3: '=B1[A1:1]+B1[A1:!1]+SUM(B1[A1])' },
      { groups: [{ range: 'A1:B1' }] },
    ),
  ],
  [
    'lists and cards with their numbers',
    sketch(
      {
        A1: { formula: '=&B1', expansion: 'down' },
        B1: list('month'),
        A3: by('month'),
        B3: '=&A3',
        A4: sum('amount'),
      },
      { groups: [{ range: 'A3:B4', noAggregate: false }], columnsReport: { count: 2, direction: 'right' } },
    ),
  ],
  [
    'groups by months, whose links take the whole month along',
    sketch(
      {
        A1: { ...by('day'), styleRef: 0, links: [{ params: [{ key: 'day', type: 1, value: 'day' }] }] },
        B1: sum('amount'),
      },
      { groups: [{ range: 'A1:B1' }], styles: [{ format: { date: 'yyyy-MM' } }] },
    ),
    days,
  ],
  [
    'groups of which some have nothing that passes the inner filter',
    sketch(
      { A1: by('region', 'none'), B1: '=SUM(B2)', A2: by('month'), B2: sum('amount'), A3: 'sum', B3: '=MAX(B2)' },
      {
        groups: [
          { range: 'A1:B3', children: [{ range: 'A2:B2', filter: { field: 'region', operator: '=', value: 'East' } }] },
        ],
      },
    ),
  ],
];

test.each(cases)('both engines show the same of %s', (_, sheet, data = sales) => {
  // An array or a record with columnarRows is a single table and gets the name orders, which the
  // filters and the join in the cases refer to. Anything else is taken as tables by name, so no
  // named table may be called columnarRows.
  const rawData = (Array.isArray(data) || 'columnarRows' in data ? { orders: data } : data) as Record<string, RawRows>;
  // The older engine is handed a whole report, so the sources that its sheet draws on are declared
  // here from the names of the data.
  const dataSources = Object.keys(rawData).map((name) => ({ name }));
  const datasets = Object.entries(rawData).map(([name, response_data]) => ({
    name,
    response_data: response_data as never,
  }));
  // The sheet is spread last, so sources that it declares itself would replace the ones made from
  // the data. Each case has a single sheet, and only the first result is taken.
  const [older] = expandOlder(report({ dataSources, ...sheet }), datasets);
  // The newer engine's result stands on the expected side, so in a failure the older engine's
  // cells are the received ones.
  expect(seen(older!)).toEqual(seen(expand(sheet, data)));
});

/** The same sheet with its rows as its provider makes them. */
const read = (record: SheetRecord): SheetRecord => {
  // Asks the provider for every row in turn, and a row it has nothing for becomes an empty one. A
  // sheet without a provider throws here, so a sheet that was stored after all can't pass as one
  // made on demand.
  const rows = Array.from({ length: record.rows.len }, (_, row) => record.rowProvider!.getRow(row) ?? { cells: {} });
  // Spreading the array gives the members 0, 1, 2 and so on beside len, which is the shape that
  // seen reads.
  return { ...record, rows: { len: rows.length, ...rows } };
};

// One case is expanded twice, with the usual budget and with none, and the second result is read
// both before and after its trip through the packer.
test.each(cases)('%s: rows made on demand, here or from the worker, are the stored ones', (_, sheet, data = sales) => {
  // Has to be made before the budget is lowered, or it would be made on demand as well and the
  // comparison would prove nothing.
  const stored = seen(expand(sheet, data));
  // The budget is one object shared with the engine, so its value is kept here to be put back.
  const { cells } = DEFAULT_EXECUTION_BUDGET;
  // With no cells allowed, even the smallest case counts as too large to store, so the engine
  // gives the sheet a rowProvider. The small tables above can thus test what otherwise needs a
  // large report.
  DEFAULT_EXECUTION_BUDGET.cells = 0;
  try {
    const large = expand(sheet, data);
    // Read before the sheet is packed: the clone below moves the buffers on the transfer list, and
    // what was moved can't be used on this side any more.
    expect(seen(read(large))).toEqual(stored);
    const packer = new SheetPacker();
    // Stands in for posting to another thread: structuredClone refuses what a message couldn't
    // carry, such as functions. Arguments are evaluated from left to right, so the transfer list
    // is read after pack has run.
    const sent = structuredClone(packer.pack(large), { transfer: packer.transfer });
    // The raw rows are handed to unpackSheets separately, under the same names as in the first
    // test, so that the unpacked sheet can make its rows from them.
    const rawData = (Array.isArray(data) || 'columnarRows' in data ? { orders: data } : data) as RawData;
    // Goes through the provider again, this time the one that the unpacked sheet has.
    expect(seen(read(unpackSheets([sent], rawData)[0]!))).toEqual(stored);
  } finally {
    // Runs even if an expectation throws. Otherwise the budget would stay at 0, and the stored
    // rows of the following cases would be made on demand too.
    DEFAULT_EXECUTION_BUDGET.cells = cells;
  }
});
