/*
 * Checks how sample values are masked, and how raw form input becomes the rule that is saved.
 */
import { expect, test } from 'vitest';
import { buildPayloadByForm, maskedExample } from './rules';

const rule = { algorithm: 0, keep_prefix: 3, keep_suffix: 4, replace_char: '*', replace_value: '' };

// With 3 and 4 kept, seven characters are not longer than what is kept, so all seven are replaced.
// The emoji counts as one character.
test.each([
  ['13800138000', {}, '138****8000'],
  ['1234567', {}, '*******'],
  ['😀欧阳明月', { keep_prefix: 1, keep_suffix: 0, replace_char: '' }, '😀****'],
  ['', {}, ''],
  ['王芳', { algorithm: 1, replace_value: '' }, '*'],
])('%s is masked', (value, change, masked) => expect(maskedExample(value, { ...rule, ...change })).toBe(masked));

test('a saved rule holds only what its algorithm uses', () => {
  const form = {
    name: ' 手机 ',
    keep_prefix: '3' as never,
    keep_suffix: 'x' as never,
    replace_char: '',
    replace_value: '无',
  };
  // The text '3' becomes the number 3, while 'x' is no number and becomes 0.
  expect(buildPayloadByForm({ ...form, algorithm: 0 })).toEqual({
    ...{ name: '手机', algorithm: 0, keep_prefix: 3, keep_suffix: 0 },
    ...{ replace_char: '*', replace_value: '', show_full_on_hover: false },
  });
  expect(buildPayloadByForm({ ...form, algorithm: 1, replace_value: '' })).toMatchObject({
    ...{ keep_prefix: 0, keep_suffix: 0, replace_char: '', replace_value: '*' },
  });
});
