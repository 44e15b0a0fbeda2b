/*
 * Feeds small hand-made options and settings to the functions that shape a chart before it is
 * drawn, and compares the outcome with literal values. Most of these functions write into the
 * option they are given, so a test reads its result from the objects it passed in; the override
 * merges return their result and must leave their input alone. Running a step twice, or on an
 * option that an earlier call has changed, is tested where settings are laid on again. Theme
 * values are read from the theme manager instead of being written out, so that a changed token
 * breaks no test.
 */
import { expect, test } from 'vitest';
import { LmColor } from '../../../kernel/colour/LmColor';
import type { AxisOption, ChartOption, LegendOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BarStyle, ChartConfig, Extensions } from '../../contracts';
import { getLevels } from '../../types/rectTree/option';
import { setShareAxis } from '../../types/shared/shares';
import { chartshow } from '../base/chartshow';
import { rowOfPoint } from '../base/mark';
import { DataHandler } from '../data/DataHandler';
import { themeManager } from '../theme/ThemeManager';
import { applyAdHocAxisConfig } from './adHocAxes';
import { setAdHocFieldFormatters } from './adHocFormatters';
import { applyBarStyle, flattenBars } from './barStyle';
import { createTooltip } from './defaultTooltip';
import { generateGradientColors, gradientBetween, replaceTransparentWithReplaceColor } from './gradients';
import { applyLegendPosition, fitLegends } from './legend';
import { mergeChartOption } from './merge';
import { mergeConfigOverride, mergeSeriesOverride, stripSeriesRuntimeData } from './overrides';
import { processExtensions } from './processExtensions';
import { applySeriesExtensions } from './seriesExtensions';
import type { OptionTarget } from './target';
import { setCustomScalePanel } from './valueColours';

// The tooltip test further down expects its notes for absent and masked values in Chinese, so the
// language has to be set before any test runs.
chartshow.setLang('zh');

const largestOn = () => undefined;

/**
 * Freezes a value through all its levels and hands back the same object. Modules run in strict
 * mode, so a function that writes into a frozen input throws and fails its test. A value that
 * contains itself would recurse without end.
 */
const freeze = <Value>(value: Value): Value => {
  if (typeof value === 'object' && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
};

// An offset names the side, and a distance, if there is one, gives the number: 'right' with 20
// becomes right: 20. The centre keeps its word even with a distance of 0. A side that nothing
// names falls to 'left' or 'top', and an offset of 'middle' wins over a bottom of 3.
test.each<[LegendOption, LegendOption]>([
  [
    { OffsetStartX: 'center', leftDistance: 0 },
    { left: 'center', top: 'top' },
  ],
  [
    { OffsetStartX: 'right', leftDistance: 20 },
    { right: 20, top: 'top' },
  ],
  [
    { OffsetStartX: 'left', leftDistance: '12', OffsetStartY: 'bottom', topDistance: 8 },
    { left: '12', bottom: 8 },
  ],
  [{ right: 10 }, { right: 10, top: 'top' }],
  [
    { left: 0, top: 0 },
    { left: 0, top: 0 },
  ],
  [
    { OffsetStartY: 'middle', bottom: 3 },
    { left: 'left', top: 'middle' },
  ],
])('a legend at %o stands at %o', (settings, position) => {
  const legend: LegendOption = { show: true, left: 5, ...settings };
  if (!('left' in settings)) delete legend.left;
  applyLegendPosition(legend, settings);
  // The offsets and distances were spread into the legend above, so this equality also demands
  // that they are gone once they have been turned into sides.
  expect(legend).toEqual({ show: true, ...position });
  // It stands there for good.
  applyLegendPosition(legend, legend);
  expect(legend).toEqual({ show: true, ...position });
});

// A side that is set must push out the opposite one: right: 20 removes left: 0, and bottom: 10
// removes top: 0. Otherwise the legend would be tied to both edges. Settings that name no side
// leave the corner as it was.
test.each<[LegendOption, object]>([
  [{ right: 20 }, { right: 20, top: 0 }],
  [
    { bottom: 10, left: 'center' },
    { left: 'center', bottom: 10 },
  ],
  [{ leftDistance: 8 }, { left: 8, top: 0 }],
  [{ show: false }, { left: 0, top: 0 }],
])('a legend that begins at the upper left corner goes where %j says', (legend, position) => {
  // The same legend may be saved in the settings themselves or among the extensions. Both steps
  // run in either case, and the place must come out the same.
  for (const settings of [{ legend }, { extensions: { legend } }] as ChartConfig[]) {
    const option: ChartOption = { legend: { show: true, left: 0, top: 0 } };
    mergeChartOption([], settings, option);
    processExtensions(settings, option);
    expect(option.legend).toEqual({ show: legend.show ?? true, ...position });
  }
});

test('settings are laid over an option, and doing it twice changes nothing', () => {
  const settings: ChartConfig = freeze({
    extensions: { dataLimit: { show: true } },
    chartBasic: { a: 1 },
    color: ['#111111'],
    xAxis: { axisLabel: { color: { mode: 'manual', light: '#222222' } } },
    legend: { OffsetStartX: 'right' },
    grid: { top: 1 },
  });
  const option: ChartOption = { color: ['#aaaaaa', '#bbbbbb'], xAxis: { type: 'category' }, legend: { left: 4 } };
  const merged = {
    color: ['#111111'],
    xAxis: { type: 'category', axisLabel: { color: '#222222' } },
    legend: { left: 'right', top: 'top' },
  };
  // The second round lays the settings over their own result. The palette shrinks from two colours
  // to one because lists replace, the adaptive colour becomes its plain value, and the grid stays
  // out because its key is passed as one to skip.
  for (let round = 0; round < 2; round++) {
    mergeChartOption(['grid'], settings, option);
    expect(option).toEqual(merged);
  }
});

const names = (...all: string[]): SeriesOption[] => all.map((name) => ({ name, type: 'bar' }));
/**
 * The default list is built anew for every call, which matters because the colours are written
 * into the series themselves.
 */
const colours = (seriesColors: unknown, series = names('a', 'b', 'c')) => {
  applySeriesExtensions({ extensions: { seriesColors } }, { series });
  return series.map(({ itemStyle }) => itemStyle?.color);
};

test('axes in a list keep what the type says of its axis, and a palette without colours counts as none', () => {
  const option: ChartOption = {
    color: ['#111111'],
    xAxis: { type: 'category' },
    yAxis: [{ type: 'value', name: 'a' }],
  };
  // One built axis under two saved ones gives its type to both, and one saved record goes into the
  // entry of a built list. The only saved colour leaves the choice to the theme, so the palette
  // that was there stays.
  mergeChartOption(
    [],
    { color: [{ mode: 'auto' }], xAxis: [{ show: true }, { gridIndex: 1 }], yAxis: { min: 5 } } as ChartConfig,
    option,
  );
  expect(option).toEqual({
    color: ['#111111'],
    xAxis: [
      { type: 'category', show: true },
      { type: 'category', gridIndex: 1 },
    ],
    yAxis: [{ type: 'value', name: 'a', min: 5 }],
  });
});

test('each series takes the colour that names it, then the one at its place, then that of the palette', () => {
  const [first, second, third] = themeManager.tokens.colorPalette;
  expect(colours({ color: ['#111111', '#222222'] })).toEqual(['#111111', '#222222', third]);
  // With 'new' in front, 'a' stands at place 1 and 'b' at place 2, yet both keep their colours by
  // name. Only 'new', which no entry names, falls back on the entry for place 0 and so shares the
  // colour of 'a'.
  const named = [
    { columsName: 'a', seriesIndex: 0, color: '#111111' },
    { columsName: 'b', seriesIndex: 1, color: '#222222' },
  ];
  // A measure was inserted in front.
  expect(colours({ newColor: named }, names('new', 'a', 'b'))).toEqual(['#111111', '#111111', '#222222']);
  // The seriesIndex counts here, not the entry's place in the list: the single entry colours the
  // second series, and the first takes its colour from the palette.
  expect(colours([{ seriesIndex: 1, color: '#333333' }])).toEqual([first, '#333333', third]);
  expect(colours([{ from: '#111111', to: '#222222' }])[0]).toEqual(gradientBetween('#111111', '#222222'));
  const css = 'linear-gradient(90deg, #111111 0%, #222222 100%)';
  expect(colours([css, ''])).toEqual([gradientBetween('#111111', '#222222'), second, third]);
  // Neither name belongs to a series here. The first entry still serves the series at its place,
  // while the one for 'x' is dropped and the second series takes its palette colour.
  const placeholders = [
    { name: '度量一', color: '#444444' },
    { name: 'x', color: '#555555' },
  ];
  expect(colours(placeholders)).toEqual(['#444444', second, third]);
  // Where the theme chooses all of them, the library does.
  expect(colours([{ color: { mode: 'auto' } }])).toEqual([undefined, undefined, undefined]);
});

test('labels and lines of single series, under what holds for all', () => {
  const series: SeriesOption[] = [
    { name: 'a', type: 'bar', label: { normal: { show: false, fontSize: 9 } } },
    { name: 'b', type: 'line' },
  ];
  const extensions: Extensions = freeze({
    labelStyle: {
      show: true,
      textStyle: { fontWeight: 700, color: { mode: 'auto' } },
      labelLineShow: true,
      labelLineLength: 4,
    },
    seriesLabels: { colums_label: [{ name: 'a', show: false, position: 'top', color: '#ff0000' }] },
    seriesLines: {
      colums_line: [
        {
          name: 'b',
          lineType: 'dashed',
          lineWidth: 3,
          showSymbol: true,
          lineSymbolSize: 8,
          useShadow: true,
          borderColor: { mode: 'manual', light: '#00ff00' },
        },
      ],
    },
  });
  // For 'a' its own entry wins over the common style in show and colour, while the font weight,
  // which it does not mention, still comes from the common one. The comparison below is partial,
  // so further members of a series do not fail it.
  applySeriesExtensions({ extensions }, { series });
  const all = { fontWeight: 700, color: themeManager.tokens.chartTextColor };
  expect(series).toMatchObject([
    {
      label: { show: false, position: 'top', color: '#ff0000', fontWeight: 700, normal: { show: false, fontSize: 9 } },
    },
    {
      label: { show: true, ...all },
      labelLine: { show: true, length: 4 },
      symbolSize: 8,
      itemStyle: { borderColor: '#00ff00' },
      lineStyle: { type: 'dashed', width: 3, shadowBlur: 0, shadowColor: 'rgba(0,0,0,0.3)' },
    },
  ]);
});

// Automatic corners use the theme's radius unless one of them is set: topLeft 0 gives the token,
// topLeft 4 gives [4, 0, 0, 0]. Without auto, an empty record means square corners, which differs
// from undefined, where no radius is set. Text is read like the CSS shorthand, so '8px 0' becomes
// [8, 0, 8, 0].
test.each([
  [{ useVal: true, auto: true, enable: { topLeft: 0 } }, themeManager.tokens.barBorderRadius],
  [{ useVal: true, auto: true, enable: { topLeft: 4 } }, [4, 0, 0, 0]],
  [{ useVal: true, auto: false, enable: {} }, [0, 0, 0, 0]],
  [{ useVal: false, enable: { topLeft: 4 } }, undefined],
  [8, [8, 8, 8, 8]],
  ['8px 0', [8, 0, 8, 0]],
  [
    [8, 8, 0, 0],
    [8, 8, 0, 0],
  ],
  ['', undefined],
])('corners %o of bars are %o', (customRadius, radius) => {
  const series = names('a');
  applyBarStyle({ customRadius } as BarStyle, { series });
  expect(series[0]!.itemStyle?.borderRadius).toEqual(radius);
});

// What counts is the number of bars, not of categories: 100 × 2 = 200 keep their corners, while
// 100 × 3 and 300 × 1 both make 300 and lose them.
test.each([
  [100, 2, undefined],
  [100, 3, 0],
  [300, 1, 0],
])('of %i categories with %i bars side by side, corners are %o', (categories, measures, radius) => {
  const series = Array.from(
    { length: measures },
    (): SeriesOption => ({ type: 'bar', data: Array(categories).fill(1) }),
  );
  flattenBars({ series });
  expect(series.map(({ itemStyle }) => itemStyle?.borderRadius)).toEqual(series.map(() => radius));
});

test('saved series settings look after new series too, without their data', () => {
  const built = freeze([
    { name: 'a', data: [1] },
    { name: 'b', data: [2] },
    { name: 'c', data: [3] },
  ]);
  // One saved entry stands against three new series, so the second and third get what it shares.
  // Unless its data are stripped first, all three would draw [9], as the second expectation shows.
  const saved = freeze([{ data: [9], barWidth: 5 }]);
  expect(mergeSeriesOverride(built, stripSeriesRuntimeData(saved))).toEqual(
    built.map((one) => ({ ...one, barWidth: 5 })),
  );
  expect(mergeSeriesOverride(built, saved)).toEqual(built.map((one) => ({ ...one, barWidth: 5, data: [9] })));
  // Nothing saved gives back the very same list, not a copy.
  expect(mergeSeriesOverride(built, [])).toBe(built);
  // Name and colours belong to the first series alone. The others take over the bar width and the
  // opacity, but neither the plain colour nor the one in the older normal record, or all would
  // look like one series.
  const first = freeze({ name: 'A', barWidth: 5, itemStyle: { color: 'red', normal: { color: 'red', opacity: 1 } } });
  for (const one of [first, [first]]) {
    expect(mergeSeriesOverride(built, one)).toEqual([
      { ...first, data: [1] },
      ...built.slice(1).map((series) => ({ ...series, barWidth: 5, itemStyle: { normal: { opacity: 1 } } })),
    ]);
  }
  expect(mergeSeriesOverride(undefined, [{ a: 1 }, { a: 2 }])).toEqual([{ a: 1 }, { a: 2 }]);
  expect(mergeConfigOverride(freeze([{ a: 1 }, { b: 2 }]), { c: 3 })).toEqual([
    { a: 1, c: 3 },
    { b: 2, c: 3 },
  ]);
  expect(mergeConfigOverride([1, 2], [3])).toEqual([3]);
});

/**
 * Applies the settings to the option in place and returns its value axes with the axis index of
 * each series. Calls on the same option therefore build on one another.
 */
function axesOf(axis: unknown, chartOptions: ChartOption): unknown[] {
  applyAdHocAxisConfig({ extensions: { adHocRuntime: { axis } }, chartOptions } as unknown as OptionTarget);
  return [chartOptions.yAxis, (chartOptions.series as SeriesOption[]).map(({ yAxisIndex }) => yAxisIndex)];
}

test('the second axis of an analysis comes and goes', () => {
  const measureAxes = ['left', 'right'];
  const left = { type: 'value', min: 1 };
  const option = { yAxis: left, series: names('a', 'b', 'c') };
  const right = { type: 'value', position: 'right', name: 'R' };
  // The third series has no entry in measureAxes and goes to the left axis. The second axis is put
  // on the right even though its settings say left.
  expect(axesOf({ enabled: true, right: { type: 'value', name: 'R', position: 'left' }, measureAxes }, option)).toEqual(
    [
      [left, right],
      [0, 1, 0],
    ],
  );
  // Switching off must also take the second series back to index 0; an index of 1 would point at
  // an axis that is no longer there.
  expect(axesOf({ enabled: false, measureAxes }, option)).toEqual([[left], [0, 0, 0]]);
  expect(axesOf({ enabled: true, measureAxes }, option)[1]).toEqual([0, 1, 0]);
  // With two grids the option is left alone: the axis is not wrapped in a list, and the series
  // gets no index.
  const partitioned = { grid: [{}, {}], yAxis: left, series: names('a') };
  expect(axesOf({ enabled: true }, partitioned)).toEqual([left, [undefined]]);
});

test('colour scales', () => {
  // Halfway between 0 and 255 lies 127.5, which rounds up to 128, or 80 in hexadecimal.
  expect(generateGradientColors('#000000', '#ffffff', 3)).toEqual(['#000000', '#808080', '#ffffff']);
  expect(generateGradientColors('#000000', '#ffffff', 1)).toEqual(['#000000']);
  const seen = ['rgba(1, 2, 3, 0)', '#11223300', 'hsla(1, 2%, 3%, 0)', 'rgba(1,2,3,0.5)'].map((colour) =>
    replaceTransparentWithReplaceColor(colour),
  );
  expect(seen).toEqual(['#fff', '#fff', '#fff', 'rgba(1,2,3,0.5)']);
});

// The values expected fit steps of a fifth of the range, with the last colour set to the end of
// the scale. From 0 to 150 with the middle at 60, the steps are 0, 30, 60 and 90: 30 is halfway to
// red, and 90 is a third of the way from red to white, hence 55. An extent of no width gives the
// first colour throughout.
test.each([
  [{ min: 0, max: 100 }, ['#000000', '#333333', '#666666', '#999999', '#ffffff']],
  // Shares and other short ranges have as many colours.
  [{ min: 0, max: 1 }, ['#000000', '#333333', '#666666', '#999999', '#ffffff']],
  [{ min: 0, max: 150, middle: 60 }, ['#000000', '#800000', '#ff0000', '#ff5555', '#ffffff']],
  [{ min: 5, max: 5 }, ['#000000', '#000000', '#000000', '#000000', '#000000']],
])('five colours over %o', ({ middle, ...extent }: { min: number; max: number; middle?: number }, colours) => {
  const list = [
    { color: '#000000' },
    { color: '#ff0000', value: middle, isUse: Boolean(middle) },
    { color: '#ffffff' },
  ];
  expect(setCustomScalePanel({ scaleNum: 5, list }, extent)).toEqual(colours);
});

test('no mistyped number makes a scale or a tree map without end', () => {
  const list = [{ color: '#000000' }, { color: '#ff0000' }, { color: '#ffffff' }];
  // The cap itself is left open. The scale must still end in its last colour, however many steps
  // were asked for.
  expect(setCustomScalePanel({ scaleNum: 3e9, list }, { min: 0, max: 1 }).at(-1)).toBe('#ffffff');
  expect(getLevels({}, { rootConfig: { leafDepth: 3e9 } }).length).toBeLessThan(1000);
});

test('the value axes of an analysis are written like their measure', () => {
  const dataHandler = new DataHandler({ definitions: { type: 'Bar' } });
  dataHandler.bind({ dimensions: [], measures: [{ name: 'a', type: 2, format: { addSuffix: '元' } }] });
  const chartConfig = { extensions: { adHocRuntime: {} } };
  // Calls the formatter that was set on either axis with 5. Undefined means that the axis has
  // none, as is expected of category axes and of a measure whose format only renames it.
  const formatted = (chartOptions: ChartOption) => {
    setAdHocFieldFormatters({ chartConfig, chartOptions, dataHandler, largestOn });
    return [chartOptions.xAxis, chartOptions.yAxis].map((axis) => {
      const formatter = (axis as AxisOption).axisLabel?.formatter as ((value: number) => string) | undefined;
      return formatter?.(5);
    });
  };
  expect(formatted({ xAxis: { type: 'category' }, yAxis: { type: 'value' } })).toEqual([undefined, '5元']);
  expect(formatted({ xAxis: { type: 'value' }, yAxis: { type: 'category' } })).toEqual(['5元', undefined]);
  dataHandler.bind({ dimensions: [], measures: [{ name: 'a', type: 2, format: { newName: 'b' } }] });
  expect(formatted({ xAxis: { type: 'category' }, yAxis: { type: 'value' } })).toEqual([undefined, undefined]);
});

test('an axis of an analysis is written like the measure on it, and one of shares in percent', () => {
  const dataHandler = new DataHandler({ definitions: { type: 'DualAxis' } });
  const measures = ['元', '吨'].map((addSuffix) => ({ name: addSuffix, type: 2 as const, format: { addSuffix } }));
  dataHandler.bind({ dimensions: [], measures });
  const yAxis: AxisOption[] = [{ type: 'value' }, { type: 'value' }, { type: 'value' }];
  setShareAxis(yAxis[2]);
  // The first series names no axis and so stands on axis 0, which takes the first measure's
  // suffix; the second points to axis 1. No series uses the third axis, whose percent text is a
  // template and not a function.
  const chartOptions: ChartOption = { yAxis, series: [{ type: 'bar' }, { type: 'line', yAxisIndex: 1 }] };
  setAdHocFieldFormatters({ chartConfig: { extensions: { adHocRuntime: {} } }, chartOptions, dataHandler, largestOn });
  const shown = yAxis.map(({ axisLabel }) => {
    const formatter = axisLabel?.formatter;
    return typeof formatter === 'function' ? (formatter as (value: number) => string)(5) : formatter;
  });
  expect(shown).toEqual(['5元', '5吨', '{value}%']);
});

test('a tooltip says every value of a point, and never runs what a name holds', () => {
  const dataHandler = new DataHandler({ definitions: { type: 'Bar' } });
  const measures = ['zero', 'none', 'hidden'].map((name) => ({ name, type: 2, aggregate: 'none' }) as const);
  // The data have a column for 'zero' only. Its 0 must be shown as a value, 'none' must be
  // reported as having no data, and 'hidden' gets its line from the masked columns although no
  // point stands for it.
  dataHandler.updateData(
    { dimensions: ['<img>'], measures: [...measures] },
    { columns: ['<img>', 'zero'], data: [['<b>', 0]] },
  );
  const chartOptions: ChartOption = {};
  const maskedColumns = { hidden: { mask_type: 'col_permission' } };
  createTooltip(dataHandler, null, chartOptions, { maskedColumns, rowOf: rowOfPoint } as unknown as OptionTarget);
  const formatter = chartOptions.tooltip!.formatter as (points: Partial<PointEvent>[]) => string;
  // The points come in reverse, and the expected text has them in the order of their series.
  const points = [1, 0].map((seriesIndex) => ({ dataIndex: 0, seriesIndex, marker: `(${seriesIndex})` }));
  expect(formatter(points)).toBe(
    '<span>&lt;img&gt;:&lt;b&gt;</span><br>(0)<span>zero:0</span><br>(1)<span>none:无数据</span><br><span>hidden:无权限</span><br>',
  );
});

// A distance that was chosen stays, such as bottom: 70 or top: 4. A bottom equal to the theme's
// own counts as not chosen and ends at 40, just as without a grid. A hidden legend takes no room
// at the sides.
test.each<[LegendOption, ChartOption['grid'], object]>([
  [{}, undefined, {}],
  [{ top: 'bottom' }, { bottom: 70 }, { top: 20, bottom: 70 }],
  [{ bottom: 4 }, undefined, { top: 20, bottom: 40 }],
  [{ bottom: 4 }, { bottom: themeManager.tokens.gridBottom }, { top: 20, bottom: 40 }],
  [{ orient: 'vertical', left: 'right' }, { top: 4 }, { top: 4, right: 68 }],
  [{ show: false }, undefined, { top: 20 }],
])('the drawing keeps clear of the legend %j', (legend, grid, expected) => {
  const chartOptions: ChartOption = { legend, grid, xAxis: {}, series: [{ name: '成本' }, { name: 'a' }] };
  fitLegends({ chartOptions } as OptionTarget);
  expect(chartOptions.grid).toEqual(expected);
});

test('a pie stands beside an upright legend, unless its author has moved it', () => {
  // Builds a new series for each call, so the expected pies share nothing with those that are
  // changed.
  const pie = (x: string): SeriesOption => ({
    type: 'pie',
    center: [x, '55%'],
    data: [{ name: '华东大区', value: 1 }],
  });
  const chartOptions: ChartOption = { legend: { orient: 'vertical', right: 10 }, series: [pie('50%'), pie('40%')] };
  fitLegends({ chartOptions } as OptionTarget);
  expect(chartOptions.series).toEqual([{ ...pie('50%'), right: 102 }, pie('40%')]);
});

test('the grounds of stacked bars, one behind the other, have the chosen colour together', () => {
  const series = [{ stack: 'a' }, { stack: 'a' }, { stack: 'b' }].map((one) => ({ type: 'bar', ...one }));
  const chartOptions: ChartOption = { series };
  applyBarStyle({ showBackground: true, backgroundColor: 'rgba(0, 0, 0, 0.75)' }, chartOptions);
  const grounds = (chartOptions.series as SeriesOption[]).map(({ backgroundStyle }) => backgroundStyle);
  // Two layers of 0.5 cover 1 − 0.5 × 0.5 = 0.75 together, so the stack of two looks like the
  // single bar, which keeps the chosen 0.75.
  expect(grounds.map((ground) => new LmColor((ground as { color: string }).color).toRgb().a)).toEqual([0.5, 0.5, 0.75]);
});
