/*
 * Drives the designer in a real browser, with pointer and keyboard, and checks what the page shows
 * and what the host gets through its events. Most tests go through `open`, which puts a designer
 * on the page with made-up datasets and mocked listeners; then they choose a dataset, drag fields
 * and press buttons by their Chinese labels. Two tests use a `Session` without a page, where only
 * its record and its steps matter. Queries search the whole document, so designers are destroyed
 * after each test.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import type { DashboardConfig, DataSource } from '../../contracts/dashboard';
import type { DatasheetColumn } from '../../contracts/data';
import type { DesignerOptions } from '../../contracts/designer';
import type { ChartOptionV2, FieldType } from '../../contracts/widget';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { setLang } from '../designer-panels/toolkit';
import { Session } from './binding/Session';
import { ControlDesigner } from './ControlDesigner';

const column = (name: string, data_type: FieldType): DatasheetColumn => ({
  o_name: name,
  name,
  data_type,
  valid: true,
});
/**
 * Grouped by 大区 these are two bars, 华东 with 10 + 20 = 30 and 华南 with 40.
 */
const rows = {
  columns: ['大区', '城市', '金额'],
  data: [
    ['华东', '上海', 10],
    ['华东', '杭州', 20],
    ['华南', '广州', 40],
  ],
};
/**
 * Both datasets have the same name on purpose: only the id tells them apart, and in the list only
 * their place.
 */
const orders: DataSource = { id: 1, name: '订单', type: 2 };
const others: DataSource = { id: 2, name: '订单', type: 2 };

/**
 * Dataset 1 has all three columns, any other id just 金额. A switch to `others` therefore loses 大区
 * and 城市 but keeps the measure.
 */
const options = (given: Partial<DesignerOptions> = {}): DesignerOptions => ({
  type: 1,
  biDataConfig: vi.fn(async (id) => ({
    id,
    name: '订单',
    type: 1 as const,
    columns: id === 1 ? [column('大区', 3), column('城市', 3), column('金额', 2)] : [column('金额', 2)],
  })),
  biDataConfigWithData: vi.fn(async () => rows),
  ...given,
});

/**
 * Shared by the tests, so nothing may write into it. It has no `option` and thus no dataset; tests
 * that drag fields onto it choose one first.
 */
const chart: ChartOptionV2 = {
  version: 2,
  id: 'bar',
  type: 'Bar',
  dimensions: [],
  measures: [],
  chartConfig: {},
  container: {},
  interactions: {},
  extensions: {},
};

const pageOf = (charts: ChartOptionV2[]): DashboardConfig => ({
  version: 2,
  canvas: { width: 800, height: 600 },
  layout: { mode: 'free', items: { bar: { x: 0, y: 0, width: 400, height: 300 } } },
  charts,
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [orders, others] },
});

// The tests look for buttons and menus by their Chinese labels, so the language has to be set
// before a designer is opened.
beforeAll(async () => {
  setLang('zh');
  await screen.viewport(1280, 800);
});

const opened: ControlDesigner[] = [];
// `splice(0)` empties the list as it hands it over, so that no designer is carried into the next
// test. This runs after a failed test too.
afterEach(() => {
  for (const designer of opened.splice(0)) designer.destroy();
});

/**
 * Saving and leaving have separate mocks, so a test can tell that one happened without the other.
 * The listeners are added before the data arrives, and the page holds the same record that is
 * edited.
 */
function open(chartData: ChartOptionV2 = chart, given?: Partial<DesignerOptions>, isDrawnOnly = false) {
  const designer = new ControlDesigner(options(given));
  opened.push(designer);
  const saved = vi.fn<(saved: ChartOptionV2) => void>();
  const left = vi.fn();
  designer.on('saveData', saved).on('canel', left);
  designer.echoData({
    chartData,
    isDrawnOnly,
    headerOption: { title: '销售' },
    dataSheets: [orders, others],
    page: pageOf([chartData]),
  });
  designer.show();
  return { designer, saved, left };
}

const zone = (name: string) => document.querySelector<HTMLElement>(`.lmchart-zone[data-zone="${name}"]`)!;
/**
 * In the order of the document, so a comparison also checks how the fields are sorted.
 */
const chips = (name: string) =>
  [...zone(name).querySelectorAll('.lmchart-chip_name')].map(({ textContent }) => textContent);
const field = (name: string) => document.querySelector<HTMLElement>(`.lmchart-l_fields [data-id="${name}"]`);

/**
 * The columns of a dataset are read asynchronously, so the field may not be listed yet when a test
 * asks for it.
 */
async function drag(name: string, to: string): Promise<void> {
  await vi.waitUntil(() => field(name));
  await userEvent.dragAndDrop(field(name)!, zone(to));
}

/**
 * `source` counts from 0 in the order of `dataSheets`: 0 is `orders`, 1 is `others`. The name
 * alone would match both.
 */
async function choose(source: number): Promise<void> {
  await userEvent.click(document.querySelector('.lmchart-l_dataSheet_input .lm-select')!);
  await userEvent.click(screen.getByRole('option', { name: '订单' }).nth(source));
}

test('fields become a chart, each step can be taken back, and the host gets what was shown', async () => {
  const { saved, left } = open();
  await choose(0);
  await drag('大区', 'indexs');
  await drag('金额', 'columns');
  expect([chips('indexs'), chips('columns')]).toEqual([['大区'], ['金额']]);
  // Takes back the last drop only; 大区 stays bound, as the saved record below shows.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(chips('columns')).toEqual([]);
  await userEvent.keyboard('{Control>}y{/Control}');
  await userEvent.click(screen.getByRole('button', { name: '保存' }));
  expect(left).not.toHaveBeenCalled();
  // Arrays have to match in length, so this also says that there was a single save, with one
  // dimension and one measure.
  expect(saved.mock.calls).toMatchObject([
    [
      {
        id: 'bar',
        dimensions: [{ name: '大区', usage: 'bindAxis' }],
        measures: [{ name: '金额', aggregate: 'sum' }],
        option: { dataConfig: { data_id: 1, preview_row: 0, indexs: [{ name: '大区' }] } },
      },
    ],
  ]);
  // The edits went into new records; the one that the host handed over is as it was.
  expect(chart.dimensions).toEqual([]);
});

test('after more steps than can be taken back, the host gets what is shown', () => {
  const edited = { chartData: chart, headerOption: { title: '' }, dataSheets: [], page: pageOf([chart]) };
  const session = new Session(edited, options(), () => {});
  const first = session.chart;
  const wide = (barWidth: number): ChartOptionV2 => ({ ...chart, extensions: { barStyle: { barWidth } } });
  // Sixty edits, of which fifty can be taken back: undoing stops at width 10, not at the record
  // from the start. The session must still count as changed there, though no step is left.
  for (let width = 1; width <= 60; width++) session.edit(wide(width));
  while (session.canUndo) session.undo();
  expect([session.saved, session.isChanged]).toEqual([wide(10), true]);
  // A copy, so that being the same object as `first` can't be what counts. Back at that content,
  // the session gives out the host's own record again.
  session.edit({ ...first });
  expect([session.saved === chart, session.isChanged]).toEqual([true, false]);
});

test('another look leaves the fields as they were stored, and another field brings them up to date', () => {
  // The older form: fields as bare names, with the levels of a dimension in `drilldown` beside it.
  const stored = { dimensions: ['大区'], measures: ['金额'], drilldown: { 大区: ['大区', '城市'] } };
  const chartData = { ...chart, ...stored } as ChartOptionV2;
  const session = new Session(
    { chartData, headerOption: { title: '' }, dataSheets: [], page: pageOf([chart]) },
    options(),
    () => {},
  );
  // Only the look changes, so the names and `drilldown` must come back exactly as stored. The edit
  // after it touches a list of fields, and from then on the levels are saved in the `drill` of
  // their dimension.
  session.edit({ ...session.chart, chartConfig: { tooltip: { show: false } } });
  expect(session.saved).toEqual({ ...chartData, chartConfig: { tooltip: { show: false } } });
  session.edit({ ...session.chart, measures: [] });
  expect(session.saved).toMatchObject({ measures: [], dimensions: [{ drill: [{ name: '大区' }, { name: '城市' }] }] });
});

test('fields are bound, moved and taken out by keyboard', async () => {
  open({ ...chart, type: 'GroupTable' });
  await choose(0);
  await vi.waitUntil(() => field('城市'));
  // Enter on a listed field binds it without a place being named: the two texts go to the
  // dimensions, the number to the measures.
  for (const name of ['大区', '城市', '金额']) {
    field(name)!.focus();
    await userEvent.keyboard('{Enter}');
  }
  expect([chips('indexs'), chips('columns')]).toEqual([['大区', '城市'], ['金额']]);
  (screen.getByRole('button', { name: '添加字段到“过滤器”' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{Enter}');
  expect(chips('filters')).toEqual(['城市']);
  // Looked up anew at each call, since a chip may have been drawn again after an edit.
  const chip = (name: string) => screen.elementLocator(zone('indexs')).getByRole('button', { name }).element();
  (chip('城市') as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{ArrowUp}{ArrowUp}{ArrowRight}{Enter}');
  expect(chips('indexs')).toEqual(['城市', '大区']);
  // The focus has to follow the field that moved, as the next key press acts on whatever has it.
  // After a removal it goes to the chip that is left, and after the last one to a button that adds
  // a field; otherwise keyboard users would lose their place.
  expect(document.activeElement).toBe(chip('城市'));
  await userEvent.keyboard('{Delete}');
  expect(chips('indexs')).toEqual(['大区']);
  expect(document.activeElement).toBe(chip('大区'));
  await userEvent.keyboard('{Delete}');
  expect(document.activeElement?.ariaLabel).toMatch(/^添加字段到/);
});

test('a title that is typed is saved at once, and a step back shows the old one', async () => {
  const { saved } = open({ ...chart, container: { title: { show: true, text: '销售' } } });
  await userEvent.click(screen.getByRole('button', { name: '标题', exact: true }));
  const fields = () => [...document.querySelectorAll<HTMLInputElement>('.lmchart-cm_right input')];
  // Found by its value, as the panel has several inputs. The text is never confirmed by a key; it
  // has to count as a step by the time undo is pressed.
  await userEvent.fill(fields().find(({ value }) => value === '销售')!, '成本');
  await userEvent.click(screen.getByRole('button', { name: '撤销' }));
  expect(fields().map(({ value }) => value)).toContain('销售');
  await userEvent.click(screen.getByRole('button', { name: '重做' }));
  await userEvent.click(screen.getByRole('button', { name: '保存' }));
  expect(saved.mock.lastCall![0].container.title?.text).toBe('成本');
});

test('a widget that others fetch the rows for is offered nothing that it would not do there', async () => {
  const offered = () => ({
    zones: [...document.querySelectorAll<HTMLElement>('.lmchart-zone')].map(({ dataset }) => dataset.zone),
    tabs: screen
      .getByRole('tab')
      .elements()
      .map(({ textContent }) => textContent),
  });
  open(chart, undefined, true);
  expect(offered()).toEqual({ zones: ['indexs', 'columns'], tabs: ['样式', '动效'] });
  await userEvent.click(screen.getByRole('tab', { name: '动效' }));
  // Waits until the panel is there. Without this the missing refresh button below would prove
  // nothing, as the panel might just not be drawn yet.
  await expect.element(screen.getByRole('button', { name: '控件展示动画' })).toBeVisible();
  expect(screen.getByRole('button', { name: '自动刷新' }).elements()).toEqual([]);
  await choose(0);
  await drag('大区', 'indexs');
  await vi.waitUntil(() => field('城市'));
  // Dropped on a chip and not on the free part of the list, which is how a level would be added
  // below that dimension.
  await userEvent.dragAndDrop(field('城市')!, zone('indexs').querySelector('.lmchart-chip')!);
  expect(chips('indexs')).toEqual(['大区']); // and no level below it
});

test('leaving asks only when something was changed', async () => {
  const first = open();
  await userEvent.click(screen.getByRole('button', { name: '退出编辑' }));
  expect(first.left).toHaveBeenCalledWith('Bar');
  const second = open();
  // Choosing a dataset is a change already, even with no field bound. So leaving has to wait for
  // the confirmation, and must not save on its way out.
  await choose(0);
  await userEvent.click(screen.getByRole('button', { name: '退出编辑' }));
  expect(second.left).not.toHaveBeenCalled();
  await userEvent.click(screen.getByRole('button', { name: '确定' }));
  expect(second.left).toHaveBeenCalledOnce();
  expect(second.saved).not.toHaveBeenCalled();
});

test('fields that another dataset lacks are marked, and no longer when they are back', async () => {
  const bound: ChartOptionV2 = {
    ...chart,
    dimensions: ['大区'],
    measures: ['金额'],
    option: { dataConfig: { data_id: 1, data_name: '订单' } },
  };
  open(bound);
  const missing = () => [...document.querySelectorAll('.lmchart-chip-missing')].map(({ textContent }) => textContent);
  // The columns of the first dataset have to be in before the switch, so that the marks come from
  // the second one.
  await vi.waitUntil(() => field('大区'));
  await choose(1);
  // Only 大区 is marked, since the second dataset has 金额 as well. Its columns arrive later than the
  // click, hence the repeated check.
  await vi.waitFor(() => expect(missing()).toEqual(['大区']));
  await userEvent.keyboard('{Control>}z{/Control}');
  await vi.waitFor(() => expect(missing()).toEqual([]));
});

test('looking alone changes nothing, also where the dashboard no longer lists the dataset', async () => {
  // The saved name differs from the one listed for id 1, and the second `echoData` lists no
  // datasets at all. The columns must still be found by the id.
  const bound: ChartOptionV2 = {
    ...chart,
    dimensions: ['大区'],
    option: { dataConfig: { data_id: 1, data_name: '旧' } },
  };
  const given = JSON.stringify(bound);
  const { designer, saved } = open(bound);
  designer.echoData({ chartData: bound, headerOption: { title: '' }, dataSheets: [], page: pageOf([bound]) });
  await vi.waitUntil(() => field('大区'));
  expect(document.querySelector('.lmchart-chip-missing')).toBeNull();
  await userEvent.click(screen.getByRole('button', { name: '保存' }));
  // The very same object, not just an equal one. That alone wouldn't show a change made inside it,
  // so its text from before is compared as well.
  expect(saved.mock.lastCall![0]).toBe(bound);
  expect(JSON.stringify(bound)).toBe(given);
});

test('fields that could not be read say so, mark nothing, and come with another try', async () => {
  // Only the first read fails; each later one gets the ordinary answer, so a single retry is
  // enough.
  const biDataConfig = vi.fn(options().biDataConfig).mockRejectedValueOnce(new Error('offline'));
  const bound: ChartOptionV2 = {
    ...chart,
    dimensions: ['大区'],
    option: { dataConfig: { data_id: 1, data_name: '订单' } },
  };
  open(bound, { biDataConfig });
  await userEvent.click(screen.getByRole('button', { name: '重试' }));
  await vi.waitUntil(() => field('大区'));
  expect(document.querySelector('.lmchart-chip-missing')).toBeNull();
});

test('a comparison begins with the months of a date that shows months', async () => {
  // The date shows months. Nothing is chosen in the dialog below, so the saved cycles are what it
  // suggests by itself from this format.
  const day = { name: '日期', type: 1, format: { date: 'yyyy-MM' } };
  const measures = [{ name: '金额', type: 2, aggregate: 'sum' }];
  const { saved } = open({ ...chart, dimensions: [day], measures, option: { dataConfig: { data_id: 1 } } } as never);
  await userEvent.click(screen.getByRole('button', { name: '金额 求和' }));
  await userEvent.hover(screen.getByRole('menuitem', { name: /^高级计算/ }));
  await userEvent.click(screen.getByRole('menuitem', { name: '同比环比' }));
  await userEvent.click(screen.getByRole('button', { name: '确定' }));
  await userEvent.click(screen.getByRole('button', { name: '保存' }));
  expect(saved.mock.lastCall![0].measures).toMatchObject([
    { advancedCalculation: { detailConfig: { field: '日期', statisticalCycle: 3, loopCycle: 3 } } },
  ]);
});

test('a warning shows in the preview while its dialog is open, and is no step before it is confirmed', async () => {
  const bound: ChartOptionV2 = {
    ...chart,
    dimensions: ['大区'],
    measures: [{ name: '金额', type: 2, aggregate: 'sum' }],
    option: { dataConfig: { data_id: 1, data_name: '订单' } },
  };
  const { saved } = open(bound);
  // The pixels as a string, so that two states of the preview can be compared directly.
  const picture = () => document.querySelector<HTMLCanvasElement>('.lmchart-cm_preview canvas')?.toDataURL();
  await vi.waitUntil(() => field('大区'));
  // The rows as text come with their drawing; before that there is another one.
  await vi.waitUntil(() => document.querySelector('.lmchart-cm_preview')!.textContent!.includes('华东'));
  // The picture is still when ten frames leave it as it was. Taken earlier, `plain` could be a
  // moment in the middle of an animation, and no later picture would equal it.
  await vi.waitUntil(async () => {
    const before = picture();
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    return before === picture();
  });
  const plain = picture();
  // Dialogs stand over one another and share labels such as 确定. The last match is the one taken.
  const press = (name: string) => userEvent.click(screen.getByRole('button', { name, exact: true }).last());
  const mark = async () => {
    await userEvent.click(zone('columns').querySelector('.lmchart-chip_name')!);
    await userEvent.click(screen.getByRole('menuitem', { name: '预警' }));
    await press('添加条件');
    await press('编辑条件');
    await userEvent.click(document.querySelector('[data-cell=column] .lm-select')!);
    await userEvent.click(screen.getByRole('option', { name: '大区' }).last());
    await userEvent.fill(document.querySelector('[data-cell=value] input')!, '华东');
    // The preview must differ while both dialogs are still open, before anything is confirmed.
    await expect.poll(picture).not.toBe(plain);
  };
  await mark();
  // Once for the conditions and once for the warning around them; 确定 is pressed twice below for
  // the same reason.
  await press('取消');
  await press('取消');
  // What lies below the closed dialog is pointed at otherwise, and drawn so.
  await userEvent.hover(document.querySelector('.lmchart-cd_header')!);
  await expect.poll(picture).toBe(plain);
  // Trying out and cancelling must leave no step behind, or undo would take back something that
  // was never done.
  expect(screen.getByRole('button', { name: '撤销' }).element()).toHaveProperty('disabled', true);
  await mark();
  await press('确定');
  await press('确定');
  await press('保存');
  // No colour was picked, so the saved one is what the dialog starts with.
  expect(saved.mock.lastCall![0].measures).toMatchObject([
    { warn: [{ conditions: [{ params: [{ column: '大区', value: '华东' }] }], styleEffect: { color: '#4e89fb' } }] },
  ]);
});

test('a designer that is opened and closed leaves nothing behind', async () => {
  // `open` also puts the designer into `opened`, so `afterEach` destroys it a second time, which
  // `destroy` has to bear.
  await expectNoLeaks(() => {
    const { designer } = open();
    designer.destroy();
  });
});

// Each row has a name for the title, a chart type, the handle to drag and the settings expected
// afterwards. For the table both widths are expected, though just one column is dragged.
test.each([
  ['an axis', 'Bar', '.lmdashboard-chart_axis_handle', { grid: { left: expect.any(Number) } }],
  [
    'a column',
    'GroupTable',
    '.lm-table-v2__resize',
    { basic: { widthCols: [expect.any(String), expect.any(String)] } },
  ],
])('%s that was dragged in the preview is saved where it stands, and goes back in one step', async (...part) => {
  const [, type, selector, settings] = part;
  const { saved } = open({
    ...chart,
    type,
    dimensions: ['大区'],
    measures: ['金额'],
    option: { dataConfig: { data_id: 1, data_name: '订单' } },
  });
  const handle = await vi.waitUntil(() => document.querySelector<HTMLElement>(selector));
  const { left, top } = handle.getBoundingClientRect();
  const point = (target: EventTarget, type: string, clientX: number) =>
    target.dispatchEvent(new PointerEvent(type, { clientX, clientY: top + 20, bubbles: true, button: 0 }));
  point(handle, 'pointerdown', left);
  // The pointer moves twice, to 10 and then 40 px, yet this has to be one step: a single undo must
  // leave nothing more to take back. The moves go to the document, as a drag continues outside its
  // handle.
  for (const way of [10, 40]) point(document, 'pointermove', left + way);
  point(document, 'pointerup', left + 40);
  await userEvent.click(screen.getByRole('button', { name: '撤销' }));
  await expect.element(screen.getByRole('button', { name: '撤销' })).toBeDisabled();
  await userEvent.click(screen.getByRole('button', { name: '重做' }));
  await userEvent.click(screen.getByRole('button', { name: '保存' }));
  expect(saved.mock.lastCall![0].chartConfig).toMatchObject(settings);
});
