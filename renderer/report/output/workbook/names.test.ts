/*
 * Checks how formulas of a workbook file become formulas that reports can read: names and parts of
 * tables turn into cells, and a formula filled into many cells is moved to its place. One reader
 * with fixed names, one table and sheets of 40 rows by 6 columns serves the tests of
 * FormulaReader; filledFormula needs none of it.
 */
import { expect, test } from 'vitest';
import { FormulaReader, filledFormula } from './names';

/**
 * Of B2:D9 row 2 holds the heads and row 9 the totals, so the data stands in rows 3 to 8.
 */
const table = {
  name: 'Orders',
  sheet: 'Data',
  range: 'B2:D9',
  columns: ['Name', 'Amount [net]', 'Tax'],
  heads: 1,
  totals: 1,
};
const reader = new FormulaReader(
  {
    defined: [
      { name: 'Rate', text: "'My rates'!$B$1" },
      { name: 'Rate', text: '0.5', sheet: 'Other' },
      { name: 'Net', text: 'Rate+1' },
      { name: 'Circle', text: 'Circle*2' },
    ],
    tables: [table],
  },
  () => ({ rows: 40, columns: 6 }),
);

test.each([
  ['Rate*100&"Rate"', '\'My rates\'!$B$1*100&"Rate"'],
  ['Other!Rate*Net', "0.5*('My rates'!$B$1+1)"],
  ['SUM(Rates)+RATE(A1)', 'SUM(Rates)+RATE(A1)'],
  ['SUM(D:D)+SUM($2:$3)+SUM(Other!D:D)', 'SUM(D1:D40)+SUM(A$2:F$3)+SUM(Other!D:D)'],
  ['_xlfn._xlws.SORT(A1:A3)', 'SORT(A1:A3)'],
  ["SUM(Orders[Amount '[net']])", 'SUM(Data!C3:C8)'],
  ['Orders[[#Totals],[Tax]]+COUNTA(Orders[#Headers])', 'Data!D9+COUNTA(Data!B2:D2)'],
  ['SUM(Orders[[Name]:[Tax]])', 'SUM(Data!B3:D8)'],
  ['[1]Sheet1!A1*2', undefined],
])('the formula %s of a file reads %s', (formula, expected) => {
  expect(reader.read(formula, { sheet: 'Sheet', row: 4 })).toBe(expected);
});

test('a row of a table reads itself, and a name that leads back to itself ends', () => {
  // Rows count from 0 here, so 4 is the row of C5.
  const own = { sheet: 'Data', row: 4 };
  expect(reader.read("Orders[[#This Row],[Amount '[net']]]*[Tax]", own)).toBe('C5*D3:D8');
  expect(reader.read('Circle', own)).toContain('Circle*2');
});

test.each([
  ['IF(B2="Q1",$C2,C$2)+LOG10(D2)', 'IF(C4="Q1",$C4,D$2)+LOG10(E4)'],
  ["'Q1 2026'!B2+Q1!B2+'It''s A1'!A1:B2", "'Q1 2026'!C4+Q1!C4+'It''s A1'!B3:C4"],
  ['SUM(A:B)+SUM(2:$3)+SUM(Data!$A:A)', 'SUM(B:C)+SUM(4:$3)+SUM(Data!$A:B)'],
  ['Orders[Q1]+Orders[[#This Row],[A1]]+YEN2026+Rate_A1+1E5', undefined],
  ['SUBSTITUTE(A1,"\\",B1)&"say ""A1"""', 'SUBSTITUTE(B3,"\\",C3)&"say ""A1"""'],
])('what a file fills down as %s reads its own cells further down', (formula, expected = formula) => {
  // The move is two rows down and one column right; where no expected text is given, the formula
  // has to stay as it is.
  expect(filledFormula(formula, 2, 1)).toBe(expected);
});
