/*
 * Checks which cells of the finished sheet the references of a formula read once its template has
 * been expanded. Most tests go the same way: they sketch a template, expand it over a small table,
 * and let bound turn the bindings of one column into strings, with one string for each formula and
 * its references in the order of the text. Columns are passed as numbers from zero, so 3 is column
 * D. The last three tests need no sheet and call the parsers and the comparison directly.
 */
import { expect, test } from 'vitest';
import type { FormulaReference, SheetRecord } from '../../../contracts/sheet';
import { cellName, parseCellKey } from '../../../kernel/cells/addresses';
import { by, expand, list, sketch, sum, table } from '../fixtures/sketch';
import { compareValues } from './filter';
import { parseFormulaAst } from './parse';
import { parseReferenceFilters, selectorFromBracket } from './selectors';

const address = (key: string) => {
  const { row, col } = parseCellKey(key);
  return cellName(row, col);
};

/** What a reference means, in the words of the finished sheet. */
function meaning(reference: FormulaReference): string {
  switch (reference.kind) {
    case 'scalar':
      return address(reference.runtimeKey);
    case 'set':
      // The braces tell a set of one cell from a single value: {C7} and C7 are different bindings.
      // Keys alone are read here, so a set that is named by ranges would look empty.
      return `{${reference.runtimeKeys.map(address).join(' ')}}`;
    case 'literal':
      return JSON.stringify(reference.value);
    case 'invalid':
      return reference.error;
    case 'logicalSet':
      return 'logical';
  }
}

/** The references of all formulas of a column, from top to bottom. */
const bound = ({ rows }: SheetRecord, column: number) =>
  Array.from({ length: rows.len }, (_, row) => rows[row]!.cells[column]?.formulaBinding)
    .filter((binding) => binding !== undefined)
    .map(({ refs }) => refs.map(meaning).join(' '));

/**
 * The years have three, two and one month, and 2024 begins with month 2. So the first row of a
 * year and the row of a certain month are different cells, and a reference that mixes up the two
 * shows it.
 */
const months = table(`
  year month amount
  2022 1     10
  2022 2     11
  2022 3     12
  2023 1     20
  2023 2     21
  2024 2     31
`);

/** Years and months with an amount, and a formula beside each. */
const perMonth = (formula: string, more: Parameters<typeof sketch>[0] = {}) =>
  bound(
    expand(
      sketch(
        {
          A1: 'Year',
          A2: by('year', 'down', { merge: true }),
          B2: by('month'),
          C2: sum('amount'),
          D2: { formula, expansion: 'down' },
          ...more,
        },
        { groups: [{ range: 'A2:D2' }] },
      ),
      months,
    ),
    3,
  );

// The heading takes row 1, so the months fill rows 2 to 7, with the merged years in A2, A5 and A7.
// Each list has one entry for each of these rows, and a 0 stands where a reference finds no cell.
// The last row, month 2 of 2024, shows how offsets differ: C2[A2:-1] reads C5, the first row of
// 2023, since it goes by place, while C2[A2:-1,B2:+0] reads C6, the row of the same month.
test.each([
  ['=C2*2', ['C2', 'C3', 'C4', 'C5', 'C6', 'C7']],
  ['=A2&" total"', ['A2', 'A2', 'A2', 'A5', 'A5', 'A7']],
  ['=COUNTA(A2[!0])', Array.from({ length: 6 }, () => '{A2 A5 A7}')],
  ['=IF(C2^2>5,B2,0)', ['C2 B2', 'C3 B3', 'C4 B4', 'C5 B5', 'C6 B6', 'C7 B7']],
  ['=C2/SUM(C2[!0])', Array.from({ length: 6 }, (_, row) => `C${row + 2} {C2 C3 C4 C5 C6 C7}`)],
  // A value that stands once for its rows belongs to each of them, where another column is looked up by it.
  [
    '=SUMIF(A2[!0],$A2,C2[!0])',
    ['A2', 'A2', 'A2', 'A5', 'A5', 'A7'].map((own) => `{A2 A3 A4 A5 A6 A7} ${own} {C2 C3 C4 C5 C6 C7}`),
  ],
  ['=COUNTIF(A2[!0],$A2)', ['A2', 'A2', 'A2', 'A5', 'A5', 'A7'].map((own) => `{A2 A5 A7} ${own}`)],
  // A cell that the template doesn't have is empty.
  ['=B2-B3', ['B2 0', 'B3 0', 'B4 0', 'B5 0', 'B6 0', 'B7 0']],
  ['=C2[!2]+$C2+A1', Array.from({ length: 6 }, (_, row) => `C3 C${row + 2} A1`)],
  ['=&B2', ['1', '2', '3', '1', '2', '1']],
  // The value before keeps its place among the rows of its year, and the last row stands in for one that is missing.
  ['=C2[A2:-1]', ['0', '0', '0', 'C2', 'C3', 'C5']],
  ['=C2[B2:-1]', ['0', 'C2', 'C3', '0', 'C5', '0']],
  ['=C2[B2:1]', ['C2', 'C2', 'C2', 'C5', 'C5', 'C7']],
  ['=C2[B2:!1]', ['C4', 'C4', 'C4', 'C6', 'C6', 'C7']],
  ['=SUM(C2[B2])', ['{C2 C3 C4}', '{C2 C3 C4}', '{C2 C3 C4}', '{C5 C6}', '{C5 C6}', 'C7']],
  ['=C2[A2:-1,B2:+0]', ['0', '0', '0', 'C2', 'C3', 'C6']],
  ['=C2[A2:!1,B2:1]', Array.from({ length: 6 }, () => 'C7')],
  ['=C2[foo]', Array.from({ length: 6 }, () => '#REF!')],
  ['=SUM(C2{A2=$A2 && B2<=$B2})', ['{C2}', '{C2 C3}', '{C2 C3 C4}', '{C5}', '{C5 C6}', '{C7}']],
  ['=SUM(C2{A2=$Z9})', Array.from({ length: 6 }, () => '{}')],
  ['=COUNT(C2{A2<>$Z9})', Array.from({ length: 6 }, () => '{C2 C3 C4 C5 C6 C7}')],
  ['=SUM(B1048576:C2)', ['{B2 C2}', '{B3 C3}', '{B4 C4}', '{B5 C5}', '{B6 C6}', '{B7 C7}']],
  ['=SUM(B2:C2)+Z9+Other!A1', ['{B2 C2} 0', '{B3 C3} 0', '{B4 C4} 0', '{B5 C5} 0', '{B6 C6} 0', '{B7 C7} 0']],
])('on every month %s reads %j', (formula, expected) => {
  expect(perMonth(formula)).toEqual(expected);
});

test('a formula is one also where the template has it as a text, or without its sign', () => {
  const totals = [{ text: '=SUM(C1)' }, { formula: 'SUM(C1)' }].map((total) =>
    expand(sketch({ C1: sum('amount'), C2: total }), months),
  );
  // The total stands below the six rows that C1 becomes, and it is the only formula in the column.
  const expected = ['{C1 C2 C3 C4 C5 C6}'];
  expect(totals.map((record) => bound(record, 2))).toEqual([expected, expected]);
});

test('below a list a total covers the rows above it, and subtotals are added up too', () => {
  const cells = {
    A1: by('year'),
    B1: by('month'),
    C1: sum('amount'),
    B2: 'sum',
    C2: '=SUM(C1)',
    D2: '=A1&" "&A2',
    A3: 'all',
    C3: '=SUM(C1)-SUM(C2)',
    C4: '=C3+SUM(C1)',
  };
  // The years take rows 1 to 3, 5 to 6 and 8, with their subtotals in rows 4, 7 and 9 and the
  // grand total in row 10. The last formula comes from C4, outside the group, and lands in row 11.
  const record = expand(sketch(cells, { groups: [{ range: 'A1:D3' }] }), months);
  // The same SUM(C1) covers one year in the subtotal and all years in the total. Subtotals never
  // slip into it, though they stand between the amounts, because they come from another template
  // cell, C2.
  expect(bound(record, 2)).toEqual([
    '{C1 C2 C3}',
    '{C5 C6}',
    '{C8}',
    '{C1 C2 C3 C5 C6 C8} {C4 C7 C9}',
    'C10 {C1 C2 C3 C5 C6 C8}',
  ]);
  expect(bound(record, 3)).toEqual(['A1 0', 'A5 0', 'A8 0']);
  // Two references to the same cells stay two entries, one for each place in the text.
  expect(bound(expand(sketch({ A1: by('month'), A2: '=SUM(A1)+MAX(A1)' }), months), 0)).toEqual([
    '{A1 A2 A3 A4 A5 A6} {A1 A2 A3 A4 A5 A6}',
  ]);
});

test('a row finds the subtotal of its own group', () => {
  const cells = {
    A1: by('year'),
    B1: by('month'),
    C1: sum('amount'),
    D1: { formula: '=C1/C2+SUM(C2)+C3', expansion: 'down' as const },
    B2: 'sum',
    C2: '=SUM(C1)',
    D2: '=C2/C3',
    A3: 'all',
    C3: '=SUM(C1)',
  };
  const record = expand(sketch(cells, { groups: [{ range: 'A1:D3' }] }), months);
  // Inside a group even SUM(C2) is narrowed to the subtotal of that group: row 1 reads {C4}, not
  // {C4 C7 C9}. C3 has become one cell only, C10, which each row shares.
  expect(bound(record, 3)).toEqual([
    ...Array.from({ length: 3 }, (_, row) => `C${row + 1} C4 {C4} C10`),
    'C4 C10',
    'C5 C7 {C7} C10',
    'C6 C7 {C7} C10',
    'C7 C10',
    'C8 C9 {C9} C10',
    'C9 C10',
  ]);
});

test('in a region that stands once for each value, formulas read their own copy', () => {
  const cells = {
    A1: { binding: { source: 'orders', field: 'year', role: 'dimension' as const } },
    B1: '=SUM(B2)',
    A2: list('month'),
    B2: list('amount'),
    C2: { formula: '=B2/B3+A1', expansion: 'down' as const },
    B3: '=SUM(B2)',
    B4: '=SUM(B2)',
  };
  const repeat = { isRepeat: true, repeatKey: 'year' };
  const record = expand(sketch(cells, { groups: [{ range: 'A1:C3', repeat }] }), months);
  // The copies begin in rows 1, 6 and 10. Each gives two totals, one in its title row from B1 and
  // one in its last row from B3, so each set appears twice. B4 stands below the region and covers
  // all copies.
  const totals = ['{B2 B3 B4}', '{B2 B3 B4}', '{B7 B8}', '{B7 B8}', '{B11}', '{B11}'];
  expect(bound(record, 1)).toEqual([...totals, '{B2 B3 B4 B7 B8 B11}']);
  expect(bound(record, 2)).toEqual(['B2 B5 A1', 'B3 B5 A1', 'B4 B5 A1', 'B7 B9 A6', 'B8 B9 A6', 'B11 B12 A10']);
});

test('a range keeps its empty cells where values are found by their places, and no title over all columns counts in it', () => {
  const cells = {
    ...{ A1: 2026, A2: by('year'), B2: sum('amount') },
    ...{ A3: 'x', B4: 5, A6: 'y', B6: 6, D1: '=SUMIF(A1:A6,"x",B1:B6)', D2: '=INDEX(B3:B7,4)', D3: '=SUM(B1:B6)' },
  };
  // Row 2 becomes three rows, one for each year, so all that stands below it moves down by two: A6
  // lands in A8, and B3:B7 becomes B5:B9.
  const record = expand(sketch(cells, { groups: [{ range: 'A2:B2' }], merges: ['A1:C1'] }), months);
  const column = (letter: string, first: number, last: number) =>
    Array.from({ length: last - first + 1 }, (_, place) => `${letter}${first + place}`).join(' ');
  // INDEX asks for the fourth place of B5:B9, which is B8 with its 6. Without the empty B5 and B7
  // the places would shift and another cell, or none, would be found. SUM doesn't count places, so
  // it names just the filled cells, and leaves out B1, which the merged title covers.
  expect(bound(record, 3)).toEqual([
    `{${column('A', 1, 8)}} {${column('B', 1, 8)}}`,
    `{${column('B', 5, 9)}}`,
    '{B2 B3 B4 B6 B8}',
  ]);
});

test('in a cross table a formula stays in its row and column', () => {
  const cells = {
    B1: by('month', 'right'),
    A2: by('year'),
    B2: sum('amount', 'both'),
    C2: { formula: '=B2*2', expansion: 'both' as const },
    D2: '=SUM(B2)',
    A3: 'all',
    B3: { formula: '=SUM(B2)', expansion: 'right' as const },
    C3: { formula: '=B3-B2[;B1:-1]', expansion: 'right' as const },
    D3: '=SUM(B2)',
  };
  const record = expand(sketch(cells, { groups: [{ range: 'A1:D3' }], merges: ['B1:C1'] }), months);
  // Each month takes two columns, so the amounts stand in B, D and F, the formulas beside them in
  // C, E and G, and the totals of the rows in H.
  expect(bound(record, 2)).toEqual(['B2', 'B3', 'B4', 'B5 0']);
  // On the total row the month before gives 0 even here, beside the second month.
  expect(bound(record, 4)).toEqual(['D2', 'D3', 'D4', 'D5 0']);
  expect(bound(record, 3)).toEqual(['{D2 D3 D4}']);
  // The corner total lists the amounts row by row, not column by column.
  expect(bound(record, 7)).toEqual(['{B2 D2 F2}', '{B3 D3 F3}', '{B4 D4 F4}', '{B2 D2 F2 B3 D3 F3 B4 D4 F4}']);
});

test('in a cross table the value before stands to the left', () => {
  const cells = {
    B1: by('month', 'right'),
    A2: by('year'),
    B2: sum('amount', 'both'),
    C2: { formula: '=B2-B2[;B1:-1]+B2[A2:-1;B1:1]', expansion: 'both' as const },
  };
  const record = expand(sketch(cells, { groups: [{ range: 'A1:C2' }], merges: ['B1:C1'] }), months);
  // The part of a bracket before the semicolon moves between rows, the part after it between
  // columns. In E3 the month before is B3. The third reference goes one year up and, as its 1 has
  // no sign, to the first month, which gives B2. Row 2 has no year above it, hence its 0.
  expect([2, 4].map((column) => bound(record, column))).toEqual([
    ['B2 0 0', 'B3 0 B2', 'B4 0 B3'],
    ['D2 B2 0', 'D3 B3 B2', 'D4 B4 B3'],
  ]);
});

test('a card of several rows reads its own cells, also beside other cards', () => {
  const cells = { A1: list('year'), A2: list('amount'), A3: '=A2*2+A1' };
  const cards = expand(sketch(cells, { groups: [{ range: 'A1:A3' }] }), table('year amount\n1 2\n3 4'));
  // The second card fills rows 4 to 6, so its formula in A6 reads A5 and A4.
  expect(bound(cards, 0)).toEqual(['A2 A1', 'A5 A4']);
  const labels = { groups: [{ range: 'A1:A3' }], columnsReport: { count: 2, direction: 'right' as const } };
  // Here the second card stands in column B on the same rows as the first, so the row alone can't
  // tell whose cells are meant.
  expect(bound(expand(sketch(cells, labels), table('year amount\n1 2\n3 4')), 1)).toEqual(['B2 B1']);
});

test('a formula that cannot be read tells why, and reads no cell by chance', () => {
  const { formulaBinding } = expand(sketch({ A1: by('year'), B1: '=A1+C1[2' }), months).rows[0]!.cells[1]!;
  // A1 could be read by itself, but a formula with a fault binds none of its references.
  expect(formulaBinding).toEqual({
    source: '=A1+C1[2',
    refs: [],
    diagnostics: [
      { code: 'FORMULA_BINDING_FAILED', message: 'Unclosed reference part in formula.', severity: 'error' },
    ],
  });
  // A structured clone throws on functions, so the binding has to stay plain data.
  expect(structuredClone(formulaBinding)).toEqual(formulaBinding);
});

test('a total over many cells names them by ranges', () => {
  const rows = Array.from({ length: 30_000 }, (_, amount) => ({ amount }));
  const sheet = sketch({ A1: '=SUM(A2)', A2: list('amount') });
  const { rows: shown } = expand(sheet, rows);
  // Rows count from zero here, so 1 to 30,000 are A2 to A30001. The list of keys stays empty, and
  // the one range stands for all of them.
  expect(shown[0]!.cells[0]!.formulaBinding!.refs[0]).toMatchObject({
    kind: 'set',
    runtimeKeys: [],
    runtimeRanges: [{ sr: 1, sc: 0, er: 30_000, ec: 0 }],
  });
});

test.each([
  ['[B1:!1]', { vertical: { dimension: { row: 0, col: 1 }, offset: { type: 'absolute-reverse', value: 1 } } }],
  ['[ b1 ]', { vertical: { dimension: { row: 0, col: 1 } } }],
  [
    '[B1 : +1;C1:2]',
    {
      vertical: { dimension: { row: 0, col: 1 }, offset: { type: 'relative', value: 1 } },
      horizontal: { dimension: { row: 0, col: 2 }, offset: { type: 'absolute', value: 2 } },
    },
  ],
  ['[;C1:!-2]', { horizontal: { dimension: { row: 0, col: 2 }, offset: { type: 'absolute-reverse', value: 2 } } }],
  ['[foo]', undefined],
])('the bracket %s', (bracket, descriptor) => {
  // A number without a sign is absolute, one with a sign is relative, and an exclamation mark
  // counts from the end, where a minus is dropped: !-2 gives 2. A bracket that names no cell keeps
  // its text but has no descriptor; in a sheet it ends as #REF!.
  expect(selectorFromBracket(bracket)).toEqual({ kind: 'hierarchical', raw: bracket, descriptor });
});

test('a formula lists its references as they stand, each with its own text', () => {
  const text = '=SUM(a1:b3)+$A1[!2; !1]*$A$1{B1="x" && C1>=$D1 && A1=B1}';
  const { refs } = parseFormulaAst(text);
  expect(
    refs.map(({ written: { token, sourceSpan }, wantsSet }) => [
      token,
      text.slice(sourceSpan?.start, sourceSpan?.end),
      wantsSet,
    ]),
  ).toEqual([
    ['a1:b3', 'a1:b3', true],
    ['$A1[!2; !1]', '$A1[!2; !1]', false],
    ['$A$1{B1="x" && C1>=$D1 && A1=B1}', '$A$1{B1="x" && C1>=$D1 && A1=B1}', false],
  ]);
  expect(refs[1]!.selector).toMatchObject({ kind: 'globalSequence', selectorIndex: 2, horizontalSelectorIndex: 1 });
  expect(refs[2]!.selector).toBeUndefined();
  // The condition A1=B1 is missing from the expected filters, though the token above still has its
  // text.
  expect(refs[2]!.filters).toEqual(parseReferenceFilters('{B1="x"&&C1>=$D1}'));
  expect(parseReferenceFilters('{A1>-2.5}')).toEqual([
    { left: { row: 0, col: 0 }, operator: '>', right: { kind: 'literal', value: -2.5 } },
  ]);
});

test.each([
  [1, '=', '1', true],
  ['a', '<>', undefined, true],
  [null, '<>', 'a', false],
  [5, '>', '', true],
  [5, '>', 'x', false],
  [5, '>=', null, true],
  [5, '<', undefined, false],
  [5, 'like', 5, false],
] as const)('%j %s %j is %s', (left, operator, right, expected) => {
  // Numbers and texts that look alike are equal, and an unknown operator is false. Emptiness
  // depends on the side: a text differs from an empty right side, but an empty left side doesn't
  // differ from a text.
  expect(compareValues(left, operator, right)).toBe(expected);
});
