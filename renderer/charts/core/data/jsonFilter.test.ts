/*
 * Checks `filter` on row records, on tables with and without `columns`, and on input that is no
 * dataset.
 */
import { expect, test } from 'vitest';
import { filter } from './jsonFilter';

const city = { name: 'city', value: ['A', 'C'], data_type: 3 as const };
/**
 * The name `city` occurs twice on purpose: the condition must read the first column, not the one
 * with x, y and z.
 */
const table = {
  columns: ['city', 'sales', 'city'],
  data: [
    ['A', 1, 'x'],
    ['B', 2, 'y'],
    ['C', 3, 'z'],
  ],
};

test('a dataset of any form is filtered by the parameters that name a column', () => {
  expect(filter([{ city: 'A' }, { city: 'B' }], [city, { name: 'unknown', value: 1 }], 1)).toEqual([{ city: 'A' }]);
  expect(filter(table, [city]).data).toEqual([
    ['A', 1, 'x'],
    ['C', 3, 'z'],
  ]);
  expect(filter(table, null).columns.slice(0, 2)).toEqual(['city', 'sales']);
  expect(filter({ data: [{ city: 'B' }] }, [city])).toEqual({ columns: ['city'], data: [] });
  expect(filter('text')).toBe('text');
  expect(filter(null)).toBeNull();
});
