/*
 * Checks how texts, lines, axes, grids and zoom sliders reach the options of a chart. Tests of the
 * whole path call `draw`, which builds a bar chart from a partial record, feeds it `reply` and
 * leaves it in `widget`, where `tooltipOf` and the assertions pick it up. The others hand plain
 * objects to a single option function and compare what it returns or writes into them. Language is
 * state shared between the tests, so it is set again before each one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  type AxisOption,
  type ChartOption,
  type PointEvent,
  plotRectOf,
  type SeriesOption,
} from '../../../platform/drawing';
import type { ReferenceLine, WidgetRecord } from '../../contracts';
import { ChartFactory } from '../../types/ChartFactory';
import { chartshow } from '../base/chartshow';
import { isparticipatelinkage } from '../draw/linkage';
import type { LibraryChart } from '../LibraryChart';
import { normalizeCartesianAxisGrids, setAxisLabelLen, setAxisRanges } from './axes';
import { customLabelOWO, customTooltipOWO, setLabelType } from './labels';
import { chartLegendFormat } from './legendFormat';

const HOSTILE = '<img src=x onerror="window.wasHit=1">';
/**
 * The expected numbers below follow from these rows: the median price is 20 and the average cost
 * 6. The zero price in the first row shows that 0 counts as a value and not as missing.
 */
const reply = {
  columns: ['city', 'price(CNY)', 'cost'],
  data: [
    [HOSTILE, 0, 4],
    ['B', 30, 8],
    ['C', 20, 6],
  ],
};
const price = { name: 'price(CNY)', type: 2, aggregate: 'sum' } as const;
const cost = { name: 'cost', type: 2, aggregate: 'sum' } as const;

let widget: LibraryChart;
let element: HTMLElement;
beforeEach(() => {
  // One test switches to 'en', while others expect Chinese words such as 无数据, so the language must
  // not carry over.
  chartshow.setLang('zh');
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => widget.destroy());

/**
 * A record overrides the default fields whole, but its `chartConfig` is merged by key. The merged
 * one has to come last in `full`, or the spread of `record` would put the unmerged settings back.
 */
async function draw(record: WidgetRecord): Promise<ChartOption> {
  const chartConfig = { animation: false, ...record.chartConfig };
  const full = { dimensions: ['city'], measures: [price, cost], ...record, chartConfig };
  widget = new ChartFactory().createChart('Bar', element, full) as LibraryChart;
  widget.setStyle({ width: '400px', height: '300px' });
  widget.ensureRuntimeInit();
  await widget.update(null, reply);
  return widget.chartOptions;
}

/** The tooltip of a row as the reader sees it. */
function tooltipOf(row: number): HTMLElement {
  widget.drawing!.dispatchAction({ type: 'showTip', seriesIndex: 0, dataIndex: row });
  return [...element.querySelectorAll<HTMLElement>('.lmdashboard-chart_control > div')].at(-1)!;
}
/**
 * The escaped dollar sign stays literal, so `place('cost')` gives the text `${cost}` that
 * templates use for a field.
 */
const place = (name: string) => `\${${name}}`;
const template = (body: string) => ({ tooltip: { formatterContent: `自定义**/*${body}` } });

// The cases take different branches of `customTooltip`: no setting leaves the library's own
// tooltip, a setting without a template of its own gets the default one, and an author's markup
// goes through `cleanTooltip`.
test.each<[string, WidgetRecord]>([
  ['of the library', {}],
  ['by default', { chartConfig: { tooltip: { formatterContent: 'Default**/*' } } }],
  ['of an author', { chartConfig: template(`<b>${place('cost')}</b><script>window.wasHit = 1</script>`) }],
])('a name from the data is a text in the tooltip %s', async (_, record) => {
  await draw(record);
  const tooltip = tooltipOf(0);
  // Finding the whole tag in `textContent` means that it was escaped; had it been parsed as
  // markup, the name would be missing from the text.
  expect(tooltip.textContent).toContain(HOSTILE);
  expect(tooltip.querySelector('img, script')).toBeNull();
  expect('wasHit' in window).toBe(false);
});

test('a template names fields with brackets, also by their aggregation and in the other language', async () => {
  // The brackets in `price(CNY)` belong to the name, while those in `cost(Sum)` hold an
  // aggregation, here in English although the language is Chinese. `gone` matches no field and
  // gives the text for missing data.
  const names = ['price(CNY)', 'price(CNY)(求和)', 'cost(Sum)', 'gone'];
  await draw({ chartConfig: template(`<p>${names.map(place).join(' ')}</p>`) });
  expect(tooltipOf(1).querySelectorAll('p')[1]!.textContent).toBe('30 30 8 无数据');
  // Nothing sold is a number too.
  expect(tooltipOf(0).querySelectorAll('p')[1]!.textContent).toContain('0 0 4');
});

test('labels show the text of their author, else the value as its measure is written', async () => {
  const colums_label = [{ name: 'cost', show: true, labelFormatter: `自定义**/*<p>${place('cost(求和)')}&nbsp;€</p>` }];
  const measures = [{ ...price, format: { addSuffix: '元' } }, cost];
  const { series } = await draw({ measures, extensions: { seriesLabels: { colums_label } } });
  const [first, second] = series as SeriesOption[];
  // Both formatters get the value 30, yet the second must write 8: an author's template reads its
  // field from the row at `dataIndex`, not from the value of the point.
  const text = ({ label }: SeriesOption) =>
    (label!.formatter as (point: object) => string)({ dataIndex: 1, value: 30 });
  expect([text(first!), text(second!)]).toEqual(['30元', '8€']);
});

test('texts of single measures', () => {
  const column = { ...cost, uuid: 'c' };
  const { success, content } = customLabelOWO.getContent(`x**/*<b>${place('cost(求和)')}</b> ${place('price')}`);
  expect([success, content]).toEqual([true, `${place('cost(求和)')} ${place('price')}`]);
  // Only the placeholder of the given column is filled; the one for `price` stays as it is.
  expect(customLabelOWO.contentrReplace({ column, data: '5', content })).toBe(`5 ${place('price')}`);
  expect(customTooltipOWO.contentrReplace({ column, data: '<', content: place('cost') })).toBe('&lt;');
  // Refused are the default kind, a body that reads "undefined", a text without the separator, and
  // null.
  expect(['默认**/*x', 'x**/*undefined', 'x', null].map((text) => customTooltipOWO.getContent(text).success)).toEqual(
    new Array(4).fill(false),
  );
});

test('the entries of a legend keep their shares when one of them is switched off', () => {
  const data = ['A', 'B', 'C'].map((name, place) => ({ name, value: [10, 30, 60][place] }));
  const option: ChartOption = { legend: { format: { rate: 4, decimal: 1 } }, series: [{ type: 'pie', data }] };
  chartLegendFormat(option);
  const { formatter } = option.legend as { formatter: (name: string) => string };
  // The values add up to 100, so each share equals its value. Asking again for C and A must give
  // the same shares, so the formatter may not depend on which names are asked for or how often.
  expect(['A', 'B', 'C', 'C', 'A'].map(formatter)).toEqual([
    'A 10.0 10.0%',
    'B 30.0 30.0%',
    'C 60.0 60.0%',
    'C 60.0 60.0%',
    'A 10.0 10.0%',
  ]);
});

test.each([
  [1, 'A'],
  [2, 'A 5元'],
  ['3', 'A 12.50%'],
  [4, 'A 5元 12.50%'],
])('label kind %s of a slice', (code, text) => {
  const label: { formatter?: unknown } = {};
  setLabelType(code, label, ['5元']);
  expect((label.formatter as (point: Partial<PointEvent>) => string)({ name: 'A', dataIndex: 0, percent: 12.5 })).toBe(
    text,
  );
});

// Settings come under two spellings, with or without the `linkage_` prefix. Without any, linkage
// is on with defaults; `linkage_open: false` wins over `linkage: true`.
test.each([
  [undefined, [true, 1, '无此联动值']],
  [{ linkage_open: true, linkage_errorType: 2, linkage_promptText: 'x' }, [true, 2, 'x']],
  [{ linkage: true, errorType: 2, promptText: 'y' }, [true, 2, 'y']],
  [{ linkage_open: false, linkage: true }, [false, undefined, undefined]],
])('linkage by the settings %o', (responseEvent, expected) => {
  const linkage = isparticipatelinkage({ interactions: { responseEvent } });
  expect([linkage.linkage_open, linkage.linkage_errorType, linkage.linkage_promptText]).toEqual(expected);
});

const line = (over: ReferenceLine): ReferenceLine => ({ Axis: 'yAxis', contentShow: '全显示', title: 'T', ...over });

test('lines stand at their values, those of the right axis on its series, also when saved in another language', async () => {
  chartshow.setLang('en');
  const markLine = [
    line({ valueType: '固定值', fixedValue: '￥12' }),
    line({ valueType: '固定值', fixedValue: 25, Axis: 'ryAxis', contentShow: '标题' }),
    line({ valueType: '计算值', calculation: 'median', columns: 'price(CNY)', contentShow: 'Value' }),
    line({ valueType: '计算值', calculation: 'average', columns: 'cost(求和)', Axis: 'ryAxis' }),
    line({ valueType: '计算值', calculation: 'sum', columns: 'cost' }),
    line({ valueType: '计算值', calculation: 'max', columns: 'gone' }),
  ];
  const yAxis = [{ type: 'value' }, { type: 'value', isUse: true }] as never;
  const series = [{ yAxisIndex: 1 }, { yAxisIndex: 0 }];
  const option = await draw({ chartConfig: { yAxis, series }, extensions: { referenceLines: { markLine } } });
  const lines = (option.series as SeriesOption[]).map(({ markLine }) =>
    (markLine?.data ?? []).map((item) => {
      const { yAxis, label } = item as { yAxis: number; label: { formatter: () => string } };
      return [yAxis, label.formatter()];
    }),
  );
  // Price is on the right axis and cost on the left, so the `ryAxis` lines, 25 and the average (4
  // + 8 + 6) / 3 = 6, land on the first series. The second gets 12, freed of its currency sign,
  // and the median 20. The last two settings, a sum and an unknown column, draw nothing.
  expect(lines).toEqual([
    [
      [25, '{name|T}{value|}'],
      [6, '{name|T}{value|6}'],
    ],
    [
      [12, '{name|T}{value|12}'],
      [20, '{name|}{value|20}'],
    ],
  ]);
});

test('a target above all values is in sight', async () => {
  await draw({ extensions: { referenceLines: { markLine: [line({ valueType: '固定值', fixedValue: 80 })] } } });
  const { y } = plotRectOf(widget.drawing!)!;
  // Pixels grow downwards, so a line inside the plot has at least the `y` of its top edge. The
  // highest value drawn is 30, which alone would not take the axis up to 80.
  expect(widget.drawing!.convertToPixel({ yAxisIndex: 0 }, 80)).toBeGreaterThanOrEqual(y);
});

// Missing grids are filled with copies of the first, up to the highest index in use. A series that
// names only a y axis on another grid than its x axis falls back to axis 0; one that names both
// keeps them.
test.each<[string, ChartOption, object]>([
  [
    'an axis on the fourth grid',
    { grid: [{ top: 1 }, { top: 2 }], xAxis: [{ gridIndex: 3 }], yAxis: [{ gridIndex: 3 }], series: [{}] },
    {
      grid: [
        { top: 1, gridIndex: 0 },
        { top: 2, gridIndex: 1 },
        { top: 1, gridIndex: 2 },
        { top: 1, gridIndex: 3 },
      ],
    },
  ],
  [
    'axes on two grids',
    { xAxis: {}, yAxis: [{}, { gridIndex: 1 }], series: [{ yAxisIndex: 1 }, { xAxisIndex: [0], yAxisIndex: 1 }] },
    { series: [{ yAxisIndex: 0 }, { xAxisIndex: [0], yAxisIndex: 1 }] },
  ],
  ['one grid for all', { grid: { top: 1 }, xAxis: {}, yAxis: {}, series: {} }, { grid: { top: 1 } }],
])('grids: %s', (_, option, expected) => {
  normalizeCartesianAxisGrids(option);
  expect(option).toMatchObject(expected);
});

// Numeric texts become numbers and blanks drop out, but words such as `dataMax` and the ends of a
// category axis stay texts. With `useYAxisMinMax`, `yAxisMin` replaces `min`.
test.each<[AxisOption, object]>([
  [
    { min: ' 10 ', max: 'dataMax' },
    { min: 10, max: 'dataMax' },
  ],
  [{ min: '', max: null }, {}],
  [
    { type: 'category', min: '2024', max: '' },
    { type: 'category', min: '2024' },
  ],
  [
    { useYAxisMinMax: true, min: 1, yAxisMin: '5' },
    { useYAxisMinMax: true, yAxisMin: '5', min: 5 },
  ],
])('the range of an axis %o', (axis, expected) => {
  const chartOptions = { yAxis: axis };
  setAxisRanges(chartOptions);
  expect(chartOptions.yAxis).toEqual(expected);
});

// The prefix does not count towards the length: 3 keeps `abc` after the `$`. Zero and texts that
// are no number mean no cut.
test.each([
  [3, '$abcdef', '$abc...'],
  ['0', '$abcdef', '$abcdef'],
  ['abc', '$abcdef', '$abcdef'],
  [9, '$abcdef', '$abcdef'],
])('a label cut to %s characters', (labelLength, value, expected) => {
  expect(setAxisLabelLen({ labelLength, value, config: { format: { addPrefix: '$' } } })).toBe(expected);
});

test('zoom sliders are switched on and off, and stay while data change', async () => {
  await draw({});
  const window = { start: 0, end: 50, width: 90, height: 10 };
  const sliders = () => ((widget.chartOptions.dataZoom ?? []) as object[]).length;
  const seen = [sliders()];
  widget.OUT_EXCE_DATA_ZOOM!({ orient: { horizontal: window, vertical: window } });
  await widget.update(null, reply);
  seen.push(sliders(), (widget.drawing!.getOption().dataZoom as object[]).length);
  // No update follows this call, so the sliders must leave the drawing at once, not with the next
  // data.
  widget.OUT_EXCE_DATA_ZOOM!({});
  seen.push(sliders(), (widget.drawing!.getOption().dataZoom as object[]).length);
  expect(seen).toEqual([0, 2, 2, 0, 0]);
});
