/*
 * Ties PolarLine to its one entry in the line category, with names, tags and its dimension and
 * measure counts.
 */
import type { TypeRecord } from '../TypeRecord';
import { PolarLine } from './PolarLine';

export const polarLine: TypeRecord = {
  widget: PolarLine,
  entries: [
    {
      type: 'PolarLine',
      category: 'line',
      displayName: '极坐标折线图',
      displayNameEn: 'Polar line chart',
      tags: ['round', 'cycle', '环形', '周期'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
