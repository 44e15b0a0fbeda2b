/*
 * Checks the labels against a clock set to ten minutes past midnight on New Year's Day, where day
 * and year change together.
 */
import type { TFunction } from 'i18next';
import { expect, test, vi } from 'vitest';
import { formatTime } from './formatTime';

test.each([
  ['2027-01-01T00:05:00', '00:05'],
  ['2026-12-31T23:59:00', 'yesterday'],
  ['2026-12-30T12:00:00', '12-30'],
  ['2020-03-04T12:00:00', '03-04'],
  [undefined, ''],
])('the conversation of %s is told by "%s"', (time, label) => {
  vi.setSystemTime('2027-01-01T00:10:00');
  // This `t` returns its key, hence the label "yesterday".
  expect(formatTime(time, ((key: string) => key) as TFunction<'pages/mobile'>)).toBe(label);
  vi.useRealTimers();
});
