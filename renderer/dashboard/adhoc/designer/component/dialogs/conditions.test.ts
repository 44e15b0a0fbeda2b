/*
 * Checks how edited conditions are brought into their stored form. Groups pass through
 * completeGroups, then through inOneGroup and back again, which must change nothing; dates go on
 * into buildComplexFilter as well.
 */
import { expect, test, vi } from 'vitest';
import type { ConditionGroup } from '../../../../../contracts/condition';
import { buildComplexFilter } from '../../../query/conditions';
import { orderField } from '../../../testQuery';
import { completeGroups, inOneGroup } from './conditions';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

const [amount, day] = [orderField('金额'), orderField('下单日期')];

test('conditions that compare with nothing are left out, and zero is a value', () => {
  // Only the blank text is dropped: 0 counts as an operand, and type 7 needs none. The group's
  // logic 2 then passes to the group of type 7, while the first group that is left gets logic 1.
  const groups = [
    {
      logic: 2,
      params: [
        { type: 1, value: ' ' },
        { type: 1, value: 0 },
        { type: 7, value: '' },
      ],
    },
  ];
  expect(completeGroups(amount, groups)).toMatchObject([
    { logic: 1, params: [{ type: 1, value: 0 }] },
    { logic: 2, params: [{ type: 7 }] },
  ]);
  expect(completeGroups(amount, [{ params: [{ type: 1, value: '' }] }])).toEqual([]);
});

/** Conditions as "1 and 2 or 3", in the groups that they are stored in. */
const written = (groups: readonly ConditionGroup[]) =>
  groups
    .map(({ logic, params }) => `${logic}:${params.map(({ value, logic }) => `${value}/${logic}`).join(' ')}`)
    .join(', ');
/**
 * Without a logic the key is left out, so that the logic of the group applies.
 */
const equal = (value: number, logic?: number) => ({ type: 1, value, ...(logic && { logic }) });

// In the expected text the number before the colon joins a group to the one before it, and the
// number after the slash joins a condition to the next. So the 2 on condition 1 turns up as the
// logic of the second group.
test.each([
  ['a group for each, as others read them', [{ params: [equal(1, 2), equal(2, 1), equal(3)] }], '1:1/1, 2:2/1, 1:3/1'],
  ['the logic of a group where its conditions have none', [{ logic: 2, params: [equal(1), equal(2)] }], '1:1/1, 2:2/1'],
  ['brackets that count', [{ params: [equal(1)] }, { logic: 1, params: [equal(2, 2), equal(3)] }], '1:1/1, 1:2/2 3/1'],
])('stored conditions have %s, and their editor shows the same', (_, groups, expected) => {
  const stored = completeGroups(amount, groups);
  expect(written(stored)).toBe(expected);
  expect(completeGroups(amount, inOneGroup(stored))).toEqual(stored);
});

test('dates are kept as a day or by their distance from today, and sent as what they mean', () => {
  const moving = { type: 4, value: '$(2)', date_value_type: 2, date_dynamic_value: '$(2)' };
  const conditions = completeGroups(day, [{ params: [moving, { type: 6, value: '2026-06-30' }, { type: 8 }] }]);
  const [relative, fixed, filled] = conditions.flatMap(({ params }) => params);
  expect(relative).toMatchObject({ field: '下单日期', date_type: 2, date_dynamic_value: '$(2)' });
  expect(fixed).toMatchObject({ date_type: 1, date_value: '2026-06-30' });
  // Type 8 compares with no operand, so no date is stored for it.
  expect(filled).not.toHaveProperty('date_type');
  const text = JSON.stringify(buildComplexFilter({ ...day, conditions }));
  // The pattern leaves year and month open, as they depend on the day of the run.
  expect(text).toMatch(/"value":"\d{4}-\d\d-01"/);
  expect(text).toContain('"value":"2026-06-30"');
});
