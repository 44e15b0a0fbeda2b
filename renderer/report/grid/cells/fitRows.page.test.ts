/*
 * Checks that wrapped texts get rows of sufficient height when a sheet is opened for reading,
 * first with stored rows, then with rows from a provider. Both tests open the sheet through one
 * helper that registers the fitting; asking for a height sets off the measuring. Fitted heights
 * are compared with each other or a lower bound, since exact ones depend on the font.
 */
import { expect, test } from 'vitest';
import type { RowProvider, SheetRecord } from '../../../contracts/sheet';
import { ledger, sheetOf } from '../fixtures';
import { DataProxy } from '../model/DataProxy';
import { fitForReading } from './fitRows';

const remark = '三行备注：每一行都要完整地显示出来，在屏幕上、在纸上和在文件里都一样。';
const wrapped = { text: remark, styleRef: 0 };
const styles = [{ textwrap: true }];

const open = (record: Partial<SheetRecord>, mode = 'read') => {
  const data = new DataProxy('Remarks', 0, { mode }).setData({ ...record, styles });
  // Has to follow setData, because the number of rows is checked at once, while measuring waits.
  fitForReading(data);
  return data;
};

test('readers see wrapped texts whole, in rows that nobody has given a height', () => {
  const record = sheetOf('Remarks', [
    [wrapped],
    [{ text: remark }],
    [wrapped],
    [{ text: 'short', styleRef: 0 }],
    [wrapped],
  ]);
  record.styles = styles;
  // A stored height wins: this row stays at 30 though its text needs more.
  Object.assign(record.rows[2]!, { height: 30 });
  Object.assign(record.rows[4]!, { hide: true });
  const heights = (mode?: string) => {
    const { rows } = open(record, mode);
    return [0, 1, 2, 3, 4].map((row) => rows.getHeight(row));
  };
  const [first] = heights();
  expect(first).toBeGreaterThan(60);
  expect(heights()).toEqual([first, 25, 30, 25, 0]);
  expect(heights('print')).toEqual(heights());
  expect(heights('design')).toEqual([25, 25, 30, 25, 0]);
  // With its column hidden the text has a width of 0, and so asks for no height.
  expect(open({ ...record, cols: { len: 1, 0: { hide: true } } }).rows.getHeight(0)).toBe(25);
  // Fitted heights must not get into the record that is saved.
  expect(open(record).getData().rows).toEqual(new DataProxy('Remarks').setData(record).getData().rows);
});

test('rows that are made on demand have the same heights, and those that are folded away none', () => {
  const rows = ledger(10_000, { tall: 100, hidden: (row) => row === 7 });
  let made = 0;
  const provider: RowProvider = {
    ...rows,
    getRow: (row) => {
      made++;
      return {
        ...rows.getRow(row),
        cells: { 0: { text: row }, 1: row % 2 ? wrapped : { text: 'short', styleRef: 0 } },
      };
    },
    *iterateRange({ sr, sc, er, ec }) {
      // No cell in column 0 wraps, so only column 1 is asked for.
      expect([sc, ec]).toEqual([1, 1]);
      const cells = [];
      for (let row = sr; row <= er; row++) cells.push({ row, col: 1, cell: row % 2 ? wrapped : { text: 'short' } });
      yield { range: { sr, sc, er, ec }, cells };
    },
  };
  const data = open({ rowProvider: provider, rows: { len: 10_000 }, cols: { len: 3 } });
  const { axis } = data.rows;
  expect([0, 2, 7, 100].map((row) => axis.size(row))).toEqual([60, 25, 0, 60]);
  expect([axis.size(1), axis.size(9999)]).toEqual([axis.size(9), axis.size(9)]);
  expect(axis.size(9)).toBeGreaterThan(60);
  // One row of each kind is made to find the wrapping columns; the cells to measure then come from
  // iterateRange.
  expect(made).toBeLessThan(10);
  data.rows.setHide(7, false);
  // Hidden rows are measured too, so row 7 has its fitted height once it shows.
  expect(axis.size(7)).toBe(axis.size(9));
});
