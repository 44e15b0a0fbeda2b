/*
 * Drives the page panel, the dialog and the phone strip in a browser as a reader would, through
 * roles and visible names. All tests share one small dataset and five parameters, of which the
 * first two form a cascade and the first is required. What a test builds goes into `built`, and
 * afterEach destroys it, so a test may stop anywhere without leaving its face to the next. The
 * host is played by mocks, and the tests decide when, or whether, it answers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { QueryParam, QueryPlan } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { LmMessage } from '../../widgets/message/LmMessage';
import { setLang } from '../texts';
import { lmSearchPanel } from './dialog';
import { pagePanelParams } from './holder';
import { moblieToolbarPanelParams } from './mobileToolbar';

/**
 * Two cities belong to the first region and one to the second, so a cascade that fails to filter
 * shows up in the cities on offer.
 */
const rows = [
  ['华东', '上海'],
  ['华东', '杭州'],
  ['华南', '广州'],
].map(([大区, 城市]) => ({ 大区, 城市 }));
const results = [{ id: 7, name: '订单', response_data: rows }];

const param = (id: number, name: string, styleType: number, more: Partial<QueryParam> = {}): QueryParam => ({
  id,
  name,
  type: 1,
  linkColumn: name,
  styleType: String(styleType),
  ...more,
});
/**
 * NumberLayers is the place in the cascade: 1 for the region, 2 for the city that depends on it.
 */
const listOf = (name: string, NumberLayers: number) => ({
  optionsType: 2,
  linkSheet: '订单',
  sheetOptions: { actual: name, show: name },
  cascadeOption: { open: true, NumberLayers },
});
/**
 * A function, so that each face gets objects of its own and no test sees what another has changed.
 * The option's name contains tags to show that names are displayed as text.
 */
const params = () => [
  param(1, '大区', 1, { ...listOf('大区', 1), required: 1 }),
  param(2, '城市', 2, listOf('城市', 2)),
  param(3, '产品', 10),
  param(4, '状态', 3, { options: [{ name: '<b>完成</b>', value: 1 }] }),
  param(5, '日期', 9),
];
const configOf = (panelStyles = {}) => ({
  panelStyles: { isOpen: true, queryStyle: '1', ...panelStyles },
  paramsManagement: { paramsConfig: params() },
});

const place = document.createElement('div');
const built: { destroy(): void }[] = [];
beforeEach(() => setLang('zh'));
afterEach(() => {
  // splice(0) empties the list while handing over its contents, so no face is carried into the
  // next test.
  for (const face of built.splice(0)) face.destroy();
  LmMessage.destroy();
  place.remove();
});

function onPage(styles?: object) {
  place.style.cssText = 'position: relative; width: 900px; height: 600px';
  document.body.append(place);
  const panel = new pagePanelParams();
  built.push(panel);
  place.append(panel.el);
  panel.show(configOf(styles));
  // The rows come after show(), and again after each later show() whose lists a test goes on to
  // use.
  panel.setSheetData(results);
  return panel;
}

const field = (name: string) => page.getByRole('combobox', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const option = (name: string) => page.getByRole('option', { name });

test('the panel on a page asks once nothing is missing, and shows how long the answer takes', async () => {
  const panel = onPage();
  const answers: (() => void)[] = [];
  // Each call leaves a promise open and stores its resolver, so the test decides how long the
  // answer takes.
  const submit = vi.fn(() => new Promise<void>((resolve) => answers.push(resolve)));
  panel.on('submit', submit);
  await userEvent.click(button('查询'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('有必选项未填写');
  // The required region is missing, so the host is not asked, yet reading the values still works
  // and returns two entries.
  expect([submit.mock.calls.length, panel.getParamsSync().length]).toEqual([0, 2]);

  // The region comes first because it narrows the cities: choosing all then gives two cities and
  // not the third, which lies in the other region.
  await userEvent.click(field('大区'));
  await userEvent.click(option('华东'));
  await userEvent.click(field('城市'));
  await userEvent.click(button('全选'));
  await userEvent.keyboard('{Escape}');
  await userEvent.fill(page.getByRole('textbox', { name: '产品' }), '纸');
  // Enter in the text field submits without a press of the button; this is the one call that is
  // counted below.
  await userEvent.keyboard('{Enter}');
  expect(submit).toHaveBeenCalledWith([
    expect.objectContaining({ name: '大区', value: '华东' }),
    expect.objectContaining({ name: '城市', value: ['上海', '杭州'] }),
    expect.objectContaining({ name: '产品', value: '纸' }),
    expect.objectContaining({ name: '日期', value: null }),
  ]);
  // A second press while the answer is on its way asks nothing more.
  await userEvent.click(button('查询'));
  // Still one call in total, as the first answer has not been resolved yet.
  expect(submit).toHaveBeenCalledOnce();
  answers[0]!();
  await expect.poll(() => place.querySelector('.lm-btn-loading')).toBeNull();

  // A page that draws itself again keeps what was chosen.
  panel.show(configOf());
  panel.setSheetData(results);
  await userEvent.click(field('大区'));
  await userEvent.click(option('华南'));
  // The new region has neither of the two chosen cities, so the city falls back to null, while the
  // text typed before the redraw stays.
  expect(panel.getParamsSync().map(({ value }) => value)).toEqual(['华南', null, '纸', null]);
});

test('a radio button can be taken back, and its text is never markup', async () => {
  const panel = onPage();
  const radio = page.getByRole('radio', { name: '<b>完成</b>' });
  const chosen = () => panel.getParamsSync().find(({ name }) => name === '状态')?.value;
  await userEvent.click(radio);
  expect(chosen()).toBe(1);
  await userEvent.click(radio);
  // Both sides are checked: the value is gone from the form, and the browser's own radio button is
  // no longer ticked.
  expect([chosen(), (radio.element() as HTMLInputElement).checked]).toEqual([undefined, false]);
});

test('the panel tells how much room it takes', async () => {
  const panel = onPage();
  const resized = vi.fn();
  panel.on('resize', resized);
  // The event does not have to arrive within the call that shows the panel, so the test polls for
  // it.
  await expect.poll(() => resized.mock.calls.length).toBeGreaterThan(0);
  const open = panel.getPanelElHeight();
  await userEvent.click(button('收起查询面板'));
  await expect.poll(() => resized.mock.calls.length).toBeGreaterThan(1);
  // A folded panel still takes 12 pixels, whereas a hidden one takes 0, as the end of this test
  // shows.
  expect(panel.getPanelElHeight()).toBe(12);
  await userEvent.click(button('展开查询面板'));
  expect(panel.getPanelElHeight()).toBe(open);
  // In this position the panel takes up width instead of height, and it starts folded, so the 12
  // is now read from the width.
  panel.show(configOf({ position: '2', defaultUnfold: false }));
  expect(panel.getPanelElWidth()).toBe(12);
  panel.hide();
  expect(panel.getPanelElWidth()).toBe(0);
});

function openDialog() {
  const plans: QueryPlan[] = [
    { id: 'a', name: '<i>甲</i>', plan: [{ name: '大区', value: '华南' }] },
    { id: 'b', name: '乙', plan: [{ name: '大区', value: '华东' }] },
  ];
  const dialog = new lmSearchPanel(params(), plans);
  built.push(dialog);
  dialog.setSheetData(results);
  // The mock never calls `done` by itself. Each test calls it through the recorded arguments, and
  // leaving it out plays a host that has not kept the change.
  const keep = vi.fn<(plan: QueryPlan, action: string, done: (id?: Id) => void) => void>();
  dialog.on('query-plan', keep);
  const submit = vi.fn();
  dialog.on('submit', submit);
  dialog.show();
  return { dialog, keep, submit, region: () => dialog.getData().find(({ name }) => name === '大区')?.value };
}
const saved = () => [...document.querySelectorAll('.lmparams-plans_item')].map((item) => item.textContent);

test('saved queries change when the host has kept them, and not before', async () => {
  const { keep, region } = openDialog();
  await userEvent.click(button('<i>甲</i>'));
  expect(region()).toBe('华南');
  await userEvent.click(field('大区'));
  await userEvent.click(option('华东'));
  await userEvent.click(button('保存'));
  await userEvent.click(page.getByRole('menuitem', { name: '保存' }));
  // Saving sends one entry for each of the five parameters, including those without a value.
  expect(keep.mock.calls[0]![0]).toMatchObject({
    id: 'a',
    plan: [{ name: '大区', value: '华东', styleType: '1' }, {}, {}, {}, {}],
  });
  // The server has refused it.
  await userEvent.click(button('默认方案'));
  // The default entry has no values, so going there and back loads the saved query afresh. It
  // still holds the old region, because `done` was never called.
  expect(region()).toBeUndefined();
  await userEvent.click(button('<i>甲</i>'));
  expect(region()).toBe('华南');

  await userEvent.click(button('重命名'));
  await userEvent.keyboard('丙{Enter}');
  // Renaming sends the plan as it was handed in, with its single entry and no styleType, and not a
  // fresh collection of the form's values.
  expect(keep.mock.calls[1]!.slice(0, 2)).toEqual([
    { id: 'a', name: '丙', Ftype: '1', plan: [{ name: '大区', value: '华南' }] },
    'edit',
  ]);
  keep.mock.calls[1]![2]();
  await userEvent.click(button('保存'));
  await userEvent.click(page.getByRole('menuitem', { name: '另存为' }));
  await userEvent.keyboard('丁{Enter}');
  // A new query gets its id from the host through `done`; the rename above needed none.
  keep.mock.calls[2]![2]('d');
  expect(saved()).toEqual(['默认方案', '丙', '乙', '丁']);

  await userEvent.click(button('删除'));
  // Two dialogs are open now, and the confirmation is the last one.
  await userEvent.click(page.getByRole('dialog').last().getByRole('button', { name: '确定' }));
  keep.mock.calls[3]![2]();
  // The renamed query is the one that goes, so saving under another name had left it as the
  // current one. With it gone, the region is empty again.
  expect([saved(), region()]).toEqual([['默认方案', '乙', '丁'], undefined]);
});

test('a dialog that is cancelled has changed nothing', async () => {
  const { dialog, submit, region } = openDialog();
  await userEvent.click(button('乙'));
  await userEvent.click(button('取消'));
  // Choosing a saved query fills the form at once, so cancelling has to bring back the state held
  // when the dialog opened.
  expect(region()).toBeUndefined();
  dialog.show();
  await userEvent.click(button('乙'));
  await userEvent.click(button('查询'));
  expect([region(), submit.mock.calls.length]).toEqual(['华东', 1]);
  dialog.show();
  // An unknown mode falls back to two columns instead of being stored.
  dialog.setDisplayMode('grid');
  expect(dialog.displayMode).toBe('double');
});

test('in a narrow window everything stands below each other, and nothing has to be scrolled sideways', async () => {
  // Narrower than the 920 that the dialog asks for, so the layout has to give way.
  await page.viewport(700, 600);
  openDialog();
  const content = document.querySelector('.lmparams-dialog')!;
  expect(content.scrollHeight).toBeGreaterThan(content.clientHeight);
  expect(content.scrollWidth).toBe(content.clientWidth);
});

test('on a phone the form opens by itself once, keeps what was submitted, and takes back what was not', async () => {
  place.style.cssText = 'position: relative; width: 390px; height: 600px';
  document.body.append(place);
  const strip = new moblieToolbarPanelParams(() => configOf({ defaultOpen: true }), true);
  built.push(strip);
  strip.panelParamsSubmit = vi.fn();
  strip.jumpNextPaging = vi.fn();
  place.append(strip.el);
  strip.show();
  strip.setSheetData(results);
  await userEvent.click(button('提交'));
  await expect.element(page.getByRole('alert')).toBeVisible();
  // For this call a missing required value gives false instead of a list of values.
  expect(strip.getParamsSync('sheet')).toBe(false);
  await userEvent.click(page.getByRole('button', { name: '大区' }));
  await userEvent.click(option('华南'));
  await userEvent.click(button('提交'));
  expect(strip.panelParamsSubmit).toHaveBeenCalledOnce();
  // Shown a second time, the form stays closed despite defaultOpen; otherwise it would be in the
  // way of the paging button pressed next.
  strip.show();
  await userEvent.click(button('下一页'));
  expect(strip.jumpNextPaging).toHaveBeenCalledOnce();
  await userEvent.click(button('查询'));
  await userEvent.fill(page.getByRole('textbox', { name: '产品' }), '纸');
  await userEvent.click(page.getByRole('dialog', { name: '查询条件' }).getByRole('button', { name: '取消' }));
  // The text typed before cancelling is gone, and an empty text field has no entry, which leaves
  // three values. The region was submitted earlier and therefore stays.
  expect(strip.getData().map(({ value }) => value)).toEqual(['华南', null, null]);
  strip.changePage(5, 5);
  expect(strip.el.querySelector('.lmparams-mobile_page')!.textContent).toBe('5/5');
});

test('panels that are drawn again and again leave nothing behind', async () => {
  await expectNoLeaks(async () => {
    const panel = onPage();
    // Opens a list before the redraws, so that its panel is on the page while the controls beneath
    // it are replaced.
    await userEvent.click(field('城市'));
    for (let time = 0; time < 20; time++) panel.show(configOf({ buttonName: String(time) }));
    expect(document.querySelectorAll('.lmparams-select_panel')).toHaveLength(1);
    // Destroyed inside the callback, so that the check for leaks sees the state afterwards. Both
    // faces are still in `built`, so afterEach calls destroy() on them again, and it has to bear a
    // second call.
    panel.destroy();
    openDialog().dialog.destroy();
    place.remove();
  });
});

test('what opens after a change of language speaks the new one', async () => {
  const { dialog } = openDialog();
  dialog.hide();
  setLang('en');
  // The parts were built in Chinese, and show() rebuilds them because their language differs from
  // the current one.
  dialog.show();
  const own = [...params().map(({ name }) => name), '<i>甲</i>', '乙', '<b>完成</b>'];
  const shown = document.querySelector('.lm-modal-open')!.textContent!;
  // Names given by authors and readers are not translated, so they are cut out first. No Chinese
  // character may be left in the rest.
  expect(own.reduce((rest, text) => rest.replaceAll(text, ''), shown)).not.toMatch(/[\u4e00-\u9fff]/);
  dialog.destroy();
  // A button name that equals the Chinese default is translated like the default, although it
  // comes from the configuration.
  onPage({ buttonName: '查询' });
  await expect.element(button('Query')).toBeVisible();
});
