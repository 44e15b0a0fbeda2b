/*
 * Runs the warning rules over small sheets built in memory and reads back the style to which each
 * cell's `styleRef` points. The cases cover the order in which rules are laid over each other,
 * sizes, equal rules and a rule that throws.
 */
import { expect, test, vi } from 'vitest';
import type { SheetCell, SheetRecord } from '../../contracts/sheet';
import { sheetOf } from './fixtures';
import { addWarn, set_warn_style } from './warnings';

type Rules = NonNullable<SheetCell['warnStyle']>;
const cell = (text: string, warnStyle?: Rules, styleRef?: number): SheetCell => ({ text, warnStyle, styleRef });
const styleOf = (sheet: SheetRecord, row: number, column: number) =>
  sheet.styles[sheet.rows[row]?.cells[column]?.styleRef ?? -1];

test('rules of cells, rows and columns all show, and the later one wins where they meet', () => {
  // Rules count in the order in which the cells are visited: row 0, then own 1, then column 2. So
  // the cell `b` gets red first, blue over it, and `strike` last.
  const row: Rules = [{ act_on: 2, stylesConfig: { bgcolor: 'yellow', color: 'red', height: 40 } }];
  const own: Rules = [{ act_on: 1, stylesConfig: { color: 'blue', font: { bold: true }, format: { decimal: 1 } } }];
  const column: Rules = [{ act_on: 3, stylesConfig: { strike: true, width: 55 } }];
  const sheet = sheetOf('Sales', [[cell('a', row), cell('b', own, 0)], ['c', cell('d', column)], [], ['e', 'f']], {
    styles: [{ font: { size: 14 }, format: { quantile: 1 }, align: 'right' }],
  });
  // `len` stays 4, so the walk meets a gap at row 2 and must still reach row 3.
  delete (sheet.rows as Record<number, unknown>)[2];
  const before = structuredClone(sheet.rows);
  // `addWarn` puts another record in `sheet.rows`; this keeps hold of the old one, which must stay
  // unchanged.
  const { rows } = sheet;
  addWarn([sheet]);

  expect(styleOf(sheet, 0, 0)).toEqual({ bgcolor: 'yellow', color: 'red' });
  expect(styleOf(sheet, 0, 1)).toEqual({
    align: 'right',
    bgcolor: 'yellow',
    color: 'blue',
    strike: true,
    font: { size: 14, bold: true },
    format: { quantile: 1, decimal: 1 },
  });
  expect([styleOf(sheet, 1, 0), styleOf(sheet, 3, 1)]).toEqual([undefined, { strike: true }]);
  expect([sheet.rows[0]?.height, sheet.cols[1]?.width]).toEqual([40, 55]);
  expect(rows).toEqual(before);
});

test('a rule makes the row that it gives a height', () => {
  const rows: SheetRecord['rows'] = { len: 3 };
  const warned: SheetCell = {};
  set_warn_style({ height: 40 }, 2, rows, 0, {}, warned, []);
  expect(rows[2]).toEqual({ cells: {}, height: 40 });
});

test('10,000 cells that each warn their whole column make one style', () => {
  // A new object for each cell, so the rules can only be joined by their content. Otherwise each
  // of the 10,000 cells would go through 10,000 rules.
  const rule = (): Rules => [{ act_on: 5, stylesConfig: { color: 'red' } }];
  const sheet = sheetOf(
    'Sales',
    Array.from({ length: 10_000 }, (_, row) => [cell(`${row}`, rule())]),
  );
  addWarn([sheet]);
  expect(sheet.styles).toEqual([{ color: 'red' }]);
});

test('a rule that fails takes no other with it', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The getter throws while the rules are collected, so the second pass finds no rule for this
  // cell and the error is logged once.
  const broken = {
    get act_on(): number {
      throw new Error('unknown rule');
    },
  };
  const sheet = sheetOf('Sales', [[cell('a', [broken]), cell('b', [{ act_on: 1, stylesConfig: { color: 'red' } }])]]);
  addWarn([sheet]);
  expect([styleOf(sheet, 0, 1), log.mock.calls.length]).toEqual([{ color: 'red' }, 1]);
});
