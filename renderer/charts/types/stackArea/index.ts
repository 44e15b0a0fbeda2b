/*
 * Describes the stacked area chart to the list of types: the class that draws it and its single
 * entry.
 */
import type { TypeRecord } from '../TypeRecord';
import { StackArea } from './StackArea';

export const stackArea: TypeRecord = {
  widget: StackArea,
  entries: [
    {
      type: 'StackArea',
      category: 'line',
      displayName: '堆积面积图',
      displayNameEn: 'Stacked area chart',
      tags: ['trend', '趋势', '堆叠'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
