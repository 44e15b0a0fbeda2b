/*
 * Registers the two-sided bar chart under a single entry that takes one dimension and two measures
 * and allows drilling down.
 */
import type { TypeRecord } from '../TypeRecord';
import { Bidirectional } from './Bidirectional';

export const bidirectional: TypeRecord = {
  widget: Bidirectional,
  entries: [
    {
      type: 'Bidirectional',
      category: 'bar',
      displayName: '双向条形图',
      displayNameEn: 'Bidirectional bar chart',
      tags: ['row', '横向', '对比', '人口金字塔', 'pyramid'],
      dimensions: 1,
      measures: 2,
      drillDown: true,
    },
  ],
};
