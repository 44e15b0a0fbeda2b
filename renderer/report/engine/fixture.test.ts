/*
 * Compares a whole generated sheet with a table of expected rows, then its merges, formula
 * references and page ranges. Each expected row starts with its template row, followed by its
 * cells.
 */
import { expect, test } from 'vitest';
import type { FormulaReference } from '../../contracts/sheet';
import { expected, expectedMerges, rawData, template } from './fixtures/salesByRegion';
import { processReportToSpreadData } from './index';

test('a grouped report with subtotals is the one worked out by hand', () => {
  const [sheet] = processReportToSpreadData(template, rawData, {});
  // A cell written as an array has its text first and its expected reference keys from the third
  // place on.
  const rows = expected.map(([templateRow, ...cells]) => [
    templateRow,
    ...cells.map((cell) => (Array.isArray(cell) ? cell[0] : cell)),
  ]);
  // Only as many columns are read as the expected row has, and a cell that is absent counts as
  // null.
  const found = rows.map((row, index) => [
    sheet!.or![index],
    ...row.slice(1).map((_, column) => sheet!.rows[index]!.cells[column]?.text ?? null),
  ]);
  expect(found).toEqual(rows);
  expect(sheet!.merges).toEqual(expectedMerges);
  for (const [row, [, ...cells]] of expected.entries()) {
    for (const [column, cell] of cells.entries()) {
      if (!Array.isArray(cell)) continue;
      const [, , ...refs] = cell;
      const binding = sheet!.rows[row]!.cells[column]!.formulaBinding!;
      expect(binding.refs.map(keysOf)).toEqual(refs);
    }
  }
  // The merge reaches two rows further down and no column to the right.
  expect(sheet!.rows[2]!.cells[0]!.merge).toEqual([2, 0]);
  expect(sheet!.groupPagingRanges!.map(({ label, startRow, endRow }) => [label, startRow, endRow])).toEqual([
    ['A3-E5', 2, 4],
    ['A3-E5', 5, 7],
  ]);
});

const keysOf = (reference: FormulaReference) =>
  reference.kind === 'scalar'
    ? reference.runtimeKey
    : reference.kind === 'set'
      ? reference.runtimeKeys.join(' ')
      : reference.kind;
