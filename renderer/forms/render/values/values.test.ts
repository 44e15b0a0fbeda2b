/*
 * Checks how form values are written, read, defaulted and watched. Tables of inputs and expected
 * results cover the date, typing and rule cases; longer tests build one schema or record and
 * assert on it several times. Macros get their clock as an argument, so their results don't depend
 * on the day of the run.
 */
import dayjs from 'dayjs';
import { expect, test } from 'vitest';
import type { FormField } from '../../../contracts/form';
import '../../../shell/core/testPage';
import { collectDepartmentIds, resolveCurrentDepartments, resolveCurrentUser } from './currentUser';
import { resolveDateMacro } from './dateMacros';
import { fillDefaults } from './defaults';
import { hasRuledChoices } from './kind';
import { readStoredDate, writeStoredDate } from './storedDates';
import { runWatchers } from './watchers';

// A week counts to the year of its Thursday. 3 January 2021 is a Sunday whose week began on 28
// December 2020, 52 weeks after the Monday of week 1, hence 2020-53.
test.each([
  ['week', '2024-12-30', '2025-1'],
  ['week', '2021-01-03', '2020-53'],
  ['week', '2026-12-31', '2026-53'],
  ['quarter', '2026-10-01', '2026-4'],
  ['month', '2026-02-28', '2026-02'],
  ['dateTime', '2026-02-28 08:09:10', '2026-02-28 08:09:10'],
  ['YYYY年MM月DD日', '2026-02-28', '2026年02月28日'],
])('a %s stored for %s reads back as the same one', (format, date, stored) => {
  expect(writeStoredDate(dayjs(date), format)).toBe(stored);
  // A week reads back as its Monday and a quarter as its first day, so the texts are compared and
  // not the days.
  const read = readStoredDate(stored, format)!;
  expect(writeStoredDate(read, format)).toBe(stored);
});

// A month before 31 March 2026 would be 31 February, which runs over the 28 days into 3 March.
// With a time in the format, $today keeps the clock while $yesterday starts at midnight. $tomorrow
// resolves to nothing.
test.each([
  ['$monthEnd', undefined, '2024-02-10 10:00', '2024-02-29'],
  ['$monthAgo', undefined, '2026-03-31 10:00', '2026-03-03'],
  ['$weekAgo', undefined, '2026-03-03 10:00', '2026-02-24'],
  ['$today', 'dateTime', '2026-03-03 10:11:12', '2026-03-03 10:11:12'],
  ['$yesterday', 'dateTime', '2026-03-01 10:00', '2026-02-28 00:00:00'],
  ['$today', 'week', '2024-12-30 10:00', '2025-1'],
  ['$tomorrow', undefined, '2026-03-03 10:00', undefined],
])('%s as %s on %s is %s', (macro, format, now, date) => {
  expect(resolveDateMacro(macro, format, new Date(now))).toBe(date);
});

// The profile has a name but no id, so the next source gives 7 before the 9 of the configuration
// is reached. Department 3 comes as a number and as text and must count once.
test('the first source that knows the user counts, and a department once', () => {
  const user = { id: 7, departments: [{ id: 3 }, { id: 4 }], dept_id: '3' };
  const context = { globalProps: { userProfile: { name: '?' }, currentUser: user }, globalConfig: { user: { id: 9 } } };
  const several: FormField = { props: { multiple: true } };
  expect(resolveCurrentUser({}, context)).toBe('7');
  expect(resolveCurrentUser(several, context)).toEqual(['7']);
  expect(resolveCurrentDepartments({}, context)).toBe('3');
  expect(resolveCurrentDepartments(several, context)).toEqual(['3', '4']);
  expect(collectDepartmentIds(JSON.stringify(user))).toEqual(['3', '4']);
  const nobody = { globalProps: {}, globalConfig: {} };
  expect([resolveCurrentUser(several, nobody), resolveCurrentUser({}, nobody)]).toEqual([[], undefined]);
});

// An empty text is a value and stays, and so does a false default. "early" reads a city that is
// declared after it, so the order of the properties must not matter.
test('defaults fill what has no value, in groups and in the fewest rows of lists', () => {
  const build = (defaultValueBuild: object): FormField => ({ type: 'string', 'x-meta-build': { defaultValueBuild } });
  const schema: FormField = {
    type: 'object',
    properties: {
      early: { type: 'string', value: '{{ formData.city }}' },
      given: { type: 'string', default: 'no' },
      emptied: { type: 'string', default: 'no' },
      text: build({ mode: 'custom', text: '$5' }),
      city: { type: 'string', defaultValue: '上海' },
      copy: { type: 'string', value: '{{ formData.given + "!" }}' },
      group: { type: 'object', properties: { flag: { type: 'boolean', default: false } } },
      rows: { type: 'array', min: 2, items: { type: 'object', properties: { count: { type: 'number', default: 1 } } } },
    },
  };
  const context = { globalProps: {}, globalConfig: {} };
  expect(fillDefaults({ given: 'yes', emptied: '', rows: [{ count: 5 }] }, schema, [], context)).toEqual({
    early: '上海',
    given: 'yes',
    emptied: '',
    text: '$5',
    city: '上海',
    copy: 'yes!',
    group: { flag: false },
    rows: [{ count: 5 }, { count: 1 }],
  });
  // A huge minimum must not build as many rows: the list stops at 100.
  const rows = { ...schema.properties!.rows, min: 1e9 };
  expect(fillDefaults({}, { type: 'object', properties: { rows } }, [], context).rows).toHaveLength(100);
});

test('watchers hear of one cell, of whole rows, or only of the list', () => {
  const row = { qty: 1 };
  const seen: unknown[] = [];
  const note = (name: string) => (value: unknown, index: unknown) => seen.push([name, value, index]);
  const watch = { 'rows[].qty': note('cell'), 'rows[]': note('row'), rows: note('list') };
  const values = { rows: [row, row, { qty: 5 }] };
  // The holes at 0 and 1 stand for unchanged rows. One present row counts as a single change, so
  // its cells are told too, with the row number 2.
  const oneOf3: unknown[] = [];
  oneOf3[2] = { qty: 5 };
  runWatchers({ rows: oneOf3 }, values, watch);
  expect(seen.splice(0)).toEqual([
    ['cell', 5, [2]],
    ['row', { qty: 5 }, []],
    ['list', values.rows, []],
  ]);
  // Two of three rows are neither a single change nor all of them, so only the list is told.
  runWatchers({ rows: [row, row] }, values, watch);
  expect(seen.splice(0).map((entry) => (entry as unknown[])[0])).toEqual(['list']);
  // All three rows changed: rows are told but not cells, and the row watcher runs once because the
  // rows share one key.
  runWatchers({ rows: values.rows }, values, watch);
  expect(seen.map((entry) => (entry as unknown[])[0])).toEqual(['row', 'list']);
});

// A choice starts with the value of its option, so "5" becomes the number 5 even in a string
// field.
test.each<[FormField, string, unknown]>([
  [{ type: 'number' }, '5', 5],
  [{ type: 'string' }, '5', '5'],
  [{ type: 'string', enum: [5, 6] }, '5', 5],
  [{ type: 'boolean' }, 'true', true],
  [{ type: 'array', enum: [1, 'b'] }, '1,b', [1, 'b']],
])('the default of %j is typed as %s and starts as %j', (field, text, value) => {
  const typed = { ...field, 'x-meta-build': { defaultValueBuild: { mode: 'custom', text } } };
  expect(fillDefaults({}, { properties: { field: typed } }, [], { globalProps: {}, globalConfig: {} })).toEqual({
    field: value,
  });
});

// Only a rule that sets the choices counts; reading a field called "options" or writing that word
// into a title doesn't.
test.each<[fulfill: object, boolean]>([
  [{ state: { dataSource: '{{ $deps.region ? [1] : [] }}' } }, true],
  [{ state: { componentProps: { options: [] } } }, true],
  [{ state: { visible: "{{ $deps.options === 'a' }}" } }, false],
  [{ run: '$self.dataSource = [$deps.a];' }, true],
  [{ run: '$props({ disabled: false, options: [] });' }, true],
  [{ run: "if ($deps.options.length > 1) $self.title = 'options';" }, false],
])('a rule %j names choices: %s', (fulfill, isRuled) => {
  expect(hasRuledChoices({ reactions: { fulfill } as never })).toBe(isRuled);
});
