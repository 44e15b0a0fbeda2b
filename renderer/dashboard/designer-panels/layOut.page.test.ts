/*
 * Builds real forms in a browser with `layOut` and `editItems`, works them as a user would, and
 * compares the visible labels, the values held in the items and the calls of the `changed`
 * callback. The tests share one `form` variable: `build` replaces it, while `shown` and `row` read
 * whatever it holds, so they need a `build` before them. Values are checked on the items because
 * the form writes each change straight into them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { translateBlock } from '../../charts/core/definition/Block';
import { rightAxisBlock } from '../../charts/core/definition/blocks/axes';
import { referenceLinesBlock } from '../../charts/core/definition/blocks/series';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import type { Form, PanelContext, SchemaItem } from './contracts';
import { editItems, layOut } from './index';
import { actionFN } from './links';
import { setLang } from './toolkit';

// The tests look rows up by their Chinese labels, so the language has to be set before a block is
// translated.
setLang('zh');

const context = {} as PanelContext;

let form: Form | undefined;
afterEach(() => form?.destroy());

/**
 * Takes the former form out of the page first, so that a test meets only its own rows. The form
 * has to bear a second `destroy`, as `afterEach` leaves the variable set.
 */
function build(items: SchemaItem[]) {
  const changed = vi.fn();
  form?.destroy();
  form = layOut(items, context, changed);
  document.body.append(form.el);
  return changed;
}

/** The names of all rows that can be seen. */
const shown = () =>
  [...form!.el.querySelectorAll<HTMLElement>('.lmchart-row_label')]
    .filter((label) => label.checkVisibility())
    .map(({ textContent }) => textContent);

/**
 * Finds hidden rows too. The first label inside a row is its own, because the rows that depend on
 * it come after its line.
 */
const row = (name: string) =>
  [...form!.el.querySelectorAll<HTMLElement>('.lmchart-row')].find(
    (one) => one.querySelector('.lmchart-row_label')!.textContent === name,
  )!;

/**
 * A text setting that depends on the one above it: `show` holds the value or values for which it
 * is seen.
 */
const input = (title: string, show: unknown, key = title): SchemaItem => ({ title, key, widget: 1, show, default: '' });

// The columns are the name, what the upper setting holds, the condition of its dependents, and
// which of them are then seen. With a default of 1, the text '1' matches but the list ['1', '2']
// does not: a list is compared strictly, a single value loosely.
test.each<[string, SchemaItem, unknown, string[]]>([
  ['a list holds the value itself', { default: 1 }, ['1', '2'], []],
  ['a single value may be written otherwise', { default: 1 }, '1', ['a', 'b']],
  ['nothing is no value', {}, '', []],
  ['a child that names none never shows', { default: 1 }, undefined, []],
])('%s', (_, own, show, rows) => {
  // The group has no control, so `b` has to follow `top` through it just as `a` does directly.
  const group = { key: 'group', children: [input('b', show)] };
  build([{ title: 'top', key: 'top', widget: 'input', ...own, children: [input('a', show), group] }]);
  expect(shown()).toEqual(['top', ...rows]);
});

test('settings of one key, each in a group of its own, come and go by themselves', async () => {
  const section = translateBlock(rightAxisBlock()) as SchemaItem;
  const changed = build([section]);
  expect(shown()).toEqual(['启用']);
  await userEvent.click(row('启用').querySelector('[role="switch"]')!);
  expect(shown()).toContain('轴线');
  // The row is fetched before the click and read after it. That works because the form changes the
  // item in place.
  const line = form!.find('rightYAxis.axisLine.show')!;
  await userEvent.click(row('轴线').querySelector('[role="switch"]')!);
  // Both settings have the key `show`, so only the full path tells them apart.
  expect([line.item.default, form!.find('rightYAxis.splitLine.show')!.item.default]).toEqual([true, true]);
  // The mock keeps the items themselves and no copies, so the values read here are those at the
  // end. Each item is changed just once, which makes them the reported ones as well. A third entry
  // would mean that a setting nobody touched was reported.
  expect(changed.mock.calls.map(([{ default: value }, path]) => [path, value])).toEqual([
    ['rightYAxis.isUse', true],
    ['rightYAxis.axisLine.show', true],
  ]);
});

test('what was chosen in one language is known in the other, with all that depends on it', () => {
  const [markLine] = referenceLinesBlock().children!;
  // The bare setting is taken out of its block, so that it stands at the top of the form and its
  // path is just `valueType`.
  const valueType = (markLine!.option as SchemaItem[]).find(({ key }) => key === 'valueType')!;
  build([translateBlock({ ...valueType, default: 'Fixed value' } as never) as SchemaItem]);
  expect(shown()).toEqual(['值类型', '固定值']);
  expect(row('值类型').querySelector('.lm-select')!.textContent).toContain('固定值');
  // Nobody changed it.
  expect(form!.find('valueType')!.item.default).toBe('Fixed value');
});

test('a choice fills other settings, also with nothing and with the colour of a third', async () => {
  // Choosing `framed` shows what counts as nothing: false and 0 are passed on, the empty text
  // leaves `text` at 'kept', and `basic.gone` is skipped because no such setting exists. The link
  // takes the colour of `theme`, which is automatic and so gives its fallback '#123456', and adds
  // the opacity 40: '#12345640'.
  const option = [
    { name: 'plain', value: 1 },
    {
      name: 'framed',
      value: 2,
      props: [
        { key: 'basic.border', value: false },
        { key: 'basic.ground', function: 'basic.theme|40' },
        { key: 'basic.size', value: 0 },
        { key: 'basic.text', value: '' },
        { key: 'basic.gone', value: 1 },
      ],
    },
  ];
  build([
    {
      title: 'Basic',
      key: 'basic',
      children: [
        { title: 'look', key: 'look', widget: 'radio', default: 1, option },
        { title: 'border', key: 'border', widget: 'switch', default: true },
        {
          title: 'theme',
          key: 'theme',
          widget: 5,
          allowAuto: true,
          default: { mode: 'auto' },
          fallbackColor: '#123456',
        },
        { title: 'ground', key: 'ground', widget: 5, default: '#ffffff' },
        { title: 'size', key: 'size', widget: 6, default: 5 },
        { title: 'text', key: 'text', widget: 1, default: 'kept' },
      ],
    },
  ]);
  await userEvent.click(row('look').querySelectorAll('input')[1]!);
  const values = ['border', 'ground', 'size', 'text'].map((key) => form!.find(`basic.${key}`)!);
  const expected = [false, '#12345640', 0, 'kept'];
  expect(values.map(({ item }) => item.default)).toEqual(expected);
  // The item and its control hold the value separately, so both are compared.
  expect(values.map(({ control }) => control!.getValue())).toEqual(expected);
});

test('rules of a host page set and act on other settings; at first only those that say so', async () => {
  const [act, begin] = [vi.fn(), vi.fn()];
  Object.assign(actionFN, { act, begin });
  // All rules aim at `basic.size` and differ only in their trigger.
  const rule = (trigger: NonNullable<SchemaItem['linkage']>[0]['trigger']) => ({ pk: 'basic', key: 'size', trigger });
  const linkage = [
    rule([{ value: 1, targetVal: 7, action: 'act' }]),
    rule([{ value: '', action: 'begin', init: true }]),
    rule([{ value: 1, action: 'unknown' }]),
  ];
  const size = { title: 'size', key: 'size', widget: 6, default: 5 };
  build([{ title: 'Basic', key: 'basic', children: [{ ...input('kind', undefined), linkage }, size] }]);
  // `kind` starts empty, so just the second rule matches, and it may run because of `init`. The
  // size stays at 5.
  expect([act.mock.calls.length, begin.mock.calls.length, form!.find('basic.size')!.item.default]).toEqual([0, 1, 5]);
  // The typed text '1' matches the number 1 in two rules. The first sets the size to 7 and calls
  // `act`; the third names an action that is not registered, which is passed over.
  await userEvent.fill(row('kind').querySelector('input')!, '1');
  expect(act).toHaveBeenCalledExactlyOnceWith({ domObj: form!.find('basic.size') });
  expect(form!.find('basic.size')!.control!.getValue()).toBe(7);
  // `actionFN` is shared by all forms, so the test takes its own entries out again.
  delete actionFN.act;
  delete actionFN.begin;
});

test('a dialog works on a copy, and leaves nothing behind', async () => {
  const items = [input('name', undefined)];
  const press = (name: string) => userEvent.click(document.querySelector(`.lm-modal-footer :nth-child(${name})`)!);
  // Both ways out of the dialog run inside the check, since either could leave listeners or
  // elements behind.
  await expectNoLeaks(async () => {
    for (const [button, answer] of [
      ['1', null],
      ['2', { name: 'Aa' }],
    ] as const) {
      // The promise settles only once a button is pressed, so it must not be awaited here.
      const edited = editItems({ title: 'T' }, items, context);
      await userEvent.fill(document.querySelector('.lmchart-dialog input')!, 'Aa');
      await press(button);
      expect(await edited).toEqual(answer);
      await vi.waitFor(() => expect(document.querySelector('.lmchart-dialog')).toBeNull());
    }
  });
  // Even the confirmed 'Aa' has to arrive only in the answer, never in the items that were passed
  // in.
  expect(items[0]!.default).toBe('');
});
