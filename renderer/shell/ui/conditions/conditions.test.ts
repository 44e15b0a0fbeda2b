/*
 * Checks what conditions do without a page: their description in words, the way between groups and
 * a rule, and when one is complete. Invented words such as `op1` and `kind2` show in the result
 * which code each piece came from.
 */
import { expect, test } from 'vitest';
import type { ConditionParam } from '../../../contracts/grants';
import { groupsOf, toRule } from '../../../kernel/rowRules';
import { createFilterDescribe } from './describe';
import { isComplete } from './rule';

/**
 * `more` is spread last, so it can replace the text type and operator 1 as well as add fields.
 */
const on = (column: string, value: unknown, more: Partial<ConditionParam> = {}): ConditionParam => ({
  ...{ column, data_type: 3, type: 1, value },
  ...more,
});
const words = {
  field: (name: string) => `(字段：${name})`,
  connector: (code: number) => (code === 2 ? '或' : '且'),
  operator: ({ type }: ConditionParam) => `op${type}`,
};
const withKinds = { ...words, kind: (code: number) => `kind${code}` };

// In the last case the first group's `logic` 2 appears nowhere, because a group's connector stands
// before it. The second group's 2 gives 或, and the third, having none, gives 且.
test.each([
  ['nothing', [], ''],
  [
    'one group',
    [{ params: [on('A', 'x', { logic: 2 }), on('b', ['y', 'z'], { value_type: 2 })] }],
    '((字段：A) op1 [kind1]x 或 (字段：乙) op1 [kind2]y,z)',
  ],
  [
    'three groups, one of them with a comparison that needs no value',
    [
      { logic: 2 as const, params: [on('A', 'x', { cname: '甲' })] },
      { logic: 2 as const, params: [on('A', undefined, { type: 3 })] },
      { params: [on('A', 1, { data_type: 2 })] },
    ],
    '((字段：甲) op1 [kind1]x) \n 或 ((字段：A) op3) \n 且 ((字段：A) op1 [kind1]1)',
  ],
])('describes %s', (_name, groups, text) => {
  expect(createFilterDescribe(groups, { b: '乙' }, withKinds)).toBe(text);
  // A dictionary without `kind` gives the same text without the bracketed labels.
  expect(createFilterDescribe(groups, { b: '乙' }, words)).toBe(text.replaceAll(/\[kind\d\]/g, ''));
});

test('a column without a name of its own is told by its key, whatever that is', () => {
  // Every plain object inherits a `constructor`, so a simple lookup in the empty names would find
  // a function instead of nothing.
  const groups = [{ logic: 1, params: [on('constructor', 1)] }] as never;
  expect(createFilterDescribe(groups, {}, words)).toContain('(字段：constructor)');
});

test('rules of both ages open, and are saved in the newer form with the same meaning', () => {
  const [first, second] = [
    { logic: 1, params: [on('a', 1)] },
    { logic: 2, params: [on('b', 2)] },
  ] as const;
  // The first group becomes the rule itself and the others its `children`.
  const rule = { ...first, children: [second] };
  expect(toRule(groupsOf([first, second] as never))).toEqual(rule);
  expect(toRule(groupsOf(rule))).toEqual(rule);
  expect(toRule(groupsOf([first]))).toEqual(first);
  for (const none of [null, [], {}, { params: [] }]) {
    expect(toRule(groupsOf(none))).toEqual({ logic: 1, params: [], children: [] });
  }
});

// Blank text and an empty list are no values, but the number 0 is one. Operator 8 needs none.
test.each([
  [on('', 'x'), false],
  [on('a', ' '), false],
  [on('a', []), false],
  [on('a', 0, { data_type: 2 }), true],
  [on('a', undefined, { type: 8 }), true],
])('a condition is complete when it says all that it needs: %o', (condition, expected) => {
  expect(isComplete(condition)).toBe(expected);
});
