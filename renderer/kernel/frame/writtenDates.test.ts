/*
 * Checks that withWrittenDates rewrites confirmed date columns only, and asks for them only when
 * needed.
 */
import { expect, test, vi } from 'vitest';
import { withWrittenDates } from './writtenDates';

const noon = Date.UTC(2026, 3, 1, 18, 30);

test('dates that come as milliseconds are texts with the day of their database, and amounts stay numbers', async () => {
  const rows = {
    columns: ['日期', '金额'],
    data: [
      [null, noon],
      [noon, 5],
      [Date.UTC(1969, 0, 1), null],
    ],
  };
  // The amounts also begin with a possible date, noon, so only this answer keeps them numbers.
  const { data } = await withWrittenDates(rows, async () => new Set(['日期']));
  expect(data).toEqual([
    [null, noon],
    ['2026-04-01 18:30:00', 5],
    ['1969-01-01 00:00:00', null],
  ]);
});

test('nobody asks for the columns of rows that can hold no such dates', async () => {
  const ask = vi.fn();
  const rows = {
    columns: ['日期', '数量'],
    data: [
      ['2026-04-01', 12],
      ['2026-04-02', 7],
    ],
  };
  // Identity, not equality: the same reply object must come back.
  expect(await withWrittenDates(rows, ask)).toBe(rows);
  expect(ask).not.toHaveBeenCalled();
});
