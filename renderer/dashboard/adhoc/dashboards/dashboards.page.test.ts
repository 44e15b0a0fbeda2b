/*
 * Checks how the dashboards of an analysis are opened, repaired, kept in step with their
 * components, laid out and linked, with vitest. Some tests open sample reports through the same
 * two steps as openReport, normalizing and then following the pages; the others build small
 * configs by hand, where the expected coordinates can be worked out on paper. Many expectations
 * use toBe instead of toEqual, because handing back the same record when nothing has changed is
 * part of what is tested. Edits go in on one device through withDevice and are often read on the
 * other.
 */
import { expect, test, vi } from 'vitest';
import { analyses } from '../../../../sample-server/data/reports/analyses';
import { place, widget } from '../../../../sample-server/data/reports/records';
import { salesOrders } from '../../../../sample-server/data/tables/orders';
import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage, DashboardPageConfig } from '../../../contracts/workspace';
import { mergeRecords } from '../../../kernel/records';
import { groupLayers } from '../../canvas/edits/group';
import { readSetting } from '../../records/read';
import { CannotAsk } from '../../runtime/data/CannotAsk';
import { isFilterWidget } from '../filters/targets';
import { controlSize } from '../filters/types';
import { createWidgetData } from '../query/widgetData';
import { titleFields } from '../titles/tokens';
import { followPages, normalizeAdHocSetting } from '../workspace/setting';
import { withColumns } from './follow';
import {
  actionsOf,
  defaultLinkage,
  targetOfJump,
  withClickActions,
  withJump,
  withoutToolbarLinkage,
  withToolbarLinkage,
} from './linkage';
import { createDashboardPage, normalizeDashboardPage, withDefaultLinkageOn, withDevice } from './pageConfig';
import { createPhoneConfig } from './phone';
import { makeRoom, nextPlace } from './placement';

/**
 * The sample table lists its fields as columns; the same list is given again under fields, and the
 * cast passes over whatever else the contract asks for.
 */
const dataSets = [{ ...salesOrders, fields: salesOrders.columns }] as unknown as AdHocDataSet[];
/**
 * Works on a clone, because the sample analyses are one list that several tests open. An id that
 * the samples don't have throws here, before any expectation runs.
 */
const openReport = (id: number) => {
  const { workspace } = normalizeAdHocSetting(structuredClone(analyses.find((report) => report.id === id)!.setting));
  return followPages(workspace.pages, dataSets);
};
/**
 * Takes the first dashboard among the pages, and fails the test if there is none.
 */
const boardIn = (pages: readonly AdHocPage[]) =>
  pages.find(({ pageKind }) => pageKind === 'dashboard')!.config as DashboardPageConfig;
/**
 * The type is Bar throughout; the second argument is the id of the data set, by which default
 * linkage groups the widgets.
 */
const sets = (id: string, dataSetId: string, more: Partial<ChartOptionV2> = {}) =>
  widget(id, 'Bar', { extensions: { adHocSource: { dataSetId } } }, more);
/**
 * What is passed as more is spread last, so a canvas given there replaces the whole default canvas
 * and has to repeat its width and height.
 */
const config = (charts: ChartOptionV2[], items: Record<string, LayoutItem> = {}, more: Partial<DashboardConfig> = {}) =>
  readSetting({ version: 2, canvas: { width: 1920, height: 1080 }, charts, layout: { mode: 'free', items }, ...more });

test('an older dashboard opens for both devices, and is the same record the second time', () => {
  const pages = openReport(9033);
  const { pc, mobile } = boardIn(pages).deviceConfigs;
  expect(pc.canvas).toMatchObject({ height: 1500, singleHeight: 1080 });
  expect(pc.visualTheme!.overrides).toMatchObject({ dashboard: { gap: 0 } });
  // The phone's half is made on opening: it has the widgets of the large one, but a page 375 wide.
  expect(mobile).toMatchObject({ charts: pc.charts, canvas: { width: 375 } });
  expect(pc.charts[1]).toMatchObject({
    extensions: { adHocSource: { dataSetId: '101' } },
    dimensions: [{ name: '大区' }],
  });
  // Following a second time must give the very same array, not an equal one, or opening alone
  // would look like an edit.
  expect(followPages(pages, dataSets)).toBe(pages);
  // The round trip through JSON stands for saving: what comes back from it has to be in its final
  // form already.
  const stored = JSON.parse(JSON.stringify(boardIn(pages)));
  expect(normalizeDashboardPage(stored)).toEqual(stored);
  // A bare dashboard without deviceConfigs is passed here. It becomes the one for large screens,
  // and a theme that it already has keeps its empty overrides.
  const dressed = { ...pc, visualTheme: { version: 1, presetId: 'deep-sea', overrides: {} } };
  expect(normalizeDashboardPage(dressed).deviceConfigs.pc.visualTheme).toEqual(dressed.visualTheme);
});

test('what is left of a damaged analysis opens, and a widget says that its component is gone', async () => {
  const setting = structuredClone(analyses.find(({ id }) => id === 9031)!.setting) as { workspace: object };
  const { pages } = setting.workspace as { pages: { id: string; name?: string; config: unknown }[] };
  const page = (id: string) => pages.find((own) => own.id === id)!;
  // Each page is damaged in another way: no config at all, no name, and a query whose lists hold
  // null or aren't lists.
  page('regions').config = null;
  delete page('kinds').name;
  page('months').config = { chartType: 'Line', query: { rows: null, measures: 'x', columns: [null] } };
  const { pc } = (page('board').config as DashboardPageConfig).deviceConfigs;
  const link = { type: 'crossFilter', source: 'by-kind', targets: [null, 'by-month'] };
  // Finds the record inside the raw setting, so the assignments below damage the very object that
  // is normalized afterwards.
  const damaged = (id: string) => pc.charts.find((chart) => chart.id === id);
  Object.assign(pc, { relations: [null, 'x', link] });
  Object.assign(damaged('by-region')!, { container: 5, interactions: null, chartConfig: undefined });
  Object.assign(damaged('by-kind')!, { container: { title: 'x' }, extensions: null });
  const { charts, relations } = boardIn(followPages(normalizeAdHocSetting(setting).workspace.pages, dataSets))
    .deviceConfigs.pc;
  // A damaged widget is repaired in place and not dropped, so the count stays as it was.
  expect(charts).toHaveLength(pc.charts.length);
  // The relation survives with its null target, since one unreadable entry is no reason to lose
  // the link to by-month.
  expect(relations).toContainEqual(link);
  // With an empty list of pages, the component of by-month can't be found, so asking for its data
  // has to reject with CannotAsk.
  const widgetData = createWidgetData(() => ({ pages: [], dataSets }), vi.fn());
  await expect(widgetData(pc.charts.find(({ id }) => id === 'by-month')!, [])).rejects.toThrow(CannotAsk);
});

test('widgets follow their component, but for what was set on the dashboard', () => {
  const pages = openReport(9031);
  const board = boardIn(pages);
  const { pc } = board.deviceConfigs;
  // Three settings made on the dashboard: column widths, a tooltip switch and a corner radius. The
  // widths are also noted under adHocSource.columns, from where they are put back when the widget
  // is made anew.
  const edited = pc.charts.map((chart) =>
    chart.id === 'by-region'
      ? mergeRecords(chart, {
          ...withColumns({ widthCols: ['70%', '30%'] }),
          chartConfig: { tooltip: { showContent: false } },
          appearance: { component: { radius: 3 } },
        })
      : chart,
  );
  const page = withDevice(board, 'pc', { ...pc, charts: edited });
  // Now the component pages change: each gets a longer name, and regions also gets an empty
  // drilldown in its query.
  const renamed = pages.map((own): AdHocPage => {
    if (own.pageKind === 'dashboard') return { ...own, config: page };
    const query =
      own.id === 'regions' ? { ...(own.config as never as { query: object }).query, drilldown: {} } : undefined;
    // Only regions gets a new config object. The others keep theirs, so for them the changed name
    // alone has to be noticed.
    return { ...own, name: `${own.name}！`, ...(query && { config: { ...own.config, query } }) } as AdHocPage;
  });
  // The edits were made on the large device and are read from the phone, so this also shows that
  // widgets are shared.
  const { charts } = boardIn(followPages(renamed, dataSets)).deviceConfigs.mobile;
  const byId = (id: string) => charts.find((chart) => chart.id === id)!;
  expect(byId('by-region')).toMatchObject({
    chartConfig: { tooltip: { showContent: false }, basic: { widthCols: ['70%', '30%'] } },
    appearance: { component: { radius: 3 } },
    container: { title: { text: '大区金额！' } },
    interactions: { click: { dataPoint: [{ type: 'navigate' }, 'crossFilter'] } },
  });
  // The drill went away with the drilldown of the page: the query comes from the component, not
  // from the dashboard.
  expect(byId('by-region').dimensions).not.toHaveProperty('0.drill');
  // This title differed from the name of its component before the renaming, so it doesn't get the
  // added mark.
  expect(byId('by-month').container.title).toMatchObject({ text: '每月金额：大区，城市' });
  // A widget that shows no component is passed on as the same record.
  expect(byId('region')).toBe(pc.charts.find(({ id }) => id === 'region'));
});

test('a title that differs from the recorded name is its author’s, and a plain one shows what its field has chosen', () => {
  const pages = openReport(9031);
  const board = boardIn(pages);
  const { pc } = board.deviceConfigs;
  // Replaces the whole title, so no autoSyncSourceName is left, and the text has to be compared
  // with the recorded page name.
  const titled = (title: object) =>
    pc.charts.map((chart) =>
      chart.id === 'by-region' ? { ...chart, container: { ...chart.container, title } } : chart,
    );
  const titleAfter = (title: object) => {
    const config = withDevice(board, 'pc', { ...pc, charts: titled(title) } as DashboardConfig);
    // All components get the same new name; a title that follows shows it, and any other title is
    // the author's own.
    const renamed = pages.map((own) => (own.pageKind === 'dashboard' ? { ...own, config } : { ...own, name: '新名' }));
    const { charts } = boardIn(followPages(renamed as AdHocPage[], dataSets)).deviceConfigs.pc;
    return charts.find(({ id }) => id === 'by-region')!.container.title;
  };
  // The recorded name is 大区金额. The first title differs from it and stays; the second equals it and
  // becomes the new name.
  expect([{ text: '我的标题' }, { text: '大区金额' }].map((title) => titleAfter(title)?.text)).toEqual([
    '我的标题',
    '新名',
  ]);
  // An older form of title: plain text beside a binding to a field that is chosen in another
  // widget. Reading it gives a title field whose label is the former text.
  const fieldBinding = { fieldName: '大区', sourceChartId: 'by-month' };
  const bound = { ...pc, charts: titled({ text: '全部', fieldBinding }) } as DashboardConfig;
  const { charts } = normalizeDashboardPage({ ...board, deviceConfigs: { pc: bound } }).deviceConfigs.pc;
  const { title } = charts.find(({ id }) => id === 'by-region')!.container;
  expect(titleFields(title)).toMatchObject([{ field: '大区', sourceChartId: 'by-month', label: '全部' }]);
});

// The page is 1920 wide with a margin of 48, which leaves 1920 − 2 × 48 = 1824. A widget 2000 wide
// shrinks to that, and its height of 540 with it to 492, while a line of 100 keeps its height.
// Beside a widget of 960 the next begins at 48 + 960 + 48 = 1056: 800 still fits there, another
// 960 doesn't and goes to 48 + 420 + 48 = 516.
test.each<[string, [width: number, height: number], LayoutItem[], LayoutItem]>([
  ['on an empty page', [960, 540], [], place(48, 48, 960, 540)],
  ['wider than the page', [2000, 540], [], place(48, 48, 1824, 492)],
  ['a line wider than the page', [2000, 100], [], place(48, 48, 1824, 100)],
  ['beside the last one', [800, 420], [place(48, 48, 960, 420)], place(1056, 48, 800, 420)],
  ['below where the row is full', [960, 420], [place(48, 48, 960, 420)], place(48, 516, 960, 420)],
  [
    'below what was dropped beside it',
    [800, 420],
    [place(48, 48, 960, 420), place(1500, 60, 99, 900)],
    place(48, 1008, 800, 420),
  ],
])('a new widget %s', (_, [width, height], taken, expected) => {
  // Only the first widget stands in the flow; a second one counts as dropped freely. The new one
  // still goes below it, at 60 + 900 + 48 = 1008.
  const charts = taken.map((_item, at) =>
    sets(`w${at}`, 'A', { extensions: { dashboardPlacement: { mode: at ? 'free' : 'flow' } } }),
  );
  const items = Object.fromEntries(taken.map((item, at) => [`w${at}`, { ...item, zIndex: at }]));
  // What stands in a container takes no room on the page.
  const inTabs = { t: place(0, 5000, 99, 99, { parentId: 'w0', slotId: 'x' }) };
  // The contained item needs w0 as its parent, so it is added only where something is taken. If
  // its y of 5000 counted, the expected places would be far lower.
  expect(nextPlace(config(charts, { ...items, ...(taken.length > 0 && inTabs) }), { width, height })).toEqual(expected);
});

test('controls stand in a row of their own, and a calendar has room on both devices', () => {
  const control = (id: string, type: string) => widget(id, type, { extensions: { dashboardFilter: {} } });
  const chart = sets('a', 'A', { extensions: { dashboardPlacement: { mode: 'flow' } } });
  const charts = [control('f', 'Radio'), chart];
  const board = config(charts, { f: place(48, 48, 320, 48), a: place(48, 144, 888, 420) });
  // The filter predicate limits the search to controls: the new one goes to 48 + 320 + 48 = 416 in
  // their row, though a chart stands below.
  expect(nextPlace(board, controlSize('Radio'), isFilterWidget)).toEqual(place(416, 48, 320, 48));
  const calendar = control('c', 'YearMonthDayPanel');
  // The calendar is added on the phone first, so the large device has to find a size for it.
  const stored = withDevice(createDashboardPage(), 'mobile', config([calendar], { c: place(16, 16, 343, 320) }));
  // It gets the size for its type of control, not the 343 that it had on the phone.
  expect(stored.deviceConfigs.pc.layout.items.c).toMatchObject({ width: 400, height: 320 });
  // Without any stored place, the phone gives it the full column, 375 − 2 × 16 = 343.
  expect(createPhoneConfig(config([calendar])).layout.items.c).toMatchObject({ width: 343, height: 320 });
});

test('the page grows for a widget at its edge, and stays one screen', () => {
  const page = config(
    [sets('a', 'A')],
    { a: place(1800, 900, 300, 400) },
    { canvas: { width: 1920, height: 1080, singleHeight: 1080 } },
  );
  const next = makeRoom(page, 'a');
  // The widget would end at 1800 + 300 = 2100, so it moves left to 1920 − 300 = 1620. The page
  // ends a margin below it, at 900 + 400 + 48 = 1348, while the height of one screen stays 1080.
  expect([next.layout.items.a!.x, next.canvas]).toMatchObject([1620, { height: 1348, singleHeight: 1080 }]);
  const small = config([sets('a', 'A')], { a: place(0, 0, 300, 400) });
  // Nothing sticks out here, so not even a copy is made.
  expect(makeRoom(small, 'a')).toBe(small);
});

test('default linkage joins those of one data set, and goes without the relations of others', () => {
  const charts = [...['a1', 'a2', 'a3'].map((id) => sets(id, 'A')), sets('b1', 'B'), sets('b2', 'B'), sets('c', 'C')];
  // The control asks data set A too, yet must be neither a source nor a target of default linkage.
  const control = sets('f', 'A', { extensions: { dashboardFilter: {}, adHocSource: { dataSetId: 'A' } } });
  expect(defaultLinkage([...charts, control]).map(({ source }) => source)).toEqual(['a1', 'a2', 'a3', 'b1', 'b2']);
  // This relation has no generatedBy, so it belongs to no tool and has to survive both switches.
  const own = { type: 'crossFilter' as const, source: 'a1', targets: ['c'] };
  const board = withDevice(createDashboardPage(), 'pc', config(charts, {}, { relations: [own] }));
  // Switched on twice to show that the relations aren't doubled.
  const on = withDefaultLinkageOn(withDefaultLinkageOn(board, true), true);
  const off = withDefaultLinkageOn(on, false);
  // Three widgets of A and two of B give five relations, and the author's own makes six. C is
  // alone and gives none. Off leaves the one.
  expect([on, off].map(({ deviceConfigs }) => deviceConfigs.mobile.relations.length)).toEqual([6, 1]);
  const linking = ({ deviceConfigs }: DashboardPageConfig) =>
    deviceConfigs.pc.charts.filter((chart) => actionsOf(chart).includes('crossFilter')).map(({ id }) => id);
  // a1 still links on a click after switching off, because its own relation to c remains.
  expect([linking(on), linking(off)]).toEqual([['a1', 'a2', 'a3', 'b1', 'b2'], ['a1']]);
});

test('authors link widgets and take that back; a click links while somebody follows it', () => {
  // An older form of the click: one object where a list is expected, with the action as a record
  // and not as a bare name.
  const older = { type: 'crossFilter', position: 2 };
  const charts = [sets('a', 'A', { interactions: { click: { dataPoint: older } } }), sets('b', 'A'), sets('c', 'A')];
  const actions = (page: DashboardConfig) => page.charts.map(actionsOf);
  // Linking the same source twice replaces the first relation, so one is left, with both targets.
  const linked = withClickActions(withToolbarLinkage(withToolbarLinkage(config(charts), 'a', ['b']), 'a', ['b', 'c']));
  expect([linked.relations.length, actions(linked)]).toEqual([1, [['crossFilter'], [], []]]);
  // A second pass finds the clicks right already and returns the same record.
  expect(withClickActions(linked)).toBe(linked);
  // c still follows a, so the click goes on linking; it stops only when the last target is taken
  // away.
  const one = withClickActions(withoutToolbarLinkage(linked, 'b'));
  expect([one.relations, actions(one)[0]]).toMatchObject([[{ source: 'a', targets: ['c'] }], ['crossFilter']]);
  const none = withClickActions(withoutToolbarLinkage(one, 'c'));
  expect([none.relations, actions(none)[0]]).toEqual([[], []]);
  // The title of b now names a field chosen in c. That alone makes c a source, without any
  // relation.
  const token = '<span data-component-title-field="大区" data-component-title-source="c">大区</span>';
  const named = {
    ...none,
    charts: none.charts.with(1, { ...none.charts[1]!, container: { title: { richText: token } } }),
  };
  expect(actions(withClickActions(named))).toEqual([[], [], ['crossFilter']]);
});

test('a jump of an older dashboard is read, and replaced in its place', () => {
  const board = boardIn(openReport(9033)).deviceConfigs.pc;
  const chart = board.charts.find(({ id }) => id === 'by-region')!;
  // Read from a relation and not from the widget's actions: _self becomes an openType of 2.
  const link = { linkType: 2, linkUrl: 'https://movara.example/', openType: 2 };
  expect(targetOfJump(board, chart)).toEqual(link);
  const next = withJump(board, 'by-region', { reportId: 1 });
  expect(next.relations).toEqual([]);
  const jump = next.charts.find(({ id }) => id === 'by-region')!;
  // The older relation had no position, so the new jump gets 1.
  expect(actionsOf(jump)).toEqual([{ type: 'navigate', position: 1, content: { reportId: 1 } }]);
  // The widget is passed without its actions, so only a relation that was left behind could still
  // give a target.
  expect(targetOfJump(withJump(next, 'by-region', null), { ...jump, interactions: {} })).toBeUndefined();
});

test('a phone shows one column in reading order, groups together, and what containers hold inside them', () => {
  // The order in this list differs from the places on the page on purpose: reading order has to
  // come from the coordinates.
  const charts = [
    ...[sets('low', 'A'), sets('right', 'A'), sets('left', 'A'), widget('text', 'Label')],
    ...[widget('tabs', 'BiTabContainer'), sets('in1', 'A'), sets('in2', 'A')],
  ];
  const inTabs = (slotId: string) => ({ parentId: 'tabs', slotId });
  // Left and right share a y, so x decides between them. The rotation is there to be dropped, as a
  // phone's column has none.
  const page = config(charts, {
    text: place(48, 0, 400, 64),
    left: place(48, 100, 686, 400, { rotate: 5 }),
    right: place(800, 100, 686, 400),
    tabs: place(48, 600, 1824, 480),
    in1: place(0, 0, 900, 400, inTabs('tab-1')),
    in2: place(900, 0, 900, 400, inTabs('tab-1')),
    low: place(48, 1200, 343, 300),
  });
  // The group joins low, at the bottom, with left, near the top: low has to move up to its
  // partner, before right.
  const phone = createPhoneConfig(groupLayers(page, ['low', 'left'], 'g')!);
  const { items } = phone.layout;
  const column = Object.entries(items).filter(([, { parentId }]) => !parentId);
  const order = column.toSorted(([, a], [, b]) => a.y! - b.y!).map(([id, { y, height }]) => [id, y, height]);
  // Gaps are 12: text ends at 16 + 72 = 88, so left begins at 100. low follows without a gap at
  // 300, since it is in the same group. left keeps its proportions, 686 × 400 becoming 343 × 200.
  // After low, right begins at 600 + 12 = 612 and the tabs at 812 + 12 = 824.
  expect(order).toEqual([
    ['text', 16, 72],
    ['left', 100, 200],
    ['low', 300, 300],
    ['right', 612, 200],
    ['tabs', 824, 438],
  ]);
  expect(items.left).not.toHaveProperty('rotate');
  // Side by side on the large page, the two are stacked in the tab: 0 + 180 + 12 = 192.
  expect([items.in1, items.in2]).toMatchObject([{ x: 0, y: 0, width: 317, height: 180 }, { y: 192 }]);
  // The last widget ends at 824 + 438 = 1262, and the margin of 16 makes 1278.
  expect(phone.canvas).toMatchObject({ width: 375, height: 1278, singleHeight: 667 });
});

test('both devices have the same widgets, each in its own places', () => {
  const charts = [sets('a', 'A'), widget('tabs', 'BiTabContainer')];
  const first = withDevice(
    createDashboardPage(),
    'pc',
    config(charts, { a: place(48, 48, 686, 400), tabs: place(48, 500, 900, 480) }),
  );
  const phone = first.deviceConfigs.mobile;
  const below = phone.layout.items.tabs!;
  const { pc } = first.deviceConfigs;
  // Only a place changes here, and places belong to one device.
  const moved = withDevice(first, 'pc', {
    ...pc,
    layout: { ...pc.layout, items: { ...pc.layout.items, a: place(9, 9, 9, 9) } },
  });
  expect(moved.deviceConfigs.mobile).toBe(phone);
  const items = {
    ...pc.layout.items,
    new: place(0, 0, 400, 400, { parentId: 'tabs', slotId: 'tab-1' }),
    b: place(48, 999, 343, 300),
  };
  // Two widgets are new to the phone at once: one inside the tabs and one on the page below them.
  const added = withDevice(first, 'pc', {
    ...pc,
    charts: [...charts, sets('new', 'A'), sets('b', 'A')],
    layout: { mode: 'free', items },
  });
  const next = added.deviceConfigs.mobile.layout.items;
  // As the first in its tab it begins at 0, without the margin of a page.
  expect(next.new).toMatchObject({ parentId: 'tabs', slotId: 'tab-1', y: 0 });
  // Compared with the tabs as they are after growing, so b has to stand right also when new was
  // placed first.
  expect(next.b!.y).toBe(next.tabs!.y! + next.tabs!.height! + 12);
  expect(next.tabs!.height).toBeGreaterThan(below.height!);
  // in2 comes before its container tabs2 in the list of charts, the order in which a copy may
  // arrive.
  const copies = { ...items, tabs2: place(48, 1500, 900, 480), in2: { ...items.new, parentId: 'tabs2' } };
  const copied = withDevice(added, 'pc', {
    ...added.deviceConfigs.pc,
    charts: [...added.deviceConfigs.pc.charts, sets('in2', 'A'), widget('tabs2', 'BiTabContainer')],
    layout: { mode: 'free', items: copies },
  });
  expect(copied.deviceConfigs.mobile.layout.items.in2).toMatchObject({ parentId: 'tabs2', y: 0 });
  const grouped = withDevice(added, 'pc', groupLayers(added.deviceConfigs.pc, ['a', 'b'], 'g')!);
  const together = grouped.deviceConfigs.mobile.layout.items;
  // Grouping on the large device closes the gap between the two on the phone.
  expect(together.b!.y).toBe(together.a!.y! + together.a!.height!);
  // Removing works from the phone as well: what is missing from its charts loses its place on the
  // large page.
  const gone = withDevice(grouped, 'mobile', config([sets('a', 'A')], { a: place(16, 16, 343, 200) }));
  expect(Object.keys(gone.deviceConfigs.pc.layout.items)).toEqual(['a']);
});
