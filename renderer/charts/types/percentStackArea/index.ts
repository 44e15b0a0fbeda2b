/*
 * Ties the PercentStackArea widget to one entry in the line category, with one dimension and one
 * or more measures to share out.
 */
import type { TypeRecord } from '../TypeRecord';
import { PercentStackArea } from './PercentStackArea';

export const percentStackArea: TypeRecord = {
  widget: PercentStackArea,
  entries: [
    {
      type: 'PercentStackArea',
      category: 'line',
      displayName: '百分比堆积面积图',
      displayNameEn: 'Percent-stacked area chart',
      tags: ['share', '占比', '堆叠'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
