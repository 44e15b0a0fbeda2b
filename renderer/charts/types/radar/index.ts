/*
 * Ties Radar to its one entry in the statistics category, with names, tags and its dimension and
 * measure counts.
 */
import type { TypeRecord } from '../TypeRecord';
import { Radar } from './Radar';

export const radar: TypeRecord = {
  widget: Radar,
  entries: [
    {
      type: 'Radar',
      category: 'statistics',
      displayName: '雷达图',
      displayNameEn: 'Radar chart',
      tags: ['spider', '对比'],
      dimensions: 1,
      measures: [1, -1],
    },
  ],
};
