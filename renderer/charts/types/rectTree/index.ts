/*
 * Describes the tree map for the list of chart types: its widget class, names, tags and bindable
 * columns.
 */
import type { TypeRecord } from '../TypeRecord';
import { RectTree } from './RectTree';

export const rectTree: TypeRecord = {
  widget: RectTree,
  entries: [
    {
      type: 'RectTree',
      category: 'relation',
      displayName: '矩形树图',
      displayNameEn: 'Tree map',
      tags: ['hierarchy', '层级'],
      dimensions: [1, -1],
      measures: 1,
    },
  ],
};
