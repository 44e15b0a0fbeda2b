import type { DataBinding } from '../../contracts';
import { buildChartConfig } from '../../core/definition/buildChartConfig';

const sample: DataBinding = {
  indexs: [{ name: 'month', uuid: 'month', type: 3 }],
  columns: [
    { name: 'sales', uuid: 'sales', type: 2, aggregate: 1 },
    { name: 'profit', uuid: 'profit', type: 2, aggregate: 1 },
  ],
  data: [
    { month: '1', sales: 820, profit: 320 },
    { month: '2', sales: 932, profit: 332 },
    { month: '3', sales: 901, profit: 301 },
    { month: '4', sales: 934, profit: 334 },
    { month: '5', sales: 1290, profit: 390 },
    { month: '6', sales: 1330, profit: 430 },
  ],
};

export const barSchema = () =>
  buildChartConfig({
    mixins: ['tooltip'],
    dataConfig: sample,
    containerMixins: ['base', 'title', 'selector'],
    dynamicMixins: ['carousel'],
    eventMixins: ['click', 'toolbar'],
  });
