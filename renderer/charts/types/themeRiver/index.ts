/*
 * Registers the theme river with two dimensions, the date and the stream, and one measure for its
 * width.
 */
import type { TypeRecord } from '../TypeRecord';
import { ThemeRiver } from './ThemeRiver';

export const themeRiver: TypeRecord = {
  widget: ThemeRiver,
  entries: [
    {
      type: 'ThemeRiver',
      category: 'statistics',
      displayName: '主题河流图',
      displayNameEn: 'Theme river',
      tags: ['stream', 'time', '时间', '趋势'],
      dimensions: 2,
      measures: 1,
    },
  ],
};
