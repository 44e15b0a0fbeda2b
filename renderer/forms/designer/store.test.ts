/*
 * Covers the designer store through its actions: history, typing, selection and the check before
 * saving. Tests of the store begin with a fresh one holding a single empty table list, and
 * `state()` reads it anew at each call, so that what is checked is the state after the last
 * action.
 */
import { expect, test } from 'vitest';
import type { FormSchema } from '../../contracts/form';
import { validateSchemaFields } from './check';
import { childEntries } from './lookups';
import { createDesignerStore, minTableColumnWidth } from './store';

const schema: FormSchema = { type: 'object', properties: { list: { type: 'array', widget: 'tableList' } } };
const input = { title: '文本', type: 'string', widget: 'input' };
const begin = () => {
  const store = createDesignerStore({ schema });
  return { store, state: () => store.getState() };
};

test('twenty steps can be taken back, and a change after that leaves nothing to redo', () => {
  const { state } = begin();
  // One more than the history holds. The first addition can't be undone, so after 25 undos, the
  // surplus ones doing nothing, the list and that first field remain: two entries, and three after
  // one redo.
  for (let count = 0; count < 21; count += 1) state().addElement(input, [], count);
  for (let count = 0; count < 25; count += 1) state().undo();
  expect(childEntries(state().schema)).toHaveLength(2);
  state().redo();
  expect(childEntries(state().schema)).toHaveLength(3);
  state().updateGlobalSettings({ column: 2 });
  expect(state().history.future).toEqual([]);
  const { schema: present } = state();
  state().redo();
  expect(state().schema).toBe(present);
});

test('typing into one setting is one step, whatever is typed next another', () => {
  const { state } = begin();
  // Sends each longer beginning of the text as its own change, as a keyboard would.
  const type = (key: string, text: string) => {
    for (let end = 1; end <= text.length; end += 1) {
      state().updateElementProps(['list'], { [key]: text.slice(0, end) }, { isTyping: true });
    }
  };
  type('title', '费用明细');
  type('description', '每行一笔');
  // Ends the running step, so typing into the same setting again starts another. The eleven
  // changes, 4 and 4 and 3, make three steps, and one undo takes back only the last text.
  state().endTyping();
  type('description', '按日期');
  expect(state().history.past).toHaveLength(3);
  state().undo();
  expect(state().schema.properties.list).toMatchObject({ title: '费用明细', description: '每行一笔' });
});

test('a new column gets its width with it, and the selection follows what moves', () => {
  const { state } = begin();
  state().addElement(input, ['list'], 0);
  const [[key, column] = ['']] = childEntries(state().schema.properties.list);
  expect(column).toMatchObject({ title: '文本', widget: 'input', width: minTableColumnWidth });
  // The width belongs to the same step as the new field, hence a history of one.
  expect([state().selectedPath, state().justAddedPath, state().history.past.length]).toEqual([
    ['list', key],
    ['list', key],
    1,
  ]);
  state().moveElement(['list', key], [], 0);
  expect(state().selectedPath).toEqual([key]);
  state().removeElement([key]);
  expect(state().selectedPath).toBeNull();
});

test('fields that lack their choices or their form hold up the saving', () => {
  // Choices taken from another form need both the form and its field. `form` passes without an
  // `enum`, while `half` fails although it has one.
  const source = (config: object) => ({ optionSourceConfig: config });
  const fields = {
    none: { type: 'string', widget: 'select', enum: [] },
    own: { type: 'string', widget: 'radio', enum: ['a'] },
    form: {
      type: 'string',
      widget: 'select',
      props: source({ sourceType: 'form', relatedFormId: 1, relatedFormFieldId: 'a' }),
    },
    half: { type: 'string', widget: 'select', enum: ['a'], props: source({ sourceType: 'form', relatedFormId: 1 }) },
    leaf: { type: 'array', widget: 'checkboxes', enum: ['a'], items: { properties: { x: { widget: 'select' } } } },
    group: {
      type: 'object',
      properties: { linked: { widget: 'linkedFormPicker', props: { linkedForm: { formId: 1 } } } },
    },
  };
  const failures = validateSchemaFields({ properties: fields } as unknown as FormSchema);
  // `leaf` isn't reported: the select inside its `items` has no choices, but a checkbox field
  // isn't searched for inner fields. Failures in a group carry the full path, as `group/linked`
  // does.
  expect(failures.map(({ path, errors }) => [path.join('/'), ...errors.map(({ key }) => key)])).toEqual([
    ['none', 'options_required'],
    ['half', 'options_required'],
    ['group/linked', 'linkedForm_displayField_required'],
  ]);
});
