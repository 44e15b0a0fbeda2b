/*
 * Describes the sunburst to the chart list: the widget Flora, among the relation charts, with one
 * measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { Flora } from './Flora';

export const flora: TypeRecord = {
  widget: Flora,
  entries: [
    {
      type: 'Flora',
      category: 'relation',
      displayName: '旭日图',
      displayNameEn: 'Sunburst',
      tags: ['hierarchy', 'ring', '层级'],
      dimensions: [1, -1],
      measures: 1,
    },
  ],
};
