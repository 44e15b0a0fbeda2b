/*
 * Ties the type name 'Tree' to its widget class, with the names and tags that describe it.
 */
import type { TypeRecord } from '../TypeRecord';
import { Tree } from './Tree';

export const tree: TypeRecord = {
  widget: Tree,
  entries: [
    {
      type: 'Tree',
      category: 'relation',
      displayName: '树图',
      displayNameEn: 'Tree',
      tags: ['hierarchy', '层级'],
      dimensions: [1, -1],
      measures: 1,
    },
  ],
};
