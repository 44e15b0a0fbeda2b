/*
 * Registers the histogram, which takes one measure and no dimension because its categories are
 * computed from the values.
 */
import type { TypeRecord } from '../TypeRecord';
import { Histogram } from './Histogram';

export const histogram: TypeRecord = {
  widget: Histogram,
  entries: [
    {
      type: 'Histogram',
      category: 'statistics',
      displayName: '直方图',
      displayNameEn: 'Histogram',
      tags: ['distribution', 'frequency', '分布', '频次'],
      dimensions: 0,
      measures: 1,
    },
  ],
};
