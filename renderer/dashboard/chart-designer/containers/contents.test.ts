/*
 * Checks how a container turns into a small page for its editor and back into what is saved. Tabs
 * and panels go through `readContents`, `pageOf`, `takePage` and `writeContents`, in that order; a
 * grid goes through `readCell` and `writeCell`. Older tabs keep their widgets in their own option,
 * layout containers have them beside themselves with a parent and a slot, and the expected records
 * follow that difference.
 */
import { expect, test } from 'vitest';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { wholeRecord, withFields } from '../binding/fields';
import { pageOf, readCell, readContents, takePage, writeCell, writeContents } from './contents';

const page = (over: Partial<DashboardConfig> = {}): DashboardConfig => ({
  version: 2,
  canvas: { width: 1920, height: 1080 },
  layout: { mode: 'free', items: { box: { x: 40, y: 40, width: 800, height: 423 } } },
  charts: [],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [] },
  ...over,
});
/**
 * For older tabs `children` and `items` may stay empty, as theirs are read from the option; other
 * containers hand them in with `more`.
 */
const open = (chartData: ChartOptionV2, more: object = {}) =>
  readContents({
    chartData,
    headerOption: { title: '' },
    dataSheets: [],
    page: page(),
    children: [],
    items: {},
    ...more,
  });

/**
 * The labels of the two widgets name the types of tabs, so `tabs('two')` leaves the first widget
 * without a tab.
 */
const tabs = (...types: string[]): ChartOptionV2 =>
  wholeRecord({
    id: 'box',
    type: 'Tabs',
    chartConfig: { tabConfig: { content: types.map((type) => ({ type, title: type })) } },
    option: {
      config: {
        childs: [
          { id: 'a', type: 'Bar', label: 'one' },
          { id: 'b', type: 'Line', label: 'two' },
        ],
        layout: { a: { width: '300px', height: '200px', transform: 'translate(10px, 20px)', zIndex: 99 }, b: {} },
      },
    },
  });

test('older tabs give a page for each tab, and take it back', () => {
  const state = open(tabs('one', 'two'));
  const first = pageOf(state, 'one', page());
  // The box is 800 by 423, and the strip takes 23 of the height.
  expect([first.canvas.width, first.canvas.height]).toEqual([800, 400]);
  expect(first.charts.map(({ id }) => id)).toEqual(['a']);
  expect(first.layout.items).toMatchObject({ a: { x: 10, y: 20, width: 300, height: 200 } });
  const added = wholeRecord({ id: 'c', type: 'Pie' });
  const next = takePage(state, 'one', {
    ...first,
    charts: [...first.charts, added],
    layout: { mode: 'free', items: { ...first.layout.items, c: { x: 30, y: 0, width: 100, height: 100 } } },
  });
  const { config } = writeContents(next).chart.option!;
  // Widgets of the other tabs come first, then those of the page, hence b before a and c. The new
  // one came without a label and got that of the page's tab.
  expect(config).toMatchObject({
    childs: [
      { id: 'b', label: 'two' },
      { id: 'a', label: 'one' },
      { id: 'c', label: 'one' },
    ],
    layout: { a: { transform: 'translate(10px, 20px)' }, c: { transform: 'translate(30px, 0px)', width: '100px' } },
  });
  // A tab that is gone takes its widgets along.
  const chart = { ...next.chart, chartConfig: tabs('two').chartConfig };
  expect(writeContents({ ...next, chart }).chart.option!.config).toMatchObject({ childs: [{ id: 'b' }] });
});

test('whatever is placed beside a layout container lies in it', () => {
  const panel = wholeRecord({ id: 'box', type: 'PanelContainer' });
  const children = [wholeRecord({ id: 'a', type: 'Bar' })];
  const items = { a: { x: 1, y: 2, width: 10, height: 10, parentId: 'box', slotId: 'content' } };
  const state = open(panel, { children, items });
  const shown = pageOf(state, '', page());
  expect(shown.layout.items.box).toEqual({ x: 0, y: 0, width: 800, height: 423 });
  // The container's own box, here moved to 90, 9, is not taken over. `b` names no parent, so it
  // gets the container and its first slot; `a` has a parent already and keeps its item as it is.
  const moved = {
    ...shown,
    charts: [...shown.charts, wholeRecord({ id: 'b', type: 'Pie' })],
    layout: { mode: 'free' as const, items: { ...shown.layout.items, box: { x: 90, y: 9 }, b: { x: 5, y: 5 } } },
  };
  expect(takePage(state, '', moved)).toMatchObject({
    children: [{ id: 'a' }, { id: 'b' }],
    items: { a: items.a, b: { parentId: 'box', slotId: 'content' } },
  });
});

test('widgets of a tab that is gone go with it when the editor saves', () => {
  const box = wholeRecord({
    id: 'box',
    type: 'BiTabContainer',
    chartConfig: { biTabConfig: { items: [{ id: 'one' }] } },
  });
  const children = ['a', 'b', 'c'].map((id) => wholeRecord({ id, type: 'PanelContainer' }));
  const inside = (parentId: string, slotId: string) => ({ parentId, slotId });
  // `c` lies in `b`, not in the tabs themselves: it goes because its parent goes.
  const items = { a: inside('box', 'one'), b: inside('box', 'two'), c: inside('b', 'content') };
  expect(writeContents({ chart: box, children, items })).toMatchObject({
    children: [{ id: 'a' }],
    items: { a: items.a },
  });
});

test('boxes of a cell are shares of it, whatever its size', () => {
  const grid = wholeRecord({ id: 'grid', type: 'GridContainer' });
  const child = wholeRecord({ id: 'a', type: 'Gauge', extensions: { range: { max: 5 } } });
  const items = { a: { x: 100, y: 50, width: 200, height: 100, rotate: 30 } };
  const small = { width: 400, height: 200 };
  const saved = writeCell(grid, small, { charts: [child], layout: { mode: 'free', items } });
  // The shares are 200 / 400 and 100 / 200 for the size, 100 / 400 and 50 / 200 for the place.
  expect(saved.option!.config).toMatchObject({
    layout: { a: { scale: { sw: 0.5, sh: 0.5, sx: 0.25, sy: 0.25 }, transform: 'translate(100px, 50px)' } },
  });
  const read = readCell(saved, { width: 800, height: 400 });
  // In a cell twice as large the same shares give twice the pixels: 0.25 of 800 is 200, 0.25 of
  // 400 is 100.
  expect(read.layout.items.a).toMatchObject({ x: 200, y: 100, width: 400, height: 200 });
  expect(read.charts).toEqual([child]);
});

test('a widget that fills its cell goes on doing so until it is made smaller', () => {
  const cell = { width: 300, height: 200 };
  const grid = wholeRecord({ id: 'grid', type: 'GridContainer', option: { config: { child: { type: 'Gauge' } } } });
  const read = readCell(grid, cell);
  // Read without a box of its own, the widget gets the whole cell. Its shares are then 1, 1, 0, 0,
  // and only with these does a single widget go back into `child`.
  expect(writeCell(grid, cell, read).option!.config).toMatchObject({ child: { type: 'Gauge' } });
  // The record has no id, so the one that reading gave it is needed to name its box.
  const [id] = Object.keys(read.layout.items);
  const items = { [id!]: { x: 0, y: 0, width: 100, height: 100 } };
  const smaller = writeCell(grid, cell, { ...read, layout: { mode: 'free', items } });
  expect(smaller.option!.config).toMatchObject({ childs: [{ type: 'Gauge' }] });
  // Reading prefers `child` to `childs`, so one left behind would hide the new size.
  expect(smaller.option!.config).not.toHaveProperty('child');
});

test('what an older widget has in its option is the same after its editor has saved it', () => {
  const own = {
    container: { title: { show: true, text: 'A' } },
    chartConfig: { tabConfig: { content: [{ type: 'one' }] } },
  };
  const config = {
    childs: [{ id: 'a', type: 'Label', label: 'one', option: { chartConfig: { content: { text: 'B' } } } }],
    layout: {},
  };
  const older = { version: 2, id: 'box', type: 'Tabs', interactions: null, option: { ...own, config } } as never;
  const { chart } = writeContents(open(older));
  expect(chart).toMatchObject(own);
  // The comparison is exact: title and tabs have moved from the option to the record itself, and
  // only `config` may remain, so that no setting is held twice.
  expect(chart.option).toEqual({
    config: {
      childs: [expect.objectContaining({ chartConfig: { content: { text: 'B' } } })],
      layout: expect.anything(),
    },
  });
  expect(withFields({ id: 'b', type: 'Bar', option: own } as never)).toMatchObject(own);
});
