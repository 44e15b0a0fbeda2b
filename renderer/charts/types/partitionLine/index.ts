/*
 * Ties the PartitionLine widget to one entry among the lines; the ranges ask for at least one
 * dimension and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { PartitionLine } from './PartitionLine';

export const partitionLine: TypeRecord = {
  widget: PartitionLine,
  entries: [
    {
      type: 'PartitionLine',
      category: 'line',
      displayName: '分区折线图',
      displayNameEn: 'Lines in panels',
      tags: ['trend', '趋势', '小多图', 'small multiples'],
      dimensions: [1, -1],
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
