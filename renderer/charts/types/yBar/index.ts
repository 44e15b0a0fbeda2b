/*
 * Ties the YBar widget to its one entry, a bar type with one dimension and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { YBar } from './YBar';

export const yBar: TypeRecord = {
  widget: YBar,
  entries: [
    {
      type: 'YBar',
      category: 'bar',
      displayName: '条形图',
      displayNameEn: 'Horizontal bar chart',
      tags: ['row', '横向', '柱形'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
