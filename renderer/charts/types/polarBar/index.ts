/*
 * Ties PolarBar to its one entry in the bar category, with names, tags and its dimension and
 * measure counts.
 */
import type { TypeRecord } from '../TypeRecord';
import { PolarBar } from './PolarBar';

export const polarBar: TypeRecord = {
  widget: PolarBar,
  entries: [
    {
      type: 'PolarBar',
      category: 'bar',
      displayName: '极坐标柱状图',
      displayNameEn: 'Polar bar chart',
      tags: ['round', '环形', '玉玦'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
