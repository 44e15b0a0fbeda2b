/*
 * Tests chart widgets from the saved record to the drawn picture, in a real browser with the real
 * drawing library. `create` builds a widget from a record, `update` gives it rows, `drawn` reads
 * back what the library holds, and `click` presses on a bar. Most of the tests use the same three
 * rows, so the same numbers return: sales of 60 for East and 30 for South, and 40 and 20 for the
 * cities of East. Theme mode and page are shared state, which `afterEach` puts back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { untilIdle } from '../../../e2e/kit/quiet';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import type { WidgetRecord } from '../contracts';
import { ChartFactory } from '../types/ChartFactory';
import { chartshow } from './base/chartshow';
import type { LinkedData } from './draw/highlight';
import { TOOLBAR_ACTIONS } from './frame/toolbarActions';
import type { LibraryChart } from './LibraryChart';
import { DashboardThemeRuntime } from './theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from './theme/dashboardPresets';
import { themeManager } from './theme/ThemeManager';

/**
 * By region the sales add up to 40 + 20 = 60 for East and 30 for South. Drilled into East they are
 * 40 and 20.
 */
const reply = {
  columns: ['region', 'city', 'sales', 'cost'],
  data: [
    ['East', 'Shanghai', 40, 10],
    ['East', 'Hangzhou', 20, 5],
    ['South', 'Shenzhen', 30, 12],
  ],
};
const dimensions = [{ name: 'region' }];
const sales = { name: 'sales', type: 2 } as const;
const levels = [
  { name: 'region', uuid: 'r' },
  { name: 'city', uuid: 'c' },
] as never;

let holder: HTMLElement;
beforeEach(() => {
  // Notices and buttons are compared by their Chinese texts below.
  chartshow.setLang('zh');
  holder = document.createElement('div');
  document.body.append(holder);
});
afterEach(() => {
  // The mode belongs to the page, not to a widget, so a test that turns it dark would change the
  // colours of the next.
  themeManager.setMode('light');
  holder.remove();
});

function create(record: WidgetRecord, type = 'Bar', factory = new ChartFactory()): LibraryChart {
  const element = document.createElement('div');
  holder.append(element);
  // Without animation the bars stand at their final place at once, where `click` looks for them. A
  // record can still set it otherwise.
  const chartConfig = { animation: false, ...record.chartConfig };
  const widget = factory.createChart(type, element, { ...record, chartConfig }) as LibraryChart;
  widget.setStyle({ width: '400px', height: '300px' });
  widget.ensureRuntimeInit();
  return widget;
}

/**
 * Reads from the library instead of `chartOptions`, so that it shows what was really handed over
 * for drawing. One entry for each series: its name, then its values.
 */
const drawn = (widget: LibraryChart) =>
  (widget.drawing!.getOption().series as { name: string; data: unknown[] }[]).map(({ name, data }) => [name, ...data]);

test('a reply is drawn by the record, and the newest of two updates stays', async () => {
  const widget = create({ dimensions, measures: [sales, { name: 'cost', type: 2, aggregate: 'max' }] });
  const events: unknown[] = [];
  widget.on('firstDataRender', () => events.push('drawn'));
  // Not awaited, so that the second update begins while this one is still under way. Nothing of
  // West may show up later.
  const first = widget.update(null, { columns: reply.columns, data: [['West', '', 1, 1]] });
  await Promise.all([first, widget.update({ measures: [sales] }, reply)]);
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  // Two updates, but the first drawing is announced once.
  expect(events).toEqual(['drawn']);
  widget.destroy();
});

/**
 * The different shapes in which a widget may be stored, older ones among them. To cover another
 * one, add it here: the test below runs for each entry.
 */
const records: Record<string, WidgetRecord> = {
  'plain fields': { dimensions: ['region'], measures: ['sales', 'cost'] },
  'one field twice': { dimensions, measures: [sales, { ...sales, aggregate: 'count' }] },
  'an older binding': {
    option: {
      dataConfig: {
        indexs: [{ name: 'region' }],
        columns: [sales],
        filters: [],
        selectors: [],
        tooltips: [],
        data_id: 7,
      } as never,
    },
  },
  'settings at the root': { dimensions, measures: [sales], color: ['#123456'], chartBasic: { gap: 2 } },
  'extensions in three places': {
    dimensions,
    measures: [sales],
    extensions: { dataLimit: { show: true, dataTruncationLength: 1 } },
    chartConfig: { extensions: { dataLimit: { dataTruncationLength: 9 }, seriesColors: ['#ff0000'] } },
  },
  'a frame': {
    dimensions,
    measures: [sales],
    container: { title: { show: true, text: 'T' }, style: { backgroundImage: '/a b.png' } },
  },
  interactions: {
    dimensions,
    measures: [sales],
    interactions: { click: { dataPoint: 'crossFilter' } },
    autoRefresh: { interval: 30 },
  },
  'drill levels': { dimensions: [{ name: 'region', drill: levels }], measures: [sales], drilldown: { a: 1 } },
  'drill paths': { dimensions: ['region'], measures: [sales], drilldown: { region: ['region', { field: 'city' }] } },
  'an ad-hoc analysis': {
    dimensions,
    measures: [sales],
    extensions: { adHocRuntime: { axis: {} } },
    visualEncodings: { version: 1 },
    appearance: { component: { padding: '4px' } },
  },
  'the sample': {},
  'the bare mode': {
    dimensions,
    measures: [sales],
    displayMode: 'bare',
    container: { title: { show: true, text: 'T' } },
  },
};

test.each(Object.entries(records))('a saved widget comes back the same: %s', async (_, record) => {
  const widget = create(record);
  await widget.update(null, reply);
  // Through JSON, as in storage: members that are undefined or functions do not survive this.
  const saved = JSON.parse(JSON.stringify(widget.getOption()));
  const again = create(saved);
  // The saved record is given at the creation and again with the update. Applying it twice must
  // add nothing.
  await again.update(saved, reply);
  expect(JSON.parse(JSON.stringify(again.getOption()))).toEqual(saved);
  expect(drawn(again)).toEqual(drawn(widget));
  widget.destroy();
  again.destroy();
});

test('limit and labels of an older record count, and still do after it was saved', async () => {
  // Older records keep the limit and the labels under these names, with `colums_label` spelled
  // just so. Correcting the spelling would miss the saved ones.
  const older = {
    dataTruncation: { show: true, dataTruncationLength: 1 },
    customSeries: { colums_label: [{ name: 'sales', show: true, position: 'inside' }] },
  };
  const widget = create({ dimensions, measures: [sales], chartConfig: older });
  await widget.update(null, reply);
  // Made from the saved form alone, so limit and labels must have been carried over into it.
  const again = create(JSON.parse(JSON.stringify(widget.getOption())));
  await again.update(null, reply);
  for (const one of [widget, again]) {
    expect(drawn(one)).toEqual([['sales', 60]]);
    expect(one.chartOptions.series).toMatchObject([{ label: { show: true, position: 'inside' } }]);
    one.destroy();
  }
});

test('a record that takes the place of another leaves nothing of it, not even its limit', async () => {
  const plain: WidgetRecord = { dimensions, measures: [sales] };
  // The limit comes from the toolbar here, not from the settings: the chart begins with one point.
  const limited: WidgetRecord = {
    ...plain,
    interactions: { toolbar: [{ type: 4, CTL: { init: true, initNum: 1 } }] } as WidgetRecord['interactions'],
  };
  const widget = create(plain);
  for (const record of [
    limited,
    plain,
    { ...plain, extensions: { dataLimit: { show: true, dataTruncationLength: 1 } } },
  ]) {
    await widget.replace(record, reply);
    // Compared by identity: only the very object `plain` is expected to show both regions. The
    // other two records cut the list to East.
    expect(drawn(widget)).toEqual([record === plain ? ['sales', 60, 30] : ['sales', 60]]);
  }
  // No reply this time: the rows of the last one stay and are drawn by the new record.
  await widget.replace(plain);
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  const saved = JSON.stringify(widget.getOption());
  // Sets members that `plain` does not have. After the way back, the saved form has to be the same
  // to the letter.
  await widget.replace({ ...plain, displayMode: 'bare', config: { rows: 9 } });
  await widget.replace(plain);
  expect(JSON.stringify(widget.getOption())).toBe(saved);
  widget.destroy();
});

test('a chart begins with the points that its toolbar says, while the limit of its settings is off', async () => {
  const interactions = { toolbar: [{ type: 4, CTL: { init: true, initNum: 1 } }] } as WidgetRecord['interactions'];
  // The settings would allow 20 points but are switched off, so the one point of the toolbar
  // counts.
  const off = { dataLimit: { show: false, dataTruncationLength: 20 } };
  const widget = create({ dimensions, measures: [sales], interactions, extensions: off });
  await widget.update(null, reply);
  expect(drawn(widget)).toEqual([['sales', 60]]);
  // The reader asks for all, and keeps them when newer rows come.
  TOOLBAR_ACTIONS[4]!.run(widget, interactions!.toolbar![0] as never, 'all');
  // Twice, because the choice of the reader must outlast more than the next refresh.
  await widget.update(null, reply);
  await widget.update(null, reply);
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  // An author switches the own limit on and off.
  await widget.update({ extensions: { dataLimit: { show: true, dataTruncationLength: 1 } } });
  expect(drawn(widget)).toEqual([['sales', 60]]);
  await widget.update({ extensions: off });
  // Off again means both regions, not the single point that the toolbar began with.
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  widget.destroy();
});

test("a widget's own look can be given, taken back and given again", async () => {
  const widget = create(
    { dimensions },
    'Bar',
    new ChartFactory([], new DashboardThemeRuntime(createDefaultVisualTheme())),
  );
  const border = () => widget.rootEl.el.style.borderColor;
  const appearance = { component: { border: { width: 1, color: 'red' } } };
  // Taken before a look is given: this is the border of the theme, to which the widget has to
  // return.
  const own = border();
  const seen: string[] = [];
  // `undefined` says nothing about the look and leaves the red border, while `null` takes it back.
  // Hence red, red, the theme's own, red.
  for (const look of [appearance, undefined, null, appearance]) {
    await widget.update({ appearance: look });
    seen.push(border());
  }
  expect(seen).toEqual(['red', 'red', own, 'red']);
  widget.destroy();
});

test('a bare widget fills its place, and keeps its title and its clicks through updates', async () => {
  const click = { dataPoint: 'crossFilter' };
  const widget = new ChartFactory().createChart('Bar', holder, {
    dimensions,
    measures: [sales],
    displayMode: 'bare',
    width: '50px',
    container: { title: { show: true, text: 'T' } },
    interactions: { click },
  })!;
  // The record asks for 50px, but a bare widget takes the full width of its holder.
  expect(widget.getLayout().width).toBe('100%');
  await widget.update({ chartConfig: { color: ['#ff0000'] } }, reply);
  // The title is saved as hidden, although the record shows it, but its text is kept.
  expect(widget.getOption()).toMatchObject({
    container: { title: { show: false, text: 'T' } },
    interactions: { click },
  });
  // Neither lost nor registered a second time by the update.
  expect(widget._clickEvents).toHaveLength(1);
  // The older way of writing settings, nested in `option`, may change the text but must not bring
  // the title back.
  await widget.update({ option: { container: { title: { show: true, text: 'U' } } } as never });
  expect(widget.getOption().container!.title).toEqual({ show: false, text: 'U' });
  widget.destroy();
});

test('members without a value change nothing', async () => {
  const widget = create({ dimensions, measures: [sales], container: { title: { show: true, text: 'T' } } });
  const saved = JSON.stringify(widget.getOption());
  const sections = Object.keys(JSON.parse(saved)).filter((key) => !['version', 'id', 'type'].includes(key));
  // Each section is present but undefined. A merge that only asks whether the key exists would
  // wipe the settings here.
  await widget.update(Object.fromEntries(sections.map((section) => [section, undefined])), reply);
  expect(JSON.stringify(widget.getOption())).toBe(saved);
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  widget.destroy();
});

test('measures without a chosen aggregation are saved raw by types that show details', () => {
  const widget = create({
    dimensions,
    measures: [
      { ...sales, aggregate: 'sum' },
      { name: 'cost', aggregate: 'sum', aggregateConfigured: true },
      { name: 'city', aggregate: 'sum', usage: 'tooltip' },
    ],
  });
  // Set by hand, to stand for a type that shows details instead of totals.
  widget.definitions.noDefaultAgg = true;
  // The first sum was not chosen by anybody and becomes `none`. The second is marked as configured
  // and the third belongs to the tooltip, so both keep theirs.
  expect(widget.getOption().measures.map((measure) => (measure as { aggregate: string }).aggregate)).toEqual([
    'none',
    'sum',
    'sum',
  ]);
  // Only the saved copy is changed; the widget goes on with its own sum.
  expect(widget.measures[0]!.aggregate).toBe('sum');
  widget.destroy();
});

test('settings that make no sense leave a notice in their place, and sections without a record count as missing', async () => {
  // The failure below is expected, so it is kept out of the output.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The title has to be a record of settings; a plain text in its place makes the drawing fail.
  const widget = create({ dimensions, measures: [sales], chartConfig: { title: 'Sales' } });
  await widget.update(null, reply);
  expect(widget.errorContainer.el.textContent).toContain('图表配置错误');
  // A corrected setting is enough: the notice goes, and the rows from before are drawn without
  // being sent again.
  await widget.update({ chartConfig: { title: { show: false } } });
  expect([widget.errorContainer.el.style.display, drawn(widget)]).toEqual(['none', [['sales', 60, 30]]]);
  widget.destroy();
  log.mockRestore();

  // Here null stands for a missing section. The chart has to be drawn as if these members were not
  // there.
  const empty = { container: null, appearance: null, interactions: null, chartConfig: { xAxis: null, legend: null } };
  const other = create({ dimensions, measures: [sales], ...empty } as never);
  await other.update(null, reply);
  expect(drawn(other)).toEqual([['sales', 60, 30]]);
  other.destroy();
});

test.each(['global', 'dashboard'])('a switch of the %s theme keeps data, drill level and clicks', async (kind) => {
  const runtime = kind === 'dashboard' ? new DashboardThemeRuntime(createDefaultVisualTheme()) : undefined;
  const record: WidgetRecord = {
    dimensions: [{ name: 'region', drill: levels }],
    measures: [sales],
    interactions: { click: { dataPoint: 'crossFilter' } },
  };
  const widget = create(record, 'Bar', new ChartFactory([], runtime));
  await widget.update(null, reply);
  widget.drillDown({ name: 'region', value: 'East' });
  // Kept for comparison: a different palette is the sign that the chart has been drawn with the
  // new theme.
  const colour = widget.drawing!.getOption().color;
  if (runtime) runtime.setVisualTheme({ ...createDefaultVisualTheme(), presetId: 'classic-dark' });
  else themeManager.setMode('dark');
  // The switch does not redraw at once, so the palette is polled.
  await expect.poll(() => widget.drawing!.getOption().color).not.toEqual(colour);
  expect(drawn(widget)).toEqual([['sales', 40, 20]]);
  expect(widget.getLayout()).toMatchObject({ width: '400px', height: '300px' });

  // The second bar, which is Hangzhou at this level. The press has to open the dialog as it would
  // have before the switch.
  click(widget, 1, 0);
  const dialog = holder.querySelector('.lmdashboard_myDialog');
  // There is no level below any more.
  expect(dialog?.textContent).toBe('联动');
  const chosen = vi.fn();
  widget.on('selectData', chosen);
  dialog!.querySelector('button')!.click();
  // Linked widgets need the clicked city and also the region that was drilled into before.
  expect(chosen.mock.lastCall![0].indexs).toMatchObject([{ name: 'city' }, { name: 'region', value: 'East' }]);
  widget.destroy();
});

test('another ground of the page leaves the drawing as it is, and another ground of widgets does not', async () => {
  const runtime = new DashboardThemeRuntime(createDefaultVisualTheme());
  const widget = create({ dimensions, measures: [sales] }, 'Bar', new ChartFactory([], runtime));
  await widget.update(null, reply);
  const draw = vi.spyOn(widget, 'render');
  // Replaces the whole theme by the default one with a single ground changed, either behind the
  // widgets or of the widgets themselves.
  const paint = (part: 'dashboard' | 'component', color: string) =>
    runtime.setVisualTheme({
      ...createDefaultVisualTheme(),
      overrides: { [part]: { background: { type: 'color', color } } },
    });
  paint('dashboard', '#203040');
  // Waits until nothing is pending; checked earlier, a drawing that comes late would go unnoticed.
  await untilIdle();
  expect(draw).not.toHaveBeenCalled();
  // The colour still reaches the widget as a CSS variable, which needs no new drawing.
  expect(widget.rootEl.el.style.getPropertyValue('--lm-dashboard-bg')).toBe('#203040');
  paint('component', '#203040');
  await vi.waitFor(() => expect(draw).toHaveBeenCalled());
  // #203040 written in decimal: 0x20 is 32, 0x30 is 48 and 0x40 is 64.
  expect(getComputedStyle(widget.rootEl.el).backgroundColor).toBe('rgb(32, 48, 64)');
  widget.destroy();
});

/** Presses on a bar, where the library says that it lies. */
function click(widget: LibraryChart, category: number, value: number): void {
  // Turns the place on the axes, category and value, into pixels within the drawing.
  const [x, y] = widget.drawing!.convertToPixel({ gridIndex: 0 }, [category, value]) as number[];
  const canvas = widget.drawing!.getDom().firstElementChild!; // which gets its pictures with the next frame
  const box = canvas.getBoundingClientRect();
  // The sequence of a real press. The library follows the pointer itself and needs more than the
  // last event.
  for (const type of ['mousemove', 'mousedown', 'mouseup', 'click']) {
    // Four pixels above the point: with the value 0 this is just over the base line and so inside
    // the bar.
    const place = { clientX: box.left + x!, clientY: box.top + y! - 4, bubbles: true };
    canvas.dispatchEvent(new MouseEvent(type, place));
  }
}

test('a click drills down, and the way back leads up again', async () => {
  const widget = create({ dimensions: [{ name: 'region', drill: levels }], measures: [sales] });
  await widget.update(null, reply);
  const changes = vi.fn();
  widget.on('dimensionChanged', changes);
  click(widget, 0, 0);
  // The first button of the dialog drills down; the dialog has to be gone afterwards.
  holder.querySelector<HTMLElement>('.lmdashboard_chartbtn')!.click();
  expect(drawn(widget)).toEqual([['sales', 40, 20]]);
  expect(holder.querySelector('.lmdashboard_myDialog')).toBeNull();
  const crumbs = [...holder.querySelectorAll<HTMLElement>('.lmdashboard-chart_bread_item')];
  expect(crumbs.map(({ textContent }) => textContent)).toEqual(['region', 'East']);
  // The first crumb is the top level, so this leaves East and shows the regions again.
  crumbs[0]!.click();
  expect(drawn(widget)).toEqual([['sales', 60, 30]]);
  expect(changes.mock.calls.map(([{ action }]) => action)).toEqual(['drillDown', 'drillUp']);

  // New rows and new settings leave users where they are.
  widget.drillDown({ name: 'region', value: 'East' });
  // Without the first row only Hangzhou is left in East. The single value 20 and the two crumbs
  // show that the level was kept.
  await widget.update({ chartConfig: { color: ['#ff0000'] } }, { columns: reply.columns, data: reply.data.slice(1) });
  expect([drawn(widget), holder.querySelectorAll('.lmdashboard-chart_bread_item').length]).toEqual([
    [['sales', 20]],
    2,
  ]);
  widget.destroy();
});

test('a refresh and a theme switch keep what the user has hidden and how far the sliders stand', async () => {
  const widget = create({ dimensions, measures: [sales, { name: 'cost', type: 2 }] });
  await widget.update(null, reply);
  // Switches on a slider for each direction, so that there are two positions to keep.
  widget.OUT_EXCE_DATA_ZOOM!({ orient: { horizontal: { start: 0, end: 100 }, vertical: { start: 0, end: 100 } } });
  widget.drawing!.dispatchAction({ type: 'legendToggleSelect', name: 'cost' });
  // Moves only the first slider. The second stays at 100, which gives the pair 40 and 100 below.
  widget.drawing!.dispatchAction({ type: 'dataZoom', dataZoomId: 'slider-0', start: 0, end: 40 });
  const shown = () => {
    const { legend, dataZoom } = widget.drawing!.getOption() as Record<string, Record<string, unknown>[]>;
    // Asked of the library, because the user's choices are made there and not in the record.
    return [legend![0]!.selected, dataZoom!.map(({ end }) => end)];
  };
  const chosen = [{ sales: true, cost: false }, [40, 100]];
  expect(shown()).toEqual(chosen);
  await widget.update(null, reply);
  expect(shown()).toEqual(chosen);
  const colour = widget.drawing!.getOption().color;
  themeManager.setMode('dark');
  await expect.poll(() => widget.drawing!.getOption().color).not.toEqual(colour);
  expect(shown()).toEqual(chosen);
  widget.destroy();
});

test('a widget says when no rows are left, and when a choice in it fails', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const widget = create({ dimensions: [{ name: 'region', drill: levels }], measures: [sales] });
  // False while the notice is hidden, otherwise its text, so that one check covers both.
  const notice = () => widget.errorContainer.el.style.display !== 'none' && widget.errorContainer.el.textContent;
  await widget.update(null, { columns: reply.columns, data: [] });
  expect(notice()).toBe('无数据');
  await widget.update(null, reply);
  expect(notice()).toBe(false);
  // The handler does not throw: it keeps the error and returns nothing. The widget has to look
  // there instead of drawing half the numbers.
  vi.spyOn(widget.dataHandler, 'drillDown').mockImplementationOnce(() => {
    widget.dataHandler.error = new Error('half the numbers');
    return undefined;
  });
  widget.drillDown({ name: 'region', value: 'East' });
  expect(notice()).toContain('图表配置错误');
  log.mockRestore();
  widget.destroy();
});

test('labels and tooltips say that a value is a share', async () => {
  // The calculation that turns a value into its share of the total.
  const share = { ...sales, advancedCalculation: { calculateType: 4 } };
  const widget = create({ dimensions, measures: [share], extensions: { labelStyle: { show: true } } });
  await widget.update(null, reply);
  // Taken from `chartOptions` to call the two functions directly, without hovering over the chart.
  const [{ label, tooltip }] = widget.chartOptions.series as [
    { label: { formatter(point: object): string }; tooltip: { valueFormatter(value: unknown): string } },
  ];
  // The value is already in percent, so 67 becomes 67% and is not multiplied again.
  expect([label.formatter({ value: 67 }), tooltip.valueFormatter(67)]).toEqual(['67%', '67%']);
  widget.destroy();
});

test('linked widgets hear of a click, and a jump reaches the dashboard', async () => {
  const penetrate = vi.fn();
  // Two actions for one click, so the dialog offers two buttons: the link first, the jump second.
  const click_ = { dataPoint: ['crossFilter', { type: 'navigate', url: '/a' }] };
  const widget = create({
    dimensions,
    measures: [sales],
    interactions: { click: click_ },
    parent: { penetrateManager: { penetrate } },
  });
  await widget.update(null, reply);
  const chosen = vi.fn();
  widget.on('selectData', chosen);
  for (const button of [0, 1]) {
    // Pressed anew in each round, since choosing a button ends the dialog.
    click(widget, 1, 0);
    holder.querySelectorAll<HTMLElement>('.lmdashboard_chartbtn')[button]!.click();
  }
  const indexs = [expect.objectContaining({ name: 'region', value: 'South' })];
  expect(chosen).toHaveBeenCalledWith({ id: widget.id, indexs });
  expect(penetrate).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ url: '/a' }));
  const [{ indexs: handedOn }] = penetrate.mock.calls[0] as [{ indexs: { name: string; value: unknown }[] }];
  // The dashboard gets the region and the measure. The 30 is passed under three spellings of the
  // measure's name, so that a jump may refer to any of them.
  expect(handedOn.map(({ name, value }) => [name, value])).toEqual([
    ['region', 'South'],
    ...['sales', 'sales(sum)', 'sales_sum'].map((name) => [name, 30]),
  ]);
  widget.destroy();
});

test.each<[string, WidgetRecord, string]>([
  [
    'nothing bound',
    { showRealData: true },
    '拖入字段到维度、度量区域，将自动生成图表（控件使用提示：需要一个维度和最少1个度量）',
  ],
  ['too many dimensions', { dimensions: ['region', 'city'], measures: ['sales'] }, '字段过多，移除多余的字段'],
  ['a lost field', { dimensions: [{ name: 'region', noSuchField: true }], measures: ['sales'] }, '请检查不存在的字段'],
  [
    'a total that only a newer client knows',
    { dimensions, measures: [{ ...sales, aggregate: 'median' }] },
    '图表配置错误',
  ],
])('says what is missing: %s', async (_, record, text) => {
  const widget = create(record);
  const drawing = vi.fn();
  widget.on('firstDataRender', drawing);
  // The rows are there, so the record alone is the reason for the notice.
  await widget.update(null, reply);
  expect(widget.errorContainer.el.textContent).toContain(text);
  // A notice is no drawing, so nobody may be told that data was drawn.
  expect(drawing).not.toHaveBeenCalled();
  // Only the fields are corrected. The rows of the update before must have been kept, although
  // they could not be drawn then.
  await widget.update({ dimensions, measures: [sales] });
  expect([widget.errorContainer.el.style.display, drawing.mock.calls.length]).toEqual(['none', 1]);
  widget.destroy();
});

test.each<[string, string, unknown[]]>([
  ['Bar', 'bar', [{ value: 60, itemStyle: { opacity: 0.3 } }, 30]],
  [
    'Line',
    'line',
    [
      { value: 60, itemStyle: { opacity: 0 } },
      { value: 30, symbol: 'circle', symbolSize: 12 },
    ],
  ],
])('what was chosen in a %s for linked widgets stands out until it is taken back', async (type, kind, marked) => {
  const widget = create({ dimensions, measures: [sales] }, type);
  await widget.update(null, reply);
  const series = () => (widget.chartOptions.series as [{ type: string; data: unknown[] }])[0];
  // South is the second category. In bars the others fade to an opacity of 0.3; in a line their
  // points vanish and the chosen one gets a larger circle.
  widget.markChosen([{ name: 'region', value: 'South' }]);
  expect(series()).toMatchObject({ type: kind, data: marked });
  // New rows build the series anew, and the mark has to be put on them again.
  await widget.update(null, reply);
  expect(series().data).toMatchObject(marked);
  widget.markChosen([]);
  // An empty choice brings back plain numbers, without any leftover style.
  expect(series().data).toEqual([60, 30]);
  widget.destroy();
});

/**
 * Brings its categories and values in the settings instead of binding fields to a reply.
 */
const written = {
  xAxis: { data: ['May', 'June'] },
  series: [
    { name: 'North', data: [3, 5] },
    { name: 'South', data: [4, 6] },
  ],
};
test.each<[string, WidgetRecord, string, unknown]>([
  ['Bar', {}, '无数据', undefined],
  ['FlipNumber', {}, '无数据', undefined],
  ['Bar', { useType: 'isDesigner' }, '示例数据', ['1月', ['销售额', 820], ['成本', 520]]],
  ['Bar', { chartConfig: written }, '', ['May', ['North', 3], ['South', 4]]],
  ['GroupBar', { chartConfig: written }, '', ['May', ['North', 3], ['South', 4]]],
  [
    'ScatterPoint',
    { chartConfig: { series: [{ name: 'North', data: [[3, 5]] }] } },
    '',
    [undefined, ['North', [3, 5]]],
  ],
])('a %s without fields on a dashboard: %j', async (type, record, text, first) => {
  // A parent, even an empty one, is what puts the widget on a dashboard here.
  const widget = create({ parent: {}, ...record }, type);
  await widget.update(null, reply);
  const { display } = widget.errorContainer.el.style;
  // Errors and the label of the sample are different elements; joined, they also show that no
  // second notice is there.
  const notices = [...holder.querySelectorAll('.lmdashboard-chart_error, .lmdashboard-chart_example')];
  expect(notices.map(({ textContent }) => textContent).join('')).toBe(text);
  const option = first ? widget.drawing!.getOption() : undefined;
  const [axis] = option ? (option.xAxis as { data?: unknown[] }[]) : [];
  // The first category, then each series with its first value. Where no drawing is expected, both
  // sides are undefined.
  expect(option && [axis!.data?.[0], ...drawn(widget).map(([name, value]) => [name, value])]).toEqual(first);
  // A notice covers the place exactly when nothing is drawn.
  expect(display === 'none').toBe(first !== undefined);
  widget.destroy();
});

test('a timed refresh is due at its intervals and once a full hour has passed', () => {
  // Two seconds before nine, the hour in the schedule.
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 8, 59, 58) });
  const widget = create({ autoRefresh: { interval: 30, schedule: [9] } });
  // Moves the clock and asks whether a refresh is due. Second 1 is 8:59:59, too early. Second 3 is
  // 9:00:01, so the hour has passed and counts, though no tick fell on it; second 4 must not count
  // it again. Later the count of 30,000 ms meets the interval of 30 seconds, and 45,000 does not.
  const at = (second: number, timeCount: number) => {
    vi.setSystemTime(new Date(2026, 0, 5, 8, 59, 58 + second));
    return widget.tick(timeCount);
  };
  // The timer drifts past the full hour.
  expect([at(1, 1000), at(3, 3000), at(4, 4000), at(32, 30_000), at(47, 45_000)]).toEqual([
    false,
    true,
    false,
    true,
    false,
  ]);
  widget.destroy();
  vi.useRealTimers();
});

test('tooltips show one after another, linked widgets follow, and both end when switched off', async () => {
  holder.style.pointerEvents = 'none'; // the tooltips wait while the pointer is over the chart, where another test may have left it
  const tooltipCarousel = { open: true, interval: 5, triggerLinkage: true };
  const widget = create({ dimensions, measures: [sales], interactions: { tooltipCarousel } });
  const followed: unknown[] = [];
  // With `triggerLinkage` each step of the tooltips is announced like a choice of the user, which
  // makes the steps visible here.
  widget.on('selectData', ({ indexs }: LinkedData) => followed.push(indexs[0]!.value));
  await widget.update(null, reply);
  await vi.waitUntil(() => followed.length >= 3);
  // After the last category it begins again with the first.
  expect(followed.slice(0, 3)).toEqual(['East', 'South', 'East']);
  await widget.update({ interactions: { tooltipCarousel: { open: false } } });
  const { length } = followed;
  // Long enough for several more steps, if the carousel were still running.
  await new Promise((resolve) => setTimeout(resolve, 30));
  expect([followed.length, widget.CLEAR_LOOP]).toEqual([length, null]);
  widget.destroy();
});

test('a destroyed widget leaves nothing on the page', () =>
  expectNoLeaks(async () => {
    const interactions = { tooltipCarousel: { open: true, interval: 5 }, click: { dataPoint: 'crossFilter' } };
    const widget = create({ dimensions, measures: [sales], interactions });
    await widget.update(null, reply);
    // Opens the dialog and leaves it open, so `destroy` has to take it away as well.
    click(widget, 0, 0);
    await new Promise((resolve) => setTimeout(resolve, 20));
    widget.destroy();
    // A second call must do no harm.
    widget.destroy();
    // A reply may arrive after the widget has gone; it must not build anything again.
    await widget.update(null, reply);
  }));
