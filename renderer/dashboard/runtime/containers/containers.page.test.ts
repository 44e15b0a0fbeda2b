/*
 * Mounts dashboards in a real browser page and checks what container widgets put on the screen:
 * tabs, rows and grids, repeated cells and the older tabs. Two small widgets, installed as custom
 * modules before each test, write their values as plain text, so a cell can be checked by its text
 * alone. Helpers build the saved records, open the dashboard with its rows and measure elements
 * against the host. Two counters, shared by the tests and reset before each, tell how many widgets
 * are alive. Dashboards are collected as they are made, and the teardown destroys them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { emptyDashboard, place, widget } from '../../../../sample-server/data/reports/records';
import { LMChart } from '../../../charts/core/LMChart';
import type { GridCell } from '../../../charts/types/shared/ValueChart';
import type { LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2, DataBlock } from '../../../contracts/widget';
import { LMDashboard } from '../LMDashboard';
import type { BiTabContainer } from './tabs/BiTabContainer';

/** Longer than any test, so that nothing turns by itself before the clock is ours. */
const interval = 300_000;

/**
 * Counts the probes that have drawn in a cell, and with the next counter those of them that were
 * destroyed. The difference is the number still alive, which the tests compare with the cells on
 * the page.
 */
let made = 0;
let ended = 0;

/** A widget that says what it was given, and how often it was fitted. */
class Probe extends LMChart {
  resized: string[] = [];
  definition(): void {
    this.definitions.noDataRender = true;
  }
  _transOption(): void {}
  _transData(): void {}
  override init(): void {
    this.runtimeInit();
  }
  render(): void {}
  override resize(): void {
    this.resized.push(`${this.size.width}x${this.size.height}`);
  }
  _gridContainerRender({ childData, realIndex, colIndexs }: GridCell): void {
    // A probe is counted at its first cell only. Filling it again with another row keeps its mark,
    // so reuse doesn't raise the count.
    this.mark ??= ++made;
    // Takes the column after the first one given. With the columns line and value and an index of
    // 0, row 3 of the shared data gives 4.
    const value = childData.data[realIndex]![colIndexs[0]! + 1];
    // One value fails on purpose, so that a test can see what a cell does with a widget that
    // throws.
    if (value === 13) throw new Error('unlucky');
    this.controlEl.innerText(String(value));
  }
  mark?: number;
  override destroy(): void {
    // Has to be asked before the base class runs. A second destroy, as when a test and the
    // teardown both do it, is then not counted again.
    if (this.mark && !this._destroyed) ended++;
    super.destroy();
  }
}

/** A widget that draws its own fields. */
class Total extends LMChart {
  definition(): void {
    this.definitions.columnCount = 1;
  }
  _transOption(): void {}
  _transData(): void {}
  render(): void {
    const [measure] = this.dataHandler.bindMeasures;
    // Joins whatever rows the widget was given, so a sum over one group shows as a single number
    // and ungrouped rows would show as a list.
    this.controlEl.innerText(this.dataHandler.getDataByColumn(measure!.uuid).join());
  }
}

let host: HTMLElement;
let dashboards: LMDashboard[] = [];

beforeEach(() => {
  made = ended = 0;
  // No request leaves the page; whatever is fetched gets an answer without columns.
  vi.stubGlobal('fetch', async () => Response.json({ columns: [] }));
  const kinds = { Probe, Total };
  LMDashboard.install({ customModules: Object.entries(kinds).map(([type, module]) => ({ type, module })) });
  host = document.createElement('div');
  host.style.cssText = 'width: 1000px; height: 600px';
  document.body.append(host);
});
afterEach(() => {
  // Also reaches dashboards that a test has destroyed itself, so destroying twice must do no harm.
  for (const dashboard of dashboards) dashboard.destroy();
  dashboards = [];
  host.remove();
  LMDashboard.install({});
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const probe = (id: string) => widget(id, 'Probe');

/**
 * Opens a dashboard and returns it once no chart has isOne set any more. Leave out rows only where
 * no widget asks for data, because the callback is called without a check.
 */
async function open(charts: ChartOptionV2[], items: Record<string, LayoutItem>, rows?: () => DataBlock) {
  const config = { ...emptyDashboard, canvas: { width: 1000, height: 600, singleHeight: 600 }, appearanceVersion: 1 };
  const options = { biDataConfigWithData: async () => rows!() };
  const dashboard = LMDashboard.create(host, { ...config, charts, layout: { mode: 'free', items } }, { options });
  dashboards.push(dashboard);
  await dashboard.updateData([]);
  await vi.waitUntil(() => Object.values(dashboard.charts).every(({ isOne }) => !isOne));
  return dashboard;
}

const elementOf = (dashboard: LMDashboard, id: string) => dashboard.charts[id]!.targetEl.el;
/**
 * An element has no offset width when it or an element around it is not displayed, so this also
 * sees widgets hidden through their tab.
 */
const isShown = (dashboard: LMDashboard, id: string) => elementOf(dashboard, id).offsetWidth > 0;

const tabs = (more: object = {}) =>
  widget('tabs', 'BiTabContainer', {
    chartConfig: { biTabConfig: { items: ['a', 'b', 'c'].map((id) => ({ id, title: id.toUpperCase() })), ...more } },
  });
const inTab = (slotId: string) => place(0, 0, 300, 200, { parentId: 'tabs', slotId });

test('another tab shows its widgets at their size, tells it once, and stays open through an update', async () => {
  const charts = [tabs(), probe('first'), probe('second')];
  const dashboard = await open(charts, { tabs: place(0, 0, 500, 400), first: inTab('a'), second: inTab('b') });
  const changes: unknown[] = [];
  host.addEventListener('bi-tab-change', (event) => changes.push((event as CustomEvent).detail));
  expect(['first', 'second'].map((id) => isShown(dashboard, id))).toEqual([true, false]);
  // Holds the probe's own array, not a copy, so sizes pushed after the click can be read from it.
  const { resized } = dashboard.charts.second as unknown as Probe;

  await userEvent.click(host.querySelector('[data-slot-id=b]')!);
  // The size is read one frame after the click, which leaves time for work that waits for the next
  // frame.
  await new Promise(requestAnimationFrame);
  expect(resized.at(-1)).toBe('300x200');
  // The click has left the focus in the strip, so the arrows go from b to c and back, with one
  // event for each step.
  await userEvent.keyboard('{ArrowRight}{ArrowLeft}');
  expect(changes).toEqual(['b', 'c', 'b'].map((slotId) => ({ chartId: 'tabs', slotId })));

  // The new record names a as its first tab, but b is open. What the user opened has to win, and
  // the focus has to stay on its label.
  dashboard.update({ charts: [tabs({ defaultActiveId: 'a' }), ...charts.slice(1)] });
  await dashboard.updateData([]);
  expect(['first', 'second'].map((id) => isShown(dashboard, id))).toEqual([false, true]);
  expect(document.activeElement?.textContent).toBe('B');

  const container = dashboard.charts.tabs as unknown as BiTabContainer;
  // The calls run in this order: b is open already, x does not exist, and a does open. The last
  // one is silent, so the number of events stays at three.
  expect([
    container.setActiveSlot('b'),
    container.setActiveSlot('x'),
    container.setActiveSlot('a', { emit: false }),
  ]).toEqual([false, false, true]);
  expect(changes).toHaveLength(3);
});

test('tabs that are filled outside the page have all their widgets when it comes, also those of a lost tab', async () => {
  // Without a place in the document nothing has a size, so the hierarchy is applied while nothing
  // can be measured. The view is laid out only after the host is back.
  host.remove();
  const dashboard = LMDashboard.create(host, {
    ...emptyDashboard,
    charts: [tabs(), probe('first'), probe('second')],
    layout: { mode: 'free', items: { tabs: place(0, 0, 500, 400), first: inTab('a'), second: inTab('gone') } },
  });
  dashboards.push(dashboard);
  dashboard.applyLayoutHierarchy();
  document.body.append(host);
  dashboard.initView();
  expect(['first', 'second'].map((id) => isShown(dashboard, id))).toEqual([true, true]);
});

const boxOf = (dashboard: LMDashboard, id: string) => {
  const { left, top, width, height } = elementOf(dashboard, id).getBoundingClientRect();
  // Measured from the host's corner, so margins and scrolling of the page don't count. Rounding
  // takes away fractions of a pixel.
  const frame = host.getBoundingClientRect();
  return [left - frame.left, top - frame.top, width, height].map(Math.round);
};

test('rows and grids keep order, gaps and growth, also after a drag', async () => {
  // The 7, 7 is a free position that a container has to ignore; order decides instead, against the
  // order in which the widgets are listed.
  const inside = (parentId: string, order: number, more: LayoutItem = {}) =>
    place(7, 7, 100, 50, { parentId, slotId: 'content', order, ...more });
  const layout = { padding: '10px', gap: 20 };
  const dashboard = await open(
    [
      widget('row', 'FlexContainer', { chartConfig: { layout } }),
      widget('grid', 'LayoutGrid', { chartConfig: { layout: { ...layout, rowHeight: 60 } } }),
      ...['a', 'b', 'c', 'd', 'e'].map(probe),
    ],
    {
      row: place(0, 0, 500, 100),
      grid: place(0, 200, 500, 200),
      a: inside('row', 1, { flex: 1 }),
      b: inside('row', 0),
      c: inside('grid', 1),
      d: inside('grid', 0, { alignSelf: 'center' }),
      e: inside('grid', 2, { gridColumn: '1 / span 2' }),
    },
  );
  // The row is 500 by 100 with 10 of padding, which leaves a height of 80. b keeps its width of
  // 100, and a starts at 10 + 100 + 20 = 130 and grows over the remaining 360.
  expect([boxOf(dashboard, 'b'), boxOf(dashboard, 'a')]).toEqual([
    [10, 10, 100, 80],
    [130, 10, 360, 80],
  ]);
  // Two columns share 480 less the gap: 230 each, the second at 260. Two rows share 180 less the
  // gap, so they grow from 60 to 80. d is 50 high and centred, hence 210 + 15 = 225, and e spans
  // both columns from 310.
  expect(['d', 'c', 'e'].map((id) => boxOf(dashboard, id))).toEqual([
    [10, 225, 230, 50],
    [260, 210, 230, 80],
    [10, 310, 480, 80],
  ]);

  // In a smaller grid the rows keep their least height, and nothing overlaps.
  const items = dashboard.getLayoutItems();
  // Two rows of 60 with their gap need 140, more than the grid now has. They stay at 60, so d
  // moves to 215 and e starts at 210 + 60 + 20 = 290.
  dashboard.updateLayoutItems({ ...items, grid: place(0, 200, 500, 60) });
  expect(['d', 'c', 'e'].map((id) => boxOf(dashboard, id).slice(1))).toEqual([
    [215, 230, 50],
    [210, 230, 60],
    [290, 480, 60],
  ]);

  const { left, top } = host.getBoundingClientRect();
  // The point lies inside the row near its right end, so b goes behind a, and a moves to the
  // start.
  expect(dashboard.moveChartToLayoutContainerAtPoint('b', left + 480, top + 50)).toBe(true);
  expect(boxOf(dashboard, 'a')[0]).toBe(10);
  // This point is right of the row, which ends at 500. b leaves it with the size it had there, 100
  // by 80 and not its recorded height of 50, and a takes the whole 480.
  expect(dashboard.moveChartToLayoutContainerAtPoint('b', left + 800, top + 50)).toBe(true);
  expect(boxOf(dashboard, 'b').slice(2)).toEqual([100, 80]);
  expect(boxOf(dashboard, 'a')).toEqual([10, 10, 480, 80]);
});

/**
 * Line a stands on two rows, so six rows hold five different values. The last row has the number
 * that makes a probe throw.
 */
const lines: DataBlock = {
  columns: ['line', 'value'],
  data: [
    ['a', 1],
    ['b', 2],
    ['a', 3],
    ['c', 4],
    ['d', 5],
    ['e', 13],
  ],
};
/**
 * Both arguments replace whole keys: an option in more drops the child named here, and a
 * pagination in grid drops the one above it. There is one row to a page, so the width of the grid
 * decides how many cells a page has.
 */
const repeated = (more: Partial<ChartOptionV2> = {}, grid: object = {}) =>
  widget('grid', 'GridContainer', {
    dimensions: ['line'],
    measures: [{ field: 'value', aggregate: 'none' }],
    chartConfig: { grid: { rowCountType: 'fixed', rowCount: 1, pagination: { use: true }, ...grid } } as never,
    option: { dataConfig: { data_id: 1 }, config: { child: { type: 'Probe' } } },
    ...more,
  });
const cellsOf = (dashboard: LMDashboard) =>
  [...elementOf(dashboard, 'grid').querySelectorAll('.cell')].map((cell) => cell.textContent);

test('each value has a cell with its own row, and turning pages for long makes no more widgets', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const carousel = { interactions: { tooltipCarousel: { open: true, interval } } };
  const dashboard = await open([repeated(carousel)], { grid: place(0, 0, 400, 200) }, () => lines);
  await vi.waitUntil(() => cellsOf(dashboard).length > 0);
  expect(cellsOf(dashboard)).toEqual(['a1', 'b2']);
  await userEvent.click(host.querySelector('.simple_next')!);
  // c is the third value but stands on the fourth row. Its cell reads 4 and not 3, which shows
  // that a cell goes by its row and not by its own position.
  expect(cellsOf(dashboard)).toEqual(['c4', 'd5']);

  // The clock is replaced before drawing again, so that the carousel's timer is set on the fake
  // clock and can be moved by hand.
  vi.useFakeTimers();
  dashboard.charts.grid!.render!();
  const shown: string[][] = [];
  for (let turn = 0; turn < 600; turn++) {
    // New data every few turns don't hold it up.
    if (turn % 5 === 0) dashboard.charts.grid!.render!();
    vi.advanceTimersByTime(interval);
    if (turn < 4) shown.push(cellsOf(dashboard) as string[]);
  }
  // Five values make three pages of two. The turns show the second page, the third, then the first
  // again, and the cell whose widget threw shows the message behind its label.
  expect(shown.map(([first]) => first)).toEqual(['c4', 'eunlucky', 'a1', 'c4']);
  expect(log).toHaveBeenCalled();
  // After 600 turns each probe still alive has its element in the grid; one that was left behind
  // would make the numbers differ.
  expect(elementOf(dashboard, 'grid').querySelectorAll('.cell_widget')).toHaveLength(made - ended);
  dashboard.destroy();
  expect(vi.getTimerCount()).toBe(0);
  expect(made - ended).toBe(0);
});

test('a grid without pages fills again after it had no rows', async () => {
  const whole = repeated({}, { pagination: { use: false } });
  const dashboard = await open([whole], { grid: place(0, 0, 400, 200) }, () => lines);
  await vi.waitUntil(() => cellsOf(dashboard).length > 0);
  const cells = cellsOf(dashboard);
  const grid = dashboard.charts.grid!;
  // The columns stay and only the rows go, so the grid has to drop its cells and build the same
  // ones again at the next update.
  await grid.update(null, { ...lines, data: [] });
  expect(cellsOf(dashboard)).toEqual([]);
  await grid.update(null, lines);
  expect(cellsOf(dashboard)).toEqual(cells);
  dashboard.destroy();
});

test('widgets that were placed in a cell stand there in each, and those with fields draw the rows of their group', async () => {
  const cellSize = { width: 400, height: 200 };
  // The shares agree with these pixels for own: 200 of 400 and 100 of 200 are both a half. For
  // plain the height share is a quarter although the box says 100px, and the share is what counts.
  const box = { width: '200px', height: '100px', zIndex: 99, transform: 'translate(100px, 50px)' };
  const config = {
    childs: [
      {
        ...{ id: 'own', type: 'Total', version: 2, container: { title: { show: false } } },
        measures: [{ field: 'value', aggregate: 'sum' }],
      },
      { id: 'plain', type: 'Probe', version: 2, option: { dataConfig: { indexs: [], columns: [], data: [] } } },
    ],
    layout: {
      own: { ...box, scale: { cellSize, sw: 0.5, sh: 0.5, sx: 0.25, sy: 0.25 } },
      plain: { ...box, transform: '', scale: { cellSize, sw: 0.5, sh: 0.25 } },
    },
  };
  const placed = { option: { dataConfig: { data_id: 1 }, config } };
  const dashboard = await open([repeated(placed)], { grid: place(0, 0, 400, 200) }, () => lines);
  // In the first cell the sum over group a is 1 + 3 = 4, and the probe beside it reads 1 from the
  // first row of the group. In the second both read 2.
  await vi.waitUntil(() => cellsOf(dashboard).join() === 'a41,b22');
  const cell = host.querySelector<HTMLElement>('.cell_control')!;
  const [own, plain] = [...cell.querySelectorAll<HTMLElement>('.cell_place')];
  const { clientWidth: width, clientHeight: height } = cell;
  // Compares shares of the cell to one decimal, since offsets are whole pixels. A quarter then
  // reads as 0.3.
  const boxIn = ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement) =>
    [offsetLeft / width, offsetTop / height, offsetWidth / width, offsetHeight / height].map((share) =>
      share.toFixed(1),
    );
  expect(boxIn(own!)).toEqual(['0.3', '0.3', '0.5', '0.5']);
  expect(boxIn(plain!)).toEqual(['0.0', '0.0', '0.5', '0.3']);

  // The layout still has an entry for own, which no longer has a widget. It must not leave
  // anything in the cells.
  const alone = { dataConfig: { data_id: 1 }, config: { ...config, childs: config.childs.slice(1) } };
  dashboard.update({ charts: [repeated({ option: alone })] });
  await vi.waitUntil(() => cellsOf(dashboard).join() === 'a1,b2');
  // Widgets inside cells belong to the grid and don't appear among the dashboard's charts.
  expect(Object.keys(dashboard.charts)).toEqual(['grid']);
});

test('rows that repeat a value have a cell each where the author wants it', async () => {
  // All rows are on one page here, so the probe that throws is drawn too and its message is kept
  // out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // With this setting the second row of a is not merged into the first, so a3 has its own cell
  // between b2 and c4.
  const all = { dimensions: [{ field: 'line', switchMj: 2 } as never] };
  const dashboard = await open(
    [repeated(all, { pagination: { use: false } })],
    { grid: place(0, 0, 400, 200) },
    () => lines,
  );
  await vi.waitUntil(() => cellsOf(dashboard).length > 0);
  expect(cellsOf(dashboard).slice(0, 4)).toEqual(['a1', 'b2', 'a3', 'c4']);
});

test('of thousands of values only the cells near the view have their widgets', async () => {
  const many = { columns: ['line', 'value'], data: Array.from({ length: 2000 }, (_, row) => [`line ${row}`, row]) };
  const grid = repeated({}, { rowCountType: 'auto', pagination: { use: false } });
  const before = made - ended;
  const dashboard = await open([grid], { grid: place(0, 0, 400, 200) }, () => many);
  await vi.waitUntil(() => cellsOf(dashboard)[0] === 'line 00');
  expect(cellsOf(dashboard)).toHaveLength(2000);
  expect(made - ended - before).toBeLessThan(20);
  const scroller = elementOf(dashboard, 'grid').querySelector('.gridContainer')!;
  scroller.scrollTop = scroller.scrollHeight;
  await vi.waitUntil(() => cellsOf(dashboard).at(-1) === 'line 19991999');
  // After scrolling to the end, the first cell has lost its widget but keeps its label, so widgets
  // far from the view are given up and don't pile up.
  await vi.waitUntil(() => cellsOf(dashboard)[0] === 'line 0');
  expect(made - ended - before).toBeLessThan(20);
  dashboard.destroy();
  expect(made - ended).toBe(before);
});

test('older tabs turn by themselves, with one timer, and their icons bring nothing along', async () => {
  // The icon's markup has a handler and a script besides its path. Only the drawing may reach the
  // strip, with its stroke in the colour set here.
  const content = ['x', 'y', 'z'].map((type) => ({
    type,
    title: type,
    icon: {
      type: 1,
      name: '<svg onload="hacked()"><path stroke="#53597B" d="M0 0"/><script>hacked()</script></svg>',
      color: 'red',
    },
  }));
  const childs = ['x', 'y', 'z'].map((label) => ({ id: `in-${label}`, type: 'Probe', label }));
  const layout = Object.fromEntries(
    childs.map(({ id }) => [id, { transform: 'translate(10px, 0px)', width: '100px', height: '50px' }]),
  );
  const old = widget('old', 'Tabs', {
    chartConfig: {
      tabConfig: { content },
      tabStyle: { height: 20 },
      containerStyle: { width: 200, height: 100 },
    } as never,
    interactions: { tooltipCarousel: { open: true, interval } },
    option: { config: { childs, layout } },
  });
  const dashboard = await open([old], { old: place(0, 0, 400, 220) });
  const shown = () => childs.filter(({ id }) => isShown(dashboard, id)).map(({ label }) => label);
  expect(shown()).toEqual(['x']);
  // The strip takes 20 of the 220, which leaves 400 by 200 for a record made at 200 by 100.
  // Everything doubles: x 10 becomes 20 and 100 by 50 becomes 200 by 100, below the strip.
  expect(boxOf(dashboard, 'in-x')).toEqual([20, 20, 200, 100]);
  const strip = elementOf(dashboard, 'old').querySelector('[role=tablist]')!;
  expect(strip.innerHTML).not.toMatch(/hacked|script/);
  expect(strip.querySelector('path')!.getAttribute('stroke')).toBe('red');

  vi.useFakeTimers();
  dashboard.update({ charts: [old] });
  // Each further drawing could add a timer. With two of them one interval would turn twice, and
  // the tabs seen below would skip.
  for (const _ of [1, 2]) dashboard.charts.old!.render!();
  const seen = [1, 2, 3, 4].map(() => {
    vi.advanceTimersByTime(interval);
    return shown().join();
  });
  // Drawing it again didn't hold it up.
  expect(seen).toEqual(['y', 'z', 'x', 'y']);
});
