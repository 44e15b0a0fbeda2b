/*
 * Drives `WidgetTimer` with a fake clock that starts at 1,000,000 ms, so steps depend on
 * `advanceTimersByTime` alone, and checks how `readPeriod` limits what it is given.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readPeriod, WidgetTimer } from './WidgetTimer';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => void vi.useRealTimers());

test.each([
  ['just before each step', 4990],
  ['at the moment of each step', 5000],
])('pages turn in their rhythm, also when new data start the timer again %s', (_, first) => {
  const timer = new WidgetTimer();
  const turn = vi.fn();
  timer.start(5000, turn);
  vi.advanceTimersByTime(first);
  for (let refresh = 0; refresh < 10; refresh++) {
    timer.start(5000, turn);
    vi.advanceTimersByTime(5000);
  }
  // Started again at 4990, the timer keeps its due step at 5000 and takes ten by 54,990; from 5000
  // on it has taken eleven by 55,000.
  expect(turn.mock.calls.length).toBeGreaterThanOrEqual(10);
  expect(turn.mock.calls.length).toBeLessThanOrEqual(11);
  timer.stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a step that a busy page has missed is taken once, also when data come first', () => {
  const timer = new WidgetTimer();
  const turn = vi.fn();
  timer.start(5000, turn);
  // Moves the clock without running timers, as a blocked page would: the step due at 5000 is still
  // open at 5100.
  vi.setSystemTime(1_000_000 + 5100);
  timer.start(5000, turn);
  vi.advanceTimersByTime(0);
  expect(turn).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(4900);
  expect(turn).toHaveBeenCalledTimes(2);
});

test('periods that no timer can keep are brought within reach', () => {
  expect([0, -1, 'x', '', 5, '3000', 1e12].map((period) => readPeriod(period, 500))).toEqual([
    500,
    500,
    500,
    500,
    100,
    3000,
    2 ** 31 - 1,
  ]);
});
