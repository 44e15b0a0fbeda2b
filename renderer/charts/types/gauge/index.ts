/*
 * Offers two dials that share one widget class. Each takes one measure and no dimension, and the
 * second is told apart by the `_preset` in its config.
 */
import type { TypeRecord } from '../TypeRecord';
import { Gauge } from './Gauge';

export const gauge: TypeRecord = {
  widget: Gauge,
  entries: [
    {
      type: 'Gauge',
      category: 'dial',
      displayName: '仪表盘',
      displayNameEn: 'Gauge',
      tags: ['kpi', '指标'],
      dimensions: 0,
      measures: 1,
    },
    {
      type: 'ProgressGauge',
      category: 'dial',
      displayName: '进度仪表盘',
      displayNameEn: 'Progress gauge',
      tags: ['kpi', '指标'],
      dimensions: 0,
      measures: 1,
      config: { _preset: 'progress' },
    },
  ],
};
