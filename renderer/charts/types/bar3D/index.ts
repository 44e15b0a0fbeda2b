/*
 * Registers the solid bar chart, which takes one dimension and has its own widget class.
 */
import type { TypeRecord } from '../TypeRecord';
import { Bar3D } from './Bar3D';

export const bar3D: TypeRecord = {
  widget: Bar3D,
  entries: [
    {
      type: 'bar3D',
      category: 'bar',
      displayName: '立体柱状图',
      displayNameEn: '3D bar chart',
      tags: ['column', '柱形', 'solid'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
