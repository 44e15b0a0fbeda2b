/*
 * Checks dials, rings and liquid fills through the option that their widgets build. create makes a
 * sized widget inside the document, and draw also feeds it a single value and waits for the
 * update; the grid test skips draw and hands over a cell instead. Language, theme mode and the
 * list of widgets are shared by the tests, so they are set or cleared around each one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SeriesOption } from '../../../platform/drawing';
import type { BoundField, WidgetRecord } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { themeManager } from '../../core/theme/ThemeManager';
import { ChartFactory } from '../ChartFactory';
import type { GridCell, ValueChart } from '../shared/ValueChart';

/** Widgets that show one value: dials and rings. */

const sales = { name: 'sales', type: 2, aggregate: 'sumEmpty', format: { addSuffix: '元' } } as const;
/**
 * With both ends automatic the range comes from the values; the tests that need fixed ends bring
 * their own range.
 */
const auto = { isAutoMin: 'auto', isAutoMax: 'auto' };

let widgets: ValueChart[] = [];
let element: HTMLElement;
beforeEach(() => {
  // The language is global and the last test switches it to English, so it is set anew each time.
  chartshow.setLang('zh');
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => {
  for (const widget of widgets) widget.destroy();
  widgets = [];
  element.remove();
  // The theme is global, too: a test that ends in dark mode would otherwise pass it on to the
  // next.
  themeManager.setMode('light');
});

function create(type: string, record: WidgetRecord): ValueChart {
  const holder = document.createElement('div');
  element.append(holder);
  const widget = new ChartFactory().createChart(type, holder, record) as ValueChart;
  widgets.push(widget);
  // Labels and arcs are fitted to the room, so the size has to be there before the widget draws.
  widget.setStyle({ width: '300px', height: '300px' });
  widget.ensureRuntimeInit();
  return widget;
}

async function draw(type: string, value: unknown, record: WidgetRecord = {}): Promise<ValueChart> {
  // The record replaces whole entries and doesn't merge them: a test with its own extensions loses
  // the automatic range unless it repeats it.
  const widget = create(type, { measures: [sales], extensions: { range: auto }, ...record });
  await widget.update(null, { columns: ['sales'], data: [[value]] });
  return widget;
}

const dialOf = ({ chartOptions }: ValueChart) => (chartOptions.series as [SeriesOption])[0];
const textOf = (widget: ValueChart) => (dialOf(widget).detail as { formatter(): string }).formatter();
const partOf = (widget: ValueChart, part: string) =>
  dialOf(widget)[part] as { show?: boolean; itemStyle: { color: unknown } };

// A single value of 42 makes the scale end at 42. Without a value the dial keeps its own end of
// 100 and loses its hand, and a value of 0 still gets a scale from 0 to 1.
test.each([
  ['Gauge', 42, '42元', true, 42],
  ['Gauge', null, '-', false, 100],
  ['ProgressGauge', 0, '0元', undefined, 1],
])('%s shows %s as %s', async (type, value, text, hand, max) => {
  const widget = await draw(type, value);
  const { min, max: end } = dialOf(widget);
  expect([textOf(widget), min, end]).toEqual([text, 0, max]);
  if (type === 'Gauge') expect(partOf(widget, 'pointer').show).toBe(hand);
});

test.each(['Gauge', 'ProgressGauge'])('the hand and the arc of a %s have the colour of its field', async (type) => {
  const fields = [{ field: 'sales', name: 'sales', encodingRole: 'measure', aggregate: 'sum' }];
  const visualEncodings = { version: 1, color: { fields, minColor: '#000000', maxColor: '#ffffff' } };
  const widget = await draw(type, 42, { visualEncodings } as unknown as WidgetRecord);
  // The grey lies halfway between the black and the white of the encoding. It arrives as the item
  // style of the value, which goes before the colours of the theme for the parts that move.
  for (const part of ['pointer', 'progress']) expect(partOf(widget, part).itemStyle.color).toBe('#808080');
});

// For the dial the first drawing has no hand, so the second one must not try to move it from
// somewhere. The hidden error container tells that the drawing went through.
test.each(['Gauge', 'ProgressGauge'])('a %s without a value shows the one that comes later', async (type) => {
  const widget = await draw(type, null);
  await widget.update(null, { columns: ['sales'], data: [[42]] });
  expect([textOf(widget), widget.errorContainer.el.style.display]).toEqual(['42元', 'none']);
});

test.each(['Gauge', 'ProgressGauge'])('the arc of a %s comes, goes and comes back', async (type) => {
  const withArc = (show: boolean) => ({ measures: [sales], chartConfig: { series: [{ progress: { show } }] } });
  const widget = await draw(type, 42, withArc(false));
  // Each step changes the set of moving parts, so each has to start from an empty drawing.
  for (const show of [true, false, true]) {
    await widget.replace(withArc(show));
    expect([partOf(widget, 'progress').show, widget.errorContainer.el.style.display]).toEqual([show, 'none']);
  }
});

test('the arc of a dial leaves room for the value, also when the dial gets smaller', async () => {
  const widget = await draw('ProgressGauge', 5_527_454);
  const thickness = () => (dialOf(widget).progress as { width: number }).width;
  expect(thickness()).toBe(16);
  widget.targetEl.css({ width: '90px', height: '80px' });
  widget.resize();
  // The new size takes effect a little later, hence the polling.
  await expect.poll(thickness).toBe(8);
  await widget.update(null, { columns: ['sales'], data: [[42]] });
  // Still 8 and not 4: an update must start from the full thickness again.
  expect(thickness()).toBe(8);
});

test("the theme's colours follow a switch, and an author's red stays", async () => {
  const red = '#ff0000';
  // The red is a real choice, but the stored black of the value counts as no choice and follows
  // the theme.
  const record = { chartConfig: { series: [{ pointer: { itemStyle: { color: red } }, detail: { color: '#000' } }] } };
  const widget = await draw('Gauge', 42, record);
  const coloursOf = () => [
    partOf(widget, 'pointer').itemStyle.color,
    partOf(widget, 'progress').itemStyle.color,
    dialOf(widget).detail,
  ];
  // A function, because the tokens are others after the switch and have to be read again.
  const expected = () => {
    const { gaugeForeColor, textColorPrimary } = themeManager.tokens;
    return [red, gaugeForeColor, expect.objectContaining({ color: textColorPrimary })];
  };
  expect(coloursOf()).toEqual(expected());
  themeManager.setMode('dark');
  await expect.poll(coloursOf).toEqual(expected());
});

const columns = [
  { name: 'output', uuid: 'output', type: 2 },
  { name: 'quality', uuid: 'quality', type: 2, format: { addSuffix: '%' } },
] as BoundField[];
const cell = (realIndex: number, position: number): GridCell => ({
  childData: {
    columns,
    data: [
      ['line 1', 5, 70],
      ['line 2', 9, 90],
    ],
  },
  realIndex,
  colIndexs: [position],
});

// Position 0 is a position like the others and must not pass for a missing one. The range spans
// the measure over both rows, 5 to 9 and 70 to 90, and not just the cell's own value.
test('each cell of a grid has its own value and title, also of the first measure', () => {
  const dials = [cell(0, 0), cell(1, 1)].map((own) => {
    const dial = create('Gauge', { showRealData: true, extensions: { range: auto } });
    dial._gridContainerRender(own);
    return dial;
  });
  const shown = dials.map((dial) => [dialOf(dial).data, textOf(dial), dialOf(dial).min, dialOf(dial).max]);
  expect(shown).toEqual([
    [[{ name: 'output', value: 5 }], '5', 5, 9],
    [[{ name: 'quality', value: 90 }], '90%', 70, 90],
  ]);
  const ring = create('Ring', {});
  ring._gridContainerRender(cell(0, 0));
  const [, { data }] = ring.chartOptions.series as [SeriesOption, SeriesOption];
  // The ring fills up to the largest output: 9 - 5 leaves 4 for the rest.
  expect(data).toMatchObject([{ name: 'output', value: 5 }, { value: 4 }]);
});

test.each([
  [null, [0, 1], '{b|-}'],
  [0, [0, 1], '{b|0元}'],
  [250, [250, 0], '{b|125%}'],
])('a ring of %s', async (value, parts, text) => {
  // The maximum is 200 for the ring of 250 and 0 for the other two. 250 of 200 reads 125%, and its
  // rest stops at 0 instead of going down to -50; with a maximum of 0 the text is the value itself
  // and the rest is 1.
  const customValue = { isAuto: true, maxValue: value ? 200 : 0 };
  const widget = await draw('Ring', value, { extensions: { customValue, ringText: { titleShow: false } } });
  const [, { data }] = widget.chartOptions.series as [SeriesOption, SeriesOption];
  expect(data!.map((part) => (part as SeriesOption).value)).toEqual(parts);
  expect((data![0] as SeriesOption).label?.formatter).toBe(text);
});

// What counts as full depends on the format. A plain 45 is its own maximum and reads 100%, 0.62 in
// a percent format is a part of 1, and 62 with a percent sign is a part of 100. The liquid stops
// at 1 even where the text says 125%.
test.each([
  ['Ring', 45, {}, '{b|100%}', [45, 0]],
  ['Ring', 0.62, { multiplying: 5 }, '{b|62%}', [0.62, 0.38]],
  ['WaterFill', 75, {}, '{b|100%}', [1]],
  ['WaterFill', 62, { addSuffix: '%' }, '{b|62%}', [0.62]],
  ['WaterFill', 1.25, { multiplying: 5 }, '{b|125%}', [1]],
])('a %s of %d without a maximum, with the format %j, reads %s', async (type, value, format, text, parts) => {
  const measures = [{ ...sales, format }];
  const extensions = { ringText: { titleShow: false }, range: { isAutoMin: 'fixed', min: 0, isAutoMax: 'fixed' } };
  const widget = await draw(type, value, { measures, extensions });
  const series = (widget.chartOptions.series as SeriesOption[]).at(-1)!;
  const label = series.label?.formatter ?? (series.data![0] as SeriesOption).label?.formatter;
  expect([label, series.data!.map((part) => (part as SeriesOption).value)]).toEqual([text, parts]);
});

test('in English the numbers of a dial have one unit', async () => {
  chartshow.setLang('en');
  const measures = [{ ...sales, format: { multiplying: 2, decimal: 5 } }];
  const range = { isAutoMin: 'fixed', min: 0, isAutoMax: 'fixed', max: 2_000_000 };
  const widget = await draw('Gauge', 1_499_000, { measures, extensions: { range } });
  const { formatter } = dialOf(widget).axisLabel as { formatter(tick: number): string };
  // The ticks take their unit from the larger end of the scale, so 400,000 reads 0.4M beside 2M.
  // The ends read differently, so the unit stays in use.
  expect([textOf(widget), ...[0, 400_000, 2_000_000].map(formatter)]).toEqual(['1.50M', '0', '0.4M', '2M']);
});
