/*
 * Lists the sample charts of the bar family, each made of a title, a chart type, a table and its
 * settings. Samples over the sales orders mostly share one amount measure, while those over the
 * monthly targets build theirs by field name. charts/index.ts lays them out three to a row in the
 * order of this list and turns each click setting into a filter on the other samples over the same
 * table. It compares tables by identity, so samples that should filter each other have to pass the
 * same imported object, not a copy.
 */
import { dimension, measure } from '../reports/records';
import { monthlyTargets } from '../tables/monthlyTargets';
import { salesOrders } from '../tables/orders';
import { type ChartSample, chartSample } from './sample';

/**
 * Total in units of ten thousand with one decimal, so 1,342,800 reads 134.3. Several samples share
 * this one object, so changing it in place would change them all; the two that need a descending
 * order build their own measure instead.
 */
const amount = measure('金额', 'sum', { format: { scale: 'tenThousand', decimal: 1 } });
/**
 * Ascending order keeps the months in time order, which the month-by-month change of cash and the
 * partition charts rely on to read from left to right.
 */
const month = dimension('月份', 1, { sort: 'asc', format: { dateFormat: 'yyyy-MM' } });
/**
 * Same format as amount, for a field of the monthly targets. Each call makes a new measure, so
 * samples do not share them.
 */
const monthly = (field: string) => measure(field, 'sum', { format: { scale: 'tenThousand', decimal: 1 } });
/**
 * Spread into the settings of a sample to make its data points clickable. The samples that use it
 * all draw on the sales orders, so a press on one filters the other sales order charts in this
 * list. The const assertion keeps 'crossFilter' a literal type instead of a plain string.
 */
const crossFilter = { interactions: { click: { dataPoint: 'crossFilter' } } } as const;
/**
 * Puts the values above the bars. Samples that need another position or more options write their
 * own: the horizontal YBar uses 'right', and the cash chart spreads this and adds a data limit.
 */
const labelled = { labelStyle: { show: true, position: 'top' } };

/**
 * Where a seriesIndex is given it counts the measures from 0: 1 is the second measure in
 * StackLineBar and 2 the third in YStackLineBar, 现金变动 both times. Reordering the measures there
 * would draw the wrong series as a line. Two samples share the title 目标与成本, which does no harm
 * because a sample over a table takes the name of its data source from the table, not from the
 * title. The keys of drilldown name the dimension that the path starts from, here 大区 and then 城市.
 */
export const bars: readonly ChartSample[] = [
  chartSample('各大区销售额与数量', 'Bar', salesOrders, {
    dimensions: [dimension('大区')],
    measures: [amount, measure('数量')],
    drilldown: { 大区: ['大区', '城市'] },
  }),
  chartSample('各城市销售额', 'standardBar', salesOrders, {
    dimensions: [dimension('城市')],
    measures: [amount],
    extensions: labelled,
  }),
  chartSample('各产品销售额', 'stepBar', salesOrders, { dimensions: [dimension('产品')], measures: [amount] }),
  chartSample('销售额从高到低', 'YBar', salesOrders, {
    dimensions: [dimension('产品')],
    measures: [measure('金额', 'sum', { sort: 'desc', format: { scale: 'tenThousand', decimal: 1 } })],
    extensions: { labelStyle: { show: true, position: 'right' } },
    ...crossFilter,
  }),
  chartSample('各大区的城市', 'GroupBar', salesOrders, {
    dimensions: [dimension('大区'), dimension('城市')],
    measures: [amount],
    ...crossFilter,
  }),
  chartSample('各大区的产品类别', 'GroupStackBar', salesOrders, {
    dimensions: [dimension('大区'), dimension('产品类别')],
    measures: [amount],
    ...crossFilter,
  }),
  chartSample('各大区的产品结构', 'GroupPercentStackBar', salesOrders, {
    dimensions: [dimension('大区'), dimension('产品类别')],
    measures: [amount],
    extensions: { labelStyle: { show: true, position: 'inside' }, barStyle: { barWidth: 70 } },
  }),
  chartSample('目标与退货、成本与现金', 'GroupMergeBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('退货'), monthly('成本'), monthly('现金变动')],
    chartConfig: { legend: { show: true } },
  }),
  chartSample('目标与成本的占比', 'PercentStackBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('成本')],
    extensions: { labelStyle: { show: true, position: 'inside' }, barStyle: { barWidth: 70 } },
  }),
  chartSample('各部门的目标与现金', 'StackLineBar', monthlyTargets, {
    dimensions: [dimension('大区'), dimension('部门')],
    measures: [monthly('目标'), monthly('现金变动')],
    extensions: {
      rightYAxis: { isUse: true },
      seriesMix: { colums_label: [{ seriesIndex: 1, name: '现金变动', type: 'line', smooth: true }] },
    },
  }),
  chartSample('目标、成本与现金', 'YStackLineBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('成本'), monthly('现金变动')],
    extensions: { seriesMix: { colums_label: [{ seriesIndex: 2, name: '现金变动', type: 'line' }] } },
  }),
  chartSample('哪些城市带来大部分销售额', 'Pareto', salesOrders, {
    dimensions: [dimension('城市')],
    measures: [measure('金额', 'sum', { sort: 'desc', format: { scale: 'tenThousand', decimal: 1 } })],
    ...crossFilter,
  }),
  chartSample('每月现金变动', 'FallBar', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('现金变动')],
    extensions: { ...labelled, dataLimit: { show: true, dataTruncationLength: 10 } },
  }),
  chartSample('各大区的订单', 'PictorialBar', salesOrders, {
    dimensions: [dimension('大区')],
    measures: [measure('数量')],
    extensions: labelled,
  }),
  chartSample('各大区的目标', 'PolarBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('成本')],
    chartConfig: { custom: { isStack: true } },
  }),
  chartSample('目标与成本', 'bar3D', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('成本'), monthly('现金变动')],
    extensions: labelled,
  }),
  chartSample('目标与成本', 'Bidirectional', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('目标'), monthly('成本')],
    extensions: { labelStyle: { show: true } },
  }),
  chartSample('成本与目标', 'ComparisonBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('成本'), monthly('目标')],
    extensions: { seriesLabels: { show: true, position: 'center' } },
  }),
  chartSample('各大区每月目标与成本', 'PartitionBar', monthlyTargets, {
    dimensions: [dimension('大区', 3, { role: 'partition' }), month],
    measures: [monthly('目标'), monthly('成本')],
  }),
  chartSample('目标、退货与现金', 'PartitionLine', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('目标'), monthly('退货'), monthly('现金变动')],
  }),
];
