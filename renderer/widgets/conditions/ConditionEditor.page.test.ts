/*
 * Works the condition editor in a real page by clicks and typing, then checks the list from
 * `getGroups` and what the page shows. `build` mounts an editor and notes it in `built`, which is
 * emptied after each test. That matters because `cells`, `button` and `choose` search the whole
 * document and would find the controls of an editor left behind.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Condition, ConditionGroup } from '../../contracts/condition';
import texts from '../../locales/zh/chartshow.json';
import { expectNoLeaks } from '../base/leakCheck';
import { ConditionEditor, type ConditionEditorOptions } from './ConditionEditor';

const fields = [
  { name: '大区', value: 'region', dataType: 3 },
  { name: '金额', value: 'amount', dataType: 2 },
  { name: '下单日期', value: 'day', dataType: 1 },
] as const;
/**
 * It has no `date_type`, which tells the editor to keep dates in `value`.
 */
const template = (column = ''): Condition => ({ column, data_type: 2, type: 1, value: '', logic: 1 });

const built: ConditionEditor[] = [];
afterEach(() => {
  // The first test has already destroyed its editor by then, so `destroy` has to bear a second
  // call.
  for (const editor of built.splice(0)) editor.destroy();
});

function build(groups: ConditionGroup[], options: Partial<ConditionEditorOptions> = {}) {
  const editor = new ConditionEditor({
    prefix: 'lmdashboard',
    t: (key) => texts[key as keyof typeof texts],
    groups,
    fields,
    template,
    ...options,
  });
  document.body.append(editor.el);
  built.push(editor);
  return editor;
}

/**
 * Asks the page at each call, so rows added or removed since the last one are counted rightly.
 */
const cells = (name: string) => [...document.querySelectorAll<HTMLElement>(`[data-cell="${name}"]`)];
/**
 * Gives the first match in the document: with several rows, "params_item_delete" is the button of
 * the topmost.
 */
const button = (name: string) => document.querySelector<HTMLElement>(`[class*="_${name}"], [class*="-${name}"]`)!;

async function choose(cell: HTMLElement, label: string) {
  await userEvent.click(cell.querySelector('.lm-select')!);
  // The open list is looked for in the whole document, and `:not([hidden])` keeps out closed lists
  // of other selects.
  const list = [...document.querySelectorAll<HTMLElement>('.lm-select-dropdown:not([hidden]) .lm-select-item')];
  await userEvent.click(list.find(({ textContent }) => textContent === label)!);
}

const amount: Condition = { column: 'amount', data_type: 2, type: 3, value: 100, logic: 2 };

test('the given groups stay as they are, and each edit gives a list of its own', async () => {
  await expectNoLeaks(async () => {
    // The condition is a copy of `amount`, so that an edit made in place would show as a
    // difference from `amount` below.
    const given: ConditionGroup[] = [{ logic: 1, params: [{ ...amount }] }];
    const lists: ConditionGroup[][] = [];
    const editor = build(given, { onChange: (groups) => lists.push(groups) });
    await userEvent.fill(cells('value')[0]!.querySelector('input')!, '250');
    await userEvent.click(button('params_item_add'));
    await choose(cells('column')[1]!, '大区');
    await userEvent.fill(cells('value')[1]!.querySelector('input')!, '华东');
    // The new condition began with the template's kind 2; choosing the text field turned it into
    // 3.
    expect(editor.getGroups()).toEqual([
      {
        logic: 1,
        params: [
          { ...amount, value: 250 },
          { column: 'region', data_type: 3, type: 1, value: '华东', logic: 1 },
        ],
      },
    ]);
    // The first list was reported before the second condition was added. Its length of 1 shows
    // that later edits don't reach lists already handed out.
    expect([given[0]!.params, lists[0]![0]!.params.length]).toEqual([[amount], 1]);
    // Has to happen inside the callback, because `afterEach` runs only after the leak check is
    // over.
    editor.destroy();
  });
});

test('groups join by the choice between them, and go with their last condition', async () => {
  const editor = build([{ logic: 1, params: [amount] }]);
  await userEvent.click(button('addGroup'));
  expect(document.querySelectorAll('.lm-conditions-join')).toHaveLength(1);
  await choose(document.querySelector('.lm-conditions-join')!, '或者');
  // The choice is stored in the later of the two groups it joins, so the first keeps its 1.
  expect(editor.getGroups().map(({ logic }) => logic)).toEqual([1, 2]);
  // This removes the only condition of the first group, and the group with it. The second moves up
  // with its logic of 2, though no choice is shown before it any more.
  await userEvent.click(button('params_item_delete'));
  expect(editor.getGroups()).toEqual([{ logic: 2, params: [template()] }]);
  expect(document.querySelector('.lm-conditions-join')).toBeNull();
  await userEvent.click(button('clearGroup'));
  expect(editor.getGroups()).toEqual([]);
});

// What the condition says of its kind goes before the field's own: `region` holds texts, 3, yet
// "number" and 4 are both read as 2. The field decides only when the condition is silent, and text
// is the last resort.
test.each([
  ['by a name', { column: 'region', data_type: 'number' }, 2],
  ['by the code for decimals', { column: 'region', data_type: 4 }, 2],
  ['as a column of dates', { column: 'day' }, 1],
  ['as texts, where nobody knows the column', { column: 'gone' }, 3],
])('a condition whose values are read %s goes on comparing as it did', (_, condition, data_type) => {
  const stored = { ...condition, type: 3, value: 100 } as Condition;
  // The editor adds what the template has, such as `logic`, so only the stored keys and the kind
  // are compared.
  expect(build([{ params: [stored] }]).getGroups()[0]!.params).toMatchObject([{ ...stored, data_type }]);
});

test('a comparison without an operand has no field for one, and a stored one that is not offered gives way', async () => {
  const editor = build([
    {
      params: [
        { column: 'amount', type: '9' },
        { ...amount, type: '5' },
      ],
    },
  ]);
  // "9" isn't offered and becomes the first comparison, 1; "5" is offered and only turns from a
  // text into a number.
  expect(editor.getGroups()[0]!.params.map(({ type }) => type)).toEqual([1, 5]);
  await choose(cells('type')[1]!, '为空');
  expect([cells('value')[1]!.childElementCount, editor.getGroups()[0]!.params[1]!.value]).toEqual([0, '']);
  // The operand's field goes away with this choice, but the focus must stay where the user was
  // working.
  expect(cells('type')[1]!.contains(document.activeElement)).toBe(true);
});

// Each case gives the template, then how a relative and a fixed date are stored. Whether the
// template has `date_type` decides between the two forms.
test.each([
  ['in the value', template, { value: 'M0', date_dynamic_value: 'M0', date_value_type: 2 }, { value: '2024-05-01' }],
  [
    'in fields of their own',
    (column?: string) => ({ ...template(column), date_type: 1 }),
    { date_type: 2, date_dynamic_value: 'M0' },
    { date_type: 1, date_value: '2024-05-01' },
  ],
])('dates are kept %s', async (_case, ownTemplate, relative, fixed) => {
  const relativeDates = [{ name: '本月初', value: 'M0' }];
  // Starts on a number field, so the date has to come through a change of kind.
  const editor = build([{ params: [ownTemplate('amount')] }], { template: ownTemplate, relativeDates });
  await choose(cells('column')[0]!, '下单日期');
  await choose(cells('date_type')[0]!, '动态日期');
  const comparison: Condition = { column: 'day', data_type: 1, type: 1, logic: 1 };
  // An exact comparison: in the second form, the empty `value` from the template must be gone.
  expect(editor.getGroups()[0]!.params).toEqual([{ ...comparison, ...relative }]);
  const [stored] = editor.getGroups();
  // The way back: a fixed day stored in either form has to appear in the same field.
  editor.setGroups([{ ...stored!, params: [{ ...comparison, ...fixed }] }]);
  expect(cells('value')[0]!.querySelector('input')!.value).toBe('2024-05-01');
});

test('a single field is fixed, and one that is gone stays to be seen', () => {
  // Only `amount` is offered, so the name shown for `gone` can come only from the condition's
  // `showName`.
  build([{ params: [{ ...amount, column: 'gone', showName: '旧字段' }] }], { fields: [fields[1]] });
  const [column] = cells('column');
  expect([column!.textContent, column!.querySelector('[aria-disabled=true]') !== null]).toEqual([
    '旧字段选择字段',
    true,
  ]);
});
