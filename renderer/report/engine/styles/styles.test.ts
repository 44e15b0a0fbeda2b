/*
 * Tests conditions by themselves, and then what warnings and formats leave on expanded sheets.
 * Small sketches of templates are filled with data, and most checks reduce the finished record to
 * lines of colour words, so they cover the whole way from rule to style.
 */
import { expect, test } from 'vitest';
import type { TemplateSheet } from '../../../contracts/reportTemplate';
import type { CellValue, SheetRecord, WarnRule } from '../../../contracts/sheet';
import { by, expand, list, report, sketch, sum, table } from '../fixtures/sketch';
import { processReportToSpreadData } from '../index';
import { matchCondition } from './conditions';

// Each line lists which of the same five values pass, in their order. A limit has to be a number
// as a whole, so "5 kg" lets nothing pass, while the value "12 kg" counts as 12. The last name is
// one that objects inherit.
test.each<[condition: string, bounds: CellValue[], holdsFor: CellValue[]]>([
  ['lessThan', [12], [5]],
  ['lessOrEqual', ['12'], [5, '12 kg']],
  ['greaterThan', [5], ['12 kg']],
  ['greaterOrEqual', ['5'], [5, '12 kg']],
  ['greaterThan', ['5 kg'], []],
  ['equal', [5], [5]],
  ['equal', ['5'], []],
  ['notEqual', ['5'], [5, '12 kg', 'kg', '', undefined]],
  ['between', [5, 12], [5, '12 kg']],
  ['notBetween', [6, 20], [5]],
  ['contains', [5], [5]],
  ['notContains', ['k'], [5, '', undefined]],
  ['beginsWith', ['k'], ['kg']],
  ['endsWith', ['kg'], ['12 kg', 'kg']],
  ['isBlank', [], ['', undefined]],
  ['isNotBlank', [], [5, '12 kg', 'kg']],
  ['toString', [], []],
])('%s %j holds for %j', (condition, bounds, expected) => {
  const values = [5, '12 kg', 'kg', '', undefined];
  expect(values.filter((value) => matchCondition(value, condition, bounds))).toEqual(expected);
});

// An empty text differs from undefined, so "notEqual" would hold here if missing bounds were
// compared like others.
test('a rule without bounds holds only where it needs none', () => {
  const names = ['notEqual', 'contains', 'isBlank'];
  expect(names.map((name) => matchCondition('', name, undefined))).toEqual([false, false, true]);
});

const red = { color: '#ff0000' };
const blue = { color: '#0000ff' };

/** The colours of a sheet, one line for each row: "-" is a cell without. */
const colours = ({ rows, cols, styles }: SheetRecord) =>
  Array.from({ length: rows.len }, (_, row) =>
    Array.from({ length: cols.len }, (_, column) => {
      const { styleRef } = rows[row]?.cells[column] ?? {};
      const { color } = styles[styleRef ?? -1] ?? {};
      return color === red.color ? 'red' : color === blue.color ? 'blue' : '-';
    }).join(' '),
  );

/** Holds for values above the limit, of the cell itself or of the column that is named. */
const above = (limit: number, more: Partial<WarnRule>, column = ''): WarnRule => ({
  filter: { logic: 1, params: [{ logic: 1, params: [{ column, type: 3, value: limit, data_type: 2 }] }] },
  stylesConfig: red,
  ...more,
});

/**
 * A limit of 15 is passed by Bari and Cork, one of 25 by Cork alone.
 */
const cities = table('city amount\nAden 10\nBari 20\nCork 30');

const warned = (warn: WarnRule[], cityWarn: WarnRule[] = []) =>
  expand(
    sketch({ A1: 'City', B1: 'Amount', A2: { ...list('city'), warn: cityWarn }, B2: { ...list('amount'), warn } }),
    cities,
  );

// Where one rule fails the next is tried: Bari with 20 misses 25 and turns blue at 15. A reach may
// be stored as text, as "3" is. A rule without a style is dropped, so it can't stop the next one
// although each amount is above 5. In "1:1" the part after the colon is the template column,
// counted from 0.
test.each<[string, WarnRule[], WarnRule[], string[]]>([
  ['the first rule that holds', [above(25, {}), above(15, { stylesConfig: blue })], [], ['- -', '- blue', '- red']],
  ['a whole row', [above(15, { act_on: 2 })], [], ['- -', 'red red', 'red red']],
  ['a whole column', [above(25, { act_on: '3' as unknown as number })], [], ['- red', '- red', '- red']],
  ['no such reach: the cell', [above(25, { act_on: 9 })], [], ['- -', '- -', '- red']],
  ['no style: the next rule', [above(5, { stylesConfig: undefined }), above(25, {})], [], ['- -', '- -', '- red']],
  [
    'a later cell covers the warning of the row',
    [{ stylesConfig: blue }],
    [{ act_on: 2, stylesConfig: red }],
    ['red blue', 'red blue', 'red blue'],
  ],
  ['the value of another column', [], [above(15, {}, '1:1')], ['- -', 'red -', 'red -']],
])('a warning reaches %s', (_, ofAmount, ofCity, expected) => {
  expect(colours(warned(ofAmount, ofCity)).slice(1)).toEqual(expected);
});

// The chain adds up to 10, 30 and 60, so 25 is passed from the second row on. The total of 60
// passes 59 but not 60. Doubling gives 20, 40 and 60, of which the last alone passes 45. The 2 of
// the later sheet times the third amount is 60 again.
test.each<[string, Parameters<typeof sketch>[0], string[]]>([
  [
    'of the cell itself, however long the chain of formulas',
    { A1: list('amount'), B1: { formula: '=A1+B1[A1:-1]', expansion: 'down', warn: [above(25, {})] } },
    ['- -', '- red', '- red'],
  ],
  [
    'of a total, for its whole row',
    { A1: list('amount'), A2: 'all', B2: { formula: '=SUM(A1)', warn: [above(59, { act_on: 2 })] } },
    ['- -', '- -', '- -', 'red red'],
  ],
  [
    'of a total that is below the limit',
    { A1: list('amount'), A2: 'all', B2: { formula: '=SUM(A1)', warn: [above(60, { act_on: 2 })] } },
    ['- -', '- -', '- -', '- -'],
  ],
  [
    'of another column',
    { A1: { ...list('amount'), warn: [above(45, {}, '0:1')] }, B1: { formula: '=A1*2', expansion: 'down' } },
    ['- -', '- -', 'red -'],
  ],
  [
    'of a sheet that comes later, for a whole column',
    { A1: { formula: '=Rates!B1*GETFIELD("orders", "amount", 3)', warn: [above(59, { act_on: 3 })] }, A2: 'rate' },
    ['red', 'red'],
  ],
  ['that nobody can compute: none', { A1: { formula: '=1+', warn: [above(0, {})] } }, ['-']],
])('a warning follows the value of a formula %s', (_, cells, expected) => {
  const sheets = report(
    { dataSources: [{ name: 'orders' }], ...sketch(cells) },
    { ...sketch({ B1: 2 }), name: 'Rates' },
  );
  expect(colours(processReportToSpreadData(sheets, { orders: cities }, {})[0]!)).toEqual(expected);
});

test('warnings also set the height of rows and the width of columns', () => {
  // Only Cork is above 25, so row 3 alone gets the height, and the typed "40" becomes a number.
  // The width reaches both columns because the rule acts on the whole row.
  const { rows, cols } = warned([above(25, { act_on: 2, stylesConfig: { height: '40' as never, width: 150 } })]);
  expect([0, 1, 2, 3].map((row) => rows[row]!.height)).toEqual([undefined, undefined, undefined, 40]);
  expect([cols[0]!.width, cols[1]!.width]).toEqual([150, 150]);
});

const formats = (...rules: [condition: string, bound: number, style: object][][]): Partial<TemplateSheet> => ({
  conditionalFormats: rules.map((ofRange) => ({
    range: 'B2:C2',
    rules: ofRange.map(([condition, bound, style]) => ({ condition, values: [bound], style })),
  })),
});

test('a format follows its row to each of its thousands of copies, and neither titles nor formulas take it', () => {
  const sheet = sketch(
    { B1: 4999, B2: list('amount'), C2: '=B2', B3: 4999 },
    formats([
      ['greaterThan', 4990, red],
      ['greaterThan', 4980, blue],
    ]),
  );
  const lines = colours(expand(sheet, { orders: Array.from({ length: 5000 }, (_, amount) => ({ amount })) }));
  expect([1, 4981, 4982, 4991, 4992, 5000, 5001].map((row) => lines[row])).toEqual([
    '- - -',
    '- - -',
    '- blue -',
    '- blue -',
    '- red -',
    '- red -',
    '- - -',
  ]);
  expect(lines[0]).toBe('- - -');
});

test('a format of the detail row leaves subtotals alone', () => {
  const sheet = sketch(
    {
      ...{ A2: by('city'), B2: by('amount'), C2: sum('amount') },
      ...{ B3: 'sum', C3: sum('amount', 'none'), A4: 'all', C4: sum('amount', 'none') },
    },
    { groups: [{ range: 'A2:C4' }], ...formats([['greaterThan', 0, red]]) },
  );
  // The subtotals 10, 20 and 30 are above 0 too, but they come from template row 3, and the range
  // covers row 2 alone.
  expect(colours(expand(sheet, cities)).slice(1)).toEqual([
    '- red red',
    '- - -',
    '- red red',
    '- - -',
    '- red red',
    '- - -',
    '- - -',
  ]);
});

test('of several formats the last that holds counts', () => {
  const more = formats(
    [['greaterThan', 5, red]],
    [['greaterThan', 15, blue]],
    [['greaterThan', 25, { align: 'right' }]],
  );
  const record = expand(sketch({ A2: list('city'), B2: list('amount') }, more), cities);
  // Cork meets all three formats. The last sets no colour and replaces the others instead of
  // adding to them, so neither red nor blue remains.
  expect(colours(record).slice(1)).toEqual(['- red', '- blue', '- -']);
});

test('a sheet whose rows are made on demand has all styles before the first of them', () => {
  // Parents form chains of ten: 0 has none, 1 hangs on 0, 2 on 1, up to 9, and 10 starts anew. The
  // last digit of an amount is thus its indent.
  const rows = Array.from({ length: 60_000 }, (_, amount) => ({ amount, parent: amount % 10 ? amount - 1 : null }));
  const sheet = sketch(
    { A2: { ...list('amount'), warn: [above(59_990, { act_on: 2 })] }, B2: list('amount') },
    {
      ...formats([['lessThan', 20, blue]]),
      treeReport: { enabled: true, idField: 'amount', parentField: 'parent' },
      groups: [{ range: 'A2:B2' }],
    },
  );
  const { rowProvider, styles } = expand(sheet, { orders: rows });
  // Counted before the first getRow, so the final check proves that making rows adds no styles.
  const known = styles.length;
  const styleOf = (row: number, col: number) => styles[rowProvider!.getRow(row)!.cells[col]!.styleRef ?? -1];
  expect([1, 2, 59_995].map((row) => [styleOf(row, 0), styleOf(row, 1)])).toEqual([
    [undefined, blue],
    [{ indent: 1 }, blue],
    [{ ...red, indent: 4 }, red],
  ]);
  expect(styles).toHaveLength(known);
});

test('a warning colours its own row in each copy of a repeated region', () => {
  const cells = { A1: list('city'), B1: { ...list('amount'), warn: [above(15, { act_on: 2 })] }, A2: 'end' };
  const repeat = { isRepeat: true, repeatKey: 'city' };
  const record = expand(sketch(cells, { groups: [{ range: 'A1:B2', repeat }] }), cities);
  // Each copy has two rows, the city and "end". Bari and Cork are above 15, which colours rows 2
  // and 4, counted from 0, and leaves the "end" rows plain.
  expect(colours(record)).toEqual(['- -', '- -', 'red red', '- -', 'red red', '- -']);
});
