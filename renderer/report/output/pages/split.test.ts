/*
 * Checks splitRows on a table of cases, with lines of given sizes and with lines that count the
 * same. The pages are written as short strings, so that a wrong split can be read from the failed
 * comparison.
 */
import { expect, test } from 'vitest';
import { countedLines, type Lengths, type RowPage, splitRows } from './split';

const ofSizes = (...sizes: number[]): Lengths => {
  const start = (index: number) => sizes.slice(0, index).reduce((sum, size) => sum + size, 0);
  return {
    start,
    // A distance right on a border belongs to the next line. With sizes 10, 10, 10 a distance of
    // 30 is past the end, which tells splitRows to take all rows.
    at(distance) {
      const index = sizes.findIndex((_, place) => start(place + 1) > distance);
      const beyond = index < 0;
      const found = beyond ? sizes.length - 1 : index;
      return { index: found, start: start(found), size: sizes[found]!, beyond };
    },
  };
};
/** "2 | 5-7 | 9": head, own rows, foot. */
const shown = (pages: RowPage[]) => {
  const write = (span?: { first: number; last: number }) => (span ? `${span.first}-${span.last}` : '');
  return pages.map(({ head, rows, foot }) => `${write(head)}|${rows.map(write).join(' ')}|${write(foot)}`);
};

// In the third case page one has 6 - 2 = 4 rows of its own, and later pages 3, since the head
// joins them.
test.each([
  ['rows that fit', ofSizes(10, 10, 10), 3, 30, {}, ['|0-2|']],
  ['a row higher than the page', ofSizes(10, 50, 10), 3, 30, {}, ['|0-0|', '|1-1|', '|2-2|']],
  [
    'head and foot on every page, and rows below the foot',
    countedLines,
    12,
    6,
    { head: { first: 1, last: 1 }, foot: { first: 9, last: 10 } },
    ['|0-3|9-10', '1-1|4-6|9-10', '1-1|7-8 11-11|9-10'],
  ],
  [
    'repeated rows without room for others',
    countedLines,
    5,
    3,
    { head: { first: 0, last: 0 }, foot: { first: 3, last: 4 } },
    ['|0-2|', '|3-4|'],
  ],
  ['nothing but a foot', countedLines, 1, 3, { foot: { first: 0, last: 0 } }, ['|0-0|']],
  ['no rows', countedLines, 0, 3, {}, []],
])('%s', (_, lengths, count, room, repeated, pages) => {
  expect(shown(splitRows(lengths, count, room, repeated))).toEqual(pages);
});
