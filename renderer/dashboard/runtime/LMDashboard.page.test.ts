/*
 * Runs LMDashboard in a real browser page and checks what its widgets show after loads, choices,
 * clicks, edits and failures. Three small widget classes are installed for each test: Choice
 * filters, Panel holds others, and Rows prints its rows as text, so that a result can be compared
 * as a string. The shared request mock plays the data source, rows and choice build widget
 * records, and open mounts a dashboard in the shared host. The dashboard works asynchronously, so
 * a test awaits updateData, then acts and waits until the text has changed. afterEach destroys the
 * dashboards that open has noted and resets the mocks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import { staticPath } from '../../../e2e/kit/staticFiles';
import { dashboards as sampleDashboards } from '../../../sample-server/data/reports';
import { widget } from '../../../sample-server/data/reports/records';
import { inNextTask } from '../../charts/core/base/nextTask';
import { FILTER_EVENT, publishEvent, SEARCH_EVENT } from '../../charts/core/base/topics';
import type { LibraryChart } from '../../charts/core/LibraryChart';
import { LMChart } from '../../charts/core/LMChart';
import type {
  ControlCondition,
  DashboardConfig,
  DataRequest,
  FilterScopeEntry,
  WidgetData,
} from '../../contracts/dashboard';
import type { BoundField, ChartOptionV2, DataBlock } from '../../contracts/widget';
import { LmColor } from '../../kernel/colour/LmColor';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { readSetting } from '../records/read';
import { CannotAsk } from './data/CannotAsk';
import { LMDashboard } from './LMDashboard';
import type { RuntimeWidget } from './widget';

/** A filter control without a look: tests choose its value. */
class Choice extends LMChart {
  isInited = true;
  /**
   * Undefined or null means that nothing is chosen yet: getValue then fills in the first value of
   * the chart settings. getCurrentValue doesn't, so a test that chooses null really sends null.
   */
  chosen: unknown = undefined;

  definition(): void {
    this.definitions.isFilterChart = true;
    this.definitions.noDataRender = true;
  }
  _transOption(): void {}
  _transData(): void {}
  render(): void {}

  getValue(): ControlCondition[] {
    this.chosen ??= this.chartConfig.first;
    return this.getCurrentValue();
  }
  /**
   * One condition in a list, also while nothing is chosen; its value is undefined then. The
   * dashboard has to tell such a condition from a choice of 0.
   */
  getCurrentValue(): ControlCondition[] {
    return [{ value: this.chosen, search_type: 1 }];
  }
  /**
   * Sets the value without telling anybody. The dashboard learns of it when something else makes
   * it ask the controls, whereas choose publishes the event at once.
   */
  setCurrentValue(value: unknown): void {
    this.chosen = value;
  }
  reSetDefault(): void {
    this.chosen = this.chartConfig.first;
  }
  getFilterchart() {
    return { filterchart: (this.interactions.filterControl?.filterScope ?? []) as FilterScopeEntry[] };
  }
  choose(value: unknown): void {
    this.chosen = value;
    const params = this.getFilterchart().filterchart;
    // The widget goes along as the sender. Ids repeat when two dashboards are open with the same
    // record, so the id alone couldn't tell whose control was used.
    publishEvent(FILTER_EVENT, { id: this.id, filter_type: 1, conditions: this.getCurrentValue(), params }, this);
  }
}

/** Holds other widgets where they say. */
class Panel extends LMChart {
  readonly layoutConfig = { mode: 'free' as const };

  definition(): void {
    this.definitions.noDataRender = true;
  }
  _transOption(): void {}
  _transData(): void {}
  render(): void {}

  getContentElement(): HTMLElement {
    // applyChildLayout places the children absolutely, so the content element must be positioned
    // itself. Otherwise their offsets would count from some ancestor.
    return this.controlEl.css({ position: 'relative', overflow: 'auto' }).el;
  }
  applyChildLayout({ targetEl }: { targetEl: { el: HTMLElement } }): void {
    targetEl.el.style.position = 'absolute';
  }
}

/** Shows its rows as text. */
class Rows extends LMChart {
  definition(): void {
    Object.assign(this.definitions, { indexCount: 1, columnCount: 1, noDataRender: true });
  }
  _transOption(): void {}
  _transData(): void {}
  /**
   * Cells are joined by a space and rows by a comma. The rows are already summed by the dimension:
   * for the sales below, 3 + 1 of 东 and 2 of 南 give "东 4, 南 2".
   */
  render(): void {
    const { data } = this.dataHandler.getTableData();
    this.controlEl.innerText(data.map((row) => row.join(' ')).join(', '));
  }
}

/**
 * By 区 these rows give 东 4, 南 2, and by 城 they give 沪 3, 穗 2, 杭 1. A filter changes the text, so
 * the text tells which filters were in force.
 */
const sales: DataBlock = {
  columns: ['区', '城', '额'],
  data: [
    ['东', '沪', 3],
    ['南', '穗', 2],
    ['东', '杭', 1],
  ],
};

/** A parameter of the query panel, with the regions to choose from. */
const askedRegion = {
  id: 1,
  name: '区',
  type: 1 as const,
  linkColumn: '区',
  valueType: 3,
  styleType: '3',
  optionsType: 2,
  linkSheet: '单',
  sheetOptions: { actual: '区', show: '区' },
  defaultValue: 1,
};

/**
 * Keys in more replace whole settings: an option given there takes the place of the binding to
 * dataset 1, and dimensions given there make field meaningless, which is why some calls pass an
 * empty one.
 */
const rows = (id: string, field = '区', more: Partial<ChartOptionV2> = {}): ChartOptionV2 =>
  widget(id, 'Rows', { dimensions: [field], measures: ['额'], option: { dataConfig: { data_id: 1 } }, ...more });
/**
 * An entry needs little more than the id of its target: by default it is in use, of type 1 and on
 * the field 区. Type 1 filters rows by filed, type 2 hands the value over as a request parameter of
 * that name.
 */
const choice = (id: string, scope: Partial<FilterScopeEntry>[], first?: unknown): ChartOptionV2 =>
  widget(id, 'Choice', {
    chartConfig: { first },
    interactions: {
      filterControl: { filterScope: scope.map((entry) => ({ isuse: true, type: 1, filed: '区', ...entry })) },
    },
  });

let host: HTMLElement;
let dashboards: LMDashboard[] = [];
const request = vi.fn<DataRequest>();
/**
 * Taken before beforeEach replaces fetch, or the replacement would call itself without end. The
 * binding to window is needed because browsers refuse to run fetch on another receiver.
 */
const readFile = window.fetch.bind(window);

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Static files are really read, and any other address is answered with a dataset that names no
  // columns. Tests about renamed columns replace this.
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    String(address).startsWith(staticPath) ? readFile(address, init) : Response.json({ columns: [] }),
  );
  // Set before each test, since the mockReset in afterEach takes the implementation away together
  // with the recorded calls.
  request.mockImplementation(async () => sales);
  LMDashboard.install({
    customModules: [
      { type: 'Choice', module: Choice },
      { type: 'Rows', module: Rows },
      { type: 'PanelContainer', module: Panel },
    ],
  });
  host = document.createElement('div');
  // The test of dragging counts on this width: a canvas of 1920 is drawn at 1280 / 1920, two
  // thirds of its size.
  host.style.cssText = 'width: 1280px; height: 800px';
  document.body.append(host);
});
afterEach(() => {
  // This includes dashboards that a test has destroyed itself, so destroy has to bear a second
  // call. It runs before the host is removed, while the widgets still stand in the page.
  for (const dashboard of dashboards) dashboard.destroy();
  dashboards = [];
  host.remove();
  LMDashboard.install({});
  request.mockReset();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Mounts a dashboard without handing it a dataset list; that comes with the updateData of the
 * test. Options in more win over the request and the static path. The record is copied one level
 * deep, and the dashboard is noted for afterEach.
 */
function open(config: Partial<DashboardConfig>, more: object = {}): LMDashboard {
  const options = { biDataConfigWithData: request, staticPath, ...more };
  const dashboard = LMDashboard.create(host, { ...config }, { options });
  dashboards.push(dashboard);
  return dashboard;
}

/**
 * Throws while the widget isn't there. waitUntil ends at the first error, so a test that waits for
 * a widget to appear later checks dashboard.charts before it calls this.
 */
const textOf = (dashboard: LMDashboard, id: string) => dashboard.charts[id]!.controlEl.el.textContent;
const controlOf = (dashboard: LMDashboard, id: string) => dashboard.charts[id] as RuntimeWidget & Choice;
const askedWith = () => request.mock.calls.map(([{ params }]) => (params as { params: unknown[] }).params);

test.each(sampleDashboards.map(({ name, setting }) => [name, setting] as const))(
  '%s opens, and leaves nothing behind',
  async (_name, setting) => {
    const config = readSetting(setting);
    await expectNoLeaks(async () => {
      const dashboard = open(config);
      await dashboard.updateData(config.data.dataConfig);
      // This counts both ways: a report with widgets must ask for something, and one without any
      // must not ask at all.
      expect(request.mock.calls.length > 0).toBe(config.charts.length > 0);
      for (const { id, type } of config.charts) {
        const box = dashboard.placedWidget(id)!.targetEl.el;
        expect(box.isConnected, id).toBe(true);
        if (!dashboard.charts[id]) expect(box.textContent).toContain(type);
      }
      // Closed in the middle of its next load.
      const load = dashboard.updateData(config.data.dataConfig);
      dashboard.destroy();
      dashboard.destroy();
      // The load must still settle after its dashboard is gone. If it hung or failed, so would
      // this test.
      await load;
    });
  },
);

test('a row of widgets stays one on a low screen', () => {
  const { setting } = sampleDashboards.find(({ name }) => name === '销售总览')!;
  Object.assign(host.style, { width: '1000px', height: '300px' });
  const { charts } = open(readSetting(setting));
  const tops = ['revenue', 'count', 'quantity', 'customers'].map(
    (id) => charts[id]!.targetEl.el.getBoundingClientRect().top,
  );
  // A set keeps equal numbers once, so a single top means that none of the four widgets has moved
  // to another line.
  expect(new Set(tops).size).toBe(1);
});

test('widgets on one dataset ask once, and begin with what the controls hold', async () => {
  const dashboard = open({ charts: [choice('c', [{ id: 'a' }], '东'), rows('a'), rows('b')] });
  await dashboard.updateData([]);
  // The control narrows a and not b, and still one answer serves both: a filter of type 1 is
  // applied in the page to the shared rows.
  expect(request).toHaveBeenCalledTimes(1);
  expect([textOf(dashboard, 'a'), textOf(dashboard, 'b')]).toEqual(['东 4', '东 4, 南 2']);
});

test('a choice, a query and the clock never undo each other', async () => {
  // Both entries aim at the same widget: the first filters its rows by 区, the second sends the
  // chosen value along as parameter p.
  const scope = [{ id: 'a' }, { id: 'a', type: 2 as const, filed: 'p' }];
  const dashboard = open({
    charts: [choice('c', scope), choice('d', [{ id: 'a', filed: '城' }]), rows('a'), rows('b')],
  });
  await dashboard.updateData([], null, [{ name: 'given', value: 1 }]);
  const shown = () => textOf(dashboard, 'a');

  // Set silently, so it is the event of c that makes the page follow. The result has to obey both
  // controls: 东 and 沪 together leave the single row of 3.
  controlOf(dashboard, 'd').setCurrentValue('沪');
  controlOf(dashboard, 'c').choose('东');
  await vi.waitUntil(() => shown() === '东 3');
  expect(askedWith().at(-1)).toEqual([
    { name: 'p', value: '东' },
    { name: 'given', value: 1 },
  ]);

  // A refresh of a alone, with an empty list of parameters. Both choices have to survive it.
  await dashboard.updateData([], null, [], { a: dashboard.charts.a! }, 'refresh', 'refresh');
  expect(shown()).toBe('东 3');

  // The panel stands alone until a control is used again, and its parameters stay.
  dashboard.panelParamsSubmit([
    { name: '区', value: ['南'], type: 1, valueType: 3 },
    { name: 'year', value: 2026, type: 2 },
  ]);
  // The 南 of the panel and the 沪 that d holds would together leave no row of a. That a shows 南 2
  // means that the controls are set aside. b has no control at all and follows the panel just the
  // same.
  await vi.waitUntil(() => shown() === '南 2' && textOf(dashboard, 'b') === '南 2');
  controlOf(dashboard, 'd').choose('穗');
  // Before the panel was used, a request had two parameters, p and given. Now there are three, and
  // the year from the panel must be among them.
  await vi.waitUntil(() => askedWith().at(-1)?.length === 3);
  expect(askedWith().at(-1)).toContainEqual({ name: 'year', value: 2026 });
});

test('zero is a choice, and nothing is none', async () => {
  request.mockResolvedValue({
    columns: ['区', '额'],
    data: [
      [0, 5],
      [1, 7],
    ],
  });
  const scope = { id: 'a', filed: '区', data_type: 2 as const };
  const dashboard = open({ charts: [choice('c', [scope]), rows('a')] });
  await dashboard.updateData([]);
  // The steps have to stay in this order: neighbours differ in their text, so that no wait ends on
  // what the step before has drawn. 0 must filter although it is falsy; an empty text in a list
  // and null must not.
  for (const [value, text] of [
    [0, '0 5'],
    [[''], '0 5, 1 7'],
    [1, '1 7'],
    [null, '0 5, 1 7'],
  ] as const) {
    controlOf(dashboard, 'c').choose(value);
    await vi.waitUntil(() => textOf(dashboard, 'a') === text);
  }
});

test('the last of two quick choices counts, also when its answer comes first', async () => {
  // Type 2 makes the choice a request parameter, so each choice needs an answer of its own, and
  // two can be under way together.
  const dashboard = open({ charts: [choice('c', [{ id: 'a', type: 2, filed: 'p' }]), rows('a')] });
  await dashboard.updateData([]);
  const answers: ((rows: DataBlock) => void)[] = [];
  request.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  controlOf(dashboard, 'c').choose('东');
  await vi.waitUntil(() => answers.length === 1);
  controlOf(dashboard, 'c').choose('南');
  await vi.waitUntil(() => answers.length === 2);
  // A file that is wanted now has the new rows.
  const isWaiting = () => 'waiting' in dashboard.charts.a!.targetEl.el.dataset;
  expect(isWaiting()).toBe(true);
  // The text is read at the moment when answered settles, which shows that the new rows are drawn
  // by then and not merely received.
  const answered = dashboard.answered().then(() => textOf(dashboard, 'a'));
  answers[1]!({ ...sales, data: [['南', '穗', 2]] });
  expect([await answered, isWaiting()]).toEqual(['南 2', false]);
  // The answer to the first choice comes last, with the rows of both regions. Had it been taken,
  // the text would be 东 4, 南 2.
  answers[0]!(sales);
  // Time to take it, and to draw whatever the widget then holds.
  await inNextTask(() => {}).done;
  await dashboard.charts.a!.update(null);
  expect(textOf(dashboard, 'a')).toBe('南 2');
});

test('a dataset that fails leaves the rest alive, and a widget whose answer is late is not asked for again', async () => {
  request.mockImplementation(async ({ id }) => {
    if (id === 2) throw new Error('500');
    return sales;
  });
  // Dataset 2 belongs to b alone, whose clock runs each second. Its failure must not reach a, nor
  // leave a loading sign on either of them.
  const broken = rows('b', '区', { option: { dataConfig: { data_id: 2 } }, autoRefresh: { interval: 1 } });
  const dashboard = open({ charts: [rows('a'), broken], canvas: { controlLoadingAnimation: true } });
  await dashboard.updateData([]);
  expect(textOf(dashboard, 'a')).toBe('东 4, 南 2');
  for (const { targetEl } of Object.values(dashboard.charts)) {
    expect(getComputedStyle(targetEl.el.querySelector('.lmdashboard-chart_loading')!).display).toBe('none');
  }
  request.mockReset();
  // An answer that never comes. The reset before has set the count of calls to zero, so the first
  // call seen here is from the clock, and later ticks must not add another while it is open.
  request.mockReturnValue(new Promise(() => {}));
  await vi.waitUntil(() => request.mock.calls.length > 0);
  const ticks = vi.fn();
  dashboard.on('refresh', ticks);
  await vi.waitUntil(() => ticks.mock.calls.length > 1);
  expect(request).toHaveBeenCalledTimes(1);
});

test('a clicked value filters the linked widgets without a request, and a second click takes it back', async () => {
  // b is filtered by the clicked field itself, c by its 城 instead. No city is called 东, and such a
  // filter is dropped for c rather than emptying it.
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b', { chart: 'c', field: '城' }] }];
  const dashboard = open({ charts: [rows('a'), rows('b', '城'), rows('c')], relations });
  await dashboard.updateData([]);
  const heard: unknown[] = [];
  dashboard.on('linkageChange', ({ isClear, indexs }) => heard.push(isClear || indexs[0]!.value));
  // A plain click on a value that is already chosen clears the choice; one with isShown leaves it
  // as it is.
  const click = (more = {}) => dashboard.charts.a!.emitSelectData({ indexs: [{ name: '区', value: '东' }], ...more });
  click();
  click({ isShown: true }); // a carousel comes to the same mark
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 杭 1');
  // This one knows no such city.
  expect(textOf(dashboard, 'c')).toBe('东 4, 南 2');
  dashboard.refreshEvent();
  // One request is from the start and one from the refresh. The click has asked nothing, and its
  // choice must also hold for the new rows.
  await vi.waitUntil(() => request.mock.calls.length === 2);
  expect(textOf(dashboard, 'b')).toBe('沪 3, 杭 1');
  click();
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 穗 2, 杭 1');
  expect(heard).toEqual(['东', true]);
  expect(request).toHaveBeenCalledTimes(2);
});

test('what is chosen again in the selector bar of a widget still filters the linked ones', async () => {
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  // A field with the usage filter becomes a select in the bar of a, which the test reaches through
  // xSelect.
  const dimensions = ['城', { name: '区', type: 3 as const, usage: 'filter' as const }];
  const dashboard = open({ charts: [rows('a', '', { dimensions }), rows('b', '城')], relations });
  await dashboard.updateData([]);
  const [select] = (dashboard.charts.a as unknown as LMChart).xSelect.selects;
  // Unlike a click, the same value chosen once more isn't taken back: b must end up filtered, with
  // one label that names the choice and not two.
  for (const _ of ['once', 'again']) select!.trigger('change', { name: '东', value: '东' });
  expect(page.getByTitle('区: 东', { exact: true }).elements()).toHaveLength(1);
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 杭 1');
});

test('linked widgets follow all that a selector bar says, also when a click beside it was taken back', async () => {
  request.mockResolvedValue({
    columns: ['区', '年', '额'],
    data: [
      ['东', 25, 1],
      ['东', 26, 2],
      ['南', 26, 4],
    ],
  });
  const inBar = ['区', '年'].map((name) => ({ name, usage: 'filter' as const }));
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  const dashboard = open({ charts: [rows('a', '', { dimensions: ['额', ...inBar] }), rows('b')], relations });
  await dashboard.updateData([]);
  const a = dashboard.charts.a as unknown as LMChart;
  const choose = (place: number, value: unknown) =>
    a.xSelect.selects[place]!.trigger('change', { name: String(value), value });
  choose(0, '东');
  choose(1, 26);
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 2');
  const clicked = { name: '额', value: 4 };
  // The click on 4 stands in place of the bar: with 东 and 26 in force as well, no row would be
  // left, yet b shows 南 4. The same click again brings back what the bar says.
  a.emitSelectData({ indexs: [clicked] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '南 4');
  a.emitSelectData({ indexs: [clicked] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 2');
  // The bar gives up what newer rows lack.
  const newer = [
    ['东', 27, 5],
    ['东', 28, 6],
    ['南', 27, 7],
  ];
  request.mockResolvedValue({ columns: ['区', '年', '额'], data: newer });
  dashboard.refreshEvent();
  // Year 26 is gone and 东 is still there. Of its rows, 27 with 5 and 28 with 6, b shows the first
  // alone, so a year is still in force after the bar has given up 26.
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 5');
  await page.getByRole('button', { name: /区: 东/ }).click();
  // Taking the choice back in b ends all of it, the year too: 5 + 6 for 东 and 7 for 南.
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 11, 南 7');
});

test.each([
  ['yyyy年第q季度', '2025年第4季度', '10-09 1, 12-31 2'],
  ['MM-dd HH时', '12-31 23时', '12-31 2'],
])('a click on a date shown as %s leaves linked widgets all that it stands for', async (format, mark, left) => {
  const days = ['2025-10-09', '2025-12-31 23:59:30', '2026-01-01'];
  // The three days count 1, 2 and 3. The fourth quarter covers the first two, so a click on it has
  // to leave both in b, while 23时 of 12-31 covers the second alone.
  request.mockResolvedValue({ columns: ['日', '额'], data: days.map((day, place) => [day, place + 1]) });
  const by = (date: string) => ({ dimensions: [{ name: '日', field: '日', type: 1 as const, format: { date } }] });
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  const dashboard = open({ charts: [rows('a', '', by(format)), rows('b', '', by('MM-dd'))], relations });
  await dashboard.updateData([]);
  const { dataHandler, id } = dashboard.charts.a!;
  const [{ uuid }] = dataHandler.renderIndexs as [BoundField];
  // Raw and formatted cells of a column stand at the same index. The click sends the raw value
  // found at the place of the mark, not the formatted text.
  const value = dataHandler.getDataByColumn(uuid)[dataHandler.getFormatDataByColumn(uuid).indexOf(mark)];
  dashboard.charts.a!.emitSelectData({ id, indexs: [{ name: '日', value }] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === left);
  expect(page.getByTitle(`日: ${mark}`, { exact: true }).elements()).toHaveLength(1);
});

test('a widget names what narrows it, and the choice ends there, with a reset, or when its chart leaves the level', async () => {
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b', 'c'] }];
  const drilldown = { path: ['区', '城'] };
  const dashboard = open({ charts: [rows('a', '区', { drilldown }), rows('b', '城'), rows('c', '额')], relations });
  await dashboard.updateData([]);
  const a = dashboard.charts.a!;
  const heard: unknown[] = [];
  dashboard.on('linkageChange', ({ isClear, indexs }) => heard.push(isClear || indexs[0]!.value));
  const choose = async (name: string, value: string) => {
    a.emitSelectData({ indexs: [{ name, value }] });
    // There are two labels, one in b and one in c. Waiting for them makes sure that the choice has
    // arrived before the test ends it.
    await vi.waitUntil(() => page.getByTitle(`${name}: ${value}`, { exact: true }).elements().length === 2);
  };
  const shows = (text: string) => vi.waitUntil(() => textOf(dashboard, 'b') === text);
  const ended = () => shows('沪 3, 穗 2, 杭 1');
  await choose('区', '东');
  await shows('沪 3, 杭 1');
  await page.getByRole('button', { name: '区: 东' }).first().click();
  await ended();
  await choose('区', '东');
  // This choice belongs to the level of the regions, so going down must end it. In the same way,
  // going up must end the one made among the cities.
  a.drillDown({ name: '区', value: '东' });
  await ended();
  await choose('城', '杭');
  a.drillUp();
  await ended();
  await choose('区', '南');
  await dashboard.updateData([], null, [], undefined, 'reset', 'reset');
  await ended();
  expect(page.getByRole('button').elements()).toEqual([]);
  // Each choice is followed by exactly one clearing, whichever way it ended.
  expect(heard).toEqual(['东', true, '东', true, '杭', true, '南', true]);
});

test('a column that has got another name is still found by the charts and filters that were made before', async () => {
  // The dataset says that the column 区 is now called 区域. The rows come with the new name, while
  // the widgets, the control and the parameter still ask for the old one.
  const columns = [{ o_name: '区', name: '区域', valid: true }];
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) =>
    String(address).startsWith(staticPath) ? readFile(address, init) : Response.json({ columns }),
  );
  request.mockResolvedValue({ ...sales, columns: ['区域', '城', '额'] });
  // Without a default the panel filters nothing, so the texts show the work of the control alone.
  const param = { ...askedRegion, defaultValue: undefined };
  const dashboard = open({
    charts: [choice('c', [{ id: 'b' }], '南'), rows('a'), rows('b', '城')],
    paramsConfig: { panelStyles: { isOpen: true, queryStyle: '1' }, paramsManagement: { paramsConfig: [param] } },
  });
  await dashboard.updateData([{ id: 1, name: '单', type: 2 }]);
  expect([textOf(dashboard, 'a'), textOf(dashboard, 'b')]).toEqual(['东 4, 南 2', '穗 2']);
  await expect.element(page.getByRole('radio', { name: '南' })).toBeVisible();
});

test('rows don’t wait for ever for the columns of their dataset, which count once they come, and a refresh asks again', async () => {
  const answers: ((answer: Response) => void)[] = [];
  vi.stubGlobal('fetch', (address: string, init: RequestInit) =>
    String(address).startsWith(staticPath)
      ? readFile(address, init)
      : new Promise<Response>((resolve) => answers.push(resolve)),
  );
  request.mockResolvedValue({ ...sales, columns: ['区域', '城', '额'] });
  const dashboard = open({ charts: [rows('a', '城'), rows('b')] });
  await dashboard.updateData([{ id: 1, name: '单', type: 2 }]);
  // a uses no renamed column and shows its rows although the question for the columns is still
  // open.
  expect([textOf(dashboard, 'a'), answers.length]).toEqual(['沪 3, 穗 2, 杭 1', 1]);
  dashboard.refreshEvent();
  await vi.waitUntil(() => answers.length === 2);
  // The first question is answered after the second was asked, and its names still count: b finds
  // 区 in the column 区域.
  answers[0]!(Response.json({ columns: [{ o_name: '区', name: '区域', valid: true }] }));
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4, 南 2');
});

test('where nobody has named targets, a clicked value filters all charts that know its field', async () => {
  const links = { interactions: { click: { dataPoint: 'crossFilter' } } } as const;
  const dashboard = open({ charts: [rows('a', '区', links), rows('b', '城'), rows('c')] });
  await dashboard.updateData([]);
  dashboard.charts.a!.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 杭 1' && textOf(dashboard, 'c') === '东 4');
  expect(textOf(dashboard, 'a')).toBe('东 4, 南 2');
});

test('in an analysis, a click may only tell a title what was chosen', async () => {
  const links = { interactions: { click: { dataPoint: 'crossFilter' } }, extensions: { adHocSource: { pageId: 'p' } } };
  const dashboard = open({ charts: [rows('a', '区', links), rows('b', '城')] });
  await dashboard.updateData([]);
  const heard = vi.fn();
  dashboard.on('linkageChange', heard);
  dashboard.charts.a!.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
  // Nothing is expected to change, so there is no text to wait for. The test lets the page come to
  // rest and then checks that b has stayed whole.
  await untilIdle();
  expect(heard).toHaveBeenCalledOnce();
  expect(textOf(dashboard, 'b')).toBe('沪 3, 穗 2, 杭 1');
});

test('a choice filters also rows that are there and not yet drawn', async () => {
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  const dashboard = open({ charts: [rows('a'), rows('b')], relations });
  const { a, b } = dashboard.charts;
  // The replacement works once, and its inner call reaches the real update. The click is sent
  // after b has been given its rows and before the drawing is awaited, which is the moment in
  // question.
  vi.spyOn(b!, 'update').mockImplementationOnce((...rows) => {
    const drawn = b!.update(...rows);
    a!.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
    return drawn;
  });
  await dashboard.updateData([]);
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4');
});

test('a clicked value that a control has filtered away empties nothing', async () => {
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  const charts = [choice('c', [{ id: 'a' }, { id: 'b' }]), rows('a'), rows('b', '城')];
  const dashboard = open({ charts, relations });
  await dashboard.updateData([]);
  dashboard.charts.a!.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 杭 1');
  controlOf(dashboard, 'c').choose('南');
  // 东 from the click and 南 from the control together match no row. The control wins, and b shows 穗
  // 2 instead of nothing.
  await vi.waitUntil(() => textOf(dashboard, 'b') === '穗 2');
});

test('a widget whose dataset is taken out has no rows of before', async () => {
  // The rows are part of the dataset itself, which the widget finds by name. Taking the dataset
  // out of the list must clear the text and uncover the error, and bringing it back must undo
  // both.
  const typed = { name: '目标', type: 1 as const, response_data: [{ 区: '东', 额: 4 }] };
  const dashboard = open({ charts: [rows('a', '区', { option: { dataConfig: { data_name: '目标' } } })] });
  await dashboard.updateData([typed]);
  const { errorContainer } = dashboard.charts.a!;
  expect([textOf(dashboard, 'a'), errorContainer.el.style.display]).toEqual(['东 4', 'none']);
  await dashboard.updateData([]);
  expect([textOf(dashboard, 'a'), errorContainer.el.style.display]).toEqual(['', '']);
  await dashboard.updateData([typed]);
  expect([textOf(dashboard, 'a'), errorContainer.el.style.display]).toEqual(['东 4', 'none']);
});

test('rows that do not come are missed, unless those of the same question are there, which tell their age', async () => {
  const told = () => document.querySelectorAll('.lm-message-notice').length;
  request.mockImplementation(async ({ id }) => {
    if (id === 2) throw new Error('500');
    return sales;
  });
  const dashboard = open({
    charts: [choice('c', [{ id: 'a' }]), rows('a'), rows('b', '区', { option: { dataConfig: { data_id: 2 } } })],
  });
  // offsetParent is null while an element or an ancestor of it isn't displayed, so this tells
  // whether the error can be seen.
  const isMissed = (id: string) => dashboard.charts[id]!.errorContainer.el.offsetParent !== null;
  const ageOf = (id: string) => dashboard.charts[id]!.targetEl.el.dataset.asOf;
  await dashboard.updateData([]);
  expect([isMissed('a'), isMissed('b'), told()]).toEqual([false, true, 0]);
  // What is clicked elsewhere can't filter rows that aren't there.
  dashboard.charts.a!.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
  request.mockRejectedValue(new Error('500'));
  dashboard.refreshEvent();
  // The whole failed refresh gives a single notice. a keeps its rows, since the question is the
  // same, and shows their time; b never had any.
  await vi.waitUntil(() => told() === 1);
  expect([textOf(dashboard, 'a'), ageOf('a'), isMissed('b')]).toEqual([
    '东 4, 南 2',
    expect.stringMatching(/^Data as of \d\d:\d\d$/),
    true,
  ]);
  // Another choice is another question. The old rows would be a wrong answer to it, so a gives up
  // both the rows and their age.
  controlOf(dashboard, 'c').choose('南');
  await vi.waitUntil(() => isMissed('a'));
  expect([dashboard.charts.a!.getData().data, ageOf('a')]).toEqual([[], undefined]);
  // Who lacks the right to them need not try again, nor anybody where they are gone.
  for (const [status, text] of [
    [404, 'The data sheet was deleted'],
    [403, 'You may not see these data'],
  ] as const) {
    request.mockImplementation(async ({ id }) => {
      if (id === 2) throw Object.assign(new Error(String(status)), { response: { status } });
      return sales;
    });
    dashboard.readLost();
    await vi.waitUntil(() => dashboard.charts.b!.errorContainer.el.textContent?.includes(text));
  }
  // readLost has asked for a again as well, and the choice made while its rows were missing
  // applies to them.
  await vi.waitUntil(() => textOf(dashboard, 'a') === '南 2');
  request.mockResolvedValue(sales);
  dashboard.readLost();
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4, 南 2');
  expect([isMissed('a'), isMissed('b')]).toEqual([false, false]);
  request.mockClear();
  dashboard.readLost();
  expect(request).not.toHaveBeenCalled();
});

test('two dashboards with the same widgets leave each other alone, and a reset brings the defaults back', async () => {
  const config = { charts: [choice('c', [{ id: 'a' }], '东'), rows('a')] };
  const [one, other] = [open(config), open(config)];
  await Promise.all([one.updateData([]), other.updateData([])]);
  controlOf(one, 'c').choose('南');
  await vi.waitUntil(() => textOf(one, 'a') === '南 2');
  // Both dashboards hold a control c and a chart a. The event has to work in the one whose control
  // sent it and leave the other at its default.
  expect(textOf(other, 'a')).toBe('东 4');
  publishEvent(SEARCH_EVENT, 'reset', one.charts.c!);
  await vi.waitUntil(() => textOf(one, 'a') === '东 4');
});

test('an update keeps the widgets that stay, and one without widgets removes all', async () => {
  const dashboard = open({ charts: [rows('a'), rows('b'), widget('x', 'Nobody')] });
  await dashboard.updateData([]);
  const { b } = dashboard.charts;
  dashboard.update({ charts: [rows('b')] });
  expect(dashboard.charts).toEqual({ b });
  expect(dashboard.mainEl.el.childElementCount).toBe(1);
  dashboard.update({ charts: [] });
  expect(dashboard.mainEl.el.childElementCount).toBe(0);
});

test('an update takes away what the new record lacks and brings new widgets their rows, so that edits can be undone', async () => {
  const [plain, dressed] = [
    rows('a'),
    rows('a', '城', { chartConfig: { grid: { top: 9 } }, container: { padding: 1 } }),
  ];
  const at = (zIndex: number) => ({ mode: 'free' as const, items: { a: { x: 1, zIndex } } });
  const dashboard = open({ charts: [plain], layout: at(2) });
  await dashboard.updateData([]);
  const { a } = dashboard.charts;
  // The whole option and layout become one text, so that anything left over from the dressed
  // record, such as the grid or the padding, makes the two differ.
  const state = () => JSON.stringify([a!.getOption(), a!.getLayout()]);
  const before = state();
  dashboard.update({ charts: [dressed], layout: at(5) });
  expect(a!.getLayout().zIndex).toBe('5');
  expect(a!.getOption()).toMatchObject({ chartConfig: { grid: { top: 9 } } });
  dashboard.update({ charts: [plain], layout: at(2) });
  expect(state()).toBe(before);
  expect(dashboard.charts.a).toBe(a);
  // There is no updateData here: the update itself has to get the rows for b.
  dashboard.update({ charts: [plain, rows('b')] });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4, 南 2');
  request.mockResolvedValue({ columns: ['区', '额'], data: [['西', 9]] });
  dashboard.update({ charts: [{ ...plain, option: { dataConfig: { data_id: 2 } } }, rows('b')] });
  await vi.waitUntil(() => textOf(dashboard, 'a') === '西 9');
  // The mock answers any dataset with 西 9 by now. That b still shows its rows of before means that
  // the edit brought new ones to a alone.
  expect(textOf(dashboard, 'b')).toBe('东 4, 南 2');
  // Rows of another dataset are no answer.
  request.mockRejectedValue(new Error('500'));
  dashboard.update({ charts: [{ ...plain, option: { dataConfig: { data_id: 3 } } }, rows('b')] });
  await vi.waitUntil(() => a!.errorContainer.el.offsetParent !== null);
  expect(a!.getData().data).toEqual([]);
});

test('rows that were saved with a dashboard or a widget show where no dataset has others', async () => {
  const old = (id: string, data: unknown) => ({
    id,
    type: 'Rows',
    option: { dataConfig: { indexs: [{ name: '区' }], columns: [{ name: '额' }] }, data },
  });
  // Two forms of saved rows are read: records by column name, and a block of columns and data.
  // Neither widget names a dataset.
  const saved = readSetting({
    config: {
      layout: {},
      child: [old('list', [{ 区: '北', 额: 4 }]), old('block', { columns: ['区', '额'], data: [['东', 1]] })],
    },
  });
  const older = open(saved);
  await older.updateData([]);
  await vi.waitUntil(() => textOf(older, 'list') === '北 4' && textOf(older, 'block') === '东 1');
  older.destroy();

  const binding = { option: { dataConfig: { data_name: '存' } } };
  const dataSources = { 存: { columns: ['区', '额'], rows: [['西', 5]] } };
  const dashboard = open({ charts: [rows('a', '区', binding)], dataSources } as never);
  await dashboard.updateData([]);
  expect(textOf(dashboard, 'a')).toBe('西 5');
});

test('an edit draws nothing but its own widget, unless others were changed beside the record', async () => {
  const visualTheme = { version: 1 as const, presetId: 'deep-sea', overrides: {} };
  const saved = readSetting({ version: 2, appearanceVersion: 2, visualTheme, charts: [rows('a'), rows('b')] });
  const dashboard = open(saved);
  await dashboard.updateData([]);
  const { a } = dashboard.charts;
  const drawn = vi.spyOn(a!, 'render');
  // The clone has no object in common with the saved record. The dashboard has to compare
  // contents, or it would draw a as well.
  const edited = structuredClone({ ...saved, charts: [rows('a'), rows('b', '城')] });
  dashboard.update(edited);
  await vi.waitUntil(() => textOf(dashboard, 'b') === '沪 3, 穗 2, 杭 1');
  expect(drawn).not.toHaveBeenCalled();
  // a is changed directly, past the record. The same record once more must then bring it back,
  // though nothing in that record is new.
  await a!.update({ dimensions: ['城'] });
  dashboard.update(edited);
  await vi.waitUntil(() => textOf(dashboard, 'a') === '东 4, 南 2');
});

test('texts of charts can be read on the ground that an edit gives to the page', async () => {
  const bar = widget('a', 'Bar', { dimensions: ['区'], measures: ['额'], option: { dataConfig: { data_id: 1 } } });
  const dashboard = open({ canvas: { style: { background: '#ffffff' } }, charts: [bar] });
  await dashboard.updateData([]);
  const brightness = () => {
    // The label is looked up among the shapes that the drawing holds. The red part of its fill,
    // from 0 to 255, stands for brightness: low on a white ground, high on a black one.
    const drawn = (dashboard.charts.a as LibraryChart).drawing!.getZr().storage.getDisplayList(true);
    return new LmColor(String(drawn.find(({ style }) => style.text === '东')?.style.fill)).toRgb().r;
  };
  expect(brightness()).toBeLessThan(128);
  dashboard.update({ canvas: { style: { background: '#000000' } }, charts: [bar], layout: {} } as never);
  await expect.poll(brightness).toBeGreaterThan(128);
});

test('charts follow the edits of what filters them', async () => {
  const dashboard = open({ charts: [rows('a')] });
  await dashboard.updateData([]);
  const shows = (text: string) => vi.waitUntil(() => textOf(dashboard, 'a') === text);
  dashboard.update({ charts: [choice('c', [{ id: 'a' }], '东'), rows('a')] });
  await shows('东 4');
  dashboard.update({ charts: [choice('c', [{ id: 'a', filed: '城' }], '沪'), rows('a')] });
  // Choice takes its first value only while nothing is chosen, and c already holds 东. The new
  // default therefore doesn't replace it, and the test has to choose 沪 itself.
  controlOf(dashboard, 'c').choose('沪');
  await shows('东 3');
  dashboard.deleteChartsChild('c');
  await shows('东 4, 南 2');
  const binding = { data_id: 1, preview_row: 1 } as object;
  dashboard.update({ charts: [rows('a', '区', { option: { dataConfig: binding } })] });
  // The edit adds only preview_row to the binding. That must lead to a new request, which carries
  // the number as row.
  await vi.waitUntil(() => (request.mock.lastCall![0].params as { row: number }).row === 1);
});

test('older tabs follow the edits of their widgets, and a page that loses its theme all its own', async () => {
  const tabs = (id: string, ...childs: string[]) =>
    widget(id, 'Tabs', {
      option: { config: { childs: childs.map((id) => ({ ...rows(id), label: 'x' })) } },
      chartConfig: { tabConfig: { content: [{ type: 'x', title: 'X' }] } } as never,
    });
  const saved = readSetting({ version: 2, charts: [tabs('t', 'one')], theme: { mode: 'dark' } });
  const dashboard = open(saved);
  await dashboard.updateData([]);
  const theme = { version: 1 as const, presetId: 'deep-sea', overrides: {} };
  dashboard.update({
    ...saved,
    theme: undefined,
    appearanceVersion: 2,
    visualTheme: theme,
    charts: [tabs('t', 'two')],
  });
  await vi.waitUntil(() => dashboard.charts.two && textOf(dashboard, 'two') === '东 4, 南 2');
  expect(Object.keys(dashboard.charts)).toEqual(['t', 'two']);
  dashboard.update(saved);
  await vi.waitUntil(() => dashboard.charts.one && textOf(dashboard, 'one') === '东 4, 南 2');
  expect([dashboard.themeRuntime, dashboard.reportConfig.theme]).toEqual([undefined, { mode: 'dark' }]);
  // Single parts leave the others alone.
  dashboard.update({ relations: [{ type: 'crossFilter', source: 'one', targets: [] }] });
  expect(dashboard.reportConfig).toMatchObject({ theme: { mode: 'dark' }, child: [{ id: 't' }] });
  // The host is shared, and the count below looks at everything in it, so this dashboard has to go
  // first.
  dashboard.destroy();

  // A copy has widgets of the same ids, and so may the page itself.
  const copied = open({ charts: [tabs('t', 'one'), tabs('copy', 'one'), rows('one')] });
  await copied.updateData([]);
  // dashboard.charts has one entry for an id and can't show three. The elements are therefore
  // found in the page, and each must have its rows.
  const shown = [...host.querySelectorAll('.lmdashboard-chart_item')].filter(({ id }) => id === 'one');
  await vi.waitUntil(() => shown.map((own) => own.textContent).join() === Array(3).fill('东 4, 南 2').join());
});

test('a host answers for its own widgets, with the filters in force', async () => {
  // Undefined means that the host leaves b to the usual request.
  const widgetData = vi.fn((saved: ChartOptionV2) => (saved.id === 'a' ? Promise.resolve(sales) : undefined));
  const dashboard = open(
    { charts: [choice('c', [{ id: 'a' }, { id: 'b' }], '东'), rows('a'), rows('b')] },
    { widgetData },
  );
  await dashboard.updateData([]);
  // The rows from the host are shown as they came, even with 东 in force: the filter is handed to
  // the host as the second argument instead. b is filtered in the page.
  expect([textOf(dashboard, 'a'), textOf(dashboard, 'b')]).toEqual(['东 4, 南 2', '东 4']);
  expect(widgetData.mock.calls.find(([{ id }]) => id === 'a')?.at(1)).toMatchObject([{ type: 1, filed: '区' }]);
});

test('what is chosen in one widget is part of the question of others, until it is taken back', async () => {
  const widgetData = vi.fn<WidgetData>(async (_widget, filters) => ({
    ...sales,
    data: sales.data.filter(([region]) => filters.every(({ conditions }) => conditions[0]!.value === region)),
  }));
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b', { chart: 'c', field: '区域' }] }];
  const dashboard = open({ charts: [rows('a'), rows('b'), rows('c'), rows('d')], relations }, { widgetData });
  await dashboard.updateData([]);
  // Gives what was asked because of this click: earlier calls are forgotten first, and answered
  // waits until the new ones are done.
  const click = async () => {
    widgetData.mockClear();
    // The two names differ on purpose: b is asked with the realname 区 and not with 地区, and c with
    // the field that its relation names.
    dashboard.charts.a!.emitSelectData({ indexs: [{ name: '地区', realname: '区', value: '东', type: 3 } as never] });
    await dashboard.answered();
    return widgetData.mock.calls.map(([{ id }, [filter]]) => [id, filter?.filed, filter?.conditions]);
  };
  expect(await click()).toEqual([
    ['b', '区', [{ value: '东', search_type: 1 }]],
    ['c', '区域', [{ value: '东', search_type: 1 }]],
  ]);
  expect([textOf(dashboard, 'a'), textOf(dashboard, 'b')]).toEqual(['东 4, 南 2', '东 4']);
  widgetData.mockClear();
  dashboard.update({ relations: [] });
  await dashboard.answered();
  expect([widgetData.mock.calls.length, textOf(dashboard, 'b')]).toEqual([2, '东 4, 南 2']);
  dashboard.update({ relations });
  await dashboard.answered();
  // The choice was still held while the relations were away. This click on the same value takes it
  // back, so both widgets ask without a filter.
  expect(await click()).toEqual([
    ['b', undefined, undefined],
    ['c', undefined, undefined],
  ]);
});

test('widgets of an analysis follow a selector bar that gives up what a control leaves no rows of', async () => {
  const widgetData: WidgetData = async (_widget, filters) => ({
    ...sales,
    data: sales.data.filter((row) =>
      filters.every(({ filed, conditions }) => conditions[0]!.value === row[sales.columns.indexOf(filed)]),
    ),
  });
  const relations = [{ type: 'crossFilter' as const, source: 'a', targets: ['b'] }];
  const scope = ['a', 'b'].map((id) => ({ id, filed: '城' }));
  const dimensions = ['城', { name: '区', usage: 'filter' as const }];
  const charts = [choice('c', scope), rows('a', '', { dimensions }), rows('b')];
  const dashboard = open({ charts, relations }, { widgetData });
  await dashboard.updateData([]);
  (dashboard.charts.a as unknown as LMChart).xSelect.selects[0]!.trigger('change', { name: '东', value: '东' });
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4');
  controlOf(dashboard, 'c').choose('穗');
  // 穗 leaves only a row of 南, so the bar of a can't keep 东. If it did, b would ask for 东 and 穗
  // together and get nothing.
  await vi.waitUntil(() => textOf(dashboard, 'b') === '南 2');
});

test('a widget of an analysis asks when its fields change, not when its looks do, and keeps no rows of other fields', async () => {
  const widgetData = vi.fn<() => Promise<DataBlock>>(async () => sales);
  const asking = (question: string, title = '') => ({
    charts: [{ ...rows('a'), extensions: { adHocSource: { question } }, container: { title: { text: title } } }],
  });
  const dashboard = open(asking('sum'), { widgetData });
  await dashboard.updateData([]);
  // A new title changes the look and not the question, so the count of calls stays at one.
  dashboard.update(asking('sum', '销售'));
  await dashboard.answered();
  expect(widgetData).toHaveBeenCalledTimes(1);
  widgetData.mockRejectedValue(new CannotAsk('the dataset is gone'));
  dashboard.update(asking('mean'));
  await dashboard.answered();
  expect(widgetData).toHaveBeenCalledTimes(2);
  // Rows fetched for the sum must not stand under a question for the mean, even when the new
  // question fails.
  expect(dashboard.charts.a!.getData().data).toEqual([]);
  expect(host.textContent).toContain('the dataset is gone');
});

test('a dragged widget stays under the pointer, into a container and out again, on a scaled and scrolled page', async () => {
  // a lies over p from the start, 50 from its left and 100 from its top, without belonging to it.
  const items = { a: { x: 100, y: 1500, width: 200, height: 100 }, p: { x: 50, y: 1400, width: 800, height: 500 } };
  const dashboard = open({
    charts: [rows('a'), widget('p', 'PanelContainer')],
    canvas: { width: 1920, height: 2160, singleHeight: 1080, scaling: 'keepRatio' },
    layout: { mode: 'free', items },
  });
  // Containers take their widgets in once they have started.
  await inNextTask(() => {}).done;
  const { el } = dashboard.charts.a!.targetEl;
  // Scrolling makes places in the window differ from places on the canvas, which the conversion
  // has to allow for.
  el.scrollIntoView();
  const place = () => {
    const { left, top, width } = el.getBoundingClientRect();
    return [left, top, width].map(Math.round);
  };
  const [before, middle] = [place(), el.getBoundingClientRect()];
  // 200 * 2 / 3 is about 133, and a precision of -1 allows a difference below 5.
  expect(middle.width).toBeCloseTo(200 * (1280 / 1920), -1);
  expect(dashboard.findLayoutContainerAtPoint('a', middle.x + 5, middle.y + 5)).toBe('p');
  expect(dashboard.moveChartToLayoutContainerAtPoint('a', middle.x + 5, middle.y + 5)).toBe(true);
  expect([dashboard.getLayoutItems().a!.parentId, place()]).toEqual(['p', before]);
  expect(dashboard.reportConfig.layout.a).toMatchObject({ parentId: 'p', slotId: 'content' });
  expect(dashboard.setChartLayoutParent('a', null)).toBe(true);
  // Coming out gives the very numbers of the start, with no rounding left over from the way in and
  // back, and no parentId.
  expect([dashboard.getLayoutItems().a, place()]).toEqual([items.a, before]);

  // A container that goes leaves what nobody deleted where it was.
  dashboard.setChartLayoutParent('a', 'p');
  dashboard.deleteChartsChild('p');
  expect([dashboard.charts.a!.targetEl.el.isConnected, Object.keys(dashboard.getLayoutItems())]).toEqual([true, ['a']]);
});

test('a designer scales the page itself, and its drawings follow', async () => {
  const layout = { mode: 'free' as const, items: { a: { width: 200, height: 100 } } };
  const dashboard = open({ charts: [rows('a')], layout, useType: 'isDesigner' } as never);
  const { a } = dashboard.charts;
  const fitted = new Promise<number>((resolve) => {
    // The width is measured when resize is called. It is 100 only if that happens after the
    // transform below; a call from within setScalen would find 200.
    a!.resize = () => resolve(a!.targetEl.el.getBoundingClientRect().width);
  });
  dashboard.setScalen(0.5);
  host.style.transform = 'scale(0.5)';
  expect(await fitted).toBe(100);
});

test.each(['isDesigner', undefined])(
  'what an author has hidden filters unseen, in a designer too (%s)',
  async (useType) => {
    const hidden = { id: 'c', type: 'Choice', c_type: 1 as const, chartShow: false, chartLock: false };
    const shown = { id: 'a', type: 'Rows', c_type: 1 as const, chartShow: true, chartLock: false };
    const charts = [choice('c', [{ id: 'a' }], '南'), rows('a')];
    const dashboard = open({ charts, controlLayer: [hidden, shown], useType } as never);
    await dashboard.updateData([]);
    // The control isn't displayed, so its offsetParent is null, while its 南 still filters a.
    expect([dashboard.charts.c!.targetEl.el.offsetParent, textOf(dashboard, 'a')]).toEqual([null, '南 2']);
  },
);

test('clicks lead to the addresses of their author with the clicked values, or let the page find the report', () => {
  const openAddress = vi.fn();
  // biome-ignore lint/suspicious/noTemplateCurlyInString: places for clicked values, as authors write them
  const target = { url: '/r?区=${区}&x=${x.[}', target: '_self' };
  const relations = [{ type: 'drillthrough' as const, source: 'a', target }];
  const dashboard = open({ charts: [rows('a')], relations }, { openAddress });
  // The value holds $&, which a text replacement would read as the match, and one name holds
  // characters with a meaning in patterns. Both have to be taken literally.
  const data = {
    id: 'a',
    indexs: [
      { name: '区', value: '华东$&' },
      { name: 'x.[', value: 1 },
    ],
  };
  dashboard.penetrateManager.penetrate(data, { eventType: 3 });
  // An address in the event goes before that of the relation, and its target falls back to _blank.
  dashboard.penetrateManager.penetrate(data, { eventType: 3, url: '/own' });
  expect(openAddress.mock.calls).toEqual([
    [`/r?区=${encodeURIComponent('华东$&')}&x=1`, '_self'],
    ['/own', '_blank'],
  ]);
  // An hour is clicked as its first and last minute. An address on the same site gets both ends,
  // one on another host only the beginning.
  const hour = '2026-01-05 10:00,2026-01-05 10:59';
  const placed = (address: string) => {
    const event = { eventType: 3, url: `${address}?\${日}` };
    dashboard.penetrateManager.penetrate({ id: 'a', indexs: [{ name: '日', value: hour }] }, event);
    return openAddress.mock.lastCall![0];
  };
  expect(placed('/r')).toBe(`/r?${encodeURIComponent(hour)}`);
  expect(placed('https://oa.example/')).toBe('https://oa.example/?2026-01-05%2010%3A00');
  const asked = vi.fn();
  dashboard.on('_penetrate', asked);
  // With an empty address the page is told instead: it hears which report is meant and gets the
  // clicked values.
  dashboard.penetrateManager.penetrate(data, { eventType: 3, url: '', content: { reportId: 9 } });
  expect(asked).toHaveBeenCalledWith({ content: { reportId: 9 }, values: data.indexs });
});

test('a dashboard that waits for its query offers the options first, and then keeps what was asked', async () => {
  const panelStyles = { isOpen: true, queryStyle: '1', initLoad: false, buttonName: '开始' };
  const paramsConfig = { panelStyles, paramsManagement: { paramsConfig: [askedRegion] } };
  const sources = [{ id: 1, name: '单', type: 2 }];
  const waiting = open({ charts: [rows('a')], paramsConfig });
  await waiting.updateData(sources);
  // Even a second load must not fill the chart before the button is pressed, though the panel
  // already offers its regions.
  await waiting.updateData(sources);
  expect(textOf(waiting, 'a')).toBe('');
  await userEvent.click(page.getByRole('radio', { name: '南' }));
  await userEvent.click(page.getByRole('button', { name: '开始' }));
  await vi.waitUntil(() => textOf(waiting, 'a') === '南 2');
  await waiting.updateData(sources);
  await userEvent.click(page.getByRole('radio', { name: '东' })); // nobody has asked for it yet
  // Here three things are kept apart: the rows and askedValues follow the last press of the
  // button, and getRuntimeParams tells what the panel shows now.
  expect([textOf(waiting, 'a'), waiting.askedValues, await waiting.getRuntimeParams()]).toMatchObject([
    '南 2',
    [{ name: '区', value: '南' }],
    [{ name: '区', value: '东' }],
  ]);
  // The locators search the whole page, so the panel of one dashboard has to be gone before the
  // next one opens.
  waiting.destroy();

  // The search button of the canvas asks, too.
  const searched = open({ charts: [rows('a')], paramsConfig });
  await searched.updateData(sources);
  publishEvent(SEARCH_EVENT, 'search', searched.charts.a!);
  await vi.waitUntil(() => textOf(searched, 'a') === '东 4, 南 2');
  searched.destroy();

  const eager = open({
    charts: [rows('a')],
    paramsConfig: { ...paramsConfig, panelStyles: { ...panelStyles, initLoad: true } },
  });
  await eager.updateData(sources);
  // With initLoad the default region of the panel counts from the first load, hence 东 alone.
  expect([textOf(eager, 'a'), await eager.getRuntimeParams()]).toMatchObject(['东 4', [{ name: '区' }]]);
  eager.destroy();

  request.mockRejectedValue(new Error('500'));
  const unlucky = open({
    charts: [choice('c', [{ id: 'a', filed: '城' }]), rows('a')],
    paramsConfig: { ...paramsConfig, panelStyles: { ...panelStyles, initLoad: true } },
  });
  await unlucky.updateData(sources);
  // The options come from the same failing source, so the panel has no radio buttons yet.
  expect(page.getByRole('radio').elements()).toHaveLength(0);
  request.mockClear();
  controlOf(unlucky, 'c').choose('杭');
  await vi.waitUntil(() => request.mock.calls.length > 0);
  await unlucky.answered();
  request.mockResolvedValue(sales);
  unlucky.readLost();
  // The sheet gives two options, 东 and 南. The default 东 and the 杭 chosen during the failure then
  // leave the row of 1.
  await vi.waitUntil(() => page.getByRole('radio').elements().length === 2);
  await unlucky.answered();
  // What was chosen meanwhile still counts.
  expect(textOf(unlucky, 'a')).toBe('东 1');
});

test('records with gaps open as far as they go', async () => {
  const broken = {
    charts: [null, { type: 'Rows' }, rows(7 as never), { id: 'n' }, rows('a'), { ...rows('x'), dimensions: 'x' }],
    layout: { items: { a: null, 7: { x: 'left', width: '50%', parentId: 7 } } },
    relations: [null, { type: 'crossFilter' }, 'text'],
    canvas: { width: '1366px', style: null },
    controlLayer: { id: 1 },
    paramsConfig: null,
    theme: null,
    visualTheme: null,
    watermark: 'text',
  };
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const dashboard = open(broken as never);
  await dashboard.updateData([{ id: 1, name: 'a', type: 2 }]);
  // The number 7 serves as an id and is found under its text form. Entries that are null or lack
  // an id must not stop the others.
  expect([textOf(dashboard, 'a'), textOf(dashboard, '7')]).toEqual(['东 4, 南 2', '东 4, 南 2']);
  const clicked = vi.fn();
  dashboard.on('clickChart', clicked);
  dashboard.charts.a!.controlEl.el.click();
  expect(clicked).toHaveBeenCalledWith(dashboard.charts.a);
  // Input without any usable setting must throw neither on creation nor on destroy.
  for (const input of [undefined, null, 'text', [], {}]) new LMDashboard(host, input).destroy();
});

test('charts wait for the controls that drive them, but not for one that is gone', async () => {
  const options = { dimensions: ['区'], option: { dataConfig: { data_id: 2 } } };
  // Dataset 2 never answers, and late depends on it, so a is held back. b has no control and
  // doesn't wait.
  request.mockImplementation(({ id }) => (id === 2 ? new Promise(() => {}) : Promise.resolve(sales)));
  const late = { ...choice('late', [{ id: 'a' }]), ...options };
  const dashboard = open({ charts: [late, choice('c', [{ id: 'a' }], '南'), rows('a'), rows('b')] });
  const loaded = dashboard.updateData([]);
  await vi.waitUntil(() => textOf(dashboard, 'b') === '东 4, 南 2');
  expect(textOf(dashboard, 'a')).toBe('');
  // Removing the control must release a and let the pending updateData end. c still filters, hence
  // 南 2.
  dashboard.deleteChartsChild('late');
  await loaded;
  expect(textOf(dashboard, 'a')).toBe('南 2');
});

test('a container whose type is not there yet keeps what belongs to it', () => {
  const items = { p: { x: 10, y: 20 }, a: { x: 1, y: 2, parentId: 'p', slotId: 'content' }, b: { parentId: 'gone' } };
  const charts = [widget('p', 'OwnBox'), rows('a'), rows('b')];
  const dashboard = open({ charts, layout: { mode: 'free', items }, canvas: { scaling: 'keepRatio' } });
  expect(dashboard.getLayoutItems()).toMatchObject({ a: { parentId: 'p', slotId: 'content' } });
  // b names a parent that isn't among the widgets, so the link is dropped. p is a widget, though
  // its type has no class, and a stays with it.
  expect(dashboard.getLayoutItems().b).toEqual({});
  // The place of a counts from that of p: 10 + 1 and 20 + 2.
  expect(dashboard.charts.a!.targetEl.el.style.transform).toBe('translate(11px, 22px)');
});

test('a theme reaches all widgets at once, also one that comes to an old page, and their choices stay', async () => {
  const dashboard = open({ charts: [choice('c', [{ id: 'a' }]), rows('a')] });
  await dashboard.updateData([]);
  const dress = (presetId: string) => ({ version: 1 as const, presetId, overrides: {} });
  dashboard.update({ charts: dashboard.v2Charts, appearanceVersion: 2, visualTheme: dress('deep-sea') }, [{}]);
  await vi.waitUntil(() => textOf(dashboard, 'a') === '东 4, 南 2');
  controlOf(dashboard, 'c').choose('南');
  await vi.waitUntil(() => textOf(dashboard, 'a') === '南 2');
  const { a } = dashboard.charts;
  const colour = () => getComputedStyle(a!.rootEl.el).borderColor;
  const before = colour();
  dashboard.themeRuntime!.setVisualTheme(dress('warm-paper'));
  // There is no wait in between: the new colour must be there when setVisualTheme returns.
  expect(colour()).not.toBe(before);
  expect(dashboard.mainEl.el.style.backgroundColor).toBe('rgb(246, 240, 231)');
  // The change of theme must neither lose the choice of 南 nor put a new widget in the place of a.
  await vi.waitUntil(() => textOf(dashboard, 'a') === '南 2');
  expect(dashboard.charts.a).toBe(a);
});
