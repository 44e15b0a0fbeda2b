/*
 * Drives the parameter editor and both dataset dialogs in a real browser page, by clicks and keys,
 * and checks the data that comes out. `open` mounts an editor with fixed columns and datasets; the
 * small helpers find dialogs, fields and options by their Chinese labels. Widgets put into `built`
 * are destroyed after each test, so that one test's popups can't be found by the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { QueryParam } from '../../contracts/query';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { setLang } from '../texts';
import { AddApiDataSet } from './apiPicker';
import { CustomDatasetDialog } from './datasetPicker';
import { lmSearchManage } from './manager';

const place = document.createElement('div');
const built: { destroy(): void }[] = [];
beforeEach(async () => {
  await page.viewport(1280, 800);
  // The helpers look for Chinese labels, so the language has to be set before anything is built.
  setLang('zh');
  place.style.width = '420px';
  document.body.append(place);
});
afterEach(() => {
  // Empties the array as it goes, so the next test starts with no widgets of this one.
  for (const widget of built.splice(0)) widget.destroy();
  place.remove();
  vi.unstubAllGlobals();
});

/**
 * The types matter to the tests: 1 brings up the date styles, 2 is a column of numbers, and '备注'
 * has none.
 */
const columns = [
  { name: '大区', value: 'c1', data_type: 3 },
  { name: '下单日期', value: 'c2', data_type: 1 },
  { name: '备注', value: 'c3' },
  { name: '金额', value: 'c4', data_type: 2 },
];

/**
 * Gives the editor its columns and datasets before the saved parameters. The returned `params`
 * reads the data anew at each call, so it shows the state after the latest edit.
 */
function open(params: Partial<QueryParam>[] = []) {
  const manager = lmSearchManage(place);
  built.push(manager);
  manager.setColumns(columns);
  manager.setDatasetParams([{ name: '年月', value: 'p1', type: 2, format: 'yyyy-MM' }]);
  manager.setSheetList([
    { name: '订单', value: 1, columns },
    { name: '客户', value: 2 },
  ]);
  manager.setSheetData(async () => ({ columns, params: [{ name: '大区', value: '大区' }] }));
  manager.setData({ panelStyles: { isOpen: true }, paramsManagement: { paramsConfig: params as QueryParam[] } });
  return { manager, params: () => manager.getData().paramsManagement.paramsConfig };
}

/**
 * The last dialog in the document, in case an earlier one is still there.
 */
const dialog = () => page.getByRole('dialog').last();
const field = (name: string) => dialog().getByRole('combobox', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/** The list that is open; one that was closed takes a moment to fade. */
const list = () => page.elementLocator(document.querySelector('.lm-popup:not([hidden])')!).getByRole('option');
async function choose(name: string, option: string) {
  await userEvent.click(field(name));
  // The anchors demand the whole text: 'yyyy-MM' mustn't hit 'yyyy-MM-dd'. The option is read as a
  // pattern, so a name with special characters would need escaping.
  await userEvent.click(list().filter({ hasText: new RegExp(`^${option}$`) }));
}
const confirm = () => userEvent.click(dialog().getByRole('button', { name: '确定' }));

test('a parameter is defined from nothing, and offers what suits its column', async () => {
  const { params } = open();
  await userEvent.click(button('添加'));
  // Confirming the empty form must name both missing entries and leave the dialog open for the
  // steps that follow.
  await confirm();
  expect(
    page
      .getByRole('alert')
      .elements()
      .map((line) => line.textContent)
      .filter(Boolean),
  ).toEqual(['请输入查询名称', '请选择关联列']);
  // Typed without a click first: after the failed confirmation the focus has to be in the name
  // field.
  await userEvent.keyboard('时间');
  await choose('关联列', '下单日期');
  // The date column settles the value type, so it can't be chosen by hand.
  await expect.element(field('值类型')).toHaveAttribute('aria-disabled', 'true');
  await userEvent.click(field('查询样式'));
  expect(
    list()
      .elements()
      .map((option) => option.textContent),
  ).toEqual(['日期选择', '日期范围']);
  await userEvent.click(list().last());
  await userEvent.click(dialog().getByRole('radio', { name: '相对日期' }));
  await choose('起始日期', '本月初');
  await choose('日期格式', 'yyyy-MM');
  await userEvent.click(field('结束日期'));
  // With '本月初' as the start and months as the format, today isn't offered as an end, while the end
  // of the year is.
  expect(list().filter({ hasText: '今日' }).elements()).toHaveLength(0);
  await userEvent.click(list().filter({ hasText: '本年末' }));
  await confirm();
  // Compares only the listed properties, but the number of parameters has to match as well.
  expect(params()).toMatchObject([
    {
      name: '时间',
      type: 1,
      linkColumn: '下单日期',
      valueType: 1,
      styleType: '9',
      dateFormat: 'yyyy-MM',
      dateDefaultValueType: 2,
      dateStartDefaultValue: '2',
      dateEndDefaultValue: '7',
    },
  ]);
  // The editor gives out the id itself; the test relies only on its being positive.
  expect(params()[0]!.id).toBeGreaterThan(0);
});

test('whoever shows the editor hears of each edit, and of none when it is filled', async () => {
  const changed = vi.fn();
  const { manager } = open([{ id: 1, name: '大区', type: 1, linkColumn: '大区', styleType: '1' }]);
  manager.on('change', changed);
  // Filling the editor, even with its own data, must not count as an edit, or a listener that
  // saves and refills would go round in circles.
  manager.setData(manager.getData());
  expect(changed).not.toHaveBeenCalled();
  await userEvent.click(page.getByRole('switch').first());
  expect(changed).toHaveBeenCalledTimes(1);
  await userEvent.click(page.getByRole('checkbox').first());
  await userEvent.click(button('删除').first());
  // The tick and the deletion together add one call: choosing a row alters no data.
  expect(changed).toHaveBeenCalledTimes(2);
  expect(manager.getData()).toMatchObject({ panelStyles: { isOpen: false }, paramsManagement: { paramsConfig: [] } });
});

test('the first parameter switches the panel on, and whoever switches it off again keeps it so', async () => {
  const { manager } = open();
  const isOpen = () => manager.getData().panelStyles.isOpen;
  // `open` starts with the panel on. Empty data puts it back to off, which is the state that the
  // first parameter has to change.
  manager.setData({});
  expect(isOpen()).toBe(false);
  // Opening the dialog puts the focus in the name field, so the name can be typed at once.
  const add = async (name: string) => {
    await userEvent.click(button('添加'));
    await userEvent.keyboard(name);
    await choose('关联列', '备注');
    await confirm();
  };
  await add('客户');
  expect(isOpen()).toBe(true);
  await userEvent.click(page.getByRole('switch', { name: '查询面板' }));
  await add('备注');
  // Only the step from no parameters to one switches the panel on. This is the second, so the
  // reader's choice stands.
  expect(isOpen()).toBe(false);
});

test('choices come from a dataset and depend on other parameters, which may be renamed', async () => {
  const { params } = open([{ id: 1, name: '大区', type: 1, linkColumn: '大区', styleType: '1' }]);
  await userEvent.click(button('添加'));
  await userEvent.keyboard('客户');
  await choose('关联列', '备注');
  await choose('查询样式', '下拉多选');
  await userEvent.click(dialog().getByRole('radio', { name: '数据集', exact: true }));
  await choose('数据集', '订单');
  // The columns on offer here come from the `setSheetData` callback, which answers asynchronously.
  await choose('显示值', '大区');
  await choose('实际值', '备注');
  await userEvent.click(dialog().getByRole('switch', { name: '参数值关联' }));
  await userEvent.click(dialog().getByRole('button', { name: '+ 添加' }));
  await choose('数据集参数', '大区');
  await choose('查询参数', '大区');
  await confirm();
  expect(params()[1]).toMatchObject({ linkSheet: '订单', sheetOptions: { show: '大区', actual: '备注' } });

  await userEvent.click(button('编辑 大区'));
  await userEvent.fill(dialog().getByRole('textbox', { name: '查询名称' }), '区域');
  await confirm();
  // The renaming reaches the pair of the other parameter: its `paramsValue` turns from '大区' into
  // '区域'. `sheetParamsValue` is spelled the same but names a parameter of the dataset, so it has
  // to stay.
  expect(params().map(({ name, associationParamsOption }) => [name, associationParamsOption?.assParams])).toEqual([
    ['区域', []],
    ['客户', [{ sheetParamsValue: '大区', paramsValue: '区域' }]],
  ]);
});

test('a condition on texts doesn’t become another one on numbers', async () => {
  const text = { id: 1, name: '查找', type: 1 as const, linkColumn: '备注', styleType: '10', conditionType: 2 };
  const { params } = open([text]);
  await userEvent.click(button('编辑 查找'));
  await choose('关联列', '金额');
  await confirm();
  // Condition 2 was chosen for texts. Carried over to numbers, the same code would stand for
  // another condition, so it goes back to 1.
  expect(params()).toMatchObject([{ linkColumn: '金额', valueType: 2, conditionType: 1 }]);
});

test('an older record keeps a control that others would no longer get, until its column is of another type', async () => {
  // A text column with a date style: new parameters wouldn't be offered this pair, yet saved data
  // may hold it.
  const { params } = open([
    { id: 1, name: '起始', type: 1, linkColumn: '大区', valueType: 3, styleType: '8', dateFormat: 'yyyyMMdd' },
  ]);
  await userEvent.click(button('编辑 起始'));
  await expect.element(field('查询样式')).toHaveTextContent('日期选择');
  // The key goes to the end of the name, so '起始' becomes '起始日'. Editing the name alone must leave
  // style and format untouched.
  await userEvent.keyboard('日');
  await confirm();
  expect(params()).toMatchObject([{ name: '起始日', styleType: '8', dateFormat: 'yyyyMMdd' }]);
  await userEvent.click(button('编辑 起始日'));
  await choose('关联列', '金额');
  await confirm();
  // The column of numbers has another type than the text column, and now the old style gives way
  // to '1'.
  expect(params()).toMatchObject([{ linkColumn: '金额', styleType: '1' }]);
});

test('what is cancelled changes nothing; the panel’s look shows what counts', async () => {
  const saved = [
    { id: 1, name: '大区', type: 1 as const, linkColumn: '大区', options: [{ name: 'a', value: 'a' }], styleType: '3' },
  ];
  // The editor gets a copy. If it changed the objects it was given, `saved` would change too and
  // the comparison below would prove nothing.
  const { manager, params } = open(structuredClone(saved));
  await userEvent.click(button('编辑 大区'));
  await userEvent.fill(dialog().getByRole('textbox').nth(1), 'b');
  await userEvent.click(dialog().getByRole('button', { name: '取消' }));
  expect(params()).toEqual(saved);
  await userEvent.click(button('编辑 大区'));
  // Opening the dialog again must start from the saved option, not from the 'b' that was typed and
  // cancelled.
  expect(dialog().getByRole('textbox').nth(1).element()).toHaveValue('a');
  await userEvent.click(dialog().getByRole('button', { name: '取消' }));

  // Counts only items whose direct child of the style area isn't hidden, so it reads what a person
  // would see.
  const labels = () =>
    [...place.querySelectorAll('.lmparams-style > :not([hidden]) .lm-form-item-label')].map(
      (label) => label.textContent,
    );
  expect(labels()).toEqual(['查询面板', '初始化查询', '查询样式', '默认弹框', '按钮文字', '文字颜色', '按钮颜色']);
  await userEvent.click(page.getByText('面板展开'));
  // An unfolded panel has a position but no popup to open, so one setting takes the place of the
  // other.
  expect(labels()).toContain('面板位置');
  expect(labels()).not.toContain('默认弹框');
  await userEvent.click(page.getByRole('switch', { name: '查询面板' }));
  expect(labels()).toEqual(['查询面板']);
  // Switching off hides the settings without deleting them: the look chosen before is still in the
  // data.
  expect(manager.getData().panelStyles).toMatchObject({
    isOpen: false,
    queryStyle: '1',
    position: '1',
    initLoad: true,
  });
});

test('rows are chosen, moved and deleted together', async () => {
  const { params } = open([1, 2, 3].map((id) => ({ id, name: `n${id}` })));
  const all = page.getByRole('checkbox', { name: '全选' });
  // The half-ticked state is a property of the element and has no attribute, so it is read from
  // the element itself.
  const isMixed = () => (all.element() as HTMLInputElement).indeterminate;
  await userEvent.click(page.getByRole('checkbox', { name: 'n2' }));
  await userEvent.click(page.getByRole('checkbox', { name: 'n3' }));
  expect(isMixed()).toBe(true);
  await userEvent.click(button('上移'));
  // The first move turns 1, 2, 3 into 2, 3, 1. The second finds the rows at the top and must
  // change nothing, not even swap the two.
  await userEvent.click(button('上移'));
  expect(params().map(({ id }) => id)).toEqual([2, 3, 1]);
  await userEvent.click(button('删除'));
  // The ticks went along with the moved rows, so 2 and 3 are deleted. The remaining row isn't
  // ticked, and the box for all is no longer mixed.
  expect([params().map(({ id }) => id), isMixed()]).toEqual([[1], false]);
  await userEvent.click(all);
  await userEvent.click(button('删除'));
  expect(params()).toEqual([]);
});

test('datasets stay chosen through searches, also two of one name', async () => {
  const submit = vi.fn();
  const dataList = [
    { id: 12, name: '订单' },
    { id: 3, name: '订单' },
    { id: 5, name: 'x', oname: '客户' },
  ];
  const picker = new CustomDatasetDialog({ dataList, select: ['客户'] }).on('submit', submit);
  built.push(picker);
  picker.show();
  const box = page.getByRole('checkbox');
  const state = () => [
    document.querySelector('.lmparams-picker_count')!.textContent,
    box.elements().map((one) => (one as HTMLInputElement).checked),
  ];
  // '客户' is the second name of the dataset with id 5, and is enough to choose it at the start.
  expect(state()).toEqual(['1/3', [false, false, true]]);
  await userEvent.fill(page.getByRole('textbox'), '订');
  await userEvent.click(box.first());
  // Two are counted though only one listed box is ticked: '客户' is filtered out by the search but
  // still chosen.
  expect(state()).toEqual(['2/3', [true, false]]);
  await userEvent.fill(page.getByRole('textbox'), '');
  // The second '订单' is ticked by itself, which shows that ids and not names tell datasets apart.
  // For a moment all three are chosen.
  await userEvent.click(box.nth(1));
  await userEvent.click(page.getByRole('button', { name: '客户' }));
  expect(state()).toEqual(['2/3', [true, true, false]]);
  await userEvent.click(page.getByRole('button', { name: '确定' }));
  // Chosen as 12 and then 3, but handed out by ascending id.
  expect(submit.mock.calls[0]![0].map(({ id }: { id: number }) => id)).toEqual([3, 12]);
});

test('services are listed with a key, or the reason is told', async () => {
  // Stands in for the server: it refuses requests without the right key and secret, answers the
  // address ending in 7 with columns and rows, and others with the list of services.
  const request = vi.fn(async (address: string, { headers }: RequestInit) => {
    const isKnown = (headers as Record<string, string>).Authorization === 'ApiToken demo;secret';
    if (!isKnown) return Response.json({ detail: '访问密钥无效' }, { status: 401 });
    if (address.endsWith('/7')) {
      return Response.json({
        columns: ['大区', '金额', '备注'],
        data: [
          ['华东', null, null],
          ['华南', 12.5, null],
        ],
      });
    }
    return Response.json({ results: [{ name: '订单', path: '7', request_method: 0 }] });
  });
  vi.stubGlobal('fetch', request);
  const picker = new AddApiDataSet(
    { apiConfig: { url: 'https://server/', key: 'demo' } },
    (address) => `/proxy?${address}`,
  );
  built.push(picker.dialogEl);
  const submit = vi.fn();
  picker.on('submit', submit);
  picker.show();
  await userEvent.click(button('加载接口列表'));
  await expect.element(page.getByText('访问密钥无效')).toBeVisible();
  await userEvent.fill(page.getByLabelText('密文'), 'secret');
  await userEvent.click(button('加载接口列表'));
  await userEvent.click(page.getByRole('checkbox', { name: '订单' }));
  await userEvent.click(button('确定'));
  // Submitting waits for the columns of the service, so the call comes some time after the click.
  await vi.waitFor(() => expect(submit).toHaveBeenCalledOnce());
  // The types are those found in the rows: text 3, number 2, and none for the column without
  // values. Each name serves as the value too.
  const columns = [{ name: '大区', data_type: 3 }, { name: '金额', data_type: 2 }, { name: '备注' }].map((column) => ({
    ...column,
    value: column.name,
  }));
  expect(submit.mock.calls[0]![0]).toEqual([
    { val: { name: '订单', path: '7', request_method: 0, columns, params: [] } },
  ]);
  // The slash at the end of the configured address isn't doubled, and the whole address goes
  // through the function given to the picker.
  expect(request.mock.lastCall![0]).toBe('/proxy?https://server/s/public/api/7');
  expect(picker.dialogEl.authDialogEl.getFormFieldValue()).toEqual({
    url: 'https://server/',
    key: 'demo',
    secret: 'secret',
  });
});

test('the designer leaves nothing behind', async () => {
  await expectNoLeaks(async () => {
    const { manager } = open([{ id: 1, name: '大区', type: 1, styleType: '1' }]);
    await userEvent.click(button('编辑 大区'));
    // Destroyed while the dialog is open, so the dialog has to go along with the editor. `built`
    // still holds the editor, so `destroy` runs a second time afterwards and has to bear that.
    manager.destroy();
  });
});
