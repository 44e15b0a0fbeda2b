/*
 * Registers three bar charts that share one widget class; the standard and the step kind differ
 * from the plain one by the `_mode` in their config.
 */
import type { TypeRecord } from '../TypeRecord';
import { Bar } from './Bar';

/**
 * Shared by the plain and the step entry, so a change here reaches both, while standardBar takes a
 * single measure.
 */
const measures = [1, -1] as [number, number];

export const bar: TypeRecord = {
  widget: Bar,
  entries: [
    {
      type: 'Bar',
      category: 'bar',
      displayName: '柱状图',
      displayNameEn: 'Bar chart',
      tags: ['column', '柱形'],
      dimensions: 1,
      measures,
      drillDown: true,
    },
    {
      type: 'standardBar',
      category: 'bar',
      displayName: '按值着色的柱状图',
      displayNameEn: 'Bars coloured by value',
      tags: ['column', '柱形'],
      dimensions: 1,
      measures: 1,
      drillDown: true,
      config: { _mode: 'standard' },
    },
    {
      type: 'stepBar',
      category: 'bar',
      displayName: '阶梯柱状图',
      displayNameEn: 'Step bar chart',
      tags: ['column', '柱形'],
      dimensions: 1,
      measures,
      drillDown: true,
      config: { _mode: 'step' },
    },
  ],
};
