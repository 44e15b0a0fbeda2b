/*
 * Checks how schedules are turned from stored records into the form and back, and which tasks may
 * be put into one. The functions are pure, so plain records go in and no server or page is needed.
 */
import { expect, test } from 'vitest';
import type { EtlTaskRecord } from '../../../contracts/jobs';
import { newSchedule, scheduleForm, scheduleRecord, taskOptions } from './record';

const stored = (more: Partial<EtlTaskRecord>): EtlTaskRecord => ({
  id: 1,
  name: '早班',
  type: 1,
  refresh_type: 0,
  refresh_time: '08:00,18:30',
  ...more,
});

test('a sequence that nobody has touched is not sent, and only chosen tasks are stored', () => {
  // The stored JSON is cut off, so it can't be parsed and the form shows an empty sequence. Saving
  // without `sequence` leaves `schedule_config` out, and the stored text isn't overwritten.
  const form = scheduleForm(stored({ schedule_config: '{"order":[' }));
  expect(form.sequence).toEqual({ order: [], interval: 0 });
  expect(scheduleRecord({ name: '晚班 ', schedule: form.schedule })).toEqual({
    name: '晚班',
    refresh_type: 0,
    refresh_time: '08:00,18:30',
    refresh_interval: 0,
    refresh_cron: '',
    mode: 10,
  });
  const sequence = { order: [7, undefined, 3], interval: 0 };
  expect(scheduleRecord({ ...newSchedule(), sequence }).schedule_config).toBe('{"order":[7,3],"interval":0}');
});

test('times belong to schedules by the day alone', () => {
  // The record still has two times in `refresh_time`, but its kind is 1, and times are kept for
  // kind 0 only.
  expect(scheduleForm(stored({ refresh_type: 1 })).schedule.times).toEqual([]);
});

test('neither schedules nor imports of workbooks can be a part of a schedule', () => {
  const tasks = [
    { id: 1, name: 'a', mode: 0, type: 1 },
    { id: 2, name: 'b', mode: 10, type: 1 },
    { id: 3, name: 'c', mode: 0, type: 2 },
    { id: 4, name: 'd', mode: 1, type: 21 },
  ];
  // Task 2 drops out by its mode, 3 and 4 by their types.
  expect(taskOptions(tasks)).toEqual([{ value: 1, label: 'a' }]);
  expect(taskOptions({ detail: 'x' } as never)).toEqual([]);
});
