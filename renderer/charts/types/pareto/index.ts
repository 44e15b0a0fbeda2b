/*
 * Ties the Pareto widget to one entry among the bars, with one dimension, one measure and
 * drill-down.
 */
import type { TypeRecord } from '../TypeRecord';
import { Pareto } from './Pareto';

export const pareto: TypeRecord = {
  widget: Pareto,
  entries: [
    {
      type: 'Pareto',
      category: 'bar',
      displayName: '帕累托图',
      displayNameEn: 'Pareto chart',
      tags: ['column', '柱形', '累计', '占比'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
