/*
 * Compares totals answered by segments with those of stored cells, on lists long enough to be
 * given a row provider. The first test builds the same sheet both ways and expects equal results
 * from both, before and after an edit. The second one checks groups within groups against sums
 * worked out by hand, then asks the provider directly with handles, good and bad.
 */
import { expect, test } from 'vitest';
import type { CellValue, FormulaReference, ValueHandle } from '../../../contracts/sheet';
import { renderFormulaCell } from '../../formula/index';
import { workbookOf } from '../../grid/fixtures';
import type { DataProxy } from '../../grid/model/DataProxy';
import { by, expand, list, sketch, sum } from '../fixtures/sketch';

/**
 * Thirty rows share a region, so these make 2000 regions of thirty cities each.
 */
const COUNT = 60_000;
const orders = (amountOf: (row: number) => CellValue) => ({
  columnarRows: true as const,
  columns: ['region', 'city', 'amount'],
  data: Array.from({ length: COUNT }, (_, row): CellValue[] => [
    `R${Math.floor(row / 30)}`,
    `C${row % 30}`,
    amountOf(row),
  ]),
});

const FUNCTIONS = ['SUM', 'COUNT', 'COUNTA', 'AVERAGE', 'MIN', 'MAX'];
const totals = Object.fromEntries(FUNCTIONS.map((name, col) => [`${'CDEFGH'[col]}1`, `=${name}(B2)`]));

/** What the formulas of a row come to, and how many of them a segment answers. */
function results(sheet: DataProxy, row: number): [shown: unknown[], answered: number] {
  const cells = Object.entries(sheet.rows.get(row)!.cells).filter(([, cell]) => cell.formula);
  return [
    cells.map(([col, cell]) => renderFormulaCell(sheet, cell, row, Number(col), '')),
    cells.filter(([, cell]) => cell.formulaBinding?.directReducer).length,
  ];
}

// The last number is how many of the six formulas a segment answers. Texts that read as plain
// numbers count like numbers; gaps leave only SUM; dates and words leave none, and those formulas
// must still show the right result by the ordinary way.
test.each<[string, (row: number) => CellValue, number]>([
  ['numbers', (row) => row % 1000, FUNCTIONS.length],
  ['numbers that came as texts', (row) => `${row % 1000}.5`, FUNCTIONS.length],
  ['numbers with gaps', (row) => (row % 3 ? row % 1000 : null), 1],
  ['dates', (row) => `2026-01-${10 + (row % 20)}`, 0],
  ['words', (row) => `w${row}`, 0],
])('totals of a long list of %s are those of its stored cells, also after an edit', (_, amountOf, answered) => {
  const cells = { A1: 'City', A2: list('city'), B2: list('amount'), ...totals };
  // The paging of the second sheet keeps it from having a row provider, which makes it the measure
  // for the first.
  const [large, stored] = [undefined, { type: 2 as const }].map((paging) => {
    const record = expand(sketch(cells, { paging }), orders(amountOf));
    return workbookOf(record).datas[0] as DataProxy;
  });
  expect([large!.rowProvider !== undefined, stored!.rowProvider !== undefined]).toEqual([true, false]);
  const [expected] = results(stored!, 0);
  expect(results(large!, 0)).toEqual([expected, answered]);
  // B6 is one of the values added up, so a total still taken from the records alone would now
  // differ from the stored sheet's.
  for (const sheet of [large!, stored!]) sheet.setCellText(5, 1, 1_000_000);
  expect(results(large!, 0)[0]).toEqual(results(stored!, 0)[0]);
});

test('each of two thousand groups has its own totals', () => {
  const record = expand(
    sketch(
      {
        A1: by('region', 'none'),
        B1: '=SUM(B2)',
        A2: by('city'),
        B2: sum('amount'),
        A3: 'sum',
        B3: '=AVERAGE(B2)',
        A4: 'all',
        B4: '=MAX(B2)',
      },
      { groups: [{ range: 'A1:B4', children: [{ range: 'A2:B3' }] }] },
    ),
    orders((row) => row),
  );
  const [sheet] = workbookOf(record).datas as [DataProxy];
  expect(record.rowProvider!.getCacheStats!()).toMatchObject({ virtualSegmentCount: 1, compactGroupCount: 2000 });
  // Each group has a head, thirty cities and a foot, and they come in the order of their names.
  const name = String(record.rowProvider!.getRow(32 * 700)!.cells[0]!.text);
  // Amounts equal row numbers, so a group adds up thirty numbers in sequence. For R7 they run from
  // 210 to 239: (210 + 239) * 15 = 6735, and the average is 224.5.
  const first = Number(name.slice(1)) * 30;
  const sumOfGroup = (first + first + 29) * 15;
  expect(results(sheet, 32 * 700)).toEqual([[sumOfGroup], 1]);
  expect(results(sheet, 32 * 700 + 31)).toEqual([[sumOfGroup / 30], 1]);
  // This row lies behind the last group, so its MAX is over the whole segment: 59999.
  expect(results(sheet, 32 * 2000)).toEqual([[COUNT - 1], 1]);

  const provider = record.rowProvider!;
  const reference: FormulaReference = { kind: 'literal', value: 0, token: 'B2', templateRow: 1, templateCol: 1 };
  const handle = provider.resolveReference!(reference, 32 * 700);
  expect(provider.reduce!(handle, 'sum')).toBe(sumOfGroup);
  const waiting = new AbortController();
  let read = 0;
  // The signal is looked at before each value is given out, so no sixth one follows.
  for (const _ of provider.iterateValues!(handle, { signal: waiting.signal })) if (++read === 5) waiting.abort();
  expect(read).toBe(5);
  // Group 2000 is one past the last, and the others name a cell, an operator or a column record
  // that the segment doesn't have. Each must give no values instead of an error or another group's
  // cells.
  for (const wrong of [{ groupIndex: 2000 }, { templateCellId: '9,9' }, { operatorId: 'other' }, { colKeyIndex: 3 }]) {
    expect([...provider.iterateValues!({ ...handle, ...wrong } as ValueHandle)]).toEqual([]);
  }
});
