/*
 * Ties the PartitionBar widget to one entry among the bars; the ranges ask for at least one
 * dimension and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { PartitionBar } from './PartitionBar';

export const partitionBar: TypeRecord = {
  widget: PartitionBar,
  entries: [
    {
      type: 'PartitionBar',
      category: 'bar',
      displayName: '分区柱状图',
      displayNameEn: 'Bars in panels',
      tags: ['column', '柱形', '小多图', 'small multiples'],
      dimensions: [1, -1],
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
