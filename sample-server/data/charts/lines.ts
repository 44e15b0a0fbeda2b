/*
 * Builds a catalogue of sample charts, from lines and areas to gauges, a funnel and a 3D pie, each
 * paired with a table that holds the columns it names. The field helpers describe columns by name,
 * and chartSample joins title, chart type, table and fields into one entry. Two shared constants
 * and one small helper keep the month axis and the money format alike across the charts. Column
 * names are plain strings, so a column renamed in a table must be renamed here by hand; the
 * compiler does not notice.
 */
import type { SavedField } from '../../../renderer/contracts/widget';
import { dimension, measure } from '../reports/records';
import { conversions } from '../tables/conversions';
import { lineReadings } from '../tables/lineReadings';
import { monthlyTargets } from '../tables/monthlyTargets';
import { salesOrders } from '../tables/orders';
import { productMargins } from '../tables/productMargins';
import { type ChartSample, chartSample } from './sample';

/**
 * One object serves every measure that shows money in this list, so a change here reaches the line
 * charts, the pies and the progress bars together. It goes only into the format of a field; the
 * rows keep their full amounts.
 */
const inTenThousands = { scale: 'tenThousand', decimal: 1 };
/**
 * The seven charts along time share this field. The ascending sort belongs to the field, so the
 * axis does not depend on the order in which the table yields its rows. It stands first among the
 * dimensions, and GroupLine and GroupArea put the column that splits the series behind it, so keep
 * that order when adding another grouped chart.
 */
const month = dimension('月份', 1, { sort: 'asc', format: { dateFormat: 'yyyy-MM' } });
/** A month without any value stays empty. */
const monthly = (field: string): SavedField => measure(field, 'sumEmpty', { format: inTenThousands });

/** Lines, areas, pies, points and dials. */
export const lines: readonly ChartSample[] = [
  chartSample('每月目标、成本与退货', 'Line', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('目标'), monthly('成本'), monthly('退货')],
  }),
  chartSample('每月目标与成本', 'Area', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('目标'), monthly('成本')],
  }),
  chartSample('每月目标与成本之和', 'StackArea', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('成本'), monthly('目标')],
  }),
  chartSample('成本占比', 'PercentStackArea', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('成本'), monthly('目标')],
  }),
  chartSample('目标与退货', 'DualAxis', monthlyTargets, {
    dimensions: [month],
    measures: [monthly('目标'), monthly('退货')],
  }),
  chartSample('各大区每月目标', 'GroupLine', monthlyTargets, {
    dimensions: [month, dimension('大区')],
    measures: [monthly('目标')],
    interactions: { click: { dataPoint: 'crossFilter' } },
  }),
  chartSample('各部门每月成本', 'GroupArea', monthlyTargets, {
    dimensions: [month, dimension('部门')],
    measures: [monthly('成本')],
  }),
  chartSample('各类产品的销售额', 'Pie', salesOrders, {
    dimensions: [dimension('产品')],
    measures: [measure('金额', 'sum', { format: inTenThousands })],
    extensions: {
      labelStyle: { show: true, valueType: 3 },
      dataLimit: { show: true, dataTruncationLength: 6, overflowMode: 'merge' },
    },
    interactions: { click: { dataPoint: 'crossFilter' } },
  }),
  chartSample('各大区销售额', 'RosePie', salesOrders, {
    dimensions: [dimension('大区')],
    measures: [measure('金额', 'sum', { format: inTenThousands })],
    extensions: { labelStyle: { show: true, valueType: 2 } },
  }),
  chartSample('单价与毛利率', 'ScatterPoint', productMargins, {
    dimensions: [dimension('产品')],
    measures: [measure('单价'), measure('毛利率', 'sum', { format: { scale: 'percent', decimal: 1 } })],
  }),
  chartSample('单价、毛利率与销量', 'Bubble', productMargins, {
    dimensions: [dimension('产品')],
    measures: [
      measure('单价'),
      measure('毛利率', 'sum', { format: { scale: 'percent', decimal: 1 } }),
      measure('销量'),
    ],
  }),
  chartSample('从访问到付款', 'Funnel', conversions, {
    dimensions: [dimension('步骤')],
    measures: [measure('人数', 'sum', { format: { thousandSeparator: true } })],
    extensions: { labelStyle: { show: true, valueType: 4, position: 'inside' } },
  }),
  chartSample('合格率', 'Gauge', lineReadings, {
    measures: [measure('合格率', 'mean', { format: { scale: 'percent', decimal: 1 } })],
    extensions: { range: { isAutoMin: 'fixed', min: 0, isAutoMax: 'fixed', max: 1 } },
  }),
  chartSample('平均温度', 'ProgressGauge', lineReadings, {
    measures: [measure('温度', 'mean', { format: { decimal: 1, suffix: ' ℃' } })],
  }),
  chartSample('已完成的订单', 'Ring', salesOrders, {
    measures: [measure('状态', 'sum', { format: { newName: '已完成' } })],
    extensions: { customValue: { isAuto: true, maxValue: 12_000 } },
  }),
  chartSample('各大区的成本与目标', 'ProgressBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [monthly('成本'), monthly('目标')],
    extensions: { labelStyle: { show: true, valueType: 3 } },
  }),
  chartSample('成本与目标', 'textProgressBar', monthlyTargets, {
    measures: [monthly('成本'), monthly('目标')],
    chartConfig: {
      imageStyle: { textIsShow: true },
      mainValue: { showMainValue: true },
      viceValue: { showViceValue: true },
    },
  }),
  chartSample('合格率', 'WaterFill', lineReadings, {
    measures: [measure('合格率', 'mean')],
    extensions: { setValue: { titleShow: true, titleSpacing: 6 } },
  }),
  chartSample('各产品类别的销售额', 'pie3D', salesOrders, {
    dimensions: [dimension('产品类别')],
    measures: [measure('金额', 'sum', { format: inTenThousands })],
  }),
];
