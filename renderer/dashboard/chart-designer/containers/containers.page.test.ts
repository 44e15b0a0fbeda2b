/*
 * Drives the container editors in a real browser: a test puts a dashboard on the page, opens the
 * editor of one widget, clicks its way through by the texts it shows, and then reads the
 * configuration of the canvas or the draft that is not saved yet. Editors may lie over each other,
 * so clicks go to the one that comes last in the document. The promise that holds back the rows is
 * shared by the tests, and what a test has built is destroyed after it.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import type { DesignerOptions } from '../../../contracts/designer';
import { DashboardCanvas } from '../../canvas/DashboardCanvas';
import { setLang } from '../../designer-panels/toolkit';
import { wholeRecord } from '../binding/fields';
import { WidgetEditors } from './WidgetEditors';

// Buttons and widgets are found by their Chinese texts, so the language has to be set before the
// first editor is built.
beforeAll(async () => {
  setLang('zh');
  await screen.viewport(1280, 800);
});

const orders: DataSource = { id: 1, name: '订单', type: 2 };
/** When the server gives the rows. */
let answered: Promise<void> = Promise.resolve();
const options: DesignerOptions = {
  type: 1,
  biDataConfig: async (id) => ({
    id,
    name: '订单',
    type: 1,
    columns: (['大区', '金额'] as const).map((name) => ({
      o_name: name,
      name,
      data_type: name === '金额' ? 2 : 3,
      valid: true,
    })),
  }),
  // It reads `answered` when it is called, so a test can put another promise there before it opens
  // its page.
  biDataConfigWithData: async () => {
    await answered;
    return {
      columns: ['大区', '金额'],
      data: [
        ['华东', 10],
        ['华南', 40],
      ],
    };
  },
};

const bound = { option: { dataConfig: { data_id: 1, data_name: '订单' } } };
/**
 * Of the 323 that the tabs are high, their strip takes 23, so the page of a tab is 500 by 300, as
 * large as the panel.
 */
const config: DashboardConfig = {
  version: 2,
  canvas: { width: 1000, height: 700 },
  layout: {
    mode: 'free',
    items: {
      tabs: { x: 0, y: 0, width: 500, height: 323 },
      panel: { x: 500, y: 0, width: 500, height: 300 },
      grid: { x: 0, y: 350, width: 500, height: 300 },
    },
  },
  charts: [
    wholeRecord({
      id: 'tabs',
      type: 'Tabs',
      chartConfig: { tabConfig: { content: ['甲', '乙'].map((title) => ({ type: title, title })) } },
    }),
    wholeRecord({ id: 'panel', type: 'PanelContainer' }),
    wholeRecord({ id: 'grid', type: 'GridContainer', dimensions: ['大区'], measures: ['金额'], ...bound }),
  ],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [orders] },
};

const made: { destroy(): void }[] = [];
afterEach(() => {
  // They were pushed as host, canvas, editors and go in reverse, so the editors end while their
  // canvas still exists.
  for (const one of made.splice(0).reverse()) one.destroy();
});

/** A page with its editors; the answer tells a widget as the page has it by now. */
function open(id: string, charts = config.charts) {
  const host = document.createElement('div');
  host.style.cssText = 'width: 800px; height: 500px';
  document.body.append(host);
  const canvas = new DashboardCanvas(host, { ...options, config: { ...config, charts } });
  const editors = new WidgetEditors(canvas, options);
  made.push({ destroy: () => host.remove() }, canvas, editors);
  editors.open(canvas.getControl(id)!);
  return Object.assign(canvas, { draft: () => editors.withDraft(canvas.getConfig()) });
}

const top = () => [...document.querySelectorAll<HTMLElement>('.lmchart-controlDesigner')].at(-1)!;
/**
 * The whole text has to be equal, not a part of it. Editor and element are looked up again at each
 * try, so it also waits for an editor that is still opening.
 */
const press = async (selector: string, text: string) => {
  const found = () =>
    [...top().querySelectorAll<HTMLElement>(selector)].find(({ textContent }) => textContent === text);
  await vi.waitUntil(found);
  found()!.click();
};

test('a widget that is placed in a tab stays with that tab', async () => {
  const canvas = open('tabs');
  // A new widget gets the label of the tab whose page is open, so the tab has to be chosen first.
  await press('[role=tab]', '乙');
  await press('.c_item', '饼图');
  await press('button', '保存');
  expect(canvas.getControl('tabs')!.chart.option?.config).toMatchObject({ childs: [{ type: 'Pie', label: '乙' }] });
});

test('a panel takes what is placed in its editor, after steps back and forth too', async () => {
  const canvas = open('panel');
  await press('.c_item', '饼图');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(top().querySelectorAll('.lm-canvas canvas')).toHaveLength(0);
  await userEvent.keyboard('{Control>}y{/Control}');
  // The redo has brought the first pie back, so this one is the second.
  await press('.c_item', '饼图');
  await press('button', '保存');
  const { charts, layout } = canvas.getConfig();
  const [first, second] = charts.filter(({ type }) => type === 'Pie').map(({ id }) => layout.items[id]!);
  expect([first, second]).toMatchObject(Array(2).fill({ parentId: 'panel', slotId: 'content' }));
  expect([second!.x, second!.y]).not.toEqual([first!.x, first!.y]); // else the second one would hide the first
  // On the page of its editor the panel lies at 0, 0; its place on the dashboard, with x at 500,
  // must not be overwritten by that.
  expect(layout.items.panel).toMatchObject(config.layout.items.panel!);
});

test('what is placed in one cell of a grid stands in all, also when the rows come later', async () => {
  let answer = () => {};
  answered = new Promise((resolve) => {
    answer = resolve;
  });
  const canvas = open('grid');
  await press('.c_item', '仪表盘');
  await vi.waitUntil(() => top().querySelector('.gridContainer'));
  answer();
  await vi.waitUntil(() => top().querySelectorAll('.cell_widget').length === 2);
  await press('button', '保存');
  const { config: cells } = canvas.getControl('grid')!.chart.option!;
  expect(cells).toMatchObject({ childs: [{ type: 'Gauge', option: { dataConfig: { data_id: 1 } } }] });
});

test.each([
  ['panel', '饼图', { type: 'Pie', option: bound.option }],
  ['grid', '仪表盘', { type: 'Gauge', measures: [{ name: '金额' }] }],
])('work in the editor of a %s, and in one over it, can be kept before it is saved', async (id, text, made) => {
  // The test before put its own promise here. If that one stopped before its answer, the rows
  // would never come in this test.
  answered = Promise.resolve();
  const canvas = open(id);
  const before = canvas.getConfig();
  // Without a change the draft is the very same object, not an equal copy.
  expect(canvas.draft()).toBe(before);
  await press('.c_item', text);
  const outer = top();
  outer.querySelector<HTMLElement>('.lm-canvas_bar [title=编辑]')!.click();
  await vi.waitUntil(() => top() !== outer);
  if (id === 'panel') {
    top().querySelector<HTMLElement>('.lmchart-l_dataSheet_input .lm-select')!.click();
    await userEvent.click(screen.getByRole('option', { name: '订单' }));
  } else {
    (await vi.waitUntil(() => top().querySelector<HTMLElement>('.lmchart-l_fields [data-id=金额]'))).focus();
    await userEvent.keyboard('{Enter}');
  }
  const { charts } = canvas.draft();
  // A widget of the panel stands among the charts of the dashboard, one of the grid in `childs` of
  // the grid's own record, so both places are searched.
  const inside = charts.flatMap(
    ({ option }) => (option?.config as { childs?: typeof charts } | undefined)?.childs ?? [],
  );
  expect([...charts, ...inside].find(({ type }) => type === made.type)).toMatchObject(made);
  expect(canvas.getConfig()).toBe(before);
});

test('a widget that gets its data after the filters were set up is said to be left out by them', async () => {
  const filterScope = [{ id: 'panel', filed: '大区', isuse: true, type: 1 as const }];
  // The ids are those of `config.layout`, with other types, so each of these widgets has a box
  // there.
  open('grid', [
    wholeRecord({ id: 'tabs', type: 'TextDropDown', interactions: { filterControl: { filterScope } } }),
    wholeRecord({ id: 'panel', type: 'Bar', dimensions: ['大区'], measures: ['金额'], ...bound }),
    wholeRecord({ id: 'grid', type: 'Pie' }),
  ]);
  await userEvent.click(top().querySelector('.lmchart-l_dataSheet_input .lm-select')!);
  await userEvent.click(screen.getByRole('option', { name: '订单' }));
  await press('button', '保存');
  await expect.element(screen.getByText('“下拉单选”还没有筛选它')).toBeVisible();
});
