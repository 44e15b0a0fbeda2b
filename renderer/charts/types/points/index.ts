/*
 * Registers the two point charts with their widgets and what they can be bound to.
 */
import type { TypeRecord } from '../TypeRecord';
import { Bubble } from './Bubble';
import { ScatterPoint } from './ScatterPoint';

export const scatterPoint: TypeRecord = {
  widget: ScatterPoint,
  entries: [
    {
      type: 'ScatterPoint',
      category: 'point',
      displayName: '散点图',
      displayNameEn: 'Scatter chart',
      tags: ['correlation', '相关'],
      dimensions: [0, -1],
      measures: [1, 3],
      drillDown: true,
    },
  ],
};

/**
 * With just two measures no point has a third value, and `sizesOf` then gives every bubble the
 * middle diameter.
 */
export const bubble: TypeRecord = {
  widget: Bubble,
  entries: [
    {
      type: 'Bubble',
      category: 'point',
      displayName: '气泡图',
      displayNameEn: 'Bubble chart',
      tags: ['correlation', '相关'],
      dimensions: [0, -1],
      measures: [2, 3],
      drillDown: true,
    },
  ],
};
