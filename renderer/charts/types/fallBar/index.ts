/*
 * Describes the waterfall to the chart list: the widget FallBar, among the bar charts, with one
 * dimension and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { FallBar } from './FallBar';

export const fallBar: TypeRecord = {
  widget: FallBar,
  entries: [
    {
      type: 'FallBar',
      category: 'bar',
      displayName: '瀑布图',
      displayNameEn: 'Waterfall chart',
      tags: ['column', '柱形', '涨跌'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
