/*
 * Checks the sheet reader and the copying of sheets against one ledger, held once as stored rows
 * and once behind a row provider. Both kinds have to behave alike, so several tests run the same
 * steps on each. The value reducer and the search for linked data cells are tested on small inputs
 * of their own.
 */
import { expect, test } from 'vitest';
import type { Rect, SheetCell, SheetRecord } from '../../contracts/sheet';
import { reduceValues } from '../../kernel/cells/reduceValues';
import { ledger, sheetOf } from './fixtures';
import { DataProxy } from './model/DataProxy';
import { copySheetData, findLinkedDataCell } from './reader';

const ROWS = 450;
const stored = () => {
  const source = ledger(ROWS);
  const rows = Object.fromEntries(Array.from({ length: ROWS }, (_, row) => [row, source.getRow(row)!]));
  return new DataProxy('Ledger').setData({ ...sheetOf('Ledger', []), cols: { len: 3 }, rows: { len: ROWS, ...rows } });
};
const onDemand = () =>
  new DataProxy('Ledger').setData({ ...sheetOf('Ledger', []), cols: { len: 3 }, rowProvider: ledger(ROWS) });

test('stored rows and rows on demand give the same answers, also after an edit', () => {
  const range: Rect = { sr: 3, sc: 0, er: ROWS - 1, ec: 1 };
  const answers = [stored(), onDemand()].map((data) => {
    data.setCellText(7, 0, 1000);
    // Both edits lie inside the range, so the sums have to take them over the ledger's own values.
    data.setCellText(8, 0, '');
    const { reader } = data;
    const cells = [...reader.iterateRange(range, { batchSize: 10 })].flatMap((batch) => batch.cells);
    return {
      size: [reader.rowCount, reader.colCount],
      cell: reader.getCell(5, 1),
      count: cells.length,
      last: cells.at(-1),
      sums: ['SUM', 'COUNT', 'COUNTA', 'average', 'MIN', 'MAX'].map((name) =>
        reader.reduce({ kind: 'range', range }, name),
      ),
      first: [...reader.iterateValues({ kind: 'scalar', address: { row: 7, col: 0 } })],
    };
  });
  expect(answers[1]).toEqual(answers[0]);
  // Equal answers could still be equally wrong, so one edited value is pinned down.
  expect(answers[0]!.first).toEqual([1000]);
});

test('a walk ends when nobody waits for it any more', () => {
  const waiting = new AbortController();
  let batches = 0;
  for (const _ of stored().reader.iterateRange({ sr: 0, sc: 0, er: ROWS - 1, ec: 0 }, { signal: waiting.signal })) {
    // Aborting while the second batch is handled must keep a third from coming, which would raise
    // the count to 3.
    if (++batches === 2) waiting.abort();
  }
  expect(batches).toBe(2);
});

// Numeric texts count as numbers, so SUM gives 1 + 2.5, while booleans and blanks add nothing. The
// average divides by the one number, not by all four values. COUNTA does count false. MAX must not
// start from 0, or -3 would lose.
test.each<[string | undefined, unknown[], number]>([
  ['SUM', [1, '2.5', '', null, true, 'x', ' '], 3.5],
  [undefined, [], 0],
  ['average', [10, '', null, false], 10],
  ['COUNT', [0, '0', '', 'a', true], 2],
  ['COUNTA', ['a', '0', '', null, undefined, false], 3],
  ['MIN', [], 0],
  ['MAX', [-5, '-3'], -3],
])('%s of %j is %s', (name, values, total) => {
  expect(reduceValues(values, name)).toBe(total);
});

test('a copy survives the end of its source, and edits of one leave the other alone', () => {
  const make = (name: string, record: SheetRecord) => new DataProxy(name).setData(record);
  for (const source of [stored(), onDemand()]) {
    const copy = copySheetData(source, make);
    // The edits go to different rows, so each side must show its own and still have the ledger's
    // text in the other.
    copy.setCellText(3, 1, 'copy');
    source.setCellText(4, 1, 'source');
    expect([copy, source].map((data) => [data.getCellTextOrDefault(3, 1), data.getCellTextOrDefault(4, 1)])).toEqual([
      ['copy', 'text 4'],
      ['text 3', 'source'],
    ]);
    source.destroy();
    expect(copy.getCellTextOrDefault(400, 1)).toBe('text 400');
  }
  // The spread comes first, so that undefined replaces any fork the ledger has.
  const provider = { ...ledger(5), fork: undefined };
  const fixed = new DataProxy().setData({ ...sheetOf('Ledger', []), rowProvider: provider });
  expect(() => copySheetData(fixed, make)).toThrow(expect.objectContaining({ code: 'ROW_PROVIDER_NOT_FORKABLE' }));
});

test('a header finds the data cell beside it, otherwise the one below', () => {
  const bound = (value: string): SheetCell => ({ text: value, bindObj: { value, data_type: '3' } });
  const { reader } = new DataProxy().setData(
    sheetOf('Sales', [
      ['Region', 'City', bound('a.x')],
      ['Name', ''],
      [bound('a.y'), ''],
    ]),
  );
  // From the first cell the search passes City to a.x, although a.y lies below. From Name it finds
  // nothing to the right and goes down to a.y. The last start has no bound cell either way.
  const linked = [findLinkedDataCell(reader, 0, 0), findLinkedDataCell(reader, 1, 0), findLinkedDataCell(reader, 1, 1)];
  expect(linked.map((found) => found?.text)).toEqual(['a.x', 'a.y', undefined]);
});
