/*
 * Ties the line widget to its single catalogue entry: one dimension, a measure range that starts
 * at 1, and drill-down.
 */
import type { TypeRecord } from '../TypeRecord';
import { Line } from './Line';

export const line: TypeRecord = {
  widget: Line,
  entries: [
    {
      type: 'Line',
      category: 'line',
      displayName: '折线图',
      displayNameEn: 'Line chart',
      tags: ['trend', '趋势'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
