/*
 * Tests how openWorkbook and rowsOf turn the bytes of a file into plain rows. Archives are built
 * in memory and their size entry is falsified, to see which of them are refused before they are
 * read. Dated workbooks are read under several time zones, each with a freshly loaded reader,
 * since the result mustn't depend on the zone. The rounding of day numbers is tested on momentText
 * alone.
 */
import { createRequire } from 'node:module';
import { zipSync } from 'fflate';
import { afterEach, expect, test } from 'vitest';
import { momentText } from '../../bridge/workbooks.mjs';
import { DATED_CELLS, datedWorkbook, shownDates, writtenWorkbook } from '../../e2e/kit/datedWorkbook';
import { openWorkbook, rowsOf } from './sheetRows';

const zone = process.env.TZ;
afterEach(() => {
  process.env.TZ = zone;
});

/** The library remembers the zone in which it was loaded. */
function loadReader(): typeof import('xlsx') {
  const require = createRequire(import.meta.url);
  // Without this, require would hand back the module as loaded under the earlier zone.
  delete require.cache[require.resolve('xlsx')];
  return require('xlsx');
}

test('a workbook that unpacks to more than a window holds is refused, also when it hides that', () => {
  // `packed` is the number of bytes really stored, `unpacked` the size that the archive claims for
  // them.
  const open = (packed: number, unpacked: number) => () => {
    const book = Buffer.from(zipSync({ 'xl/workbook.xml': new Uint8Array(packed) }, { level: 0 }));
    book.writeUInt32LE(unpacked, book.lastIndexOf('PK\x01\x02') + 24); // that the list of contents tells
    openWorkbook(book, loadReader());
  };
  expect(open(9, 400 * 1024 * 1024)).toThrow('The workbook is too large');
  // The claim of 0 is far below the limit, but 400 KiB are stored.
  expect(open(400 * 1024, 0)).toThrow('The workbook is too large');
  // Only this message is ruled out: five zero bytes are no workbook, and the reader may still fail
  // on them.
  expect(open(5, 0)).not.toThrow('The workbook is too large'); // so some programs write an empty part
  const table = openWorkbook(new TextEncoder().encode('PK,名称\n1,甲\n'), loadReader()); // no archive
  expect(rowsOf(table, table.SheetNames[0]!).rows[0]).toEqual(['PK', '名称']);
});

test.each(['Asia/Shanghai', 'America/New_York', 'Europe/London', 'Asia/Kathmandu'])(
  'days and times of a workbook are those of its file in %s',
  (place) => {
    // Has to be set before loadReader runs.
    process.env.TZ = place;
    const reader = loadReader();
    for (const date1904 of [false, true]) {
      const { rows } = rowsOf(openWorkbook(datedWorkbook(DATED_CELLS, date1904), reader), 'a');
      expect(rows.flat().slice(1)).toEqual(shownDates(date1904));
    }
    expect(rowsOf(openWorkbook(writtenWorkbook('2026-03-15'), reader), 'a').rows).toEqual([['日期'], ['2026-03-15']]);
  },
);

// The fraction is the part of a day: 0.354166666664 × 86,400 is a hair under 30,600 seconds, so
// 08:30:00. A lack of less than a microsecond is made up, even into the next day, but the 3 ms of
// the first case aren't.
test.each([
  [46053.99999996528, '2026-01-31 23:59:59'], // 23:59:59.997
  [46053.99999999999, '2026-02-01'],
  [46053.354166666664, '2026-01-31 08:30:00'],
])('the last moment of a day stays in it: %s', (number, text) => expect(momentText(number, false)).toBe(text));
