/*
 * Checks how a value and its rules become error texts: the table covers answers given at once, the
 * tests after it a pattern with state, promises and the other language. The language is shared by
 * the whole module, so the Chinese texts expected here hold only while `zh` is set.
 */
import { expect, test } from 'vitest';
import { setConfig } from '../base/config';
import { checkRules, type Rule } from './rules';

setConfig({ language: 'zh' });

// A missing required value ends its rule at once, so the third row expects no text for `min`. Zero
// isn't missing, and an array has no size to compare.
test.each<[unknown, Rule, string[]]>([
  [undefined, { required: true }, ['名称是必填项']],
  [[], { required: true }, ['名称是必填项']],
  ['', { required: true, message: '请填写', min: 3 }, ['请填写']],
  [0, { required: true }, []],
  ['ab', { min: 3 }, ['至少 3 个字符']],
  [2, { min: 3 }, ['不能小于 3']],
  [['a'], { min: 3 }, []],
  ['abcd', { max: 3 }, ['最多 3 个字符']],
  [4, { max: 3 }, ['不能大于 3']],
  ['a', { pattern: /^\d+$/, min: 2, validator: () => '不可用' }, ['格式不正确', '至少 2 个字符', '不可用']],
  [0, { pattern: /^x$/ }, []],
  ['', { pattern: /^x$/ }, []],
  ['ok', { validator: () => false }, []],
])('%j under %j', (value, rule, errors) => {
  expect(checkRules(value, [rule], '名称')).toEqual(errors);
});

test('a pattern with the flag g gives the same answer twice', () => {
  const rules = [{ pattern: /a/g }];
  expect([checkRules('a', rules, ''), checkRules('a', rules, '')]).toEqual([[], []]);
});

test('texts of promises follow the others in the order of their arrival', async () => {
  const early = Promise.resolve('early');
  const late = early.then(() => 'late');
  // The text has 4 characters, fewer than 9, so the third rule answers first. `late` settles only
  // after `early`, though its rule stands before.
  const rules = [{ validator: () => late }, { validator: () => early }, { min: 9, message: 'at once' }];
  await expect(checkRules('text', rules, '')).resolves.toEqual(['at once', 'early', 'late']);
});

test('a promise that fails makes the answer fail', async () => {
  const rules = [{ validator: () => Promise.reject(new Error('offline')) }];
  await expect(checkRules('text', rules, '')).rejects.toThrow('offline');
});

test('messages are in the language of the reader', () => {
  setConfig({ language: 'en' });
  expect(checkRules('', [{ required: true }, { min: 3 }], 'Name')).toEqual([
    'Name is required',
    'At least 3 characters',
  ]);
  setConfig({ language: 'zh' });
});
