/*
 * Checks which schedules fall due within one window of ten seconds around 18:30. Each row gives a
 * part of a job, which is laid over a plain active job and handed to `isDue`.
 */
import { expect, test } from 'vitest';
import type { Job } from '../../renderer/contracts/jobs';
import { isDue, pipelineSchedule } from './schedule';

/**
 * The day is a Tuesday and the last of its month, which the weekly and the `L` case both need.
 * Without a zone the time is local, like the times in the schedules.
 */
const at = (time: string) => new Date(`2026-03-31T${time}`);

test.each<[string, Partial<Job>, boolean]>([
  ['a time of the day that has come', { refresh_type: 0, refresh_time: '07:00,18:30' }, true],
  ['another time', { refresh_type: 0, refresh_time: '18:31' }, false],
  ['the last day of the month', { refresh_type: 3, refresh_cron: '30 18 L * *' }, true],
  [
    'an interval that is over',
    { refresh_type: 1, refresh_interval: 5, last_execute_time: '2026-03-31 18:25:00' },
    true,
  ],
  ['one that is not', { refresh_type: 1, refresh_interval: 15, last_execute_time: '2026-03-31 18:25:00' }, false],
  [
    'a pipeline on Tuesdays',
    pipelineSchedule({ mode: 'scheduled', frequency: 'weekly', time: '18:30', weekday: 2 }),
    true,
  ],
  ['by hand', { refresh_type: 2 }, false],
  ['switched off', { refresh_type: 0, refresh_time: '18:30', activate: false }, false],
])('%s', (_name, schedule, expected) => {
  // The row is spread last, so its `activate: false` wins over the default.
  const job: Job = { id: 1, name: '', refresh_type: 0, activate: true, ...schedule };
  expect(isDue(job, at('18:29:55'), at('18:30:05'))).toBe(expected);
});
