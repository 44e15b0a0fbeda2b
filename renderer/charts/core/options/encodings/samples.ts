import type { ChartOption, SeriesOption } from '../../../../platform/drawing';
import type { EncodedField } from './fields';

/** Charts as their types draw them, small ones of every kind, for tests. */

export const rows = [
  { city: 'A', sales: 10, cost: 1 },
  { city: 'B', sales: 30, cost: 5 },
  { city: 'A', sales: 10, cost: 2 },
];
export const dimension = (name: string): EncodedField => ({ name, encodingRole: 'dimension' });
export const measure = (name: string, aggregate = 'sum'): EncodedField => ({
  name,
  encodingRole: 'measure',
  aggregate,
});
export const byValue = { color: { fields: [measure('cost')], minColor: '#000000', maxColor: '#ffffff' } };
export const byCity = { color: { fields: [dimension('city')] } };
export const everything = {
  ...byValue,
  size: { fields: [measure('sales')] },
  label: { fields: [measure('cost')] },
  detail: { fields: [dimension('city')] },
};

const category = { type: 'category', data: ['A', 'B'] };
const bars = (over: SeriesOption = {}): SeriesOption => ({ type: 'bar', name: 'sales', data: [20, 30], ...over });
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
  Pie3D: { series: [{ type: 'surface', pieData: { name: 'B' } }] },
  HorizontalEvent: { xAxis: category, yAxis: {}, series: [{ type: 'scatter', data: [0, 0] }] },
  PercentStackBar: {
    xAxis: category,
    yAxis: {},
    series: [bars({ data: [1, 1] }), bars({ data: [1, 1] }), bars({ data: [1, 0] })],
  },
};
