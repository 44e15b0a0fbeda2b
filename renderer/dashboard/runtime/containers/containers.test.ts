/*
 * Checks the plain functions behind the containers, without a page: how saved tab and box settings
 * are read, how a grid's settings become page size and CSS tracks, and which page numbers are
 * offered. The tables feed saved records with gaps and odd values and compare the result with what
 * the containers may rely on.
 */
import { expect, test } from 'vitest';
import { getDefaultLayoutConfig, layoutConfigOf } from './boxes/configs';
import { gridStyleOf, pagingOf } from './repeat/gridStyle';
import { numbersAround } from './repeat/pages';
import { normalizeBiTabConfig } from './tabs/config';

test.each([
  ['ids with blanks, twice and empty', { items: [{ id: ' a ' }, { id: 'a' }, { id: '' }] }, [['a', '页签1', 0]], 'a'],
  [
    'a title that counts the dropped ones',
    { items: [{ id: '' }, { id: 'b' }, { id: 3, title: 'C' }] },
    [
      ['b', '页签2', 0],
      ['3', 'C', 1],
    ],
    'b',
  ],
  ['nothing', undefined, [['tab-1', '页签1', 0]], 'tab-1'],
  [
    'another first tab',
    { items: [{ id: 'a', title: 'A' }, null, { id: 'b', title: 'B' }], defaultActiveId: 'b' },
    [
      ['a', 'A', 0],
      ['b', 'B', 1],
    ],
    'b',
  ],
  ['a first tab that is gone', { items: [{ id: 'a', title: 'A' }], defaultActiveId: 'x' }, [['a', 'A', 0]], 'a'],
])('saved tabs with %s', (_, saved, items, active) => {
  // Ids are trimmed and turned into strings, and empty or repeated ones are dropped. A default
  // title counts the saved position, so b in second place is 页签2, while order counts only the tabs
  // that are left and starts at 0.
  const config = normalizeBiTabConfig(saved);
  expect(config.items.map(({ id, title, order }) => [id, title, order])).toEqual(items);
  expect(config.defaultActiveId).toBe(active);
  // Reading a config that was read before changes nothing, so it can be stored and read any number
  // of times.
  expect(normalizeBiTabConfig(config)).toEqual(config);
});

test('tabs keep what only others know, and look as usual where a look is unknown', () => {
  const { note, items, appearance } = normalizeBiTabConfig({
    note: 1,
    items: [{ id: 'a', icon: 'star' }],
    appearance: { variant: 'neon', position: 'left', align: 7, own: true },
  }) as unknown as Record<string, unknown>;
  // Keys that the reader does not know pass through, on the config itself, on a tab and on its
  // appearance.
  expect([note, items]).toMatchObject([1, [{ icon: 'star' }]]);
  expect(appearance).toMatchObject({ variant: 'underline', position: 'left', align: 'left', own: true });
});

test('a box reads sizes with and without a unit, and takes its defaults for what it cannot read', () => {
  // A gap of 0 is a real value and must not fall back to the default. The words sideways and high
  // can't be read, so overflow and row height do.
  const saved = { padding: '20px', gap: 0, overflow: 'sideways', columns: '3', rowHeight: 'high', alignItems: 'end' };
  const expected = {
    mode: 'grid',
    padding: 20,
    gap: 0,
    overflow: 'hidden',
    columns: 3,
    rowHeight: 160,
    alignItems: 'end',
  };
  expect(layoutConfigOf('LayoutGrid', saved)).toEqual(expected);
  expect(getDefaultLayoutConfig('Unknown')).toEqual({ mode: 'free', padding: 12, gap: 12, overflow: 'hidden' });
});

/**
 * Ten cells in two columns need five rows without pages. With pages the size is columns times
 * rows: 2 × 2 = 4 and 3 × 2 = 6.
 */
const fixed = { colCountType: 'fixed', rowCountType: 'fixed', pagination: { use: true } };

test.each([
  ['all in one', { ...fixed, pagination: { use: false }, colCount: 2 }, [10, 'repeat(5, 90px)', 'repeat(2, 60px)']],
  ['pages of rows and columns', { ...fixed, colCount: 2 }, [4, 'repeat(2, 90px)', 'repeat(2, 60px)']],
  ['more columns than asked for', { ...fixed, colCount: 3 }, [6, 'repeat(3, 90px)', 'repeat(2, 60px)']],
  ['a count that nobody stored', { ...fixed, colCountType: 'auto' }, [2, 'repeat(auto-fit, 90px)', 'repeat(2, 60px)']],
  ['no fixed count', { ...fixed, colCountType: 'auto', rowCountType: 'auto' }, [10, 'repeat(auto-fit, 90px)', '']],
])('a grid of ten cells: %s', (_, grid, expected) => {
  // Each case has a row count of 2, but it only matters where the rows are fixed. When neither
  // count is fixed, all ten cells share one page and no row track is set.
  const settings = { rowCount: 2, ...grid };
  const { pageSize } = pagingOf(settings, 10);
  const style = gridStyleOf(settings, { width: 90, height: '60px' }, pageSize);
  expect([pageSize, style.gridTemplateColumns, style.gridTemplateRows]).toEqual(expected);
});

test('seven page numbers stand around the current one', () => {
  // Of 20 pages, page 6 has 3 to 9 around it. At the ends the window moves instead of shrinking: 1
  // to 7 and 14 to 20.
  expect([1, 6, 20].map((page) => numbersAround(page, 20)[0])).toEqual([1, 3, 14]);
  expect(numbersAround(2, 3)).toEqual([1, 2, 3]);
});
