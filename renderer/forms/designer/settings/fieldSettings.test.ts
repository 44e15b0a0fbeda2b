/*
 * Checks the patches that settings and rules give, and which settings a field is offered. The
 * functions take a field and return a result, so small literal fields do without a store or a
 * rendered panel.
 */
import { expect, test } from 'vitest';
import type { FormField } from '../../../contracts/form';
import { type RuleSettingItem, ruleOff, ruleOn, settingPatch, settingsOf } from './fieldSettings';

const rule = (more: Partial<RuleSettingItem>): RuleSettingItem => ({
  key: 'a',
  label: 'a',
  control: 'none',
  schemaPath: 'props.a',
  ...more,
});

// Each row gives the item's changes, the field, and then the value at `props.a` in the patch for
// on and for off. The last row shows that an empty text counts as no value: '' gives way to the
// default 'x', while the 5 above it is kept.
test.each<[string, Partial<RuleSettingItem>, FormField, unknown, unknown]>([
  ['a flag', {}, {}, true, false],
  ['a number without a value', { control: 'number' }, {}, 0, undefined],
  ['a number with one', { control: 'number' }, { props: { a: 5 } }, 5, undefined],
  ['a text with a default', { control: 'input', defaultValue: 'x' }, { props: { a: '' } }, 'x', undefined],
])('%s is switched on and off', (_name, more, field, on, off) => {
  const item = rule(more);
  const read = (patch: object) => (patch as FormField).props?.a;
  expect([read(ruleOn(item, field)), read(ruleOff(item, field))]).toEqual([on, off]);
});

test('a setting changes its own value, and an emptied record goes with the last one', () => {
  const field: FormField = { props: { a: 1, b: 2 } };
  expect(settingPatch(field, 'props.a', 3)).toEqual({ props: { a: 3, b: 2 } });
  expect(settingPatch(field, 'props.a', undefined)).toEqual({ props: { b: 2 } });
  // The last key takes `props` with it: the patch says undefined, not an empty record.
  expect(settingPatch({ props: { a: 1 } }, 'props.a', undefined)).toEqual({ props: undefined });
  expect(settingPatch({ title: 'x' }, 'title', undefined)).toEqual({ title: undefined });
});

test('each widget has its own settings between those of all', () => {
  const names = (field: FormField, isColumn = false) => settingsOf(field, isColumn).map(({ name }) => name);
  const select: FormField = { type: 'string', widget: 'select' };
  expect(names(select)).toEqual([
    ...['title', 'description', 'placeholder', '__optionSourceConfig', 'defaultValue', 'rules', 'width'],
  ]);
  expect(names({ type: 'void', widget: 'divider' })).toEqual(['title', 'props.titlePosition', 'rules', 'width']);
  expect(names({})).toEqual(['title', 'description', 'placeholder', 'defaultValue', 'rules', 'width']);
  // The same list is asked for twice: on the form it has no width to set, as a column it has.
  const list: FormField = { type: 'array', widget: 'cardList', items: { type: 'object', properties: {} } };
  expect([names(list).includes('width'), names(list, true).includes('width')]).toEqual([false, true]);
});
