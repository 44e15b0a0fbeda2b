/*
 * Checks how stored conditions are matched to fields, completed and sifted. `findColumnItem` is
 * tried with the spellings a column may have, and `normalizeParam` with conditions that are
 * partial or out of date. One test carries a relative date on into `conditionTest`, to show that
 * the completed form still works on real days.
 */
import { expect, test } from 'vitest';
import { conditionTest } from '../../../charts/core/data/conditions';
import type { Condition } from '../../../contracts/condition';
import type { BoundField } from '../../../contracts/widget';
import { DateTimeType } from '../../../kernel/relativeDates';
import { relativeDates } from '../../runtime/controls/date/relativeDates';
import { findColumnItem, finishedGroups, normalizeParam } from './params';

/**
 * The third and fourth share field and name and differ only in `aggregate`, once a word and once a
 * number, so a lookup has to use the aggregation to tell them apart.
 */
const fields: BoundField[] = [
  { uuid: 'u1', field: 'region', name: '大区', type: 3 },
  { uuid: 'u2', field: 'day', name: '下单日期', type: 1 },
  { uuid: 'u3', field: '金额', name: '金额', type: 2, aggregate: 'sum' },
  { uuid: 'u4', field: '金额', name: '金额', type: 2, aggregate: 4 },
  { uuid: 'u5', field: '客户', name: '客户', type: 3, aggregate: 'dcount' },
];

// An exact aggregation wins: "金额(max)" finds u4 through its number 4. Without one, or with an
// unknown one such as "mean", the first field of that name is taken.
test.each([
  ['金额(sum)', 'u3'],
  ['金额(max)', 'u4'],
  ['金额', 'u3'],
  ['金额(mean)', 'u3'],
  ['u4', 'u4'],
  ['region', 'u1'],
  ['大区', 'u1'],
  ['region(head)', 'u1'],
  ['gone', undefined],
  ['', undefined],
])('the column "%s" is the field %s', (column, uuid) => {
  expect(findColumnItem(fields, column)?.uuid).toBe(uuid);
});

// Each row holds a title, the stored condition and the completed one. The field decides
// `data_type`, so the counted texts go from 3 to 2, and parts that do not fit the type are
// dropped, such as the date settings of the first row.
test.each<[string, Condition, Condition]>([
  [
    'a text that stood for a number code, with the dates of another kind',
    { column: '金额(max)', data_type: 2, type: '5', value: 10, date_type: 2, date_dynamic_value: '$(2)' },
    { column: '金额(max)', showName: '金额(最大值)', data_type: 2, type: 5, value: 10, logic: 1 },
  ],
  [
    'a comparison without an operand',
    { column: '大区', data_type: 3, type: 3, value: 'x', logic: 2 },
    { column: '大区', showName: '大区', data_type: 3, type: 3, logic: 2 },
  ],
  [
    'a relative date without its code',
    { column: '下单日期', type: 4, date_type: 2, date_value: '2024-05-01' },
    {
      column: '下单日期',
      showName: '下单日期',
      data_type: 1,
      type: 4,
      date_type: 2,
      date_dynamic_value: '$(1)',
      logic: 1,
    },
  ],
  [
    'a date that says nothing',
    { column: '下单日期', type: 20 },
    {
      column: '下单日期',
      showName: '下单日期',
      data_type: 1,
      type: 1,
      date_type: 1,
      date_value: '2000-01-01',
      logic: 1,
    },
  ],
  [
    'a count of texts, which is a number',
    { column: '客户(dcount)', data_type: 3, type: 3 },
    { column: '客户(dcount)', showName: '客户(去重计数)', data_type: 2, type: 3, value: '', logic: 1 },
  ],
  [
    'a field that is gone',
    { column: '旧(sum)', data_type: 9 as never, type: 1, value: 0 },
    { column: '旧(sum)', showName: '旧', data_type: 2, type: 1, value: 0, logic: 1 },
  ],
])('a stored condition is completed: %s', (_case, stored, expected) => {
  // `toEqual` treats a key that is undefined like one that is absent, so the rows don't tell these
  // two apart.
  expect(normalizeParam(stored, fields)).toEqual(expected);
});

test('the relative dates are those that charts know, and a stored one still moves with the calendar', () => {
  // Both sides are sorted, since only the set of codes matters and not their order in the menu.
  expect(
    relativeDates()
      .map(({ value }) => value)
      .sort(),
  ).toEqual(Object.values(DateTimeType).sort());
  const stored = normalizeParam(
    { column: '下单日期', type: 4, date_type: 2, date_dynamic_value: DateTimeType.本月初 },
    fields,
  );
  // Goes through JSON because the condition has to keep working as plain stored data.
  const isMet = conditionTest(JSON.parse(JSON.stringify(stored)));
  const now = new Date();
  // Offset 0 is the first of this month, and -1 rolls back to the last day of the month before.
  // The first day itself meets the condition.
  const day = (offset: number) => new Date(now.getFullYear(), now.getMonth(), 1 + offset);
  expect([day(-1), day(0), day(1)].map(isMet)).toEqual([false, true, true]);
});

test('what compares with nothing is left out, and zero is something', () => {
  // The spread comes last, so a case can replace the column "a", as the one with an empty column
  // does.
  const of = (condition: Condition) => ({ logic: 1, params: [{ column: 'a', data_type: 2 as const, ...condition }] });
  const zero = of({ type: 1, value: 0 });
  const isEmpty = of({ type: 7 });
  const groups = [zero, of({ type: 1, value: '' }), isEmpty, of({ column: '', type: 1, value: 5 })];
  // The empty text goes for want of an operand and the last group for want of a column, though it
  // has the value 5. Type 7 stays without any value.
  expect(finishedGroups(groups)).toEqual([zero, isEmpty]);
});
