/*
 * Checks which cells of a template become unknown when rows or columns are missing, without
 * drawing a sheet. Small helpers build the template, `unknown` passes it with the datasets through
 * withoutLostRows and names the cells that were replaced. They are listed in the order of the
 * sheets, rows and cells, so an exact comparison also shows that no other cell was touched.
 */
import { expect, test } from 'vitest';
import type { TemplateCell, TemplateGroup, TemplateSheet } from '../../../contracts/reportTemplate';
import type { ReportDataset } from '../../../contracts/sheet';
import { cellName } from '../../../kernel/cells/addresses';
import { filterDatasets } from './datasets';
import { withoutLostRows } from './lostRows';

const field = (source: string) => ({ binding: { source, field: 'amount', role: 'measure' as const } });
const formula = (text: string) => ({ formula: text });

/**
 * Positions in the arrays become row and column, so the first cell of the second row is A2.
 */
const sheet = (name: string, rows: Partial<TemplateCell>[][], groups?: TemplateGroup[]): TemplateSheet => ({
  name,
  groups,
  rows: rows.map((cells, index) => ({ index, cells: cells.map((cell, col) => ({ col, ...cell })) })),
});

/**
 * Orders is lost. Plans is not, although its second entry failed: cells use the first dataset of a
 * name, and that one came, merely empty.
 */
const answers: ReportDataset[] = [
  { name: 'Orders', isFailed: true },
  { name: 'Plans', response_data: [] },
  { name: 'Plans', isFailed: true },
];

/** The cells that are not known, as "Sheet!A1". */
function unknown(sheets: TemplateSheet[], datasets = answers): string[] {
  const shown = withoutLostRows({ version: '2.0', sheets }, datasets).sheets;
  // A replaced cell has lost its binding, so the formula alone marks it.
  return shown.flatMap(({ name, rows = [] }) =>
    rows.flatMap(({ index, cells }) =>
      cells.flatMap((cell) =>
        cell.formula === '=NA()' && !cell.binding ? `${name}!${cellName(index, cell.col)}` : [],
      ),
    ),
  );
}

test('what is computed from lost rows is unknown, over any number of cells and sheets, and all else stays', () => {
  // A1 is lost, and A2 with it, though IFERROR and COUNT would turn it into a neat 0; C2 follows
  // through A2. In the last row "orders" matches whatever its case, while "Orders of 2024" is
  // another name and stays.
  const main = sheet('Main', [
    [field('Orders'), field('Plans'), { text: 'Total' }],
    [formula('=IFERROR(COUNT(A1:A1),0)'), formula('=SUM(B1)'), formula('=A2+B2')],
    [
      formula('=COUNTA(GETFIELD("orders","amount"))'),
      formula('=COUNTA(GETFIELD("plans","amount"))'),
      formula('=COUNTA(GETFIELD("Orders of 2024","amount"))'),
    ],
  ]);
  // Main!C:C contains the unknown C2, and C1 here reads A1 in turn. This sheet is put before Main,
  // so a reference has to work towards a later sheet too.
  const other = sheet('Other', [[formula('=SUM(Main!C:C)'), formula('=SUM(Main!B:B)'), formula('=A1')]]);
  expect(unknown([other, main])).toEqual(['Other!A1', 'Other!C1', 'Main!A1', 'Main!A2', 'Main!C2', 'Main!A3']);
});

test('a filter on a column that the reader may not see leaves nothing known', () => {
  const response_data = {
    columns: ['customer', 'amount'],
    data: [[null, 5]],
    masked_columns: { customer: { mask_type: 'col_permission' } },
  };
  const orders = { name: 'Orders', response_data };
  const rows = [[field('Orders')], [formula('=SUM(A1)')]];
  // The reader gets null for the customer, so comparing with Ash would drop the row and leave a
  // sum of 0 that looks true.
  const filter = { field: 'customer', operator: '=', value: 'Ash' };
  expect(unknown([sheet('S', rows, [{ range: 'A1:A1', filter }])], [orders])).toEqual(['S!A1', 'S!A2']);
  // The amount is visible, so a filter that matches nothing is a real answer and the cells stay.
  expect(unknown([sheet('S', rows, [{ range: 'A1:A1', filter: { ...filter, field: 'amount' } }])], [orders])).toEqual(
    [],
  );

  const asked = (name: string, value: unknown) => [{ name, value, data_type: 3, type: 1 }] as never;
  // The same holds for a filter of the query, while an empty value chooses nothing and hides
  // nothing.
  expect(unknown([sheet('S', rows)], filterDatasets([orders], asked('customer', 'Ash')))).toEqual(['S!A1', 'S!A2']);
  expect(unknown([sheet('S', rows)], filterDatasets([orders], asked('customer', '')))).toEqual([]);
});

test('nobody counts how many people stand behind masked names', () => {
  const masked_columns = { customer: { mask_type: 'masking_rule' } };
  // Two equal masks may be two people, so counting different values would give 1 without knowing.
  // A plain count of the rows is still 2, and C1 stays.
  const response_data = { columns: ['customer'], data: [['王*'], ['王*']], masked_columns };
  const counted = ['distinctcount', 'dcount', 'count'].map((aggregate) => ({
    binding: { source: 'Orders', field: 'customer', role: 'measure' as const, aggregate },
  }));
  expect(unknown([sheet('S', [counted])], [{ name: 'Orders', response_data }])).toEqual(['S!A1', 'S!B1']);
});

test('a total by a rule that only a newer program has is unknown, whatever its name', () => {
  // The last name is one that plain objects inherit, so a careless lookup would take it for a
  // known rule.
  const totals = ['sum', 'p95', 'constructor'].map((aggregate) => ({
    binding: { source: 'Orders', field: 'amount', role: 'measure' as const, aggregate },
  }));
  const response_data = { columns: ['amount'], data: [[1]] };
  expect(unknown([sheet('S', [totals])], [{ name: 'Orders', response_data }])).toEqual(['S!B1', 'S!C1']);
});

// With Plans as the main source, a left join keeps its rows and loses only B1. An inner join needs
// both sides, and a lost main source leaves no rows, so there A1 and its sum go as well.
test.each([
  ['left', 'Plans', ['S!B1']],
  ['inner', 'Plans', ['S!A1', 'S!B1', 'S!A2']],
  ['left', 'Orders', ['S!A1', 'S!B1', 'S!A2']],
])('a %s join to %s', (joinType, mainSource, expected) => {
  const targetSource = mainSource === 'Plans' ? 'Orders' : 'Plans';
  const join = { mainSource, joinType, relations: [{ targetSource }] };
  const rows = [[field('Plans'), field('Orders')], [formula('=SUM(A1)')]];
  expect(unknown([sheet('S', rows, [{ range: 'A1:B1', join }])])).toEqual(expected);
});

test.each([
  [
    'that the reader may not see',
    { columns: ['city', 'amount'], masked_columns: { amount: { mask_type: 'col_permission' } } },
  ],
  ['that is gone', { columns: ['city'] }],
])('a column %s is unknown with its totals', (_, answer) => {
  const city = { binding: { source: 'Orders', field: 'city', role: 'dimension' as const } };
  // Only B1 and its sum are unknown. The city and its count stay, and so does the formula for
  // "amount net", whose name merely begins like the missing column.
  const rows = [
    [city, field('Orders')],
    [formula('=COUNTA(A1)'), formula('=SUM(B1)')],
    [formula('=SUM(GETFIELD("Orders","amount net"))')],
  ];
  const datasets = [{ name: 'Orders', response_data: { ...answer, data: [['Ash', null]] } }];
  expect(unknown([sheet('S', rows)], datasets)).toEqual(['S!B1', 'S!B2']);
});
