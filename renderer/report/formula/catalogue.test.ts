/*
 * Holds the function catalogue against the library, and the type inference against a small made-up
 * sheet. The catalogue is filled while its module loads, so the first two tests read it without
 * any setup. The inference tests pass a resolver that hands out cells, and the expected type comes
 * from following the formulas in them. The last two tests bound that work: how often a cell is
 * looked up, and how long a formula may be.
 */
import { expect, test, vi } from 'vitest';
import type { SheetCell } from '../../contracts/sheet';
import { cellName } from '../../kernel/cells/addresses';
import { formatFormulaSignature, getFormulaMetadata, listFormulaMetadata, registerFormulaMetadata } from './catalogue';
import { type InferenceOptions, inferFormulaDataType } from './inferType';
import { LMFORMULAJS } from './library';
import { functionTable } from './library/functionTable';

test('every function of the library has a type, a description in both languages, and a place in the list', () => {
  const names = Object.keys(LMFORMULAJS).filter((name) => typeof LMFORMULAJS[name] === 'function');
  expect(names.toSorted()).toEqual(Object.keys(functionTable).toSorted());
  const listed = listFormulaMetadata(LMFORMULAJS);
  // The list writes names in upper case, so a library function named in lower case fails here too.
  expect(listed.map(({ name }) => name).toSorted()).toEqual(names.toSorted());
  expect(listed.filter(({ description }) => !description)).toEqual([]);
  // A subset, not an equal list: a function whose parameters are null in the table is never
  // registered, and gets its entry when the library is listed.
  expect(names).toEqual(expect.arrayContaining(listFormulaMetadata().map(({ name }) => name)));
});

test('signatures tell what may be left out and what may come again', () => {
  expect(formatFormulaSignature(getFormulaMetadata(' sumifs '))).toBe(
    'SUMIFS(sum_range, criteria_range, ..., criteria, ...)',
  );
  expect(formatFormulaSignature(getFormulaMetadata('SUMIF'))).toBe('SUMIF(range, criteria, [sum_range])');
  expect(formatFormulaSignature(getFormulaMetadata('TEXTJOIN'))).toBe('TEXTJOIN(delimiter, ignore_empty, text, ...)');
  expect(formatFormulaSignature(getFormulaMetadata('RANK'))).toBe('RANK(number, range, [order])');
  expect(() => registerFormulaMetadata({ name: ' ' })).toThrow('non-empty');
});

/**
 * C1 and C2 name each other, and each of F1 to F60 names the cell below it, down to the typed F61.
 * From F52 that end is ten cells away and found; from F1 it is too far, and the type stays open.
 */
const cells: Record<string, SheetCell> = {
  A1: { text: 5 },
  A2: { text: 'word' },
  A3: { text: '2024-01-31' },
  A4: { text: '12' },
  B1: { dataType: 'date' },
  B2: { bindObj: { value: 'a.b', data_type: '2' } },
  B3: { text: '=B1-B1' },
  C1: { text: '=C2' },
  C2: { text: '=C1' },
  D1: { text: '=E1', dataType: 'number' },
  ...Object.fromEntries(Array.from({ length: 60 }, (_, row) => [`F${row + 1}`, { text: `=F${row + 2}` }])),
  F61: { dataType: 'number' },
};
const options: InferenceOptions = {
  currentSheetName: 'Sheet',
  resolveReference: ({ row, col, sheetName }) => (sheetName === 'Sheet' ? cells[cellName(row, col)] : 1),
};

test.each([
  ['=1+2', 'number'],
  ['=1&2', 'text'],
  ['=1=2', 'text'],
  ['=-A1%', 'number'],
  ['=-A2', undefined],
  ['=A1+A2', 'text'],
  ['=A3+A4', 'date'],
  ['=B1+A1', 'date'],
  ['=B1-B1', 'number'],
  ['=A1-B1', undefined],
  ['=B3*B2', 'number'],
  ['=IF(A1>0,1)', undefined],
  ['=IF(A1>0,1,2)', 'number'],
  ['=IF(A1>0,1,"a")', undefined],
  ['=SWITCH(A1,1,"a",2,"b","c")', 'text'],
  ['=IFS(A1,1,A2,2)', 'number'],
  ['=XLOOKUP(1,A2,B1)', 'date'],
  ['=edate(B1,1)', 'date'],
  ['=STDEVS(1,2)', 'number'],
  ['=NOSUCH(1)', undefined],
  ['=C1', undefined],
  ['=D1', 'number'],
  ['=Other!A1', 'date'],
  ["='销售'!A1", 'date'],
  ['=销售!A1', undefined],
  ['=F52', 'number'],
  ['=F1', undefined],
  ['=IF(1,F1,2)+', undefined],
])('%s gives the type %s', (formula, type) => {
  const seenReferences = new Set(['Sheet!9,9']);
  expect(inferFormulaDataType(formula, { ...options, seenReferences })).toBe(type);
  // The caller's set must come back as it was, without the references met on the way.
  expect([...seenReferences]).toEqual(['Sheet!9,9']);
});

test('formulas that name the one before them several times are each looked at once', () => {
  // Rows count from 0, so A14 is row 13 and names A13 three times. Even two looks per formula
  // would double at each step, to 2^14 = 16384 for A1.
  const resolveReference = vi.fn(({ row, col }) => ({
    text: row ? `=IF(${cellName(row - 1, col)}>9,A${row},A${row})` : 1,
  }));
  expect(inferFormulaDataType('=A14+A14', { resolveReference })).toBe('number');
  expect(resolveReference).toHaveBeenCalledTimes(14);
});

test('a very long formula has no type', () => {
  // With "=1" in front these are 10000 and 10001 characters, so 10000 is the last length that is
  // still read.
  expect([9998, 9999].map((blanks) => inferFormulaDataType(`=1${' '.repeat(blanks)}`))).toEqual(['number', undefined]);
});
