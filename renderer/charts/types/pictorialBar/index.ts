/*
 * Ties the PictorialBar widget to one entry among the bars, with one dimension, one measure and
 * drill-down.
 */
import type { TypeRecord } from '../TypeRecord';
import { PictorialBar } from './PictorialBar';

export const pictorialBar: TypeRecord = {
  widget: PictorialBar,
  entries: [
    {
      type: 'PictorialBar',
      category: 'bar',
      displayName: '象形柱图',
      displayNameEn: 'Pictorial bar chart',
      tags: ['column', '柱形', '图片', 'icon'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
