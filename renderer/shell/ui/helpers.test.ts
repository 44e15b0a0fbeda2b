/*
 * Checks small helpers of the pages, mostly with tables of inputs and expected results: the order
 * of tree nodes, the handing out of codes, form and query values, report kinds and user labels.
 * The nodes and the day declared outside the tests are shared; the sorted list is built anew for
 * each row, because sorting changes it in place.
 */
import dayjs from 'dayjs';
import { afterEach, expect, test, vi } from 'vitest';
import { sortBySubsSort } from '../../kernel/sortBySubsSort';
import { formatFormValues, isHas } from './formValues';
import { toQueryValues } from './list/filterValues';
import { checkReport } from './reportTypes';
import { UniqueCodeGenerator } from './UniqueCodeGenerator';
import { getUserDisplayLabel } from './userName';

const folder = { id: 1, type: 'folder', create_time: '2024-02-01 08:00' };
const sheet = { id: 2, type: 'sheet', create_time: '2024-01-01 08:00' };
/**
 * With an id of 0 this node is known by its key, both in a stored order and in the expected lists.
 */
const young = { id: 0, key: 'k', type: 'sheet', create_time: '2024-03-01 08:00' };
/**
 * Without a time it sorts before the dated nodes.
 */
const ageless = { id: 4, type: 'sheet' };

// Takes back the time zone that a test below sets, also when that test fails halfway.
afterEach(() => void vi.unstubAllEnvs());

// A stored order ends the precedence of folders: with only `k` placed, the rest follows by age
// alone as 4, 2, 1.
test.each([
  ['folders first, then by age', undefined, [1, 4, 2, 'k']],
  ['the stored order', ['2', 'sub_1', 'k', '4'], [2, 1, 'k', 4]],
  ['one stored place, the rest by age', ['k'], ['k', 4, 2, 1]],
  ['a folder entry names any node', ['sub_2'], [2, 4, 1, 'k']],
])('a folder shows %s', (_name, order, expected) => {
  const children = [young, folder, sheet, ageless];
  expect(sortBySubsSort(children, order)).toBe(children);
  expect(children.map((node) => node.id || ('key' in node && node.key))).toEqual(expected);
});

test('codes are handed out once, and the end is an error', () => {
  const codes = new UniqueCodeGenerator();
  expect(codes.generate()).toMatch(/^[a-z]{2}\d{2}$/);
  const letters = [...'abcdefghijklmnopqrstuvwxyz'];
  const all = letters.flatMap((one) =>
    letters.flatMap((two) => Array.from({ length: 100 }, (_, n) => `${one}${two}${String(n).padStart(2, '0')}`)),
  );
  // All 26 × 26 × 100 = 67,600 codes are taken, so whichever five are tried, none is free.
  codes.setCodes(all);
  expect(() => codes.generate(5)).toThrow('Failed to generate unique code: max attempts (5) reached');
  codes.reset();
  expect(codes.generate()).toHaveLength(4);
});

// The last row is empty because a list is judged by its text, and `String([null])` is ''.
test.each([
  [0, true],
  ['0', true],
  [' ', true],
  [{}, true],
  ['', false],
  ['null', false],
  [false, false],
  [[], false],
  [[null], false],
])('%j counts as filled in: %s', (value, filled) => {
  expect(isHas(value)).toBe(filled);
});

const day = dayjs('2026-03-09');
test('dates become texts at all depths, and a range two parameters in the format of its field', () => {
  expect(formatFormValues({ a: { b: [day, 0] }, c: '' })).toEqual({ a: { b: ['2026-03-09', 0] }, c: '' });
  const range = { key: 'time', type: 'dateRange' as const, dateKey: ['from', 'to'] as [string, string] };
  const values = { time: [day, day.add(1, 'day')], name: '' };
  expect(toQueryValues([{ ...range, dateFormat: 'DD.MM.' }, { key: 'name' }], values)).toEqual({
    from: '09.03.',
    to: '10.03.',
  });
  // Without `showTime` the end of a range is moved to the last second of its day; with it the time
  // stays as chosen.
  const withTimes = { ...range, dateFormat: 'YYYY-MM-DD HH:mm:ss' };
  expect(toQueryValues([withTimes], values).to).toBe('2026-03-10 23:59:59');
  expect(toQueryValues([{ ...withTimes, showTime: true }], values).to).toBe('2026-03-10 00:00:00');
  expect(toQueryValues([range], { time: null })).toEqual({});
  vi.stubEnv('TZ', 'America/New_York');
  // Made after the zone is set, since `day` was built in the zone of before. Summer time has begun
  // by then, hence -04:00.
  const own = [dayjs('2026-03-09'), dayjs('2026-03-10')];
  expect(toQueryValues([range], { time: own })).toEqual({
    from: '2026-03-09T00:00:00-04:00',
    to: '2026-03-10T23:59:59-04:00',
  });
});

test.each([
  [22, 2, true],
  [22, 1, false],
  ['10', 1, true],
  [15, 1, true],
])('code %s is of kind %s: %s', (code, kind, expected) => {
  expect(checkReport(code, kind)).toBe(expected);
});

// An empty `realname` gives way to `name`; a blank one with no `name` leaves the bare username.
test.each([
  [{ username: 'liuwei', realname: '刘伟' }, '刘伟 (liuwei)'],
  [{ username: 'liuwei', name: '刘伟', realname: '' }, '刘伟 (liuwei)'],
  [{ username: 'liuwei', realname: ' ' }, 'liuwei'],
  [null, ''],
])('the user %j is shown as "%s"', (user, label) => {
  expect(getUserDisplayLabel(user)).toBe(label);
});
