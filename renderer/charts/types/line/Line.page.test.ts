/*
 * Checks the family of line charts by drawing real widgets of 400 by 300 and reading the options
 * they produce: series, axes, and the formatters of labels and tooltips. `draw` makes a widget
 * from a type, a record and a reply, and keeps it in the shared `widget`, so a test has to call it
 * before it updates or presses anything. Two small replies serve most tests, and their gaps are
 * what many expectations turn on.
 */
import { expect, test } from 'vitest';
import type { AxisOption, ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import type { LinkedData } from '../../core/draw/highlight';
import { widgetsOfSize } from '../testWidgets';
import type { Line } from './Line';

/** Lines, areas, their stacks, and lines by group. */

const field = (name: string) => ({ name, type: 2, aggregate: 'sumEmpty', format: { addSuffix: '元' } }) as const;
const [sales, cost, returns] = [field('sales'), field('cost'), field('returns')];
/**
 * The gaps lie in different months, cost in Feb and returns in Mar, so a series that dropped its
 * null would show up as a shorter array.
 */
const reply = {
  columns: ['month', 'sales', 'cost', 'returns'],
  data: [
    ['Jan', 30, 10, -1],
    ['Feb', 20, null, -2],
    ['Mar', 10, 5, null],
  ],
};

let widget: Line;
const make = widgetsOfSize(400, 300);

/**
 * The record is spread after the default dimension, so `grouped` can replace it with two.
 */
async function draw(type: string, record: WidgetRecord, data: unknown = reply): Promise<ChartOption> {
  widget = await make<Line>(type, { dimensions: ['month'], ...record }, data);
  return widget.chartOptions;
}
const seriesOf = ({ series }: ChartOption) => series as SeriesOption[];
/**
 * A chart may hold one axis or a list of them; wrapping and flattening gives a list for both.
 */
const axesOf = ({ yAxis }: ChartOption) => [yAxis].flat() as AxisOption[];

test('a gap stays a gap, and a data limit holds until another one comes', async () => {
  await draw('Line', { measures: [sales, cost], extensions: { dataLimit: { show: true, dataTruncationLength: 2 } } });
  // This update names the legend alone. The limit of 2 must survive it, so Mar stays cut off and
  // the gap of cost in Feb is still null, not 0.
  await widget.update({ extensions: { legend: { show: false } } });
  expect(seriesOf(widget.chartOptions).map(({ type, data }) => [type, data])).toEqual([
    ['line', [30, 20]],
    ['line', [10, null]],
  ]);
  // An empty length lifts the limit, and the third month comes back.
  await widget.update({ extensions: { dataLimit: { dataTruncationLength: '' as never } } });
  expect(seriesOf(widget.chartOptions)[0]!.data).toHaveLength(3);
});

test('the right axis takes the measures that the author puts there, and its reference lines', async () => {
  const line = { valueType: '固定值', fixedValue: 4, Axis: 'ryAxis', contentShow: '数值' } as const;
  const record = (rightYAxis: object) => ({
    measures: [sales, cost, returns],
    extensions: { rightYAxis: { isUse: true, max: '9', ...rightYAxis }, referenceLines: { markLine: [line] } },
  });
  const last = await draw('Area', record({}));
  // Nothing is chosen for the right axis yet, so `isOnRight` picks the last series: position 2
  // equals 3 - 1.
  expect(seriesOf(last).map(({ yAxisIndex }) => yAxisIndex)).toEqual([0, 0, 1]);
  expect(axesOf(last)[1]).toMatchObject({ position: 'right', max: 9 });
  expect(seriesOf(last)[2]!.markLine?.data).toMatchObject([{ yAxis: 4 }]);
  // Once a list of choices exists, the rule of the last series no longer applies: cost goes to the
  // right and returns moves back to the left.
  await widget.update(record({ colums_label: [{ name: 'cost', referenceLine: 1 }] }));
  expect(seriesOf(widget.chartOptions).map(({ yAxisIndex }) => yAxisIndex)).toEqual([0, 1, 0]);
  // With a single axis left, `buildSeries` returns its series without assigning an axis.
  await widget.update({ extensions: { rightYAxis: { isUse: false } } });
  expect(axesOf(widget.chartOptions)).toHaveLength(1);
});

test('bars stand by the left axis, lines by the right one', async () => {
  const option = await draw('DualAxis', { measures: [sales, cost], extensions: { rightYAxis: { name: 'Cost' } } });
  expect(seriesOf(option).map(({ type, yAxisIndex }) => [type, yAxisIndex])).toEqual([
    ['bar', 0],
    ['line', 1],
  ]);
  expect(axesOf(option).map(({ name }) => name)).toEqual([undefined, 'Cost']);
});

test('where a measure of a stack has no value, all others show theirs', async () => {
  const option = await draw('StackArea', { measures: [cost, sales, returns] });
  // The data hold the plain values, not running sums, so the null of cost in Feb must leave the 20
  // of sales above it untouched.
  expect(seriesOf(option).map(({ data }) => data)).toEqual([
    [10, null, 5],
    [30, 20, 10],
    [-1, -2, null],
  ]);
});

test('shares end at 100, and are told with their values', async () => {
  // What the panel writes where an author leaves the axis to the chart.
  const yAxis = { min: '', max: '', axisLabel: { formatter: { Magnification: 0, decimalPoint: 0 } } };
  const option = await draw('PercentStackArea', { measures: [sales, cost], chartConfig: { yAxis } });
  // The empty `max` from the panel must not displace the 100 of the chart.
  expect(axesOf(option)[0]).toMatchObject({ max: 100, axisLabel: { formatter: '{value}%' } });
  const hovered = (dataIndex: number): PointEvent[] =>
    seriesOf(option).map(({ name, data }, seriesIndex) => {
      return { name: 'm', seriesName: name, seriesIndex, dataIndex, value: data![dataIndex] };
    });
  // In Jan the sum is 30 + 10 = 40, which gives 75% and 25%. In Feb cost is null, so sales is the
  // whole sum and cost gets no line at all.
  const tooltip = option.tooltip!.formatter as (points: PointEvent[]) => string;
  expect([tooltip(hovered(0)), tooltip(hovered(1))]).toEqual([
    'm<br>sales: 30元(75%)<br>cost: 10元(25%)<br>',
    'm<br>sales: 20元(100%)<br>',
  ]);
});

/**
 * North has no row for Feb and South none for Mar. Each must get a null at that place, or its
 * later points would slide to the wrong month.
 */
const regions = {
  columns: ['month', 'region', 'sales'],
  data: [
    ['Jan', 'North', 3],
    ['Jan', 'South', 5],
    ['Feb', 'South', 4],
    ['Mar', 'North', 6],
  ],
};
const grouped = { dimensions: ['month', 'region'], measures: [sales] };

test('a line for each member, and a press on a point means its month and its member', async () => {
  // The escaped dollar signs keep the placeholders for region and sales as literal text. They
  // stand in two paragraphs, which the label below shows as two lines.
  const labelFormatter = `自定义**/*<p>${['region', 'sales'].map((name) => `\${${name}}`).join('</p><p>')}</p>`;
  const option = await draw(
    'GroupLine',
    {
      ...grouped,
      extensions: { seriesLabels: { labelFormatter }, labelStyle: { show: true } },
      interactions: { click: { dataPoint: 'crossFilter' } },
    },
    regions,
  );
  const [north, south] = seriesOf(option) as [SeriesOption, SeriesOption];
  expect([north.name, north.data, south.name, south.data]).toEqual(['North', [3, null, 6], 'South', [5, 4, null]]);
  const point: PointEvent = { name: 'Jan', seriesName: 'South', seriesIndex: 1, dataIndex: 0, value: 5 };
  expect((south.label!.formatter as (point: PointEvent) => string)(point)).toBe('South\n5元');
  const chosen: LinkedData[] = [];
  widget.on('selectData', (data: LinkedData) => chosen.push(data));
  widget.onPointClick(point);
  // The press on the point is followed by a click on a button inside the widget, and the selection
  // is read after both. The member comes before the month in it.
  widget.targetEl.el.querySelector<HTMLElement>('.lmdashboard_chartbtn')!.click();
  expect(chosen[0]!.indexs).toMatchObject([
    { name: 'region', value: 'South' },
    { name: 'month', value: 'Jan' },
  ]);
  const tooltip = option.tooltip!.formatter as (points: PointEvent[]) => string;
  // Two entries carry the same series name here; the one with a null value must add no line.
  expect(tooltip([{ ...point, value: null }, point])).toBe('Jan<br>South 5元<br>');
});

test('the marks of many lines come again in turn, with the labels of older records', async () => {
  // Ten members with one row each make ten lines, and their names contain markup characters.
  const data = Array.from({ length: 10 }, (_, place) => ['Jan', `<b>${place}`, place]);
  const seriesLabels = { show: true, position: 'left', textStyle: { color: { mode: 'fixed', light: '#111111' } } };
  const option = await draw('GroupLine', { ...grouped, extensions: { seriesLabels } }, { ...regions, data });
  expect(seriesOf(option)[9]!.label).toMatchObject({ show: true, position: 'left', color: '#111111' });
  const symbols = seriesOf(option).map(({ symbol }) => symbol);
  // There are seven different marks, so the eighth line, at index 7, begins again with the first.
  expect([symbols[7], new Set(symbols).size]).toEqual([symbols[0], 7]);
});

test('beside the month that was chosen, the others can still be pressed', async () => {
  // Without animation the points are at their final pixels when the position of Feb is worked out
  // below.
  await draw('Line', { measures: [sales], chartConfig: { animation: false } });
  widget.markChosen([{ name: 'month', value: 'Jan' }]);
  const drawing = widget.drawing!;
  const [x, y] = drawing.convertToPixel({ seriesIndex: 0 }, ['Feb', 20]) as unknown as [number, number];
  const pressed: unknown[] = [];
  drawing.on('click', ({ name }) => void pressed.push(name));
  for (const type of ['mousemove', 'mousedown', 'mouseup', 'click'] as const) {
    // The events go straight to the handler of the drawing layer, which reads `zrX` and `zrY`. It
    // accepts a click only where button down and button up met the same element, hence the whole
    // sequence.
    const at = { zrX: x, zrY: y, type, event: new MouseEvent(type), preventDefault() {}, stopPropagation() {} };
    drawing.getZr().handler.dispatch(type, at);
  }
  expect(pressed).toEqual(['Feb']);
});
