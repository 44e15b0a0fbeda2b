/*
 * Checks how the type of a cell follows its formula when text is set, when a whole workbook is
 * synced and when a formula is pasted. A small inference function is registered before the tests,
 * so the expected types depend on a few fixed rules. It follows references through the resolver
 * and the set of seen cells that the model passes in, which puts those to the test as well.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { SheetCell, TypeName } from '../../../contracts/sheet';
import { parseCell } from '../../../kernel/cells/addresses';
import { sheetOf, workbookOf } from '../fixtures';
import { formulas, registerFormulaLibrary } from '../formulas';
import { syncFormulaDataTypesInWorkbook } from './formulaTypes';

/**
 * Copied before beforeAll registers anything, so that afterAll can put the former functions back.
 */
const without = { ...formulas };
afterAll(() => registerFormulaLibrary(without));
beforeAll(() => {
  // Sums are numbers, DATE() is a date, and a single reference has the type of its cell.
  const infer: typeof formulas.inferFormulaDataType = (formula, options) => {
    if (formula.startsWith('=DATE')) return 'date';
    // '=Costs!A1' gives 'Costs' and 'A1'; '=A2' has no sheet part and falls back to the current
    // sheet. Text that doesn't match leaves the address undefined.
    const [, sheetName = options.currentSheetName, address] = /^=(?:(\w+)!)?([A-Z]\d)$/.exec(formula) ?? [];
    if (!address) return /^=[\d+]+$/.test(formula) ? 'number' : undefined;
    const reference = { sheetName, ...parseCell(address)! };
    const key = `${sheetName}!${reference.row},${reference.col}`;
    // The model starts the set with the cell being typed, in this same key format. For '=A1' in A1
    // of Sales, 'Sales!0,0' is already there, and the search ends instead of running forever.
    if (options.seenReferences.has(key)) return undefined;
    options.seenReferences.add(key);
    const cell = options.resolveReference(reference);
    // A type on the cell wins over its formula. A formula is followed with its own sheet as the
    // current one, so that '=A2' found in Costs means A2 of Costs.
    return (
      cell?.dataType ??
      (String(cell?.text).startsWith('=')
        ? infer(String(cell?.text), { ...options, currentSheetName: sheetName })
        : undefined)
    );
  };
  registerFormulaLibrary({ ...without, inferFormulaDataType: infer });
});

const fromFormula = (dataType: TypeName): Partial<SheetCell> => ({ dataType, _formulaDataType: true });
/**
 * To toEqual an undefined property equals a missing one, so this demands that neither is set.
 */
const none = { dataType: undefined, _formulaDataType: undefined };

// Each row has the cell before, the text typed and the type fields expected. 'date' survives
// '=IF()' where the cell held 'x', but goes where it held '=DATE()', because the former formula
// gives that very type.
test.each<[string, Partial<SheetCell>, string, Partial<SheetCell>]>([
  ['a formula in a cell without a type', {}, '=1+2', fromFormula('number')],
  ['text in place of a formula', { text: '=1+2', ...fromFormula('number') }, 'x', none],
  ['another formula of no certain type', { text: '=1+2', ...fromFormula('number') }, '=IF()', none],
  ['a type of the template', { text: 'x', dataType: 'date' }, '=IF()', { dataType: 'date' }],
  ['a type that the former formula had', { text: '=DATE()', dataType: 'date' }, '=IF()', none],
  ['a formula that leads back to its cell', { text: '' }, '=A1', none],
  ['a reference to another sheet', {}, '=Costs!A1', fromFormula('date')],
  ['a reference to no sheet', {}, '=Nowhere!A1', none],
])('%s', (_, cell, text, type) => {
  const [sales] = workbookOf(sheetOf('Sales', [[cell]]), sheetOf('Costs', [['=DATE()']])).datas;
  sales!.setCellText(0, 0, text);
  expect({ ...none, ...sales!.getCell(0, 0) }).toEqual({ ...none, ...type, text });
});

test('types flow from sheet to sheet, and a pasted formula has its own', () => {
  const { datas } = workbookOf(
    sheetOf('Sales', [['=Costs!A1', '=1+2', 'x']]),
    sheetOf('Costs', [['=A2'], ['=DATE()']]),
  );
  // Sales comes first, while Costs has no types yet: its A1 gets 'date' by following '=A2' and
  // then '=DATE()'.
  syncFormulaDataTypesInWorkbook(datas);
  expect(datas.map((data) => data.getCell(0, 0)?.dataType)).toEqual(['date', 'date']);
  const [sales] = datas;
  sales!.selector.set(0, 1);
  sales!.copy();
  sales!.selector.set(0, 2);
  sales!.paste('text');
  expect(sales!.getCell(0, 2)).toEqual({ text: '=1+2', ...fromFormula('number') });
});

test('what a formula cell showed goes with its formula', () => {
  const bound = { text: '=A1', formula: '=A1', formulaBinding: { source: '=A1', refs: [] }, cacheResult: 5 };
  const [sales] = workbookOf(sheetOf('Sales', [[bound]])).datas;
  // A plain value must clear the formula, its binding and the cached result, or the cell would go
  // on showing 5.
  sales!.setCellText(0, 0, 7);
  expect(sales!.getCell(0, 0)).toEqual({ text: 7 });
});
