/*
 * Describes the counter to the chart list: the widget FlipNumber, for one measure and no
 * dimension, drawn with DOM elements.
 */
import type { TypeRecord } from '../TypeRecord';
import { FlipNumber } from './FlipNumber';

export const flipNumber: TypeRecord = {
  widget: FlipNumber,
  entries: [
    {
      type: 'FlipNumber',
      category: 'display',
      displayName: '翻牌器',
      displayNameEn: 'Counter',
      tags: ['kpi', 'number', '指标', '数字'],
      dimensions: 0,
      measures: 1,
      renderer: 'dom',
    },
  ],
};
