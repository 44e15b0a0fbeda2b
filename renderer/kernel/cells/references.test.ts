/*
 * Checks how formula texts and cell names are rewritten when rows, columns, blocks of cells or
 * sheet names change. Most tables pair a formula and a change with the text expected afterwards.
 * Structure changes and block moves first become a relocation through `shifted`, `moved` or
 * `onlyMoved`, which the follow functions then ask about each reference. The cases share only
 * small pure helpers, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { parseRange } from './addresses';
import {
  followCells,
  followToSheet,
  moved,
  moveReferences,
  onlyMoved,
  relocateName,
  renameSheet,
  shifted,
} from './references';
import type { StructureChange } from './shift';

/**
 * The formulas stand in Sales, so a reference without a sheet concerns it too. Case is ignored,
 * which lets "sales!A5" follow.
 */
const own = (sheet?: string) => sheet === undefined || sheet.toLowerCase() === 'sales';
const rowsIn = (index: number, n: number): StructureChange => ({ type: 'ir', index, n });
/**
 * Both ends are zero-based and included. `rowsOut(2, 3)` gives index 3 and n 2, so rows 3 and 4 go
 * and A5 becomes A3.
 */
const rowsOut = (first: number, last: number): StructureChange => ({ type: 'dr', index: last, n: last - first + 1 });
const columnsIn = (index: number, n: number): StructureChange => ({ type: 'ic', index, n });
const columnsOut = (first: number, last: number): StructureChange => ({ type: 'dc', index: last, n: last - first + 1 });

// A range shrinks to what is left: A2:A5 without rows 5 to 10 ends at row 4. One written upward
// stays so, hence B5:A2 becomes B4:A2.
test.each<[string, StructureChange, string]>([
  ['=A1+A4', rowsIn(3, 2), '=A1+A6'],
  ['=SUM(A1:A4)', rowsIn(3, 2), '=SUM(A1:A6)'],
  ['=SUM(A1:A4)', rowsIn(4, 2), '=SUM(A1:A4)'],
  ['=SUM(A1:A4)', rowsIn(0, 1), '=SUM(A2:A5)'],
  ['=$A$5&"A5"&\'A5\'', rowsIn(0, 1), '=$A$6&"A5"&\'A5\''],
  ['="say ""A5"" "&A5&"A5\\"A5"', rowsIn(0, 1), '="say ""A5"" "&A6&"A5\\"A5"'],
  ['=LOG10(A5)+A5B+X.A5+1E5+$PARAM(A5)', rowsIn(0, 1), '=LOG10(A6)+A5B+X.A5+1E5+$PARAM(A5)'],
  ['=a5*2', rowsIn(0, 1), '=A6*2'],
  ['=a5*2', rowsIn(9, 1), '=a5*2'],
  ['=&A5&"-"&$page(B5)', rowsIn(0, 1), '=&A6&"-"&$page(B6)'],
  ['=Sheet2!A5+Sales!A5+sales!A5:B6', rowsIn(0, 1), '=Sheet2!A5+Sales!A6+sales!A6:B7'],
  ["='Sales'!A5+'It''s'!A5+销售!A5+Q1:Q4!A5", rowsIn(0, 1), "='Sales'!A6+'It''s'!A5+销售!A5+Q1:Q4!A5"],
  ['=SUM(Sales!B:D)+SUM(Sales!2:9)+SUM($B:D)', columnsIn(2, 1), '=SUM(Sales!B:E)+SUM(Sales!2:9)+SUM($B:E)'],
  ['=SUM(Sales!$2:9)', rowsOut(4, 5), '=SUM(Sales!$2:7)'],
  ['=A5', rowsOut(2, 3), '=A3'],
  ['=A5+Sales!A5', rowsOut(4, 4), '=#REF!+#REF!'],
  ['=SUM(A2:A5)', rowsOut(4, 9), '=SUM(A2:A4)'],
  ['=SUM(A2:A5)', rowsOut(0, 2), '=SUM(A1:A2)'],
  ['=SUM(A2:A5)', rowsOut(0, 9), '=SUM(#REF!)'],
  ['=SUM(B5:A2)', rowsOut(4, 4), '=SUM(B4:A2)'],
  ['=C1+B1', columnsOut(0, 0), '=B1+A1'],
  ['A5', rowsIn(0, 1), 'A5'],
])('%s after %o is %s', (formula, change, after) => {
  expect(followCells(formula, shifted(change), own)).toBe(after);
});

// A "$" holds only its own part: A$1 filled 3 down and 2 right is C$1. A1 filled one row up would
// get row -1, so it keeps its place.
test.each([
  ['=A1+$B$1', 1, 0, '=A2+$B$1'],
  ['=$A1', 0, 1, '=$A1'],
  ['=A$1:B2', 3, 2, '=C$1:D5'],
  ['=Sheet2!A1+SUM(Sheet2!A:A)', 1, 1, '=Sheet2!B2+SUM(Sheet2!B:B)'],
  ['=A1&"A1"', -1, 0, '=A1&"A1"'],
])('%s filled %i down and %i to the right is %s', (formula, rows, columns, after) => {
  expect(moveReferences(formula, rows, columns)).toBe(after);
});

test('references go with the cells that were moved, and only with all of them', () => {
  const relocate = moved(parseRange('A1:B2')!, 5, 1);
  expect(followCells('=A1+SUM(A1:B2)+SUM(A1:A3)+Other!A1', relocate, own)).toBe('=B6+SUM(B6:C7)+SUM(A1:A3)+Other!A1');
});

// In the last case the formula moved too. A1 went with it and needs no sheet name, while C3 stayed
// behind and must now say Sales.
test.each([
  // Formulas that stayed, in either sheet or a third one.
  [
    'Sales',
    'Sales',
    '=A1+$B$2+C3+SUM(A1:B2)+SUM(A1:A9)',
    "='Year 1'!B6+'Year 1'!$C$7+C3+SUM('Year 1'!B6:C7)+SUM(A1:A9)",
  ],
  ['Year 1', 'Year 1', "=A1+Sales!A1+sales!C3+'Year 1'!A1", "=A1+'Year 1'!B6+sales!C3+'Year 1'!A1"],
  ['Costs', 'Costs', '=A1+Sales!B2:A1', "=A1+'Year 1'!C7:B6"],
  // One that went along.
  ['Sales', 'Year 1', '=A1*C3+Costs!A1+Sales!C3+SUM(C:C)', '=B6*Sales!C3+Costs!A1+Sales!C3+SUM(Sales!C:C)'],
])(
  'a formula of %s, now in %s, after A1:B2 of Sales went to another sheet: %s is %s',
  (before, after, formula, followed) => {
    // `moved` would not do here: it returns the same range for cells that stayed, and
    // `followToSheet` would take them as gone to the other sheet.
    const move = { from: 'Sales', to: 'Year 1', relocate: onlyMoved(parseRange('A1:B2')!, 5, 1) };
    expect(followToSheet(formula, move, before, after)).toBe(followed);
  },
);

test.each<[string, StructureChange, string | undefined]>([
  ['A2-C10', rowsOut(8, 9), 'A2-C8'],
  ['A2:C10', columnsIn(1, 2), 'A2:E10'],
  ['B2', columnsOut(1, 1), undefined],
  ['B2', rowsIn(1, 1), 'B3'],
  ['all', rowsIn(1, 1), 'all'],
])('the name %s after %o is %s', (name, change, after) => {
  expect(relocateName(name, shifted(change))).toBe(after);
});

// One end that needs quotes puts the whole "First:Last" in a single pair, with the apostrophe
// doubled.
test.each([
  ['=Sheet2!A1+SUM(Other!B1:B3)', 'Data', '=Data!A1+SUM(Other!B1:B3)'],
  ['=sheet2!A:A&"Sheet2!A1"', '年度 汇总', '=\'年度 汇总\'!A:A&"Sheet2!A1"'],
  ["=SUM(Sheet1:Sheet2!A1)+'Sheet2'!$B$2", "O'Neil", "=SUM('Sheet1:O''Neil'!A1)+'O''Neil'!$B$2"],
  ['=MySheet2!A1+Sheet2', 'Data', '=MySheet2!A1+Sheet2'],
  ['=Sheet2!A1*2', undefined, '=#REF!*2'],
])('%s after Sheet2 became %s: %s', (formula, name, expected) => {
  expect(renameSheet(formula, 'Sheet2', name)).toBe(expected);
});
