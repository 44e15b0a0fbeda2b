/*
 * Ties the type name 'ViolinPlot' to its widget class, with the names and tags that describe it.
 */
import type { TypeRecord } from '../TypeRecord';
import { ViolinPlot } from './ViolinPlot';

export const violinPlot: TypeRecord = {
  widget: ViolinPlot,
  entries: [
    {
      type: 'ViolinPlot',
      category: 'statistics',
      displayName: '小提琴图',
      displayNameEn: 'Violin plot',
      tags: ['distribution', 'density', '分布', '密度'],
      dimensions: 1,
      measures: [1, -1],
    },
  ],
};
