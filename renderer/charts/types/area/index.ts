/*
 * Offers area charts under one key of the line category, for one dimension and at least one
 * measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { Area } from './Area';

export const area: TypeRecord = {
  widget: Area,
  entries: [
    {
      type: 'Area',
      category: 'line',
      displayName: '面积图',
      displayNameEn: 'Area chart',
      tags: ['trend', '趋势'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
