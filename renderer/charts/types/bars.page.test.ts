import { expect, test, vi } from 'vitest';
import type { AxisOption, ChartOption, PointEvent, SeriesOption } from '../../platform/drawing';
import type { ChartConfig, WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import type { CartesianChart } from '../core/CartesianChart';
import { DashboardThemeRuntime } from '../core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../core/theme/dashboardPresets';
import { ChartFactory } from './ChartFactory';
import { drawnTexts, widgetsOfSize } from './testWidgets';

/** What the types of the family show of their rows. */

const field = (name: string) => ({ name, type: 2, aggregate: 'sumEmpty', format: { addSuffix: '元' } }) as const;
const [sales, cost] = [field('sales'), field('cost')];
const table = (...data: unknown[][]) => ({ columns: ['region', 'month', 'sales', 'cost'], data });
const reply = table(['N', 'Jan', 30, 10], ['S', 'Feb', 20, -5], ['W', 'Mar', 50, 5]);

let widget: CartesianChart;
const make = widgetsOfSize(600, 400);

async function draw(type: string, record: WidgetRecord, data: unknown = reply): Promise<ChartOption> {
  const chartConfig = { animation: false, ...record.chartConfig };
  const own = { dimensions: ['region'], measures: [sales], ...record, chartConfig };
  widget = await make<CartesianChart>(type, own, data);
  return widget.chartOptions;
}
const seriesOf = ({ series }: ChartOption) => series as SeriesOption[];
const axesOf = (axes: ChartOption['xAxis']) => [axes].flat() as AxisOption[];

/** The tooltip at a category, with all that the drawing finds there. */
function tooltipAt(dataIndex: number, places: (number | undefined)[] = []): string {
  const { series, tooltip } = widget.chartOptions;
  const points = (series as SeriesOption[]).flatMap(({ name, data = [], tooltip: own }, seriesIndex): PointEvent[] => {
    const place = places[seriesIndex] ?? dataIndex;
    const point = data[place] as { value?: unknown } | null;
    const value = point && typeof point === 'object' && 'value' in point ? point.value : point;
    const isHidden = (own as { show?: boolean } | undefined)?.show === false;
    return isHidden ? [] : [{ name: 'at', seriesName: name, seriesIndex, dataIndex: place, value, data: point }];
  });
  return (tooltip!.formatter as (points: PointEvent[]) => string)(points);
}

test('level bars begin with the first category on top, and draw one measure', async () => {
  const option = await draw('YBar', { measures: [sales, cost] });
  expect(seriesOf(option).map(({ name, data }) => [name, data])).toEqual([['sales', [30, 20, 50]]]);
  const [first, last] = [0, 2].map((row) => widget.drawing!.convertToPixel({ yAxisIndex: 0 }, row as never));
  expect(Number(first)).toBeLessThan(Number(last));
});

test('the share of a Pareto chart is that of the bar under the pointer, on both of its halves', async () => {
  await draw('Pareto', {});
  // The line has a point at each edge of a bar.
  const [leftHalf, rightHalf] = [tooltipAt(1, [1, 1]), tooltipAt(1, [1, 2])];
  expect(leftHalf).toBe('region<br>at：20元<br>at：50%');
  expect(rightHalf).toBe(leftHalf);
  expect(tooltipAt(0, [0, 0])).toBe('region<br>at：30元');
  // Bars that exceed their total, or hang below zero, stay whole.
  await widget.update(null, table(['N', 'Jan', 50, 0], ['S', 'Feb', -40, 0]));
  const { y, height } = widget.plotRect()!;
  for (const value of [50, -40]) {
    const end = Number(widget.drawing!.convertToPixel({ yAxisIndex: 0 }, value as never));
    expect(end).toBeGreaterThanOrEqual(y);
    expect(end).toBeLessThanOrEqual(y + height);
  }
});

test('a waterfall tells a rise or a fall, also in the words of its author', async () => {
  const data = table(['N', 'Jan', 10, 0], ['S', 'Feb', -15, 0], ['W', 'Mar', 3, 0]);
  const seriesColors = [{ seriesName: 'sales', color: '#ff0000', seriesIndex: 0 }];
  const { series } = await draw('FallBar', { extensions: { seriesColors } }, data);
  expect((series as SeriesOption[])[0]!.itemStyle!.color).toBe('rgba(0,0,0,0)');
  expect([tooltipAt(0), tooltipAt(1)]).toEqual(['at<br/>正值:10元', 'at<br/>负值:-15元']);
  // The second bar hangs from 10 to -5.
  const fall = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as { shape?: DOMRect }[];
  const ends = [10, -5].map((value) =>
    Math.round(Number(widget.drawing!.convertToPixel({ yAxisIndex: 0 }, value as never))),
  );
  const spans = fall.map(({ shape }) => {
    const { y = 0, height = 0 } = shape ?? {};
    return [y, y + height].map(Math.round).toSorted((one, other) => one - other);
  });
  expect(spans).toContainEqual(ends);
  await widget.update({ chartConfig: { tooltip: { formatterContent: `自定义**/*<p>\${sales}!</p>` } } });
  expect(tooltipAt(1)).toContain('-15元!');
  await widget.update(null, table());
  expect(seriesOf(widget.chartOptions).map((one) => one.data)).toEqual([[], [], []]);
  expect(axesOf(widget.chartOptions.xAxis)[0]!.data).toEqual([]);
});

test('falls between narrow bars have their figures, with fewer digits and their signs', async () => {
  const falls = [13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23];
  const steps = [900_000, 90_000, ...[12, ...falls].map((fall) => -10_300 * fall)];
  const data = table(...steps.map((step, place) => [`C${place}`, '', step, 0]));
  const measures = [{ ...sales, format: { quantile: 1 } }];
  await draw('FallBar', { measures, extensions: { labelStyle: { show: true, position: 'top' } } }, data);
  const shown = drawnTexts(widget).flatMap(({ text, box }) => (box.x > 0 ? [text] : []));
  expect(shown).toEqual(expect.arrayContaining(falls.map((fall) => `-${Math.round(1.03 * fall)}万`)));
});

test('the tooltips of a waterfall show one after another', async () => {
  const interactions = { tooltipCarousel: { open: true, interval: 50 } };
  await draw('FallBar', { interactions }, table(['N', 'Jan', 10, 0], ['S', 'Feb', -15, 0]));
  widget.rootEl.el.style.pointerEvents = 'none'; // they wait while the pointer is over the chart, where another test may have left it
  for (const text of ['正值:10元', '负值:-15元']) {
    await vi.waitUntil(() => widget.controlEl.el.textContent.includes(text), { interval: 5 });
  }
});

test('piles of pictures say their values as these are written', async () => {
  await draw('PictorialBar', { extensions: { labelStyle: { show: true, showAll: true } } });
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as { style?: { text?: string } }[];
  expect(drawn.map(({ style }) => style?.text)).toEqual(expect.arrayContaining(['30元', '20元', '50元']));
});

test.each(['Line', 'PictorialBar'])(
  'a crowded %s leaves out some values, unless its author wants all',
  async (type) => {
    const many = table(...Array.from({ length: 120 }, (_, row) => [`N${row}`, 'Jan', 900 + row, 0]));
    const count = async (showAll: boolean) => {
      await draw(type, { extensions: { labelStyle: { show: true, showAll } } }, many);
      return drawnTexts(widget).filter(({ text }) => text.endsWith('元')).length;
    };
    expect(await count(true)).toBe(120);
    expect(await count(false)).toBeLessThan(60);
  },
);

test('a thousand bars of pictures stay few enough to be drawn, and a few bars are piles again', async () => {
  const count = () => widget.drawing!.getZr().storage.getDisplayList(true).length;
  const many = Array.from({ length: 1000 }, (_, row) => [`N${row}`, 'Jan', row, 0]);
  await draw('PictorialBar', {}, table(...many));
  expect(count()).toBeLessThan(10_000);
  await widget.update(null, reply);
  expect(count()).toBeGreaterThan(30);
});

test('every ring with room for it has its name', async () => {
  await draw(
    'PolarBar',
    {},
    table(['A long name of a region', 'Jan', 3, 0], ['South', 'Feb', 2, 0], ['W', 'Mar', 5, 0]),
  );
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as { style?: { text?: string } }[];
  const texts = drawn.map(({ style }) => style?.text);
  expect(texts).toEqual(expect.arrayContaining(['South', 'W']));
  expect(texts).not.toContain('A long name of a region');
});

test.each([{ min: '', max: '' }, { max: 100 }])(
  'shares of a Pareto chart end where its bars do, with %o',
  async (rightYAxis) => {
    await draw(
      'Pareto',
      { chartConfig: { yAxis: { min: '' } }, extensions: { rightYAxis } },
      table(['N', 'a', 1330, 0], ['S', 'b', 1590, 0]),
    );
    const heightOf = (yAxisIndex: number, value: number) =>
      widget.drawing!.convertToPixel({ yAxisIndex }, value as never);
    expect([heightOf(1, 0), heightOf(1, 100)]).toEqual([heightOf(0, 0), heightOf(0, 2920)]);
    const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as { style?: { text?: string } }[];
    expect(drawn.map(({ style }) => style?.text)).toEqual(expect.arrayContaining(['0%', '20%', '100%']));
  },
);

test('the right axis of bars and lines comes and goes, with zero at one height', async () => {
  const use = (isUse: boolean): WidgetRecord => ({
    measures: [sales, cost],
    extensions: { rightYAxis: { isUse }, seriesMix: { colums_label: [{ name: 'cost', type: 'line' }] } },
  });
  await draw('StackLineBar', use(true));
  for (const isUsed of [true, false, true]) {
    await widget.update(use(isUsed));
    const { yAxis } = widget.chartOptions;
    expect(axesOf(yAxis)).toHaveLength(isUsed ? 2 : 1);
    expect(seriesOf(widget.chartOptions).map(({ yAxisIndex }) => yAxisIndex)).toEqual([0, Number(isUsed)]);
    const zeros = axesOf(yAxis).map((_, yAxisIndex) => widget.drawing!.convertToPixel({ yAxisIndex }, 0 as never));
    expect(new Set(zeros).size).toBe(1);
  }
});

test.each([
  // Its names are read from the top, and the numbers stand below.
  ['YBar', 'xAxis', 'start'],
  ['Bar', 'yAxis', 'insideEndTop'],
] as const)('lines of a %s stand among its values, whatever they were put on', async (type, axis, position) => {
  const line = { Axis: axis === 'xAxis' ? 'yAxis' : 'xAxis', contentShow: '数值' } as const;
  const markLine = [
    { ...line, valueType: '计算值', calculation: 'max', columns: 'of another name', uuid: 's' },
    { ...line, valueType: '固定值', fixedValue: 35 },
    { ...line, valueType: '固定值', fixedValue: 'S' },
  ];
  const measures = [{ ...sales, uuid: 's' }];
  const option = await draw(type, { measures, extensions: { referenceLines: { markLine } } });
  expect(seriesOf(option)[0]!.markLine!.data).toMatchObject([
    { [axis]: 50, label: { position } },
    { [axis]: 35 },
    { [line.Axis]: 'S' },
  ]);
});

test('in English an axis in 万 has one unit, that of its largest number', async () => {
  chartshow.setLang('en');
  const yAxis = { axisLabel: { show: true }, FormatObj: { dataFormat: { scale: 'tenThousand' } } };
  await draw('Bar', { chartConfig: { yAxis } }, table(['N', 'Jan', 140_000_000, 0]));
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as { style?: { text?: string } }[];
  const texts = drawn.map(({ style }) => style?.text).filter((text) => /^[\d.]+[KMB]?$/.test(text ?? ''));
  expect(texts).toEqual(['0', '30M', '60M', '90M', '120M', '150M']);
});

test('outer dimensions group the categories, whatever the order of the rows', async () => {
  const data = table(['N', 'Jan', 1, 0], ['S', 'Jan', 2, 0], ['N', 'Feb', 3, 0]);
  const option = await draw('StackLineBar', { dimensions: ['region', 'month'] }, data);
  const [bars, labels] = seriesOf(option);
  expect([axesOf(option.xAxis)[0]!.data, bars!.data]).toEqual([
    ['Jan', 'Feb', 'Jan'],
    [1, 3, 2],
  ]);
  expect(labels!.data).toHaveLength(2);
  expect(widget.rowOf({ seriesIndex: 0, dataIndex: 1, data: 3 })).toBe(2);
  expect(tooltipAt(1)).toBe('N / Feb<br>sales: 3元');
});

test('a value that is longer than its level bar stands beyond it', async () => {
  const seriesLabels = { show: true, position: 'center' };
  const data = table(['N', 'Jan', 90_000, 90_000], ['S', 'Feb', 1000, 80_000]);
  await draw('ComparisonBar', { measures: [sales, cost], extensions: { seriesLabels } }, data);
  const endOf = (wanted: string) => {
    const { box } = drawnTexts(widget).find(({ text }) => text === wanted)!;
    return box.x + box.width;
  };
  const [long, short] = widget.barsAround(0).filter(({ seriesIndex }) => seriesIndex === 0);
  expect(endOf('90000元')).toBeGreaterThan(long!.rect.x + 50);
  expect(endOf('1000元')).toBeLessThan(short!.rect.x);
});

test.each(['Bidirectional', 'ComparisonBar'])('%s draws equal values equally long on both sides', async (type) => {
  const data = table(['A long name of a region', 'Jan', 30, 30], ['S', 'Feb', 20, 8]);
  // Left from a type that has such an axis.
  const extensions = { rightYAxis: { isUse: true, max: 5 } };
  const option = await draw(type, { measures: [sales, cost], extensions }, data);
  const last = axesOf(option.xAxis).length - 1;
  const [left, right] = [0, last].map((xAxisIndex) => {
    const at = (value: number) => Number(widget.drawing!.convertToPixel({ xAxisIndex }, value as never));
    return at(30) - at(0);
  });
  expect(left).toBeLessThan(-20);
  expect(right).toBeCloseTo(-left!, 0);
});

test.each([
  ['ComparisonBar', 'yAxis'],
  ['Bidirectional', 'yAxis'],
  ['PartitionBar', 'xAxis'],
] as const)('a saved zoom of %s leaves each value beside its name', async (type, axis) => {
  for (const zoom of [{ [`${axis}Index`]: 0 }, { orient: axis === 'yAxis' ? 'vertical' : 'horizontal' }]) {
    const dataZoom = [{ type: 'slider', start: 40, end: 100, ...zoom }];
    const option = await draw(type, { measures: [sales, cost], chartConfig: { dataZoom } });
    const places = axesOf(option[axis]).map((_, at) =>
      Math.round(Number(widget.drawing!.convertToPixel({ [`${axis}Index`]: at }, 2 as never))),
    );
    expect([places.length > 1, new Set(places).size]).toEqual([true, 1]);
    widget.destroy();
  }
});

test('panels hold the rows of their own region, and tell those alone', async () => {
  const data = table(['N', 'Jan', 1, 5], ['<b>', 'Feb', 2, 6], ['N', 'Feb', 3, 7]);
  const region = { name: 'region', field: 'region', type: 3, role: 'partition' } as const;
  for (const direction of ['vertical', 'horizontal']) {
    const extensions = { partitionBar: { direction } };
    const option = await draw(
      'PartitionBar',
      { dimensions: [region, 'month'], measures: [sales, cost], extensions },
      data,
    );
    expect(seriesOf(option).map((one) => [one.partitionPanelIndex, one.name, one.data])).toEqual([
      [0, 'sales', [1, 3]],
      [0, 'cost', [5, 7]],
      [1, 'sales', [null, 2]],
      [1, 'cost', [null, 6]],
    ]);
    expect([2, 3].map((seriesIndex) => widget.rowOf({ seriesIndex, dataIndex: 1, data: 0 }))).toEqual([1, 1]);
    const grids = option.grid as { top: number; height: number }[];
    widget.controlEl.el.dispatchEvent(
      new MouseEvent('mousemove', {
        clientX: Number(widget.drawing!.convertToPixel({ xAxisIndex: 1 }, (direction === 'vertical' ? 1 : 2) as never)),
        clientY: widget.controlEl.el.getBoundingClientRect().top + grids[1]!.top + grids[1]!.height / 2,
      }),
    );
    expect(tooltipAt(1)).toBe('month: Feb<br>region: &lt;b&gt;<br>sales: 2元<br>cost: 6元');
    widget.destroy();
  }
  await draw('PartitionBar', { dimensions: [region, 'month'] }, data);
});

test('lines in panels fit their chart at any size, and a limit ends with its setting', async () => {
  const record = { dimensions: ['month'], measures: [sales, cost] };
  await draw('PartitionLine', { ...record, extensions: { dataLimit: 2 as never } });
  expect(seriesOf(widget.chartOptions).map(({ data }) => data)).toEqual([
    [30, 20],
    [10, -5],
  ]);
  for (const height of [500, 200]) {
    widget.setStyle({ width: '600px', height: `${height}px` });
    widget.resize();
    const [first, last] = widget.chartOptions.grid as { top: number; height: number }[];
    expect(first!.top + first!.height).toBeLessThan(last!.top);
    const namesHeight = 20;
    expect(last!.top + last!.height).toBeLessThan(widget.size.height - namesHeight);
  }
});

test('panels whose size changes before their rows are there wait for these', () => {
  const element = document.body.appendChild(document.createElement('div'));
  const early = new ChartFactory().createChart('PartitionBar', element, { dimensions: ['month'], measures: [sales] })!;
  early.ensureRuntimeInit();
  element.style.cssText = 'width: 300px; height: 200px';
  expect(() => early.resize()).not.toThrow();
  early.destroy();
  element.remove();
});

test.each<[type: string, axis: 'xAxis' | 'yAxis', fields: WidgetRecord]>([
  ['Bar', 'yAxis', { measures: [sales, cost] }],
  ['ComparisonBar', 'xAxis', { measures: [sales, cost] }],
  ['PartitionBar', 'yAxis', { measures: [sales, cost] }],
  ['Histogram', 'yAxis', { dimensions: [], measures: [sales] }],
])('the values along the axes of %s (%s) are written as saved records ask', async (type, key, fields) => {
  const axis = { FormatObj: { dataFormat: { scale: 'tenThousand', decimal: 1 } } };
  const option = await draw(type, { ...fields, chartConfig: { [key]: axis } });
  const texts = axesOf(option[key] as AxisOption[]).map(({ axisLabel }) =>
    (axisLabel!.formatter as (value: number) => string)(12_345),
  );
  expect(new Set(texts)).toEqual(new Set(['1.2万']));
});

const red = { axisLabel: { textStyle: { color: '#ff0000' } } };

test.each<[type: string, axis: 'xAxis' | 'yAxis', colours: unknown[], chartConfig: ChartConfig]>([
  ['Bidirectional', 'yAxis', [0, 'red', 0], { extensions: { yAxisLabel: red.axisLabel } }],
  ['Bidirectional', 'xAxis', ['red', 0, 'red'], { xAxis: red }],
  ['ComparisonBar', 'xAxis', [0, 'red'], { extensions: { rightAxis: red } }],
  ['ComparisonBar', 'yAxis', ['red', 'red'], { extensions: { categoryAxis: red.axisLabel } }],
  ['PartitionBar', 'xAxis', ['red', 'red'], { xAxis: red }],
  ['BoxPlot', 'xAxis', ['red'], { extensions: { category: red } }],
  ['BoxPlot', 'xAxis', ['red'], { extensions: { value: red, chartBase: { shapeDirection: 'horizontal' } } }],
])('under a theme, the labels of %s along its %s have the colours %j that their author chose', async (...given) => {
  const [type, key, colours, chartConfig] = given;
  const _themeRuntime = new DashboardThemeRuntime(createDefaultVisualTheme());
  const option = await draw(type, { measures: [sales, cost], chartConfig, _themeRuntime });
  expect(axesOf(option[key]).map(({ axisLabel }) => axisLabel?.color === '#ff0000' && 'red')).toEqual(
    colours.map((colour) => colour || false),
  );
});

test('labels without room, switched off on a big screen, stay away from the pointer', async () => {
  const labelled = (show: boolean) => ({
    ...{ reportType: 10, dimensions: ['region'], measures: [sales, cost] },
    chartConfig: { animation: false, extensions: { labelStyle: { show, textStyle: { fontSize: 90 } } } },
  });
  await draw('Bar', labelled(true));
  await widget.replace(labelled(false));
  const texts = () => {
    const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as { style: { text?: string } }[];
    return drawn.flatMap(({ style }) => style.text || []);
  };
  const before = texts();
  for (const seriesIndex of [0, 1]) widget.drawing!.dispatchAction({ type: 'highlight', seriesIndex });
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  expect(texts()).toEqual(before);
});

test('colours that follow the theme are colours when they are drawn', async () => {
  const auto = { mode: 'auto' };
  const label = { show: true, textStyle: { color: auto } };
  const extensions = {
    barStyle: { showBackground: true, backgroundColor: auto as never },
    seriesLabels: label,
  };
  const series = [{ label: { color: auto } }];
  for (const type of ['Bar', 'ComparisonBar']) {
    const option = await draw(type, { measures: [sales, cost], extensions, chartConfig: { series } as never });
    expect(JSON.stringify(seriesOf(option)), type).not.toContain('"mode"');
    widget.destroy();
  }
});

test('settings that a server writes as null are none, and take back earlier ones', async () => {
  const chartConfig = { legend: null, yAxis: { min: null, axisLabel: null } } as never;
  const container = { selectorStyle: { method: { absolute: null } }, style: { boxShadow: null } } as never;
  await draw('Bar', { chartConfig, container, extensions: { barStyle: null, labelStyle: { show: null } } as never });
  expect(widget.errorContainer.el.checkVisibility()).toBe(false);
  await widget.update({ chartConfig: { yAxis: { min: 5 } } });
  await widget.update({ chartConfig: { yAxis: { min: null } } });
  expect(axesOf(widget.chartOptions.yAxis)[0]!.min).toBeUndefined();

  const riseStyle = { gradient: { use: true, start: '#ff0000', end: null } };
  await draw('FallBar', { extensions: { riseStyle } as never });
  expect(widget.errorContainer.el.checkVisibility()).toBe(false);
});

test('round bars end before the names of their rings', async () => {
  const names = ['North', 'South', 'Midlands', 'East'];
  await draw('PolarBar', {}, table(...names.map((name) => [name, 'Jan', 50, 0])));
  const bars = widget
    .drawing!.getZr()
    .storage.getDisplayList(true)
    .filter(({ type }) => type === 'sector');
  const rings = drawnTexts(widget).filter(({ text }) => names.includes(text));
  const covered = rings.filter(({ box: { x, y, width, height } }) =>
    [0, 0.5, 1].some((part) => bars.some((bar) => bar.contain(x + part * width, y + height / 2))),
  );
  expect([bars.length, rings.length, covered]).toEqual([4, 4, []]);
});

test.each(['PolarBar', 'Pie', 'Ring'])('%s draws, whatever axes its record names', async (type) => {
  const dimensions = type === 'Ring' ? [] : ['region'];
  const markLine = [{ valueType: '固定值', fixedValue: 4, Axis: 'yAxis' } as const];
  const axes = { yAxisConfig: { useYAxisMinMax: false }, rightYAxis: { isUse: true } };
  await draw(type, { dimensions, extensions: { ...axes, referenceLines: { markLine } } });
  expect(widget.errorContainer.el.checkVisibility()).toBe(false);
});

test.each([
  ['Bar', 'x', 'width', {}],
  ['ClusteredYBar', 'y', 'height', {}],
  ['GroupBar', 'x', 'width', { dimensions: ['region', 'month'], measures: [sales] }],
] as const)('wide bars of %s stand beside each other, whatever their number', async (type, place, size, record) => {
  const months = table(['N', 'Jan', 30, 10], ['N', 'Feb', 20, 20], ['S', 'Jan', 50, 5]);
  const extensions = { barStyle: { barWidth: 80 } };
  await draw(type, { measures: [sales, cost], ...record, chartConfig: { extensions } } as WidgetRecord, months);
  interface Rect {
    type: string;
    shape: Record<'x' | 'y' | 'width' | 'height', number>;
  }
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true) as unknown as Rect[];
  const { x, width } = widget.plotRect()!;
  const isBar = ({ type, shape }: Rect) => type === 'rect' && shape.x >= x && shape.x < x + width;
  const spans = drawn
    .filter(isBar)
    .map(({ shape }) => [shape[place], shape[place] + shape[size]].toSorted((a, b) => a - b));
  const ordered = spans.toSorted(([a = 0], [b = 0]) => a - b);
  expect(ordered.length).toBeGreaterThan(2);
  expect(ordered.filter(([start], index) => start! < (ordered[index - 1]?.[1] ?? 0) - 1)).toEqual([]);
});

test.each(['Bar', 'YBar', 'Pareto'])('the name of the lower axis of %s is seen whole', async (type) => {
  await draw(type, { chartConfig: { xAxis: { name: 'A name of many letters' } } });
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true);
  const name = drawn.find(({ style }) => style?.text === 'A name of many letters')!;
  const box = name.getBoundingRect().clone();
  box.applyTransform(name.getComputedTransform());
  expect(box.x + box.width).toBeLessThanOrEqual(600);
});

test.each(['Line', 'PartitionLine'])('a value between two gaps is seen in %s, also among many', async (type) => {
  await draw(
    type,
    {},
    table(...Array.from({ length: 120 }, (_, day) => [`Day ${day}`, 'Jan', day % 4 ? null : day, 0])),
  );
  const drawn = widget.drawing!.getZr().storage.getDisplayList(true);
  expect(drawn.filter((one) => one.type === 'path').length).toBeGreaterThanOrEqual(30);
});

test.each([
  ['YBar', ['value', 'category']],
  ['Bar', ['category', 'log']],
])('%s keeps its categories where they belong, whatever axes its record had before', async (type, types) => {
  const { xAxis, yAxis } = await draw(type, { chartConfig: { xAxis: { type: 'category' }, yAxis: { type: 'log' } } });
  expect([xAxis, yAxis].map((axes) => axesOf(axes)[0]!.type)).toEqual(types);
});
