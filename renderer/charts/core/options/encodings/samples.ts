/*
 * Supplies three small rows, field bindings that name their columns, and one chart option per type
 * name, with the traits by which each type is compiled and labelled. Option and traits meet
 * through the type name: `options[type]` gives the chart, `traitsOf(type)` the definition that
 * goes with it, so a new type needs the same key in both tables unless the defaults of
 * `ChartDefinition` suit it. Rows, bindings and options are built once and shared by whoever
 * imports them, so a change made in place stays for later users.
 */
import type { EncodedField } from '../../../../contracts/widget';
import type { ChartOption, SeriesOption } from '../../../../platform/drawing';
import { ChartDefinition, type TypeTraits } from '../../definition/ChartDefinition';
import { compileBar3D } from './compilers/bar3D';
import { compileBidirectional } from './compilers/bidirectional';
import { compileHorizontalEvent } from './compilers/event';
import { compileGauge } from './compilers/gauge';
import { compileHeatmap } from './compilers/heatmap';
import { compilePareto } from './compilers/pareto';
import { compilePercentSeries } from './compilers/percentSeries';
import { compilePictorialBar } from './compilers/pictorialBar';
import { compilePolarBar } from './compilers/polarBar';
import { compileProgressBar } from './compilers/progressBar';
import { compileRing } from './compilers/ring';
import { compileWaterFill } from './compilers/waterFill';
import { compileWordcloud } from './compilers/wordcloud';
import { HIDE_LABELS, LABEL_POSITIONS } from './labels';

/** Charts as their types draw them, small ones of every kind, for tests. */

export const rows = [
  { city: 'A', sales: 10, cost: 1 },
  { city: 'B', sales: 30, cost: 5 },
  { city: 'A', sales: 10, cost: 2 },
];
/**
 * The role is set outright, so `isMeasure` answers from it and never looks at an aggregate. The
 * name is the one identifier, and `valueIn` finds a value only if a row has a key of that name.
 */
export const dimension = (name: string): EncodedField => ({ name, encodingRole: 'dimension' });
/**
 * The aggregate is part of the field's identity: a sum and a mean of one name have different keys
 * in `measureKey` and don't match in `fieldsMatch`.
 */
export const measure = (name: string, aggregate = 'sum'): EncodedField => ({
  name,
  encodingRole: 'measure',
  aggregate,
});
/**
 * Summed by city, cost is 1 + 2 = 3 for A and 5 for B, so the two categories have different values
 * to colour.
 */
export const byValue = { color: { fields: [measure('cost')], minColor: '#000000', maxColor: '#ffffff' } };
/**
 * Three rows, but only two distinct values: both rows of A belong to one colour group.
 */
export const byCity = { color: { fields: [dimension('city')] } };
/**
 * Cost is bound to colour and label at once, and the colour binding is the same object as in
 * `byValue`. In a summary by city the detail has one value per group, so `summarizeRows` keeps
 * plain text there and not a function.
 */
export const everything = {
  ...byValue,
  size: { fields: [measure('sales')] },
  label: { fields: [measure('cost')] },
  detail: { fields: [dimension('city')] },
};

/**
 * One object serves as the axis of many options, and as both axes of the heatmaps. Its order
 * matters: the name at position 0 belongs to the point at index 0.
 */
const category = { type: 'category', data: ['A', 'B'] };
/**
 * The points are the sales of `rows` summed by city: 10 + 10 = 20 for A, 30 for B. Each call makes
 * a new series, and `over` comes last, so a key given there replaces the default whole.
 */
const bars = (over: SeriesOption = {}): SeriesOption => ({ type: 'bar', name: 'sales', data: [20, 30], ...over });
/**
 * The shapes differ on purpose of coverage: Line has a single series outside a list, Ring mixes a
 * point object with a bare number, ProgressBar nests its label under `normal`, and PercentStackBar
 * ends in a zero. Not all values follow from `rows`: the cost series of StackBar still holds 20
 * and 30, where the sums would be 3 and 5.
 */
export const options: Record<string, ChartOption> = {
  Bar: { xAxis: category, yAxis: {}, series: [bars()], legend: { top: 'bottom' }, grid: { bottom: '10%' } },
  StackBar: { xAxis: category, yAxis: {}, series: [bars({ stack: 's' }), bars({ stack: 's', name: 'cost' })] },
  Line: { xAxis: category, yAxis: {}, series: { type: 'line', name: 'sales', data: [20, 30] } },
  Pie: {
    legend: { bottom: 0 },
    series: [
      {
        type: 'pie',
        data: [
          { name: 'A', value: 20 },
          { name: 'B', value: 30 },
        ],
      },
    ],
  },
  ScatterPoint: { xAxis: {}, yAxis: {}, series: [{ type: 'scatter', data: [{ name: 'A', value: [20, 3] }] }] },
  ChinaAreaMap: {
    visualMap: { min: 0, max: 9 },
    series: [{ type: 'map', map: 'x', data: [{ name: 'A', value: 20 }] }],
  },
  bar3D: {
    xAxis: category,
    yAxis: {},
    series: [
      {
        type: 'custom',
        data: [
          [0, 20],
          [1, 30],
        ],
      },
    ],
  },
  Bidirectional: {
    xAxis: {},
    yAxis: [category, { ...category, data: ['C', 'D'] }],
    series: [bars(), bars({ yAxisIndex: 1 }), bars()],
  },
  PictorialBar: { xAxis: category, yAxis: {}, visualMap: { min: 0, max: 9 }, series: [bars(), bars()] },
  PolarBar: { polar: {}, radiusAxis: category, angleAxis: {}, series: [bars({ coordinateSystem: 'polar' })] },
  Pareto: { xAxis: category, yAxis: [{}, {}], series: [bars(), { type: 'line', data: [40, 100] }] },
  Gauge: { series: [{ type: 'gauge', data: [{ value: 50 }], detail: { fontSize: 20 } }] },
  Ring: {
    series: [
      { type: 'pie', data: [] },
      { type: 'pie', data: [{ value: 5, itemStyle: { normal: { x: 1 } } }, 95] },
    ],
  },
  ProgressBar: { xAxis: {}, yAxis: category, series: [bars({ label: { normal: { show: true } } }), bars()] },
  WaterFill: { series: [{ type: 'liquidFill', data: [0.5] }] },
  Wordcloud: {
    series: [
      {
        type: 'wordCloud',
        data: [
          { name: 'A', value: 1 },
          { name: 'B', value: 2 },
        ],
      },
    ],
  },
  Thermal: {
    visualMap: { min: 0, max: 9 },
    xAxis: category,
    yAxis: category,
    series: [{ type: 'heatmap', data: [[0, 0, 1]] }],
  },
  HeatMap: { xAxis: category, yAxis: category, series: [{ type: 'heatmap', data: [[0, 0, 1]] }] },
  Parallel: { parallelAxis: [{ dim: 0 }], series: [{ type: 'parallel', data: [[10], [30]] }] },
  RectTree: { series: [{ type: 'treemap', data: [{ name: 'X', children: [{ name: 'A' }, { name: 'B' }] }] }] },
  RouteMap: {
    series: [
      { type: 'scatter', data: [{}] },
      { type: 'lines', data: [{}] },
      { type: 'lines', data: [{}] },
    ],
  },
  HorizontalEvent: { xAxis: category, yAxis: {}, series: [{ type: 'scatter', data: [0, 0] }] },
  PercentStackBar: {
    xAxis: category,
    yAxis: {},
    series: [bars({ data: [1, 1] }), bars({ data: [1, 1] }), bars({ data: [1, 0] })],
  },
};

/** How each of these types answers for its marks. */
const traits: Record<string, Partial<TypeTraits>> = {
  Pie: { categoryAxis: 'none', encoding: { labelPosition: LABEL_POSITIONS.slice } },
  bar3D: { encoding: { compile: compileBar3D } },
  Bidirectional: { categoryAxis: 'yAxis', encoding: { compile: compileBidirectional } },
  PictorialBar: { encoding: { compile: compilePictorialBar } },
  PolarBar: { categoryAxis: 'radiusAxis', encoding: { compile: compilePolarBar } },
  Pareto: { encoding: { compile: compilePareto } },
  Gauge: { encoding: { compile: compileGauge, hideLabel: HIDE_LABELS.detail } },
  Ring: { encoding: { compile: compileRing, hideLabel: HIDE_LABELS.ring } },
  ProgressBar: { categoryAxis: 'yAxis', encoding: { compile: compileProgressBar, hideLabel: HIDE_LABELS.first } },
  WaterFill: { encoding: { compile: compileWaterFill, hideLabel: HIDE_LABELS.first } },
  Wordcloud: { encoding: { compile: compileWordcloud } },
  Thermal: { encoding: { compile: (job) => compileHeatmap(job, 3), labelPosition: LABEL_POSITIONS.inside } },
  HorizontalEvent: { encoding: { compile: compileHorizontalEvent } },
  PercentStackBar: { encoding: { compile: compilePercentSeries } },
};
/**
 * A new definition for each call keeps the traits of one type from reaching another. The copy is
 * shallow, so a given `encoding` replaces the default one whole, while Pareto, which names no
 * `categoryAxis`, keeps the default axis. A type without an entry, even a misspelt one, gets the
 * plain defaults and no error, since `Object.assign` skips undefined.
 */
export const traitsOf = (type: string): TypeTraits => Object.assign(new ChartDefinition(), traits[type]);
