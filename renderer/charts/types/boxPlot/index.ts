/*
 * Registers the box plot widget for the catalogue, with zero or one dimension, a measure range of
 * `[1, -1]` and drill-down switched on.
 */
import type { TypeRecord } from '../TypeRecord';
import { BoxPlot } from './BoxPlot';

export const boxPlot: TypeRecord = {
  widget: BoxPlot,
  entries: [
    {
      type: 'BoxPlot',
      category: 'statistics',
      displayName: '盒须图',
      displayNameEn: 'Box plot',
      tags: ['distribution', 'quartile', '箱线图', '分布', '四分位'],
      dimensions: [0, 1],
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
