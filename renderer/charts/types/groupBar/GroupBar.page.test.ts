/*
 * Draws grouped bar widgets at 400 by 300 and checks their series, order, presses, warnings and
 * tooltips. `draw` makes a widget by its type name, keeps it in the shared `widget` and returns
 * its option. Tests then send new rows through `widget.update`, or call the handlers that the
 * drawing library would call.
 */
import { expect, test } from 'vitest';
import type { AxisOption, ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import type { LinkedData } from '../../core/draw/highlight';
import { widgetsOfSize } from '../testWidgets';
import type { GroupBar } from './GroupBar';

/** Bars by group, and measures in stacks. */

const sales = { name: 'sales', type: 2, aggregate: 'sumEmpty', format: { addSuffix: '元' } } as const;
const rows = (...data: unknown[][]) => ({ columns: ['region', 'city', 'sales'], data });
/**
 * A has three members and B one that A lacks. `constructor` is also a key that plain objects
 * inherit, so a careless lookup by member would find something there, and its 0 must stay apart
 * from a missing value.
 */
const reply = rows(['A', 'x', 1], ['A', 'y', 2], ['B', 'z', 3], ['A', 'constructor', 0]);
const grouped: WidgetRecord = { dimensions: ['region', 'city'], measures: [sales] };

/**
 * The widget of the latest `draw`. A test that draws twice destroys the first one in between.
 */
let widget: GroupBar;
const make = widgetsOfSize(400, 300);

async function draw(type: string, record: WidgetRecord, data: unknown = reply): Promise<ChartOption> {
  widget = await make<GroupBar>(type, record, data);
  return widget.chartOptions;
}
const seriesOf = ({ series }: ChartOption) => series as SeriesOption[];
/**
 * Values are rounded to two digits, so a third reads 33.33, while null and 0 pass unchanged.
 */
const dataOf = (option: ChartOption) =>
  seriesOf(option).map(({ name, data }) => [
    name,
    data!.map((value) => value && Math.round(Number(value) * 100) / 100),
  ]);

// A group without the member holds null, not 0. As shares, A has a total of 3, so x is 33.33 and y
// 66.67, while z is the whole of B.
test.each([
  [
    'GroupStackBar',
    [
      ['x', [1, null]],
      ['y', [2, null]],
      ['constructor', [0, null]],
      ['z', [null, 3]],
    ],
  ],
  [
    'GroupPercentStackBar',
    [
      ['x', [33.33, null]],
      ['y', [66.67, null]],
      ['constructor', [0, null]],
      ['z', [null, 100]],
    ],
  ],
  [
    'GroupBar',
    [
      ['x', [1, null]],
      ['y', [2, null]],
      ['constructor', [0, null]],
      ['z', [null, 3]],
    ],
  ],
])('%s draws each member where it is', async (type, expected) => {
  const option = await draw(type, grouped);
  // Sorted on both sides, because this test leaves the order of the series open.
  expect(dataOf(option).toSorted()).toEqual(expected.toSorted());
});

// Groups of three and of one need two axes with the same categories, the second one hidden. Every
// bar gets 80 / 3 percent of a category, also the one that stands alone.
test('all bars beside each other are equally wide, in groups of any size', async () => {
  // Without animation the shapes have their final size at once, so they can be measured below.
  const option = await draw('GroupBar', { ...grouped, chartConfig: { animation: false } });
  expect(new Set(seriesOf(option).map(({ barWidth }) => barWidth))).toEqual(new Set([`${80 / 3}%`]));
  expect((option.xAxis as AxisOption[]).map(({ data, show }) => [data, show])).toEqual([
    [['A', 'B'], undefined],
    [['A', 'B'], false],
  ]);
  interface Rect {
    type: string;
    shape: Record<'width' | 'height', number>;
  }
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as Rect[];
  // The height of a bar can be negative, hence `Math.abs`. The bar for 0 is too flat to count,
  // which leaves three.
  const bars = drawn.filter(({ type, shape }) => type === 'rect' && Math.abs(shape.height) > 20);
  const widths = bars.map(({ shape }) => Math.round(shape.width));
  // 26.67 percent of a category 150 pixels wide is 40. Wider rectangles are not bars.
  expect(widths.filter((width) => width < 100)).toEqual([40, 40, 40]);
});

test.each(['GroupBar', 'GroupStackBar', 'GroupPercentStackBar'])(
  'a press on the last bar of %s means its group and its member',
  async (type) => {
    const option = await draw(type, { ...grouped, interactions: { click: { dataPoint: 'crossFilter' } } });
    // Found by name, so that the test doesn't depend on where the mode puts the series.
    const seriesIndex = seriesOf(option).findIndex(({ name }) => name === 'z');
    const chosen: LinkedData[] = [];
    widget.on('selectData', (data: LinkedData) => chosen.push(data));
    // B is the second category, hence `dataIndex` 1. The data is sent when the button that follows
    // the press is clicked.
    widget.onPointClick({ name: 'B', seriesName: 'z', seriesIndex, dataIndex: 1, value: 3 });
    widget.targetEl.el.querySelector<HTMLElement>('.lmdashboard_chartbtn')!.click();
    // The member comes before its group, although the record names the columns the other way
    // round.
    expect(chosen[0]!.indexs.map(({ name, value }) => [name, value])).toEqual([
      ['city', 'z'],
      ['region', 'B'],
    ]);
  },
);

test('members stand in one order in all groups, also when fewer are left, unless the author sorts them', async () => {
  const mixed = rows(['A', 'x', 1], ['A', 'y', 2], ['B', 'y', 4], ['B', 'x', 3], ['C', 'w', 5], ['C', 'y', 6]);
  const places = async (record: WidgetRecord, data: unknown) => {
    const option = await draw('GroupBar', record, data);
    return seriesOf(option).map(({ name, stack }) => `${name} ${stack}`);
  };
  // x stays ahead of y, though B lists y first. In C, y keeps its place 1 and w takes place 0,
  // which x leaves free.
  expect(await places(grouped, mixed)).toEqual(['x place-0', 'y place-1', 'w place-0']);
  // The rows now name y first, yet x must stay in front.
  await widget.update(null, rows(['B', 'y', 4], ['B', 'x', 3]));
  expect(seriesOf(widget.chartOptions).map(({ name }) => name)).toEqual(['x', 'y']);
  widget.destroy();
  const byValue = { dimensions: [{ name: 'region', sort: 1 }, 'city'], measures: [{ ...sales, sort: 2 }] };
  // y has the larger value in each group here, so sorting by value puts it first.
  expect(await places(byValue as WidgetRecord, mixed)).toEqual(['y place-0', 'x place-1', 'w place-1']);
});

// The later months lie before, between and after the first two. Adding new members behind the
// known ones would give 3, 4, 1, 2, 5 for the first update.
test('a filter that shows more months than the page began with puts them where they belong', async () => {
  const months = (...shown: number[]) => rows(...shown.map((month) => ['A', `${month}月`, 1]));
  await draw('GroupStackBar', grouped, months(3, 4));
  for (const shown of [
    [1, 2, 3, 4, 5],
    [2, 5],
    [4, 6],
  ]) {
    await widget.update(null, months(...shown));
    expect(seriesOf(widget.chartOptions).map(({ name }) => name)).toEqual(shown.map((month) => `${month}月`));
  }
});

// The saved series stands first in its list, but the first member is x. Its red must go to z by
// name, while its `barMinHeight` serves all members.
test('members have their own names and colours, whatever settings of series were saved', async () => {
  const series = [{ name: 'z', barMinHeight: 9, itemStyle: { color: 'red' } }];
  const option = await draw('GroupStackBar', { ...grouped, chartConfig: { series } });
  expect(seriesOf(option).map(({ name, barMinHeight, itemStyle }) => [name, barMinHeight, itemStyle?.color])).toEqual([
    ['x', 9, undefined],
    ['y', 9, undefined],
    ['z', 9, 'red'],
    ['constructor', 9, undefined],
  ]);
});

// Of the values 1, 2, 3 and 0, the 3 of z alone lies above 2.5, and B is at place 1.
test('a warning marks the bar of its row', async () => {
  const warn = [
    {
      conditions: [{ params: [{ type: 3, value: 2.5, data_type: 2 as const }] }],
      styleEffect: { type: 2, color: 'red' },
    },
  ];
  const option = await draw('GroupStackBar', { ...grouped, measures: [{ ...sales, warn }] });
  // A marked point is an object with an `itemStyle`; the others are plain numbers or null.
  const marked = seriesOf(option).flatMap(({ name, data }) =>
    data!.flatMap((point, place) => ((point as { itemStyle?: unknown } | null)?.itemStyle ? [[name, place]] : [])),
  );
  expect(marked).toEqual([['z', 1]]);
});

// No rows must leave empty lists of series and categories, from which the next update can build
// all four series again.
test('filtered to nothing and back', async () => {
  await draw('GroupStackBar', grouped);
  await widget.update(null, rows());
  expect([seriesOf(widget.chartOptions), (widget.chartOptions.xAxis as AxisOption).data]).toEqual([[], []]);
  await widget.update(null, reply);
  expect(seriesOf(widget.chartOptions)).toHaveLength(4);
});

// A limit of 1 keeps the whole group A with its three members, not one row. z occurs in B alone
// and gets no series.
test('a limit counts groups, and members beyond it are gone', async () => {
  const extensions = { dataLimit: { show: true, dataTruncationLength: 1 } };
  const option = await draw('GroupStackBar', { ...grouped, extensions });
  expect(dataOf(option)).toEqual([
    ['x', [1]],
    ['y', [2]],
    ['constructor', [0]],
  ]);
});

// The share stands behind the value of the measure, so 1 of 3 reads `1元(33.33%)`. In the stack y
// lies above `<b>` and is told first. Names are escaped, as the tooltip is HTML.
test('the tooltip tells shares with their values, and a stack from its top', async () => {
  const tipOf = async (type: string) => {
    const option = await draw(type, grouped, rows(['A', '<b>', 1], ['A', 'y', 2]));
    const points = seriesOf(option).map(({ name, data }, seriesIndex): PointEvent => {
      return { name: 'A', seriesName: name, seriesIndex, dataIndex: 0, value: data![0] };
    });
    // The formatter gets a list, because the tooltip covers all series of a category.
    return (option.tooltip!.formatter as (points: PointEvent[]) => string)(points);
  };
  expect(await tipOf('GroupPercentStackBar')).toBe('A<br>&lt;b&gt;: 1元(33.33%)<br>y: 2元(66.67%)<br>');
  widget.destroy();
  expect(await tipOf('GroupStackBar')).toBe('A<br>y 2元<br>&lt;b&gt; 1元<br>');
});

const measure = (name: string) => ({ name, uuid: name, type: 2, aggregate: 'sum' }) as const;
const merged: WidgetRecord = { dimensions: ['region'], measures: ['sales', 'cost', 'a', 'b'].map(measure) };
// By default neighbours share a stack: measures 0 and 1, then 2 and 3. In the second case `cost`
// alone has a parent, so the other three each get a stack named by their position.
test.each([
  ['pairs', {}, ['group_0', 'group_0', 'group_1', 'group_1']],
  [
    'the stacks of the author',
    {
      stackConfig: {
        statck: [
          { id: 'cost', pid: 'mine', type: '2' },
          { id: 'mine', type: '1' },
        ],
      },
    },
    ['__solo_0', 'mine', '__solo_2', '__solo_3'],
  ],
])('measures stand in %s', async (_, extensions, stacks) => {
  const data = { columns: ['region', 'sales', 'cost', 'a', 'b'], data: [['A', 1, 2, 3, 4]] };
  const barStyle = { barWidth: 24 };
  const option = await draw('GroupMergeBar', { ...merged, extensions: { ...extensions, barStyle } }, data);
  expect(seriesOf(option).map(({ stack, barWidth }) => [stack, barWidth])).toEqual(stacks.map((stack) => [stack, 24]));
});
