/*
 * Exports the type record of the solid pie, filed under the same category as the flat ones.
 */
import type { TypeRecord } from '../TypeRecord';
import { Pie3D } from './Pie3D';

export const pie3D: TypeRecord = {
  widget: Pie3D,
  entries: [
    {
      type: 'pie3D',
      category: 'pie',
      displayName: '三维饼图',
      displayNameEn: '3D pie chart',
      tags: ['share', '占比', '3d'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
