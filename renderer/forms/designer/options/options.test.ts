/*
 * Checks the functions that turn options into text, read them back and store them. The cases cover
 * both text modes, the message keys for texts that can't be used, and the settings of options
 * beyond label and value.
 */
import { expect, test } from 'vitest';
import { optionsPatch, parseBatch, printBatch, withPresentSettings } from './options';

test('lines become options, trimmed and without empty ones', () => {
  expect(parseBatch(' 红\r\n\n 蓝 ', 'same')).toEqual([
    { label: '红', value: '红' },
    { label: '蓝', value: '蓝' },
  ]);
  // JSON labels become strings while values keep their type, and `more` is dropped.
  expect(parseBatch('[{"label":1,"value":1,"more":2}]', 'json')).toEqual([{ label: '1', value: 1 }]);
});

test.each([
  [' \n ', 'same', 'setting.batch_empty'],
  ['[{"label":1,}]', 'json', 'setting.batch_json_parse_error'],
  ['{"label":"是","value":1}', 'json', 'setting.batch_json_not_array'],
  ['[{"label":"是"}]', 'json', 'setting.batch_json_invalid'],
  ['[null]', 'json', 'setting.batch_json_invalid'],
] as const)('%s as %s says %s', (text, mode, message) => {
  expect(parseBatch(text, mode)).toBe(message);
});

test('options keep what else the form says about them', () => {
  const present = [
    { label: '红', value: 1, disabled: true },
    { label: '蓝', value: 2 },
  ];
  // Options are matched by value: 1 keeps `disabled` under its new label, 2 is gone, and 3 starts
  // without further settings.
  const next = withPresentSettings(
    [
      { label: '深红', value: 1 },
      { label: '绿', value: 3 },
    ],
    present,
  );
  expect(next).toEqual([
    { label: '深红', value: 1, disabled: true },
    { label: '绿', value: 3 },
  ]);
  expect(optionsPatch({ props: { options: present, a: 1 } }, next)).toEqual({ props: { options: next, a: 1 } });
  // Without the disabled option, label and value say everything, so the list moves to `enum`.
  // `toEqual` passes over keys that are `undefined`, by which the patch clears the other place.
  expect(optionsPatch({ props: { options: present } }, next.slice(1))).toEqual({ enum: [3], enumNames: ['绿'] });
});

test.each([
  ['same', [{ label: '红', value: '红' }]],
  ['json', [{ label: '是', value: 1 }]],
])('the present options open as a text of the kind "%s"', (mode, options) => {
  const printed = printBatch(options);
  expect(printed.mode).toBe(mode);
  expect(parseBatch(printed.text, printed.mode)).toEqual(options);
});
