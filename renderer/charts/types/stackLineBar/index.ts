/*
 * Describes the chart of bars and lines to the list of types: its class and its single entry among
 * the bars.
 */
import type { TypeRecord } from '../TypeRecord';
import { StackLineBar } from './StackLineBar';

export const stackLineBar: TypeRecord = {
  widget: StackLineBar,
  entries: [
    {
      type: 'StackLineBar',
      category: 'bar',
      displayName: '柱线组合图',
      displayNameEn: 'Bars and lines',
      tags: ['combo', 'column', '柱形', '折线', '双轴'],
      dimensions: [1, -1],
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
