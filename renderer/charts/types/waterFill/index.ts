/*
 * Ties the type name 'WaterFill' to its widget class, with the names and tags that describe it.
 */
import type { TypeRecord } from '../TypeRecord';
import { WaterFill } from './WaterFill';

export const waterFill: TypeRecord = {
  widget: WaterFill,
  entries: [
    {
      type: 'WaterFill',
      category: 'dial',
      displayName: '水球图',
      displayNameEn: 'Water ball',
      tags: ['kpi', '指标'],
      dimensions: 0,
      measures: [1, -1],
    },
  ],
};
