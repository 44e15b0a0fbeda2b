/*
 * Lists the parallel chart among the statistics types; it needs two measures, while the dimension
 * may be missing.
 */
import type { TypeRecord } from '../TypeRecord';
import { Parallel } from './Parallel';

export const parallel: TypeRecord = {
  widget: Parallel,
  entries: [
    {
      type: 'Parallel',
      category: 'statistics',
      displayName: '平行坐标图',
      displayNameEn: 'Parallel coordinates',
      tags: ['comparison', '对比'],
      dimensions: [0, 1],
      measures: [2, -1],
    },
  ],
};
