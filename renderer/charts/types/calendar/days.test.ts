/*
 * Checks that days are read alike in different time zones and that the range of years copes with
 * gaps, unreadable dates and far-off placeholders.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { dayOf, inferDateRange } from './days';

// Puts the real time zone back, so that a stubbed one does not reach the next test.
afterEach(() => {
  vi.unstubAllEnvs();
});

test.each(['America/New_York', 'Asia/Shanghai'])('a date without a time is that day in %s', (zone) => {
  vi.stubEnv('TZ', zone);
  expect([dayOf('2024-01-01'), dayOf('2024-01-01 23:59:59'), dayOf('soon')]).toEqual([
    '2024-01-01',
    '2024-01-01',
    undefined,
  ]);
  expect(inferDateRange(['2024-01-01', 'soon'])).toBe('2024');
});

test('several years are shown from the first to the last', () => {
  expect(inferDateRange(['2023-05-01', '2021-07-01'])).toEqual(['2021-01-01', '2023-12-31']);
  // Years 1 and 9999 lie 30 or more years from the rest, so the pair 2023 and 2024 wins.
  expect(inferDateRange(['0001-01-01', '2023-05-01', '2024-07-01', '9999-12-31'])).toEqual([
    '2023-01-01',
    '2024-12-31',
  ]);
  const current = String(new Date().getFullYear());
  expect([inferDateRange([]), inferDateRange(undefined), inferDateRange(['soon'])]).toEqual([
    current,
    current,
    current,
  ]);
});
