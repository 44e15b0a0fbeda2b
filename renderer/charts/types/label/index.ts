/*
 * Ties the text widget to its single catalogue entry, which needs neither dimensions nor measures
 * and draws as DOM.
 */
import type { TypeRecord } from '../TypeRecord';
import { Label } from './Label';

export const label: TypeRecord = {
  widget: Label,
  entries: [
    {
      type: 'Label',
      category: 'display',
      displayName: '文本',
      displayNameEn: 'Text',
      tags: ['label', 'title', '标签', '标题'],
      dimensions: 0,
      measures: 0,
      renderer: 'dom',
    },
  ],
};
