/*
 * Ties the YStackLineBar widget to its one entry, listed among the bars though it draws lines too.
 */
import type { TypeRecord } from '../TypeRecord';
import { YStackLineBar } from './YStackLineBar';

export const yStackLineBar: TypeRecord = {
  widget: YStackLineBar,
  entries: [
    {
      type: 'YStackLineBar',
      category: 'bar',
      displayName: '横向柱线组合图',
      displayNameEn: 'Horizontal bars and lines',
      tags: ['combo', 'row', '横向', '折线'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
