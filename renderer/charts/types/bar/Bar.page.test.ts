/*
 * Draws bar charts in widgets of 400 by 300 and checks the options that come out, the shapes and
 * texts that were painted, or the handle on the value axis. `draw` leaves the widget in the shared
 * variable `widget` and returns its options, so a test has to await it before it reads `widget`.
 * Unless a test brings its own rows, there are eight cities with sales from 10 to 80.
 */
import { expect, test, vi } from 'vitest';
import { LmColor } from '../../../kernel/colour/LmColor';
import { type AxisOption, type ChartOption, plotRectOf, type SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import { themeManager } from '../../core/theme/ThemeManager';
import { drawnTexts, widgetsOfSize } from '../testWidgets';
import type { Bar } from './Bar';

const reply = {
  columns: ['city', 'sales'],
  data: Array.from({ length: 8 }, (_, place) => [`C${place}`, (place + 1) * 10]),
};
const sales = { name: 'sales', type: 2 } as const;
const limit = { dataLimit: { show: true, dataTruncationLength: 5 } };

let widget: Bar;
const make = widgetsOfSize(400, 300);

/**
 * Animation is off unless the record turns it on, so that positions can be read at once. The
 * record is spread over the default dimension, and even an explicit `undefined` replaces it.
 */
async function draw(type: string, record: WidgetRecord, data: unknown = reply): Promise<ChartOption> {
  const chartConfig = { animation: false, ...record.chartConfig };
  widget = await make<Bar>(type, { dimensions: ['city'], ...record, chartConfig }, data);
  return widget.chartOptions;
}
const seriesOf = ({ series }: ChartOption) => (series as SeriesOption[]).map(({ name, data }) => [name, data?.length]);

// Each case holds the type, its measures, the name and length of each expected series, and the
// number of categories. A measure bound once is just `sales`; bound twice, its names need the
// aggregate to differ. The limit leaves five of eight places, but steps keep all eight.
test.each([
  [
    'Bar',
    [sales, { ...sales, aggregate: 'count' }],
    [
      ['sales(求和)', 5],
      ['sales(计数)', 5],
    ],
    5,
  ],
  ['standardBar', [{ ...sales, format: { newName: '销售' } }], [['销售', 5]], 5],
  // One measure is drawn; more may be left from another type.
  ['standardBar', [sales, { ...sales, aggregate: 'count' }], [['sales', 5]], 5],
  ['stepBar', [sales], [['sales', 8]], 8],
])('%s under a data limit', async (type, measures, series, categories) => {
  const option = await draw(type, { measures: measures as never, extensions: limit });
  expect(seriesOf(option)).toEqual(series);
  expect((option.xAxis as AxisOption).data).toHaveLength(categories);
  // A limit that does nothing isn't offered.
  expect(JSON.stringify(widget.getJsonConfig()).includes('dataLimit')).toBe(categories < reply.data.length);
});

test('a measure that comes to saved series looks like the first, under its own name and in its own colour', async () => {
  const series = [{ name: '销售', barMinHeight: 3, itemStyle: { color: 'red' } }];
  const option = await draw('Bar', { measures: [sales, { ...sales, aggregate: 'count' }], chartConfig: { series } });
  const looks = (option.series as SeriesOption[]).map((one) => [one.name, one.barMinHeight, one.itemStyle?.color]);
  expect(looks).toEqual([
    ['销售', 3, 'red'],
    ['sales(计数)', 3, undefined],
  ]);
});

test('one measure is coloured by its value', async () => {
  const { visualMap } = await draw('standardBar', { measures: [sales] });
  // The ends are the smallest and largest sales of the reply, (0 + 1) * 10 and (7 + 1) * 10.
  expect(visualMap).toMatchObject({ min: 10, max: 80, seriesIndex: 0 });
  expect((visualMap as { inRange: { color: string[] } }).inRange.color.at(-1)).toBe(themeManager.tokens.primaryColor);
});

const stops = [{ color: '#000000' }, { color: '#ff0000', value: 80, isUse: true }, { color: '#ffffff' }];
const steps = [
  { color: '#111111', value: 0 },
  { color: '#222222', value: 30 },
  { color: '#333333', value: 60 },
];
// The grey of the first case is the bar of 50: (50 - 10) / (80 - 10) is 4/7 of the way, and 4/7 of
// 255 rounds to 146, which is 92 in hexadecimal. In the last case 10 and 20 take the first step,
// 30 to 50 the second, and 60 to 80 the third.
test.each([
  ['a ready-made gradient', { colorGroup: ['#000000', '#ffffff'] }, ['#000000', '#929292', '#ffffff']],
  ["the author's scale", { customColor: { list: stops, scaleNum: 2 } }, ['#000000', '#ff0000']],
  ['its steps', { customColor: { list: stops, scaleNum: 2 }, colorScale: true }, ['#000000', '#ff0000']],
  ['steps from given values on', { type: '定量', rationColor: { list: steps } }, ['#111111', '#222222', '#333333']],
])('values are coloured by %s', async (_, newColor, colours) => {
  await draw('standardBar', { measures: [sales], extensions: { seriesColors: { newColor } } });
  const bars = widget
    .drawing!.getZr()
    .storage.getDisplayList()
    .filter(({ type }) => type === 'rect');
  // Fills may be written in other notations, so they are brought to one form before they are
  // compared. Further rectangles in the display list do no harm, as each colour only has to occur.
  const fills = bars.map(({ style }) => new LmColor(String(style.fill)).toHexString());
  for (const colour of colours) expect(fills).toContain(colour);
});

test('a sample shows the palette in turn', async () => {
  // The `undefined` overrides the `city` that `draw` would set, which leaves neither dimension nor
  // measure bound, and so the sample is drawn.
  const { series } = await draw('Bar', { dimensions: undefined });
  expect((series as SeriesOption[]).map(({ itemStyle }) => itemStyle?.color)).toEqual(
    themeManager.tokens.colorPalette.slice(0, 2),
  );
});

test.each(['left', 'right'] as const)('in its editor the value axis on the %s can be dragged', async (side) => {
  // A list of two grids: only the first may change, and the second has to come back as it was.
  const grid = [{ [side]: 60, containLabel: true }, { top: 1 }];
  // The handle exists only when the parent offers `keepGrid`, which receives the grid at the end
  // of a drag.
  const keepGrid = vi.fn();
  const parent = { options: { keepGrid } };
  await draw('Bar', { measures: [sales], parent, chartConfig: { grid, yAxis: { position: side } } });
  const handle = widget.targetEl.el.querySelector<HTMLElement>('[role=separator]')!;
  const { left, top } = handle.getBoundingClientRect();
  const pointer = (target: EventTarget, type: string, x: number) =>
    target.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: top, bubbles: true, button: 0 }));
  // A press without a move must save nothing.
  pointer(handle, 'pointerdown', left);
  pointer(document, 'pointerup', left);
  expect(keepGrid).not.toHaveBeenCalled();
  pointer(handle, 'pointerdown', left);
  // Distances count from the press and don't add up: after moves to 10 and then 25, the margin is
  // 60 + 25 = 85, not 95. On the right the pointer goes the other way, because that margin grows
  // to the left.
  pointer(document, 'pointermove', left + (side === 'left' ? 10 : -10));
  pointer(document, 'pointermove', left + (side === 'left' ? 25 : -25));
  pointer(document, 'pointerup', left);
  expect(keepGrid.mock.calls).toEqual([[[{ ...grid[0], [side]: 85 }, grid[1]]]]);
  expect(Math.abs(handle.getBoundingClientRect().left - left)).toBeCloseTo(25, 0);
});

test('values over narrow bars are written shorter, and none lies over another bar', async () => {
  // Each bar of height 1 stands between two taller ones, where a wide label would lie over a
  // neighbour. Height 9 gives 11,111,103, written 1111万, while the 123万 of height 1 has to be left
  // out.
  const heights = [9, 2, 5, 5, 8, 3, 1, 7, 2, 6, 1, 8, 1, 9];
  const data = heights.map((height, place) => [`C${place}`, height * 1_234_567]);
  const labels = { extensions: { labelStyle: { show: true, position: 'top' } } };
  await draw('Bar', { measures: [{ ...sales, format: { quantile: 1 } }], ...labels }, { ...reply, data });
  const seen = drawnTexts(widget).filter(({ text, box }) => /万$/.test(text) && box.x > 0);
  expect(seen.map(({ text }) => text)).toEqual(expect.arrayContaining(['1111万', '988万', '864万']));
  expect(seen.map(({ text }) => text)).not.toContain('123万');
  const bars = widget.barsAround(7).map(({ rect }) => rect);
  for (const { box } of seen) expect(bars.filter((bar) => box.intersect(bar as never))).toEqual([]);
});

test('a label wider than its bar keeps off the value axis, also after the next update', async () => {
  const text = 'far wider than a bar';
  const colums_label = [{ show: true, position: 'top', labelFormatter: `自定义**/*<p>${text}</p>` }];
  const extensions = { seriesLabels: { colums_label }, labelStyle: { showAll: true } };
  await draw('Bar', { measures: [sales], extensions });
  // A function, because the texts are read again after the update. If no label is drawn,
  // `Math.min` gives Infinity and the comparison fails, so a missing label can't pass.
  const labelLeft = () =>
    Math.min(...drawnTexts(widget).flatMap((label) => (label.text === text ? [label.box.x] : [])));
  const { x } = plotRectOf(widget.drawing!)!;
  expect(labelLeft()).toBeCloseTo(x, 0);
  // The copy holds the same rows, so the label is expected in the same place after being laid out
  // again.
  await widget.update(null, { ...reply });
  expect(labelLeft()).toBeCloseTo(x, 0);
});
