/*
 * Draws real charts in a browser page, mounts the colour and series settings beside them and works
 * these by clicks and typing. Tests share the holder, the chart and one control: draw has to fill
 * the chart first, since the panel context asks it for fields and names. What a control reports is
 * compared with expected entries, or goes back into the chart, whose series or pixels then show
 * the effect.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { FieldLists, WidgetRecord } from '../../../contracts/widget';
import type { Drawing, SeriesOption } from '../../../platform/drawing';
import { settingsIn } from '../../records/schema/Edits';
import { openSettings } from '../../records/schema/open';
import { ColorGroup } from '../colours/ColorGroup';
import type { PanelContext, SchemaItem } from '../contracts';
import '../index';
import { setLang } from '../toolkit';
import { getSeriesList } from './names';
import { seriesLabel } from './seriesLabel';

/**
 * East has both years and South only 2024, so grouping by year gives two series, and the rows from
 * the third on leave South alone.
 */
const reply = {
  columns: ['region', 'year', 'sales'],
  data: [
    ['East', '2024', 40],
    ['East', '2025', 20],
    ['South', '2024', 30],
  ],
};
const region = { name: 'region', uuid: 'r' };
const year = { name: 'year', uuid: 'y' };
const sales = { name: 'sales', uuid: 's', type: 2, aggregate: 'sum' } as const;

let holder: HTMLElement;
let widget: LMChart;
let control: { destroy(): void } | undefined;
beforeEach(() => {
  // Controls look up their texts when they are built, and tests search for the Chinese ones, so
  // the language is set first.
  setLang('zh');
  holder = document.createElement('div');
  holder.style.cssText = 'width: 400px; height: 300px';
  document.body.append(holder);
});
// The control goes while the chart that it asks is still there. Clearing the variable keeps a
// later test without a control from destroying this one twice. The chart has no such guard, so
// each test has to draw one.
afterEach(() => {
  control?.destroy();
  control = undefined;
  widget.destroy();
  holder.remove();
});

async function draw(type: string, record: WidgetRecord): Promise<void> {
  widget = new ChartFactory().createChart(type, holder, { id: 'a', ...record })!;
  await widget.update(null, reply);
  widget.ensureRuntimeInit();
}

const context = (): PanelContext => ({
  options: {} as PanelContext['options'],
  sources: [],
  // This and the preview read the variable when they are called, so a control sees the chart as
  // later updates leave it.
  fields: () => widget.dataConfig as FieldLists,
  preview: () => widget,
});

test.each<[string, WidgetRecord, string[]]>([
  ['Bar', { dimensions: [region], measures: [sales] }, ['sales']],
  ['Pie', { dimensions: [region], measures: [sales] }, ['East', 'South']],
  ['Funnel', { dimensions: [region], measures: [sales] }, ['East', 'South']],
  ['Pareto', { dimensions: [region], measures: [sales] }, ['East', 'South']],
  ['GroupBar', { dimensions: [region, year], measures: [sales] }, ['2024', '2025']],
])('the parts of a chart of the type %s have names, and a colour each', async (type, record, names) => {
  await draw(type, record);
  expect(getSeriesList(widget).toSorted()).toEqual(names);
  const colours = new ColorGroup({ key: 'seriesColors', default: [] }, context());
  control = colours;
  const changed = vi.fn();
  colours.on('config_update', changed);
  holder.append(colours.el);
  await userEvent.click(colours.el.querySelector('button')!);
  await userEvent.click(document.querySelector('.lmchart-ui_c_d_m_item')!);
  const { value } = changed.mock.calls[0]![0];
  expect(value.map(({ seriesName }: { seriesName: string }) => seriesName).toSorted()).toEqual(names);
  // One colour alone recolours that one thing.
  const pixels = () => (widget.chart as Drawing).renderToCanvas({ pixelRatio: 1 }).toDataURL();
  // Both pictures are drawn from a stored list, first an empty one and then one with a single
  // entry, so that only this colour differs.
  await widget.update({ extensions: { seriesColors: [] } });
  const before = pixels();
  await widget.update({ extensions: { seriesColors: [{ seriesName: names[0], color: '#ff0000', colorStops: [] }] } });
  await expect.poll(pixels).not.toBe(before);
});

test('a colour for one series leaves those alone that the preview lacks', async () => {
  await draw('Pie', { dimensions: [region], measures: [sales] });
  const rare = { seriesName: 'West', color: '#00ff00', colorStops: [] };
  const colours = new ColorGroup({ key: 'seriesColors', default: [rare] }, context());
  control = colours;
  holder.append(colours.el);
  await userEvent.click(colours.el.querySelector('button')!);
  await userEvent.click(document.querySelector('.lmchart-ui_c_d_m_custom')!);
  await userEvent.click(colours.el.querySelector('.lm-color-picker-trigger')!);
  await userEvent.fill(document.querySelector('.lm-color-picker-popup:not([hidden]) input')!, 'ff0000');
  await userEvent.keyboard('{Enter}');
  // Lists have to match in length too, so an entry too many would fail: East as edited, South as
  // automatic, and West untouched at the end.
  expect(colours.getValue()).toMatchObject([
    { seriesName: 'East', color: '#ff0000' },
    { seriesName: 'South', color: { mode: 'auto' } },
    rare,
  ]);
});

const [red, blue] = ['#ff0000', '#0000ff'];
// Each case says in another form that sales is red and cost is blue. The places and the names are
// listed in reverse, so that reading them by their order in the list would swap the colours.
test.each<[string, unknown]>([
  ['a list of colours', [red, blue]],
  [
    'places',
    [
      { color: blue, seriesIndex: 1 },
      { color: red, seriesIndex: 0 },
    ],
  ],
  [
    'names',
    [
      { columsName: 'cost', color: blue },
      { name: 'sales', color: red },
    ],
  ],
  [
    'older names of measures',
    [
      { name: '度量一', color: red },
      { name: '度量二', color: blue },
    ],
  ],
  ['a record with entries', { newColor: [{ color: red }, { color: { mode: 'fixed', light: blue } }] }],
  ['a record with colours', { color: [red, blue] }],
  ['two ends', [{ color: red }, { startColor: blue, endColor: blue }]],
])(
  'one of the colours that are stored as %s changes alone, and follows its measure from then on',
  async (_, colours) => {
    const cost = { name: 'cost', uuid: 'c', type: 2, aggregate: 'sum' } as const;
    await draw('Bar', { dimensions: [region], measures: [sales, cost], extensions: { seriesColors: colours } });
    // A colour may be a string or a record; its JSON text gives the first hex code either way, in
    // lower case, or undefined where it has none.
    const drawnColours = () =>
      (widget.chartOptions.series as { itemStyle: { color: unknown } }[]).map(({ itemStyle: { color } }) =>
        JSON.stringify(color)
          .match(/#[0-9a-f]{6}/i)?.[0]
          .toLowerCase(),
      );
    expect(drawnColours()).toEqual([red, blue]);
    const group = new ColorGroup({ key: 'seriesColors', default: colours }, context());
    control = group;
    holder.append(group.el);
    await userEvent.click(group.el.querySelector('button')!);
    await userEvent.click(document.querySelector('.lmchart-ui_c_d_m_custom')!);
    await userEvent.click(group.el.querySelector('.lm-color-picker-trigger')!);
    await userEvent.fill(document.querySelector('.lm-color-picker-popup:not([hidden]) input')!, '00ff00');
    await userEvent.keyboard('{Enter}');
    const seriesColors = JSON.parse(JSON.stringify(group.getValue()));
    const renamed = { ...cost, format: { newName: 'Kosten' } };
    await widget.replace({ dimensions: [region], measures: [renamed, sales], extensions: { seriesColors } });
    // Cost now comes first under another name and is still blue; sales, now second, has the green
    // of the edit. Colours kept by place would give green and then blue.
    expect(drawnColours()).toEqual([blue, '#00ff00']);
  },
);

test('a colour that is changed while a filter leaves few members moves no other', async () => {
  const seriesColors = [red, blue];
  await draw('Pie', { dimensions: [region], measures: [sales], extensions: { seriesColors } });
  // Only the row of South is left, so South moves from place 1 to place 0, where the stored list
  // has the red of East.
  await widget.update(null, { ...reply, data: reply.data.slice(2) });
  const colours = new ColorGroup({ key: 'seriesColors', default: seriesColors }, context());
  control = colours;
  holder.append(colours.el);
  await userEvent.click(colours.el.querySelector('button')!);
  await userEvent.click(document.querySelector('.lmchart-ui_c_d_m_custom')!);
  await userEvent.click(colours.el.querySelector('.lm-color-picker-trigger')!);
  await userEvent.fill(document.querySelector('.lm-color-picker-popup:not([hidden]) input')!, '00ff00');
  await userEvent.keyboard('{Enter}');
  await widget.update({ extensions: { seriesColors: colours.getValue() } }, reply);
  const [pie] = widget.chartOptions.series as SeriesOption[];
  expect(pie!.data).toMatchObject([
    { name: 'East', itemStyle: { color: red } },
    { name: 'South', itemStyle: { color: '#00ff00' } },
  ]);
});

const group: SchemaItem[] = [
  {
    title: 'Shown',
    key: 'show',
    widget: 'switch',
    default: true,
    children: [{ title: 'Distance', key: 'distance', widget: 'input', type: 'number', default: 5, show: true }],
  },
];

function build(entries: unknown) {
  const labels = new seriesLabel({ key: 'colums_label', default: entries, group }, context());
  control = labels;
  const changed = vi.fn();
  labels.on('config_update', ({ value }) => changed(value));
  holder.append(labels.el);
  return { labels, changed };
}

/**
 * The first select in the holder is the one for the series, as those of its settings come after
 * it. Its options are searched in the whole document and have to match the name exactly.
 */
const choose = async (name: string) => {
  await userEvent.click(holder.querySelector('.lm-select')!);
  await userEvent.click([...document.querySelectorAll('[role="option"]')].find((one) => one.textContent === name)!);
};

test('one series gets settings of its own, from the first edit on', async () => {
  await draw('GroupBar', { dimensions: [region, year], measures: [sales] });
  const { labels, changed } = build([{ name: 'gone', show: false }]);
  expect(labels.el.textContent).toContain('先选择一个系列');
  await choose('2025');
  expect(changed).toHaveBeenLastCalledWith([
    { name: 'gone', show: false },
    { name: '2025', show: true, distance: 5 },
  ]);
  await userEvent.fill(labels.el.querySelector('.lm-input-number-input')!, '9');
  expect(changed).toHaveBeenLastCalledWith([
    { name: 'gone', show: false },
    { name: '2025', show: true, distance: 9 },
  ]);
  // 2024 is new and reports an entry; 2025 has one by now and is just shown again, which makes one
  // call.
  changed.mockClear();
  await choose('2024');
  await choose('2025');
  expect(changed).toHaveBeenCalledOnce();
});

test('a series begins with what is said of its place, where entries are older than its name', async () => {
  await draw('GroupBar', { dimensions: [region, year], measures: [sales] });
  const older = [
    { name: '度量一', show: true },
    { name: '度量二', show: false },
  ];
  const { changed } = build(older);
  await choose('2025');
  // 2025 is at place 1, so the placeholder entry there lends its show: false over the default
  // true. Distance stays at the default 5, and the older entries stay in front.
  expect(changed).toHaveBeenLastCalledWith([...older, { name: '2025', show: false, distance: 5 }]);
});

test('a measure that is bound a second time keeps the settings of its label', async () => {
  // Binding sales both as sum and as mean turns its name into sales(求和), which this entry does not
  // know. The uuid still leads to it, in the chart and when the control restores its entries.
  const entries = [{ name: 'sales', uuid: 's', show: true, distance: 7 }];
  const extensions = { seriesLabels: { colums_label: entries } };
  const mean = { ...sales, uuid: 'm', aggregate: 'avg' } as const;
  await draw('Bar', { dimensions: [region], measures: [sales, mean], extensions });
  expect(widget.chartOptions.series).toMatchObject([{ name: 'sales(求和)', label: { distance: 7 } }, {}]);
  const { labels } = build(entries);
  expect(labels.el.querySelector('.lm-select')!.textContent).toContain('sales(求和)');
  expect(labels.getValue()).toMatchObject([{ name: 'sales(求和)', distance: 7 }]);
});

test('in a mixed chart, what is said of a place and of the axis beside it can be changed', async () => {
  const cost = { name: 'cost', uuid: 'c', type: 2, aggregate: 'sum' } as const;
  // Two entries speak of sales, one by name and one by place 0. Where a control holds both, an
  // edit goes to the one for the place, drops its seriesIndex and removes the other, which could
  // contradict it.
  const colums_label = [
    { name: 'sales', type: 'line' },
    { seriesIndex: 0, type: 'line', referenceLine: 1 },
    { name: 'cost', type: 'bar' },
  ];
  const extensions = { seriesMix: { colums_label }, rightYAxis: { isUse: true } };
  const chart = { id: 'a', type: 'StackLineBar', dimensions: [region], measures: [sales, cost], extensions } as never;
  await draw('StackLineBar', chart);
  const drawnAs = () =>
    (widget.chartOptions.series as SeriesOption[]).map(({ type, yAxisIndex }) => [type, yAxisIndex]);
  expect(drawnAs()).toEqual([
    ['line', 1],
    ['bar', 0],
  ]);
  const { items, store } = openSettings(widget.getJsonConfig() as SchemaItem[], chart, 'chart', { widget });
  // Two settings share this title and kind, so only their order tells them apart: first the kind
  // of mark, then the axis.
  const [kinds, axes] = settingsIn(items).filter(
    ({ title, widget: kind }) => title === '系列' && kind === 'seriesLabel',
  );
  for (const [item, label] of [
    [kinds, '柱'],
    [axes, '左轴'],
  ] as const) {
    const labels = new seriesLabel(item as SchemaItem, context());
    // store is given the chart alone, so an edit reaches it through the default of the setting.
    labels.on('config_update', ({ value }) => Object.assign(item!, { default: value }));
    holder.append(labels.el);
    await choose('sales');
    await userEvent.click(labels.el.querySelectorAll('.lm-select')[1]!);
    await userEvent.click([...document.querySelectorAll('[role="option"]')].find((one) => one.textContent === label)!);
    // Without this the next round would work the first control again, as choose takes the first
    // select in the holder.
    labels.destroy();
  }
  await widget.replace(store(chart) as WidgetRecord);
  expect(drawnAs()).toEqual([
    ['bar', 0],
    ['bar', 0],
  ]);
});
