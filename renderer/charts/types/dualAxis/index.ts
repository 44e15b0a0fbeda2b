/*
 * Registers `DualAxis` through one entry of the `line` category that takes one dimension and has
 * drill-down switched on.
 */
import type { TypeRecord } from '../TypeRecord';
import { DualAxis } from './DualAxis';

export const dualAxis: TypeRecord = {
  widget: DualAxis,
  entries: [
    {
      type: 'DualAxis',
      category: 'line',
      displayName: '双轴图',
      displayNameEn: 'Chart with two value axes',
      tags: ['combo', '柱线'],
      dimensions: 1,
      measures: [2, -1],
      drillDown: true,
    },
  ],
};
