/*
 * Registers the text value as a DOM-drawn type that needs one measure and no dimension.
 */
import type { TypeRecord } from '../TypeRecord';
import { TextValue } from './TextValue';

export const textValue: TypeRecord = {
  widget: TextValue,
  entries: [
    {
      type: 'textValData',
      category: 'display',
      displayName: '文本值',
      displayNameEn: 'Text value',
      tags: ['kpi', '指标'],
      dimensions: 0,
      measures: 1,
      renderer: 'dom',
    },
  ],
};
