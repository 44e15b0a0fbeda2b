import { createRequire } from 'node:module';
import { afterEach, expect, test } from 'vitest';
import { DATED_CELLS, datedWorkbook, shownDates, writtenWorkbook } from '../../e2e/kit/datedWorkbook';
import { openWorkbook, rowsOf } from './sheetRows';

const zone = process.env.TZ;
afterEach(() => {
  process.env.TZ = zone;
});

/** The library remembers the zone in which it was loaded. */
function loadReader(): typeof import('xlsx') {
  const require = createRequire(import.meta.url);
  delete require.cache[require.resolve('xlsx')];
  return require('xlsx');
}

test.each(['Asia/Shanghai', 'America/New_York', 'Europe/London', 'Asia/Kathmandu'])(
  'days and times of a workbook are those of its file in %s',
  (place) => {
    process.env.TZ = place;
    const reader = loadReader();
    for (const date1904 of [false, true]) {
      const { rows } = rowsOf(openWorkbook(datedWorkbook(DATED_CELLS, date1904), reader), 'a');
      expect(rows.flat().slice(1)).toEqual(shownDates(date1904));
    }
    expect(rowsOf(openWorkbook(writtenWorkbook('2026-03-15'), reader), 'a').rows).toEqual([['日期'], ['2026-03-15']]);
  },
);
