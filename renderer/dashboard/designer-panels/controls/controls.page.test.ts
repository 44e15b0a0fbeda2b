/*
 * Checks controls in a browser page, from a setting to the value that an edit reports. `show` lays
 * out a form with one setting and returns a mock that receives its `default` after a change; the
 * tests then act through roles or input positions and look at the mock's last call. `form` and
 * `sources` are shared, so a test shows its own form before it acts, and `afterEach` destroys it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { DataSource } from '../../../contracts/dashboard';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../index';

let form: Form;
beforeEach(() => chartshow.setLang('zh'));
afterEach(() => form.destroy());

/**
 * A field name that would run a script if it were inserted as markup: the image fails to load, and
 * its handler calls `run`.
 */
const HOSTILE = '<img src=x onerror="run()">';
let sources: DataSource[] = [];
const context = {
  options: {},
  // A getter, so that a list assigned to `sources` later reaches a control that is already built.
  get sources() {
    return sources;
  },
  fields: () => ({
    indexs: [{ name: HOSTILE, uuid: 'h' }],
    columns: [{ name: '金额', uuid: 'a', aggregate: 'sum' }],
    selectors: [],
    filters: [],
    tooltips: [],
  }),
  preview: () => undefined,
} as unknown as PanelContext;

/** Shows one control, and gives what it reports. */
function show(widget: string, value: unknown, more: Partial<SchemaItem> = {}) {
  const changed = vi.fn();
  // The callback gets the item and not the value, so the mock is given `item.default`, which holds
  // the new value by then.
  form = layOut([{ title: 'Setting', key: 'key', widget, default: value, ...more }], context, (item) =>
    changed(item.default),
  );
  document.body.append(form.el);
  return changed;
}

const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).first());
/**
 * Counts the inputs in document order: in the radius control 0 is the number for all corners and 1
 * the top left one.
 */
const fill = (place: number, text: string) => userEvent.fill(form.el.querySelectorAll('input')[place]!, text);

test('a text with values of fields: their names are text, whatever stands in them', async () => {
  // Takes the place of the global that the handler in `HOSTILE` would call, so a call would show
  // that the name had become markup.
  const run = vi.fn();
  vi.stubGlobal('run', run);
  const changed = show('fieldText', 'Default**/*');
  await userEvent.click(page.getByRole('radio', { name: '自定义' }));
  await press('金额(求和)');
  expect(changed).toHaveBeenLastCalledWith(`自定义**/*\${金额(求和)}`);
  await press(HOSTILE);
  expect(form.el.querySelector('[role="textbox"]')!.textContent).toContain(HOSTILE);
  expect(form.el.querySelector('img')).toBeNull();
  expect(run).not.toHaveBeenCalled();
  // The own text waits while the usual one is shown.
  await userEvent.click(page.getByRole('radio', { name: '默认' }));
  expect(changed.mock.lastCall![0]).toMatch(/^默认\*\*\/\*\$\{金额/);
  vi.unstubAllGlobals();
});

// A row holds the widget, its first value, the edit and the value reported last. The radius
// results have no `auto`, since `show` names the setting 'key' and not 'customRadius'.
test.each<[string, unknown, () => Promise<unknown>, unknown]>([
  ['userText', '', async () => [await press('邮箱'), await press('邮箱')], `\${email}\${email}`],
  ['sizePair', [400, 200, '#fff'], () => fill(0, '320'), ['320', 200, '#fff']],
  ['radius', '4px 8px', () => fill(1, '1'), { topLeft: 1, topRight: 8, bottomRight: 4, bottomLeft: 8 }],
  ['radius', { enable: 6 }, () => fill(0, '2'), { topLeft: 2, topRight: 2, bottomRight: 2, bottomLeft: 2 }],
  [
    'iconSetting',
    { open: true, type: 2, icon: '/a.png', color: '' },
    () => userEvent.click(page.getByRole('switch')),
    { open: false, type: 2, icon: '/a.png', color: '' },
  ],
  [
    'gradient',
    'linear-gradient(90deg, rgb(255, 0, 0) 0%, rgb(0, 0, 255) 100%)',
    () => press('反转颜色'),
    { show: true, value: 'linear-gradient(90deg, rgb(0, 0, 255) 0%, rgb(255, 0, 0) 100%)' },
  ],
  ['input', '', () => fill(0, 'Aa'), 'Aa'],
])('%s: an edit of %j', async (widget, value, act, result) => {
  const changed = show(widget, value);
  await act();
  expect(changed.mock.lastCall).toEqual([result]);
});

test('an emptied number says that there is none, and an emptied size leaves it to the theme', async () => {
  const number = show('input', 5, { type: 'number' });
  await fill(0, '');
  expect(number).toHaveBeenLastCalledWith('');
  // The next `show` overwrites `form`, and `afterEach` destroys just the one that is there at the
  // end, so the first form goes here.
  form.destroy();
  const size = show('slider', 40);
  await fill(0, '');
  expect(size).toHaveBeenLastCalledWith(null);
});

test('datasets that come late are there when a parameter is opened, each field once', async () => {
  sources = [];
  show('params', { panelStyles: { isOpen: true } });
  const fields = [{ name: '大区' }, { name: '金额' }];
  // Assigned after the panel was built, so they get in through its refresh on `pointerdown`. 'no
  // list' is not JSON and counts as no parameters; 金额 stands in both datasets and is offered once.
  sources = [
    { id: 1, name: 'a', type: 2, fields, params: 'no list' },
    { id: 2, name: 'b', type: 2, fields: [{ name: '金额' }] },
  ];
  await press('添加');
  await userEvent.click(page.getByRole('combobox', { name: '关联列', exact: true }));
  const options = [...document.querySelectorAll('.lm-popup:not([hidden]) [role="option"]')];
  expect(options.map(({ textContent }) => textContent)).toEqual(['大区', '金额']);
  await userEvent.keyboard('{Escape}');
  await userEvent.click(page.getByRole('dialog').getByRole('button', { name: '取消' }));
});
