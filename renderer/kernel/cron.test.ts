/*
 * Checks both directions between the editor's choices and cron text, then the smaller parsers that
 * the reading side is built on. Most tests are tables whose rows pair an input with its expected
 * result. Texts that the choices can't express must read as undefined, so that no rule is silently
 * changed.
 */
import { expect, test } from 'vitest';
import {
  type CronState,
  comesTrue,
  newCronState,
  parseCronParts,
  parseFirstTime,
  parseList,
  readCron,
  stateToCron,
} from './cron';

const at = (hour: number, minute = 0) => ({ hour, minute });

// Numbers are sorted and freed of duplicates after Sunday turns from 7 to 0, so [7, 6] gives
// "0,6". Days outside 1 to 31 drop out, and a list left empty empties the whole text.
test.each<[Partial<CronState>, string]>([
  [{ mode: 'daily', time: at(8, 30) }, '30 8 * * *'],
  [{ mode: 'daily', time: { hour: Number.NaN, minute: 5 } }, '5 0 * * *'],
  [{ mode: 'weekly', time: at(9), weekdays: [3, 1, 3] }, '0 9 * * 1,3'],
  [{ mode: 'weekly', time: at(9), weekdays: [7, 6] }, '0 9 * * 0,6'],
  [{ mode: 'weekly', weekdays: [] }, ''],
  [{ mode: 'monthly', time: at(9), days: [15, 1, 15] }, '0 9 1,15 * *'],
  [{ mode: 'monthly', time: at(9), days: [10, 'l'] }, '0 9 10,L * *'],
  [{ mode: 'monthly', time: at(9), days: ['L'] }, '0 9 L * *'],
  [{ mode: 'monthly', days: [0, 32] }, ''],
  [{ mode: 'yearly', time: at(9), days: [1], months: [12, 3] }, '0 9 1 3,12 *'],
  [{ mode: 'yearly', months: [] }, ''],
  [{ mode: 'hourly' as never }, ''],
])('%j is written "%s"', (state, text) => expect(stateToCron(state)).toBe(text));

test.each(['30 8 * * *', '0 9 * * 0,6', '0 9 1,15,L * *', '5 0 L 3,12 *'])('"%s" survives the editor', (text) => {
  expect(stateToCron(readCron(text))).toBe(text);
});

// The long range passes the field check because of its "L"; only the failed parse in nextRun keeps
// parseList from writing it out.
test.each([
  ...['*/5 * * * *', '0 9 1 * 1', '0 9 * * WED', '0 9 * 3 *', '0 8,18 * * *', '0 9 15W * *', '', 'x'],
  '0 9 1-99999999999,L * *',
])('"%s" stays an expression', (text) => expect(readCron(text)).toBeUndefined());

test('a range is read as its days', () => {
  expect(readCron('0 9 ? * 1-5')).toEqual({
    ...newCronState(),
    mode: 'weekly',
    time: at(9),
    weekdays: [1, 2, 3, 4, 5],
  });
});

test.each<[unknown, boolean]>([
  ['0 9 * *', false],
  ['0 0 9 * * *', false],
  ['99 9 * * *', false],
  [' 0 9 L * * ', true],
  ['0 9 * * WED', true],
  [5, false],
  ['', false],
])('%j has five fields: %s', (text, isOne) => expect(parseCronParts(text) !== null).toBe(isOne));

// 31 February parses but has no next run, which is null; "99L" can't be parsed at all, which is
// undefined. Both count as false.
test.each([
  ['0 0 31 2 *', false],
  ['0 0 29 2 *', true],
  ['5/15 8 * * *', true],
  ['0 0 99L * *', false],
])('"%s" comes true: %s', (text, isTrue) => expect(comesTrue(text)).toBe(isTrue));

// Blank items drop out, but duplicates stay: removing them is left to stateToCron.
test.each<[string | undefined, number[] | null]>([
  ['1,3-5', [1, 3, 4, 5]],
  ['5-3', [3, 4, 5]],
  ['2, ,2', [2, 2]],
  ['*', null],
  ['?', null],
  ['', null],
  ['L', null],
  ['*/15', null],
  [undefined, null],
])('the list "%s"', (field, numbers) => expect(parseList(field)).toEqual(numbers));

test.each<[string, string, CronState['time'] | null]>([
  ['0,30', '9-17', at(9)],
  ['5/15', '8', at(8, 5)],
  ['*/5', '8', null],
  ['60', '8', null],
  ['0', '', null],
])('the first time of "%s %s"', (minutes, hours, time) => expect(parseFirstTime(minutes, hours)).toEqual(time));
