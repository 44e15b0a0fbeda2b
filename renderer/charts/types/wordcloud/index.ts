/*
 * Ties the Wordcloud widget to its one entry: one dimension for the words, one measure for their
 * sizes.
 */
import type { TypeRecord } from '../TypeRecord';
import { Wordcloud } from './Wordcloud';

export const wordcloud: TypeRecord = {
  widget: Wordcloud,
  entries: [
    {
      type: 'Wordcloud',
      category: 'display',
      displayName: '词云',
      displayNameEn: 'Word cloud',
      tags: ['text', 'tag', '文字'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
    },
  ],
};
