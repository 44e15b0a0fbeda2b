/*
 * Ties the PercentStackBar widget to one entry among the bars, with one dimension and one or more
 * measures to share out.
 */
import type { TypeRecord } from '../TypeRecord';
import { PercentStackBar } from './PercentStackBar';

export const percentStackBar: TypeRecord = {
  widget: PercentStackBar,
  entries: [
    {
      type: 'PercentStackBar',
      category: 'bar',
      displayName: '百分比堆积柱状图',
      displayNameEn: 'Percent-stacked bar chart',
      tags: ['column', '柱形', '占比', '堆叠'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
