import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AutomationTask } from '../../../bridge/records';
import { startRepeating } from './schedule';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

beforeEach(() => vi.useFakeTimers({ now: Date.UTC(2026, 0, 1, 8, 10) }));
afterEach(() => vi.useRealTimers());

const task = (fields: Partial<AutomationTask>) => fields as AutomationTask;

test('an interval of 45 minutes keeps its beat when the task is fetched anew', () => {
  const times: number[] = [];
  const start = () =>
    startRepeating(task({ schedule_type: 'interval', interval_minutes: 45 }), () => times.push(Date.now()));
  let job = start();
  for (let minute = 0; minute < 180; minute += 1) {
    vi.advanceTimersByTime(MINUTE);
    job?.stop();
    job = start();
  }
  job?.stop();
  expect(times).toHaveLength(4);
  expect(new Set(times.slice(1).map((time, index) => time - (times[index] as number)))).toEqual(new Set([45 * MINUTE]));
  vi.advanceTimersByTime(DAY);
  expect(times).toHaveLength(4);
});

test('a clock that is set back a little before the time brings no second run', () => {
  const run = vi.fn();
  const job = startRepeating(task({ schedule_type: 'interval', interval_minutes: 10 }), run);
  vi.advanceTimersByTime(9 * MINUTE);
  vi.setSystemTime(Date.now() - 1000);
  vi.advanceTimersByTime(2 * MINUTE);
  job?.stop();
  expect(run).toHaveBeenCalledOnce();
});

test.each([
  { schedule_type: 'interval', interval_minutes: 10 },
  { schedule_type: 'cron', cron_expr: '*/10 * * * *' },
] as const)('a clock that is set back silences no task: %j', (fields) => {
  const run = vi.fn();
  const job = startRepeating(task(fields), run);
  vi.advanceTimersByTime(10 * MINUTE);
  expect(run).toHaveBeenCalledOnce();
  vi.setSystemTime(Date.now() - 1000);
  vi.advanceTimersByTime(5 * MINUTE);
  expect(run).toHaveBeenCalledOnce();
  vi.setSystemTime(Date.now() - 8 * 60 * MINUTE);
  vi.advanceTimersByTime(30 * MINUTE);
  expect(run).toHaveBeenCalledTimes(4);
  job?.stop();
});

test('cron tasks fire by their expression; a bad one fails, a manual task has no job', () => {
  const run = vi.fn();
  const job = startRepeating(task({ schedule_type: 'cron', cron_expr: '*/30 * * * *' }), run);
  vi.advanceTimersByTime(60 * MINUTE);
  job?.stop();
  vi.advanceTimersByTime(DAY);
  expect(run).toHaveBeenCalledTimes(2);
  expect(() => startRepeating(task({ schedule_type: 'cron', cron_expr: 'whenever' }), run)).toThrow();
  expect(startRepeating(task({ schedule_type: 'manual' }), run)).toBeUndefined();
});
