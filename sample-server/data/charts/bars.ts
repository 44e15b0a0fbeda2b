import { dimension, measure } from '../reports/records';
import { salesOrders } from '../tables/orders';
import { type ChartSample, chartSample } from './sample';

const amount = measure('金额', 'sum', { format: { scale: 'tenThousand', decimal: 1 } });
const labelled = { labelStyle: { show: true, position: 'top' } };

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
    interactions: { click: { dataPoint: 'crossFilter' } },
  }),
];
