/*
 * Builds sample charts of places, distributions and flows, each with the rows it draws. Most
 * entries take a table of the store, while the floor plan and the city areas bring a few rows of
 * their own, declared here. Those two also take their shapes from the outlines module: the plan
 * goes in as SVG text, the areas as GeoJSON turned into text. Rows and shapes meet only through
 * equal names, so both sides must change together.
 */
import type { DataBlock } from '../../../renderer/contracts/widget';
import { dimension, measure } from '../reports/records';
import { monthlyTargets } from '../tables/monthlyTargets';
import { salesOrders } from '../tables/orders';
import { singleOrders } from '../tables/singleOrders';
import { storePlaces } from '../tables/stores';
import { tradingDayTable } from '../tables/tradingDays';
import { transfers } from '../tables/transfers';
import { floorPlan, salesAreas } from './outlines';
import { type ChartSample, chartSample } from './sample';

/**
 * Declared apart from the constant of the same name in the list of lines, so changing one leaves
 * the other as it is.
 */
const inTenThousands = { scale: 'tenThousand', decimal: 1 };
/**
 * Both store maps use this field, which needs a column 销售额. Charts on the order tables measure 金额
 * instead.
 */
const sales = measure('销售额', 'sum', { format: inTenThousands });
/**
 * Spread into a record, this adds its interactions key; standing last, it would replace
 * interactions set earlier in the same record. The const assertion keeps 'crossFilter' a literal
 * type instead of a plain string.
 */
const crossFilter = { interactions: { click: { dataPoint: 'crossFilter' } } } as const;

/**
 * Each name in the first column equals the name of a path in floorPlan. The plan has a seventh
 * path, 收银, for which there is no row.
 */
const visitors: DataBlock = {
  columns: ['区域', '客流'],
  data: [
    ['生鲜', 1840],
    ['粮油', 960],
    ['酒水', 520],
    ['日用', 1210],
    ['家电', 310],
    ['服装', 680],
  ],
};
/**
 * The names equal properties.name of the four features in salesAreas. Having no id, the block is
 * told apart from a store table by isTable.
 */
const areaSales: DataBlock = {
  columns: ['片区', '签约数'],
  data: [
    ['城北', 42],
    ['城东', 67],
    ['城南', 118],
    ['城西', 55],
  ],
};

/** Maps and statistics. */
export const maps: readonly ChartSample[] = [
  chartSample('各地销售额，点击进入省', 'ChinaAreaMap', storePlaces, {
    dimensions: [
      dimension('省', 3, { indexsType: 'province' }),
      dimension('市', 3, { indexsType: 'city' }),
      dimension('区县', 3, { indexsType: 'district' }),
    ],
    measures: [sales],
  }),
  chartSample('门店的位置', 'ChinaMapGIS', storePlaces, {
    dimensions: [
      dimension('经度', 2, { indexsType: '经度' }),
      dimension('纬度', 2, { indexsType: '纬度' }),
      dimension('门店', 3, { indexsType: '地点名称' }),
    ],
    measures: [sales],
    ...crossFilter,
  }),
  chartSample('仓库之间的路线', 'RouteMap', transfers, {
    dimensions: [dimension('调出仓库'), dimension('调入仓库'), dimension('调出坐标'), dimension('调入坐标')],
    measures: [measure('箱数')],
  }),
  chartSample('卖场各区客流', 'SvgMap', visitors, {
    dimensions: [dimension('区域')],
    measures: [measure('客流')],
    chartConfig: { saveSvgPath: floorPlan, custom: { showText: true, showNum: true } },
  }),
  chartSample('各片区签约数', 'JsonMap', areaSales, {
    dimensions: [dimension('片区')],
    measures: [measure('签约数')],
    chartConfig: { saveJsonPath: JSON.stringify(salesAreas), custom: { showText: true, showNum: true } },
  }),
  chartSample('各大区每类产品的销售额', 'Thermal', salesOrders, {
    dimensions: [dimension('产品类别'), dimension('大区')],
    measures: [measure('金额', 'sum', { format: inTenThousands })],
    extensions: { chartStyle: { colorCard: true } },
    ...crossFilter,
  }),
  chartSample('各渠道的订单金额', 'BoxPlot', singleOrders, {
    dimensions: [dimension('渠道')],
    measures: [measure('金额')],
    ...crossFilter,
  }),
  chartSample('各渠道的配送时间', 'ViolinPlot', singleOrders, {
    dimensions: [dimension('渠道')],
    measures: [measure('配送小时')],
  }),
  chartSample('配送时间的分布', 'Histogram', singleOrders, { measures: [measure('配送小时')] }),
  chartSample('股价', 'Candlestick', tradingDayTable, {
    dimensions: [dimension('日期', 1, { sort: 'asc' })],
    measures: [measure('开盘价'), measure('收盘价'), measure('最低价'), measure('最高价')],
  }),
  chartSample('各大区目标的变化', 'ThemeRiver', monthlyTargets, {
    dimensions: [dimension('月份', 1, { sort: 'asc', format: { dateFormat: 'yyyy-MM' } }), dimension('大区')],
    measures: [measure('目标', 'sum', { format: inTenThousands })],
  }),
  chartSample('目标与成本', 'PolarLine', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [measure('目标', 'sum', { format: inTenThousands }), measure('成本', 'sum', { format: inTenThousands })],
  }),
];
