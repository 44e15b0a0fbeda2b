/*
 * Checks the sentences that `conditionWords` makes from condition groups, with the real Chinese
 * texts as the translation.
 */
import { expect, test } from 'vitest';
import type { Condition } from '../../contracts/condition';
import zh from '../../locales/zh/chartshow.json';
import { conditionWords } from './words';

const number = (type: number, value: unknown, logic = 1): Condition => ({ type, value, logic, data_type: 2 });
const text = (type: number, value: unknown, logic = 1): Condition => ({ type, value, logic, data_type: 3 });

// In the date row `2 + 2 * end` gives the codes 4 and 6, a range whose two ends are the same day,
// so the day is named once.
test.each([
  ['华东、华南', [text(1, ['华东', '华南'])]],
  ['1、2', [number(1, 1, 2), number(1, 2)]],
  ['等于 1 并且 等于 2', [number(1, 1), number(1, 2)]],
  ['100 – 500', [number(4, 100), number(6, 500)]],
  ['2026-01-01', [1, 2].map((end) => ({ ...number(2 + 2 * end, '2026-01-01'), data_type: 1 as const }))],
  ['大于 100 或者 为空', [number(3, 100, 2), number(7, '')]],
  ['开头是 A', [text(4, 'A')]],
])('%s', (words, params) => {
  expect(conditionWords([{ params }], (key) => zh[key])).toBe(words);
});

// The "or" comes from the second group's own `logic`, not from the first group's last condition.
test('groups join by what the later one says', () => {
  const groups = [{ params: [number(3, 5)] }, { logic: 2, params: [number(5, 1)] }];
  expect(conditionWords(groups, (key) => zh[key])).toBe('大于 5 或者 小于 1');
});
