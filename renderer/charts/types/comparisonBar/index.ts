/*
 * Registers the comparison bar chart, which takes one dimension and exactly two measures, one for
 * each of its panels.
 */
import type { TypeRecord } from '../TypeRecord';
import { ComparisonBar } from './ComparisonBar';

export const comparisonBar: TypeRecord = {
  widget: ComparisonBar,
  entries: [
    {
      type: 'ComparisonBar',
      category: 'bar',
      displayName: '对比条形图',
      displayNameEn: 'Comparison bar chart',
      tags: ['row', '横向', '对比', '旋风图', 'tornado'],
      dimensions: 1,
      measures: 2,
      drillDown: true,
    },
  ],
};
