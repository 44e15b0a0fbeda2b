import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAt, startStopwatch } from './clock';

const HOUR = 3_600_000;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a time far ahead comes when it should and not earlier', () => {
  const callback = vi.fn();
  runAt(Date.now() + 30 * 24 * HOUR, callback);
  vi.advanceTimersByTime(30 * 24 * HOUR - 1000);
  expect(callback).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2000);
  expect(callback).toHaveBeenCalledOnce();
});

test('a time that the machine slept through comes soon after it wakes', () => {
  const callback = vi.fn();
  runAt(Date.now() + 2 * HOUR, callback);
  vi.setSystemTime(Date.now() + 3 * HOUR);
  vi.advanceTimersByTime(60_000);
  expect(callback).toHaveBeenCalledOnce();
});

test('a stopwatch counts a sleep, and goes on when the clock is set back', () => {
  const passed = startStopwatch();
  vi.setSystemTime(Date.now() - HOUR);
  vi.advanceTimersByTime(5000);
  expect(passed()).toBe(5000);
  vi.setSystemTime(Date.now() + 3 * HOUR);
  expect(passed()).toBe(2 * HOUR + 5000);
});
