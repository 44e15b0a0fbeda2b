/*
 * Registers the grouped line chart, which needs exactly two dimensions, for categories and lines,
 * and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { GroupLine } from './GroupLine';

export const groupLine: TypeRecord = {
  widget: GroupLine,
  entries: [
    {
      type: 'GroupLine',
      category: 'line',
      displayName: '分组折线图',
      displayNameEn: 'Grouped line chart',
      tags: ['trend', '趋势'],
      dimensions: 2,
      measures: 1,
      drillDown: true,
    },
  ],
};
