/*
 * Offers the Funnel widget in the pie category, for one dimension and one measure, with drilling
 * down.
 */
import type { TypeRecord } from '../TypeRecord';
import { Funnel } from './Funnel';

export const funnel: TypeRecord = {
  widget: Funnel,
  entries: [
    {
      type: 'Funnel',
      category: 'pie',
      displayName: '漏斗图',
      displayNameEn: 'Funnel chart',
      tags: ['conversion', '转化'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
