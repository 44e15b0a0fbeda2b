/*
 * Draws pies, and once a tree of rectangles, on a page and checks what a reader sees, hears and
 * presses. The tests call the formatters and the click handler themselves, with points built from
 * the drawn slices. The helpers share one widget variable that draw sets, so draw has to run
 * before tooltipOf or a look at the page.
 */
import { expect, test } from 'vitest';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import type { LinkedData } from '../../core/draw/highlight';
import { themeManager } from '../../core/theme/ThemeManager';
import { widgetsOfSize } from '../testWidgets';
import type { Pie } from './Pie';

const columns = ['city', 'sales'];
/**
 * With a limit of three slices C and A stay, and B, D and E merge: the null adds nothing to 5 and
 * 1, which makes 6.
 */
const rows = [
  ['A', 10],
  ['B', null],
  ['C', 30],
  ['D', 5],
  ['E', 1],
];
/**
 * Of these rows it colours C alone, whose 30 lies above 25.
 */
const overThree = {
  conditions: [{ params: [{ type: 3, value: 25, data_type: 2 as const }] }],
  styleEffect: { type: 2, color: '#ff0000' },
};
const sales = {
  name: 'sales',
  type: 2,
  aggregate: 'sumEmpty',
  format: { addSuffix: '元' },
  warn: [overThree],
} as const;

let widget: Pie;
const make = widgetsOfSize(400, 300);

/**
 * The record is spread after the fields, so a test can bring measures of its own. The result is
 * the first series.
 */
async function draw(type: string, record: WidgetRecord): Promise<SeriesOption> {
  const fields = { dimensions: ['city'], measures: [sales] } as unknown as WidgetRecord;
  widget = await make<Pie>(type, { ...fields, ...record }, { columns, data: rows });
  return (widget.chartOptions.series as [SeriesOption])[0];
}

const pointOf = ({ data }: SeriesOption, dataIndex: number): PointEvent => {
  const slice = data![dataIndex] as { name: string; value: unknown };
  // The percent is fixed at 50, so a label with 50.00% shows the format and not the real share.
  return { name: slice.name, value: slice.value, percent: 50, seriesIndex: 0, dataIndex, data: slice };
};
/**
 * Each tag becomes a space, hence the runs of spaces in the expected texts.
 */
const tooltipOf = (point: PointEvent) =>
  (widget.chartOptions.tooltip!.formatter as (point: PointEvent) => string)(point)
    .replace(/<[^>]*>/g, ' ')
    .trim();

test('colour, label, tooltip and press belong to the slice of their row, and the merged one stands for none', async () => {
  const series = await draw('Pie', {
    extensions: {
      dataLimit: { show: true, dataTruncationLength: 3, overflowMode: 'merge' },
      labelStyle: { show: true, valueType: 4 },
    },
    interactions: { click: { dataPoint: 'crossFilter' } },
  });
  const chosen: unknown[] = [];
  widget.on('selectData', ({ indexs }: LinkedData) => chosen.push(indexs[0]!.value));
  const points = [0, 1, 2].map((place) => pointOf(series, place));
  // A press on the slice may open a menu, whose first button is then pressed. The merged slice
  // adds nothing to the chosen values, so three presses leave two.
  for (const point of points) {
    widget.onPointClick(point);
    widget.targetEl.el.querySelector<HTMLElement>('.lmdashboard_chartbtn')?.click();
  }
  expect(chosen).toEqual(['C', 'A']);
  expect(points.map(tooltipOf)).toEqual(['C: 30元', 'A: 10元', 'city:其他   sales:6元   已合并 3 个分类项']);
  const label = series.label!.formatter as (point: PointEvent) => string;
  expect(points.map(label)).toEqual(['C 30元 50.00%', 'A 10元 50.00%', '其他 6元 50.00%']);
  // C is the third row but the first slice, and the warning colour has moved with it.
  expect(series.data!.map((slice) => (slice as SeriesOption).itemStyle?.color)).toEqual([
    '#ff0000',
    undefined,
    undefined,
  ]);
});

test('the merged slice tells the mean of its rows, not the sum of their means', async () => {
  const dataLimit = { show: true, dataTruncationLength: 3, overflowMode: 'merge' };
  const measures = [{ ...sales, aggregate: 'mean' }];
  const series = await draw('Pie', { measures, extensions: { dataLimit } } as unknown as WidgetRecord);
  // The mean of 5 and 1 is 3. Adding up the means of the rows would give 6, and counting the null
  // as a row would give 2.
  expect(tooltipOf(pointOf(series, 2))).toContain('sales:3元');
});

test.each(['Pie', 'RectTree'])('a %s names what is below zero, as it leaves that out', async (type) => {
  await draw(type, {});
  // A function, so that the page is searched again after the update. The selector asks for the end
  // of the class attribute.
  const remark = () => widget.rootEl.el.querySelector<HTMLElement>('[class$=chart_shared]');
  expect(remark()).toBeNull();
  // The new row is the first one below zero, so the remark appears with this update and names F.
  await widget.update(null, { columns, data: [...rows, ['F', -20]] });
  expect([remark()?.textContent, remark()?.title]).toEqual(['负值未画出', expect.stringContaining('“F”')]);
});

test('a drawing says its kind and first values, and has its figures as a table that is only heard', async () => {
  await draw('Pie', {});
  const drawing = widget.rootEl.el.querySelector('[role=img]')!;
  const table = widget.rootEl.el.querySelector('table')!;
  expect(drawing.ariaLabel).toMatch(/A 10元.*C 30元/);
  // Row 0 is the head, so row 1 holds the first slice.
  expect(table.rows[1]!.textContent).toBe('A10元');
  // One pixel wide, the table is out of sight but still there for a screen reader, which display:
  // none would prevent.
  expect(table.parentElement!.offsetWidth).toBe(1);
});

// The part before the slashes of labelFormatter tells the default from a text of the author's. In
// that text the dollar sign is escaped, so that the label formatter fills in the measure and not
// the test's own template; the tags are gone from the result.
test.each([
  ['nothing', {}, 'A'],
  ['a kind', { labelStyle: { valueType: 3 }, seriesLabels: { labelFormatter: '默认**/*' } }, 'A 50.00%'],
  ['a text', { labelStyle: { valueType: 3 }, seriesLabels: { labelFormatter: `自定义**/*<b>\${sales}</b>` } }, '10元'],
])('labels of an author who chose %s', async (_, extensions, text) => {
  const series = await draw('Pie', { extensions });
  expect((series.label!.formatter as (point: PointEvent) => string)(pointOf(series, 0))).toBe(text);
});

test('a rose stays one, its labels look like the legend, and a colour goes to its own slice', async () => {
  const series = await draw('RosePie', {
    chartConfig: { series: [{ roseType: 'area' }], legend: { textStyle: { color: '#123456' } } },
    extensions: {
      labelStyle: { show: true, textStyle: { color: '#ff0000' } },
      seriesColors: [{ seriesName: 'D', seriesIndex: 0, color: '#00ff00' }],
    },
  });
  // The given "area" ends as "radius", and the legend's colour wins over the red of the label
  // style.
  expect([series.roseType, series.label!.color]).toEqual(['radius', '#123456']);
  const colours = series.data!.map((slice) => (slice as SeriesOption).itemStyle?.color);
  // Place 2 is C, coloured by the warning; place 3 is D, coloured by its name although the setting
  // says index 0.
  expect(colours.slice(2, 4)).toEqual(['#ff0000', '#00ff00']);
  // The others keep theirs.
  const { colorPalette } = themeManager.tokens;
  // The palette goes by place: E keeps the fifth colour, and the two special colours before it
  // shift nothing.
  expect([0, 1, 4].map((place) => colours[place])).toEqual([0, 1, 4].map((place) => colorPalette[place]));
});
