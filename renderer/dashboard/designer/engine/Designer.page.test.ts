/*
 * Drives the designer as an author would, in a real browser page, and checks the record it holds,
 * what it offers and what it saves. Tests open a sample report with open(), which leaves the
 * designer in the shared variable `designer`; the cleanup after each test destroys that one, so a
 * designer made by hand has to be stored there too. Requests end in local answers: a stubbed fetch
 * for templates and static files, and mocks for datasets and chart data. Several checks compare
 * records by identity, because the history gives back the very objects that were current before.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilSteady } from '../../../../e2e/kit/quiet';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { dashboardTemplates } from '../../../../sample-server/data/dashboardTemplates';
import { reports } from '../../../../sample-server/data/reports';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { DataAssetTable } from '../../../contracts/data';
import { setConfig } from '../../../widgets/base/config';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { setLang } from '../../designer-panels/toolkit';
import { paletteGroups } from '../../palette';
import type { Template } from '../left/templates';
import { openReport } from '../page/load';
import type { DashboardDesignerOptions } from './contracts';
import { Designer } from './Designer';

/**
 * One host element serves all tests and is only attached and removed. Its fixed size equals the
 * viewport set below, so the room for the canvas, and with it the scale, is the same in each test.
 */
const place = document.createElement('div');
place.style.cssText = 'position: fixed; inset: 0; width: 1400px; height: 800px';
/**
 * Taken before the stub replaces the global fetch. Read later, inside the stub, it would be the
 * stub itself and call itself without end.
 */
const readFile = window.fetch.bind(window);
let designer: Designer;
const columns = [{ name: '大区', data_type: 3, valid: true }];
/**
 * Answers with the same sheet whatever id is asked for, so only reports whose dataset is 101 get
 * fitting data. As a mock it can also be told to fail once.
 */
const biDataConfig = vi.fn(async (): Promise<DataAssetTable> => ({ id: 101, name: '订单', type: 1, columns }) as never);

beforeEach(async () => {
  await page.viewport(1400, 800);
  // The tests find buttons and fields by their Chinese names, so the language has to be set before
  // a designer builds its panels.
  setConfig({ language: 'zh' });
  setLang('zh');
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    // An address such as `customTemplates/abc/index` gives the folder `abc`. Addresses without
    // such a part go to the real fetch if they are static files, and otherwise get an empty list
    // of columns.
    const folder = /customTemplates\/(\w+)\/index/.exec(String(address))?.[1];
    if (!folder)
      return String(address).startsWith(staticPath) ? readFile(address, init) : Response.json({ columns: [] });
    // An unknown folder and an entry without a dashboard both leave `dashboard` undefined and end
    // in a 404, which is how a test meets a lost template.
    const { dashboard } = dashboardTemplates.find((one) => one.folder === folder) ?? {};
    return dashboard ? Response.json(dashboard) : Response.json({}, { status: 404 });
  });
  document.body.append(place);
});
afterEach(() => {
  // Does nothing for a test that has destroyed its designer already, since a second destroy()
  // returns at once.
  designer.destroy();
  place.remove();
  // Forgets the recorded calls but keeps the implementation, so the next test still gets its
  // sheet.
  biDataConfig.mockClear();
  vi.unstubAllGlobals();
});

const request = vi.fn(async () => ({ columns: ['大区'], data: [['华东']] }));

/**
 * Opens a sample report by its id, which must exist. The record is cloned, so no test can change
 * the samples for the next one, and `more` comes last to override the usual options.
 */
function open(id: number, more: Partial<DashboardDesignerOptions> = {}): Designer {
  const report = reports.find((one) => one.id === id)!;
  const options = { type: report.type as 3, staticPath, biDataConfig, biDataConfigWithData: request, ...more };
  designer = new Designer(place, options, openReport(structuredClone(report) as never));
  return designer;
}

test('what is left of a damaged record can be opened, edited and saved', () => {
  const { setting } = reports.find((one) => one.id === 9006)! as unknown as { setting: DashboardConfig };
  const damaged = {
    ...setting,
    canvas: { ...setting.canvas, height: 1e9, singleHeight: 1 },
    charts: [null, 7, ...setting.charts, { type: 'Pie' }, { id: [], type: 'Line' }],
    layout: { items: { ...setting.layout.items, chart1: null } },
    relations: null,
    controlLayer: { id: 'lost' },
    paramsConfig: null,
  };
  const config = openReport({ id: 1, type: 3, setting: damaged } as never);
  designer = new Designer(place, { type: 3, staticPath, biDataConfig }, config);
  // Null and 7 are dropped, while the two entries with a type but no usable id stay at the end
  // under other ids. Cutting off the last two must therefore leave exactly the ids of the
  // undamaged report.
  const ids = designer.config.charts.map(({ id }) => id);
  expect(ids.slice(0, -2)).toEqual(setting.charts.map(({ id }) => id));
  designer.canvas.select(ids);
  designer.canvas.updateSelectedLayout({ x: 5 });
  // chart1 came with a null place and the last two charts with none. After moving everything, each
  // chart has a place in the saved layout, and no place belongs to a chart that is gone.
  expect(Object.keys(designer.getSaveData().layout.items).sort()).toEqual([...ids].sort());
});

/**
 * Exact, because 组合 is also part of 取消组合.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Kept to the toolbar, since the settings of the page have a field called 宽度 as well.
 */
const field = (name: string) => page.getByRole('toolbar', { name: '工具栏' }).getByRole('spinbutton', { name });
/**
 * A function, because an edit puts another record in place of the old one; a layout kept in a
 * variable would be out of date.
 */
const itemsOf = () => designer.config.layout.items;

test('whatever an author does is a step, and steps back and forth bring the same records', async () => {
  const { canvas } = open(9006);
  canvas.select('chart1');
  const steps: (() => unknown)[] = [
    () => designer.add({ type: 'Pie', text: '饼图' }),
    () => canvas.updateSelectedLayout({ x: 300, rotate: 20 }),
    () => canvas.duplicateSelection(),
    () => canvas.select(['chart1', 'turned']),
    () => canvas.equalWidthAndHeight(),
    () => canvas.groupSelection(),
    () => canvas.toggleSelectionLock(),
    () => canvas.ungroupSelection(),
    () => canvas.zIndex('zIndex_bottom'),
    () => canvas.updateControlLayerState('turned', { chartShow: false, name: '品类' }),
    () => canvas.updateCanvas({ width: 1600, guides: { horizontal: [100], vertical: [] } }),
    () => canvas.applyVisualTheme({ ...designer.config.visualTheme!, presetId: 'classic-dark' }),
    () =>
      designer.proposals.show({
        ...designer.config,
        relations: [{ type: 'filter', source: 'chart1', targets: ['lost'] }],
      }),
    () => designer.proposals.takeBack(),
    () => designer.templateUpdateData(dashboardTemplates[0]!.dashboard),
    () => canvas.select('regions'),
    () => canvas.deleteSelection(),
  ];
  const records = [designer.config];
  for (const step of steps) {
    await step();
    // Selecting changes no record, so such a step adds nothing here.
    if (designer.config !== records.at(-1)) records.push(designer.config);
  }
  // 17 steps, two of which only select, leave 15 new records; with the opened one that makes 16,
  // which is 17 - 1. A step that made no record, or an edit that counted twice in the history,
  // would show here or while stepping back.
  expect(records.length).toBe(steps.length - 1);
  // The last record is the current one, so going back begins with the one before it. Identity is
  // checked for the canvas too: both must hold the same object.
  for (const record of records.toReversed().slice(1)) {
    designer.undo();
    expect(designer.config).toBe(record);
    expect(canvas.getConfig()).toBe(record);
  }
  // isChanged compares with the opened record by identity, so it is false only once the very first
  // object is back.
  expect([designer.canUndo, designer.isChanged]).toEqual([false, false]);
  for (const record of records.slice(1)) {
    designer.redo();
    expect(designer.config).toBe(record);
  }
});

test('the menu opens one panel at a time, from which widgets come with a click', async () => {
  open(9004);
  const whatToDo = page.getByText('从左侧把图表放到页面上');
  await expect.element(whatToDo).toBeVisible();
  await button('图表控件').click();
  await page.getByRole('textbox', { name: '搜索' }).fill('面积');
  await button('面积图').click();
  // query() gives null at once for something missing, where element() would throw.
  expect(whatToDo.query()).toBeNull();
  expect(designer.config.charts.map(({ type }) => type)).toEqual(['Area']);
  expect(page.getByRole('button', { name: '面积图' }).query()).toBeNull();
  await button('组件图层').click();
  await expect.element(page.getByRole('treeitem', { name: '面积图' })).toBeVisible();
  expect(button('组件图层').element().className).not.toContain('active');
  await button('组件图层').click();
  expect(page.getByRole('tree').query()).toBeNull();
});

test('every entry of the palette falls into a panel, and is there when the dashboard is opened again', async () => {
  const { canvas, options } = open(9004);
  designer.add({ type: 'PanelContainer', text: '面板' });
  // A widget that was just added is selected, which is how its id is learned.
  const panel = canvas.getSelection().chartId!;
  const { left, top } = canvas.getControlElement(panel)!.getBoundingClientRect();
  const inPanel = { clientX: left + 9, clientY: top + 9 };
  const entries = paletteGroups().flatMap(({ childArr }) => childArr);
  // All entries are dropped on the same spot, 9 pixels inside the corner of the panel. The events
  // go straight to the element of the panel, so widgets that already lie there do not catch them.
  for (const entry of entries) {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('chart_params', JSON.stringify(entry));
    const event = new DragEvent('drop', { dataTransfer, ...inPanel, bubbles: true, cancelable: true });
    canvas.getControlElement(panel)!.dispatchEvent(event);
  }
  // Through JSON and back, as a server would keep it: undefined values vanish and no object is
  // shared with the first designer.
  const setting = JSON.parse(JSON.stringify(designer.getSaveData()));
  designer.destroy();
  designer = new Designer(place, options, openReport({ type: 3, setting } as never));
  // Asks the new designer, since `canvas` above belongs to the destroyed one.
  const { charts } = designer.canvas.reportInstance!;
  // Counts a widget only if the canvas really made it and its place names the panel as parent. The
  // comparison after it also fixes their order, that of the palette.
  const inside = designer.config.charts.filter(({ id }) => charts[id] && itemsOf()[id]?.parentId === panel);
  expect(inside.map(({ type }) => type)).toEqual(entries.map(({ type }) => type));
}, 40_000);

describe('the toolbar', () => {
  test('takes a typed value when it is finished, for what was selected then', async () => {
    const { canvas } = open(9006);
    canvas.select('chart1');
    await field('横坐标').fill('200');
    // Still the old 40: typing alone changes nothing until the field is left or Enter is pressed.
    expect(itemsOf().chart1!.x).toBe(40);
    // The press on the canvas selects another widget before the field is left.
    await userEvent.click(canvas.getControlElement('time')!);
    // Leaving the field gives 200 to chart1, for which it was typed, although the same click
    // selects `time`, which stays at 440.
    expect([itemsOf().chart1!.x, itemsOf().time!.x]).toEqual([200, 440]);
    await field('宽度').fill('150');
    await userEvent.keyboard('{Enter}');
    expect(itemsOf().time!.width).toBe(150);
  });

  test('offers what the selection allows', () => {
    const { canvas } = open(9006);
    const isOffered = (...names: string[]) =>
      names.map((name) => !(button(name).element() as HTMLButtonElement).disabled);
    // Nothing is selected yet. A button that is missing would throw in element(), so these lists
    // check the names as well.
    expect(isOffered('组合', '取消组合', '等宽高', '锁定')).toEqual([false, false, false, false]);
    canvas.select(['chart1', 'lost']);
    expect(isOffered('组合', '取消组合', '等宽高', '锁定')).toEqual([true, false, true, true]);
    canvas.select('grp001');
    expect(isOffered('组合', '取消组合', '等宽高')).toEqual([false, true, true]);
    canvas.select('locked');
    // For a locked widget the button reads 解锁 instead of 锁定, and its place can't be typed.
    expect(isOffered('解锁')).toEqual([true]);
    expect((field('横坐标').element() as HTMLInputElement).disabled).toBe(true);
  });

  test('turns a widget into one of another type, which keeps data and title', async () => {
    const { canvas } = open(9006);
    canvas.select('chart1');
    // The first chart before and after: the widget keeps its position in the list as well as its
    // id.
    const [before] = designer.config.charts;
    await button('更改类型').click();
    await button('折线图').click();
    const [after] = designer.config.charts;
    expect(after).toMatchObject({
      id: 'chart1',
      type: 'Line',
      dimensions: before!.dimensions,
      measures: before!.measures,
    });
    expect(after!.container.title?.text).toBe('各大区销售额');
    expect(canvas.getSelection().chartId).toBe('chart1');
  });
});

describe('the settings of the page', () => {
  const setting = (name: string) => page.getByRole('region', { name: '看板设置' }).getByRole('spinbutton', { name });

  test('show the values of the dashboard, and follow steps back', async () => {
    open(9001);
    await setting('宽度').first().fill('1600');
    await userEvent.keyboard('{Tab}');
    expect(designer.config.canvas.width).toBe(1600);
    designer.undo();
    await expect.element(setting('宽度').first()).toHaveValue('1280');
    // An emptied field falls back to 1280 and makes no step. isChanged is false because the undo
    // before it brought back the opened object.
    await setting('宽度').first().fill('');
    await userEvent.keyboard('{Tab}');
    expect([designer.config.canvas.width, designer.isChanged]).toEqual([1280, false]);
  });

  test('keep fields and names of datasets when the server is lost', async () => {
    open(9001);
    await button('数据集').click();
    // Waits for the first read to end. A dataset that is still being read is skipped by a refresh,
    // and the failure set up next would then not be met.
    await expect.element(page.getByText('大区', { exact: true }).last()).toBeVisible();
    biDataConfig.mockRejectedValueOnce(new Error('offline'));
    await button('刷新字段').click();
    await expect.element(page.getByText('未能刷新')).toBeVisible();
    // A failed read leaves the sheet known from before, and saving merges that into the record, so
    // name and fields survive.
    expect(designer.getSaveData().data.dataConfig[0]).toMatchObject({
      id: 101,
      name: '订单',
      fields: [{ name: '大区' }],
    });
    expect(designer.sources).toHaveLength(1);
  });
});

test('a dataset in use is taken out only when its author says so', async () => {
  open(9001);
  await button('数据集').click();
  const remove = async (answer: string) => {
    await button('更多').last().click();
    await page.getByRole('menuitem', { name: '删除' }).click();
    await page.getByRole('dialog').getByRole('button', { name: answer }).click();
  };
  await remove('取消');
  expect(designer.sources).toHaveLength(1);
  await remove('删除');
  // Polled, because the dataset goes only after the dialog has been answered, not within the
  // click.
  await expect.poll(() => designer.sources.length).toBe(0);
});

describe('a whole style', () => {
  const theme = { mode: 'dark', preset: 'tech' };
  type Answer = { success?: boolean; config?: DashboardConfig; message?: string };

  // Starts a restyling that stays open until the test answers it, so that the time in between can
  // be looked at.
  async function begin() {
    let answer: (value: Answer) => void = () => {};
    const restyle = vi.fn(() => new Promise<Answer>((resolve) => (answer = resolve)));
    open(9002, { restyle });
    designer.edit({ kind: 'themeUpdate' }, { ...designer.config, theme });
    await button('主题').click();
    await button('切换完整风格').click();
    // Looks up `answer` when called. Returned directly, it might still be the empty function from
    // before restyle() was run.
    return { answer: (value: Answer) => answer(value) };
  }

  test('comes as one step, and nobody works on the dashboard meanwhile', async () => {
    const { answer } = await begin();
    const before = designer.config;
    designer.canvas.select('clock');
    // Selecting by code still works while busy, but the designer stops the key before the canvas
    // hears of it, so the clock stays.
    await userEvent.keyboard('{Delete}');
    expect([designer.config, designer.el.inert]).toEqual([before, true]);
    answer({ success: true, config: { ...before, theme: { ...theme, own: 1 } } });
    await vi.waitFor(() => expect(designer.isBusy).toBe(false));
    expect(designer.config.theme).toMatchObject({ own: 1 });
    designer.proposals.takeBack();
    expect(designer.config).toEqual(before);
  });

  test('that fails brings the theme of before back', async () => {
    const { answer } = await begin();
    answer({ success: false, message: '没有可用的样式' });
    await expect.element(page.getByText('没有可用的样式')).toBeVisible();
    // Ends at the empty theme, not at the dark one that begin() put in: a failure goes back past
    // that edit too, and lets the author work again.
    expect([designer.config.theme, designer.el.inert]).toEqual([{}, false]);
  });
});

describe('templates', () => {
  // The same entries that the stubbed fetch searches, so the folder of a chosen template can be
  // found there.
  const templates = dashboardTemplates as unknown as Template[];
  const options = { onCustomTemplates: async () => ({ customTemplates: templates }), customTemplatePath: '/media' };
  const use = (name: string) =>
    page.getByRole('article').filter({ hasText: name }).getByRole('button', { name: '使用' });

  test('replace what is on the page when the author agrees, and one that is lost changes nothing', async () => {
    open(9006, options);
    const before = designer.config;
    await button('模板中心').click();
    await use('季度复盘').click();
    await expect.element(page.getByText('模板读取失败')).toBeVisible();
    await use('经营驾驶舱').click();
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click();
    expect(designer.config.visualTheme?.presetId).toBe('classic-dark');
    // A single undo reaches the opened object. So the template came as one step, and the lost one
    // before it left none.
    designer.undo();
    expect(designer.config).toBe(before);
  });

  test('of another kind of look are refused', async () => {
    open(9004, options);
    await button('模板中心').click();
    await use('车间看板').click();
    await expect.element(page.getByText('主题版本不同')).toBeVisible();
    // The refusal comes ahead of any edit, so the opened record is still the current one.
    expect(designer.isChanged).toBe(false);
  });
});

// Takes three reports in turn. Rounds 0, 10, 20, 30 and 40 wait until the page is at rest; the
// others destroy the designer right after it is made, while its reads may still be under way. Both
// ways must release everything.
test('fifty openings leave nothing behind', async () => {
  await expectNoLeaks(async () => {
    for (let time = 0; time < 50; time++) {
      open([9001, 9002, 9006][time % 3]!);
      if (time % 10 === 0) await untilSteady(() => place.childElementCount);
      designer.destroy();
    }
  });
});
