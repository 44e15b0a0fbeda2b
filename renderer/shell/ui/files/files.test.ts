/*
 * Checks how stored values become file entries, how their addresses follow the active server, and
 * how thumbnail sizes are worked out.
 */
import { afterEach, expect, test } from 'vitest';
import '../../core/testPage';
import { setPageServer } from '../../core/serverAddress';
import { normalizeFileItems } from './fileEntries';
import { allocateWidths, calculateDisplaySize, getInnerSize } from './thumbnails';

// The active server outlives a test, so it is cleared for the next one.
afterEach(() => setPageServer(undefined));

/**
 * "abc" is no number, so the entry made from this record has no `size` at all.
 */
const record = { url: '/media/a.png', name: '照片', type: 'image/png', size: 'abc' };

// A repeated address counts once, "[a.pdf" lacks its closing bracket and so stays an address, and
// "/media/" has an empty last segment, hence "file-1". Entries without an address, such as `null`
// and `{}`, are left out.
test.each<[unknown, [name: string, type: string][]]>([
  [undefined, []],
  [5, []],
  ['  ', []],
  ['docs/a%20b.pdf?x=1', [['a b.pdf', 'pdf']]],
  ['/media/', [['file-1', '']]],
  ['[a.pdf', [['[a.pdf', 'pdf']]],
  [JSON.stringify([record, record]), [['照片', 'png']]],
  [{ file: '/x/1', name: '表.XLSX' }, [['表.XLSX', 'xlsx']]],
  [
    ['a.txt', null, { path: '/b', type: 'csv' }, {}],
    [
      ['a.txt', 'txt'],
      ['b', 'csv'],
    ],
  ],
])('the files in %j', (value, expected) => {
  expect(normalizeFileItems(value).map(({ name, type }) => [name, type])).toEqual(expected);
});

test('a stored file is loaded from the active server, whoever stored it', () => {
  setPageServer({ id: 's1', url: 'https://platform.example' });
  const addresses = ['/media/a.png', 'https://platform.example/media/b.png', 'https://cdn.example/c.png'];
  const own = 'http://app.localhost/server/s1/media';
  expect(normalizeFileItems(addresses).map(({ url }) => url)).toEqual([
    `${own}/a.png`,
    `${own}/b.png`,
    'https://cdn.example/c.png',
  ]);
  expect(normalizeFileItems([record])[0]).not.toHaveProperty('size');
});

test('pictures share the width of a cell', () => {
  expect(allocateWidths([100, 100, 100], 3, 200)).toEqual([97, 97, 97]);
  expect(allocateWidths([undefined], 1, 180)).toEqual([180]);
  // The widths keep their ratio of 2 to 1, rounded to 67 and 33.
  expect(allocateWidths([100, 50], 1, 106)).toEqual([67, 33]);
  expect(calculateDisplaySize({ width: 400, height: 100 }, 32)).toEqual({ width: 128, height: 32 });
  expect(getInnerSize({ width: 10, height: 12 }, 40)).toEqual({ width: 24, height: 40 });
});
