/*
 * Checks the plain functions behind the task list and the log: filter values turned into queries,
 * names for kinds of import, and readable durations.
 */
import { expect, test } from 'vitest';
import { getTaskTypeName, kindChoices, kindQuery, kindText } from './imports/kinds';
import { logQuery } from './log/filters';
import { durationText } from './log/logColumns';

/**
 * Stands in for the translation: the last part of the key, then the values, as in "weizhileixing
 * 9".
 */
const t = (key: string, values = {}) => [key.split('.').at(-1), ...Object.values(values)].join(' ');

test.each([
  [533, { type: 5, app_type: 33 }],
  [50, { type: 5, app_type: 50 }],
  [5217, { type: 5, app_type: 217 }],
  ['51', { type: 5, app_type: 1 }],
  [2, { type: 2 }],
  ['', {}],
  [undefined, {}],
])('the filter %j asks for %j', (filter, query) => expect(kindQuery(filter)).toEqual(query));

test('every kind of import has a name, and those that nobody knows say so', () => {
  // Counting different labels also catches two kinds that share one name.
  expect(new Set(kindChoices(t).map(({ label }) => label)).size).toBe(15);
  expect(kindText({ type: 5, app_type: 7 }, t)).toBe('oaShenpiYingyongrenwu');
  expect(kindText({ type: 9 }, t)).toBe('weizhileixing 9');
  // Here the type has to be a number, while getTaskTypeName below takes the text '1' as well.
  expect(kindText({ type: '1' }, t)).toBe('weizhileixing 1');
  expect(getTaskTypeName('1', undefined, t)).toBe('sqlrenwu');
  expect(getTaskTypeName(5, 999, t)).toBe('tianjiayingyongrenwu');
  expect(getTaskTypeName(3, undefined, t)).toBe('etlrenwu');
});

test('the log is asked for whole days, and for a duration with one end', () => {
  // The open start and the empty search leave no key behind.
  expect(
    logQuery({
      p: 1,
      start_time_s: '2024-05-01 00:00:00',
      start_time_e: '2024-05-31 23:59:59',
      duration: { start: null, end: 60 },
      search: '',
    }),
  ).toEqual({ p: 1, start_time_s: '2024-05-01', start_time_e: '2024-05-31', duration_e: 60 });
});

test.each([
  [4, '0:04'],
  [247, '4:07'],
  [3930, '1:05:30'],
  ['约 3 秒', '约 3 秒'],
  [undefined, ''],
])('%j seconds read "%s"', (seconds, text) => expect(durationText(seconds)).toBe(text));
