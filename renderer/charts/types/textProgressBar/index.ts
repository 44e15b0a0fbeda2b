/*
 * Registers the text progress bar as a DOM-drawn type with no dimension and two measures, the
 * value and its target.
 */
import type { TypeRecord } from '../TypeRecord';
import { TextProgressBar } from './TextProgressBar';

export const textProgressBar: TypeRecord = {
  widget: TextProgressBar,
  entries: [
    {
      type: 'textProgressBar',
      category: 'dial',
      displayName: '文本进度条',
      displayNameEn: 'Text progress bar',
      tags: ['target', '目标'],
      dimensions: 0,
      measures: 2,
      renderer: 'dom',
    },
  ],
};
