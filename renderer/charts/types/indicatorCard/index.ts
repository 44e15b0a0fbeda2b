/*
 * Ties the card widget to its single catalogue entry: no dimensions, one or two measures, drawn as
 * DOM elements.
 */
import type { TypeRecord } from '../TypeRecord';
import { IndicatorCard } from './IndicatorCard';

export const indicatorCard: TypeRecord = {
  widget: IndicatorCard,
  entries: [
    {
      type: 'IndicatorCard',
      category: 'display',
      displayName: '指标卡',
      displayNameEn: 'Key figure',
      tags: ['kpi', 'card', '指标'],
      dimensions: 0,
      measures: [1, 2],
      renderer: 'dom',
    },
  ],
};
