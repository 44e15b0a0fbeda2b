/*
 * Checks how formula references and whole rows are carried from a sheet to a page. Small helpers
 * build references and bindings, which then pass through a map from sheet rows to page rows; the
 * subtotal case first expands a sketched template with data, so that its bindings come from the
 * engine itself.
 */
import { expect, test } from 'vitest';
import type { FormulaBinding, FormulaReference, Rect } from '../../../contracts/sheet';
import { by, expand, sketch, sum, table } from '../fixtures/sketch';
import { cloneRowDeep, remapFormulaBinding } from './references';

const place = { token: 'A1', templateRow: 0, templateCol: 0 };
const scalar = (runtimeKey: string): FormulaReference => ({ ...place, kind: 'scalar', runtimeKey });
const set = (runtimeKeys: string[], ...runtimeRanges: Rect[]): FormulaReference => ({
  ...place,
  kind: 'set',
  runtimeKeys,
  ...(runtimeRanges.length > 0 && { runtimeRanges }),
});
const binding = (...refs: FormulaReference[]): FormulaBinding => ({ source: '=A1', refs });
const column = (sr: number, er: number): Rect => ({ sr, sc: 1, er, ec: 1 });

/**
 * Sheet rows 11 and 14 stand apart but are neighbours 1 and 2 here, so column(5, 14) comes out as
 * one part, column(0, 2).
 */
const page = new Map([
  [10, 0],
  [11, 1],
  [14, 2],
]);

test.each<[string, FormulaReference, object]>([
  ['a cell', scalar('11,2'), { kind: 'scalar', runtimeKey: '1,2', runtimeRow: 1, runtimeCol: 2 }],
  ['a cell beyond the page', scalar('12,2'), { kind: 'invalid', error: '#REF!' }],
  ['some cells', set(['10,1', '12,1', '10,1']), { runtimeKeys: ['0,1'] }],
  ['ranges', set([], column(5, 14), column(20, 30)), { runtimeKeys: [], runtimeRanges: [column(0, 2)] }],
  ['a value', { ...place, kind: 'literal', value: 5 }, { kind: 'literal', value: 5 }],
])('on a page a formula reads %s', (_, reference, expected) => {
  expect(remapFormulaBinding(binding(reference), page).refs[0]).toMatchObject(expected);
});

test('a page from the middle of a report keeps its subtotals', () => {
  const sheet = sketch(
    { A1: by('region'), B1: by('city'), C1: sum('amount'), B2: 'sum', C2: '=SUM(C1)', A3: 'all', C3: '=SUM(C1)' },
    { groups: [{ range: 'A1:C3' }] },
  );
  // Rows 0 and 1 are the cities of the east and 2 its subtotal; 3 and 4 are those of the west and
  // 5 its subtotal.
  const { rows } = expand(sheet, table('region city amount\nEast a 1\nEast b 2\nWest c 4\nWest d 8'));
  // The second page begins with the last city of the east.
  const onPage = new Map([1, 2, 3, 4, 5].map((row, index) => [row, index]));
  // The east's subtotal reads row 0, which the page lacks, so it keeps the shown 3 (1 + 2). The
  // west's reads rows 3 and 4, here 2 and 3, and stays a formula.
  const [east, west] = [2, 5].map((row) => cloneRowDeep(rows[row], onPage, () => 3).cells[2]);
  expect(east).toMatchObject({ text: 3 });
  expect(east).not.toHaveProperty('formulaBinding');
  expect(west).toMatchObject({ formulaBinding: { refs: [{ runtimeKeys: ['2,2', '3,2'] }] } });
});

test('a copied row keeps its height and what its cells show, but no merges', () => {
  expect(cloneRowDeep({ cells: { 1: { text: 'a', merge: [1, 2] } }, height: 30, hide: true })).toEqual({
    cells: { 1: { text: 'a' } },
    height: 30,
  });
  expect(cloneRowDeep(undefined)).toEqual({ cells: {} });
});
