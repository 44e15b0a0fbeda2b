/*
 * Ties the flow diagram widget to its one entry, which names two dimensions and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { Sankey } from './Sankey';

export const sankey: TypeRecord = {
  widget: Sankey,
  entries: [
    {
      type: 'Sankey',
      category: 'relation',
      displayName: '桑基图',
      displayNameEn: 'Sankey diagram',
      tags: ['flow', '流向'],
      dimensions: 2,
      measures: 1,
    },
  ],
};
