/*
 * Draws scatter and bubble charts in a widget of 400 by 300 and checks the options that come out:
 * places, names, colours, sizes, margins and fills. `draw` makes the widget and keeps it in
 * `widget`, so a test that asks the widget itself has to draw first. `sizesOf` is also tested
 * alone, with plain numbers.
 */
import { expect, test } from 'vitest';
import type { AxisOption, ChartOption, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import { themeManager } from '../../core/theme/ThemeManager';
import { widgetsOfSize } from '../testWidgets';
import type { Points } from './Points';
import { sizesOf } from './sizes';

const field = (name: string, warn?: unknown) => ({ name, type: 2, aggregate: 'sum', warn }) as const;
/**
 * A rule that colours a point whose number is over `value`.
 */
const over = (value: number, color: string) => [
  { conditions: [{ params: [{ type: 3, value, data_type: 2 }] }], styleEffect: { type: 2, color } },
];
const reply = {
  columns: ['city', 'price', 'margin', 'count'],
  data: [
    ['A', 900, 1, 10],
    ['B', 30, 2, 40],
    ['C', 1500, 3, 90],
  ],
};

/**
 * The widget drawn last; each `draw` replaces it.
 */
let widget: Points;
const make = widgetsOfSize(400, 300);

async function draw(type: string, record: object, data: unknown = reply): Promise<ChartOption> {
  widget = await make<Points>(type, { dimensions: ['city'], ...record } as WidgetRecord, data);
  return widget.chartOptions;
}

const pointsOf = ({ series }: ChartOption) =>
  (series as [SeriesOption])[0].data as { name: string; value: unknown[]; itemStyle?: { color: string } }[];
const axisOf = (axis: ChartOption['xAxis']) => axis as AxisOption;

// C meets both rules, 1500 over 800 and 3 over 2.5, and takes the colour of the second. A meets
// the first alone, and B none.
test('points lie where their numbers are, each with its name and the colour of the last rule that it meets', async () => {
  const measures = [field('price', over(800, '#111111')), field('margin', over(2.5, '#222222')), field('count')];
  const option = await draw('ScatterPoint', { measures });
  expect([axisOf(option.xAxis).type, axisOf(option.xAxis).name, axisOf(option.yAxis).name]).toEqual([
    'value',
    'price',
    'margin',
  ]);
  expect(pointsOf(option).map(({ name, value, itemStyle }) => [name, value, itemStyle?.color])).toEqual([
    ['A', [900, 1, 10], '#111111'],
    ['B', [30, 2, 40], undefined],
    ['C', [1500, 3, 90], '#222222'],
  ]);
});

// A tenth of 300 is 30, enough for the 28 that the name needs. At a height of 160 it would be 16,
// so the fixed 28 takes over.
test('in a widget that gets low, the name above the points stays in it', async () => {
  // Reads the options anew at each call, as polling needs.
  const topOf = () => (widget.chartOptions.grid as { top: unknown }).top;
  await draw('ScatterPoint', { measures: [field('price'), field('margin')] });
  expect(topOf()).toBe('10%');
  widget.setStyle({ height: '160px' });
  widget.resize();
  await expect.poll(topOf).toBe(28);
});

// The innermost dimension, `kind`, makes the axis. Both rows with x share place 0, although their
// cities differ.
test('one measure alone stands over its dimension', async () => {
  const data = [
    ['A', 'x', 5],
    ['A', 'y', 7],
    ['B', 'x', 9],
  ];
  const option = await draw(
    'ScatterPoint',
    { dimensions: ['city', 'kind'], measures: [field('count')] },
    { columns: ['city', 'kind', 'count'], data },
  );
  expect([axisOf(option.xAxis).type, axisOf(option.xAxis).data]).toEqual(['category', ['x', 'y']]);
  expect(pointsOf(option).map(({ value }) => value)).toEqual([
    [0, 5],
    [1, 7],
    [0, 9],
  ]);
});

// The range is 10 to 60. Of 90, 40 gives 60 × √(40/90) = 40. One of 10,000 would be 0.6 wide and
// is raised to 10, as are negative numbers and null. Equal values, or a single missing one, get
// the middle, 35.
test.each([
  [
    [10, 40, 90],
    [20, 40, 60],
  ],
  [
    [1, 10_000],
    [10, 60],
  ],
  [
    [-5, null, 8],
    [10, 10, 60],
  ],
  [
    [7, 7],
    [35, 35],
  ],
  [[undefined], [35]],
])('bubbles of %j are %j wide', (values, sizes) => {
  expect(sizesOf(values, [10, 60]).map(Math.round)).toEqual(sizes);
});

// The counts 10, 40 and 90 are drawn from the largest down, so C comes first. Its `dataIndex` is
// then 0, but `rowOf` must still answer 2.
test('a small bubble lies over a large one, and still stands for its own row', async () => {
  const option = await draw('Bubble', { measures: [field('price'), field('margin'), field('count')] });
  expect(pointsOf(option).map(({ name }) => name)).toEqual(['C', 'B', 'A']);
  const rows = pointsOf(option).map((data, dataIndex) => widget.rowOf({ seriesIndex: 0, dataIndex, data }));
  expect(rows).toEqual([2, 1, 0]);
});

// The count of 90 makes A 60 wide, a fifth of the height. At price 0 its middle lies on the
// upright axis, so it reaches 30 over it, and 2 more make the margin 32. At 750 it is far enough
// away for the usual 8.
test('a large bubble over an axis leaves the numbers beside it free', async () => {
  const marginsFor = async (price: number) => {
    const rows = [
      ['A', price, 2, 90],
      ['B', 1500, 3, 10],
    ];
    const data = { ...reply, data: rows };
    const { xAxis, yAxis } = await draw(
      'Bubble',
      { measures: [field('price'), field('margin'), field('count')] },
      data,
    );
    return [xAxis, yAxis].map((axis) => axisOf(axis).axisLabel!.margin);
  };
  expect(await marginsFor(750)).toEqual([8, 8]);
  expect(await marginsFor(0)).toEqual([8, 32]);
});

const { nodeBaseColor, bubbleGradientStart, colorPalette } = themeManager.tokens;
const radial = { type: 'radial', x: 0.4, y: 0.3, r: 0.5 };
// The expected records name just the keys that matter. A shadow given as text has to arrive as a
// number, and a bubble's blur of 9 counts only while `UseShadow` is on.
test.each<[string, object, object]>([
  ['ScatterPoint', { scatterStyle: { symbolSize: 8 } }, { shadowBlur: 0 }],
  [
    'ScatterPoint',
    { scatterStyle: { series: { itemStyle: { shadowBlur: '4' } } } },
    { color: colorPalette[0], shadowBlur: 4 },
  ],
  ['ScatterPoint', { scatterStyle: { series: { itemStyle: { colorType: 3 } } } }, { color: radial }],
  ['Bubble', { bubbleStyle: { series: { itemStyle: { shadowBlur: 9 } } } }, { color: nodeBaseColor, shadowBlur: 0 }],
  [
    'Bubble',
    { bubbleStyle: { UseShadow: true, series: { itemStyle: { colorType: 2, shadowBlur: 9 } } } },
    { color: { type: 'linear', y2: 1, colorStops: [{ offset: 0, color: bubbleGradientStart }, {}] }, shadowBlur: 9 },
  ],
])('%s with %j', async (type, extensions, itemStyle) => {
  const option = await draw(type, { measures: [field('price'), field('margin')], extensions });
  expect((option.series as [SeriesOption])[0].itemStyle).toMatchObject(itemStyle);
});
