/*
 * Describes the rich text widget for the list of chart types; it is drawn as DOM and needs no
 * bound columns.
 */
import type { TypeRecord } from '../TypeRecord';
import { RichText } from './RichText';

export const richText: TypeRecord = {
  widget: RichText,
  entries: [
    {
      type: 'Richtext',
      category: 'display',
      displayName: '富文本',
      displayNameEn: 'Rich text and HTML',
      tags: ['html', 'text', '网页'],
      dimensions: [0, -1],
      measures: [0, -1],
      renderer: 'dom',
    },
  ],
};
