/*
 * Registers four bar charts that share one widget. They differ in `_stackMode`: without it the
 * bars stand beside each other, otherwise they are stacked, stacked as shares or stacked by
 * measure.
 */
import type { TypeEntry, TypeRecord } from '../TypeRecord';
import { GroupBar } from './GroupBar';

/**
 * Spread first in each entry, so that an entry can replace a value: the merged chart sets one
 * dimension instead of two, and `[1, -1]` measures instead of 1.
 */
const grouped = { category: 'bar', dimensions: 2, measures: 1, drillDown: true } satisfies Partial<TypeEntry>;

export const groupBar: TypeRecord = {
  widget: GroupBar,
  entries: [
    {
      ...grouped,
      type: 'GroupBar',
      displayName: '分组柱状图',
      displayNameEn: 'Grouped bar chart',
      tags: ['column', '柱形', '簇状'],
    },
    {
      ...grouped,
      type: 'GroupStackBar',
      displayName: '分组堆积柱状图',
      displayNameEn: 'Stacked bar chart',
      tags: ['column', '柱形', '堆叠'],
      config: { _stackMode: 'stack' },
    },
    {
      ...grouped,
      type: 'GroupPercentStackBar',
      displayName: '分组百分比堆积柱状图',
      displayNameEn: 'Stacked shares by group',
      tags: ['column', '柱形', '占比', '堆叠'],
      config: { _stackMode: 'percent' },
    },
    {
      ...grouped,
      type: 'GroupMergeBar',
      displayName: '多指标堆积柱状图',
      displayNameEn: 'Measures in stacks',
      tags: ['column', '柱形', '堆叠', '合并'],
      dimensions: 1,
      measures: [1, -1],
      config: { _stackMode: 'merge' },
    },
  ],
};
