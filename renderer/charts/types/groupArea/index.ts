/*
 * Offers the grouped area chart, which takes two dimensions, group and member, and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { GroupArea } from './GroupArea';

export const groupArea: TypeRecord = {
  widget: GroupArea,
  entries: [
    {
      type: 'GroupArea',
      category: 'line',
      displayName: '分组面积图',
      displayNameEn: 'Grouped area chart',
      tags: ['trend', '趋势'],
      dimensions: 2,
      measures: 1,
      drillDown: true,
    },
  ],
};
