/*
 * Registers the ring under the dials, taking one measure and no dimension.
 */
import type { TypeRecord } from '../TypeRecord';
import { Ring } from './Ring';

export const ring: TypeRecord = {
  widget: Ring,
  entries: [
    {
      type: 'Ring',
      category: 'dial',
      displayName: '环形图',
      displayNameEn: 'Ring',
      tags: ['kpi', '指标'],
      dimensions: 0,
      measures: 1,
    },
  ],
};
