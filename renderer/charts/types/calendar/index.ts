/*
 * Registers the calendar heat map for the catalogue: exactly one dimension for the date and one
 * measure for the colour.
 */
import type { TypeRecord } from '../TypeRecord';
import { CalendarHeatmap } from './CalendarHeatmap';

export const calendarHeatmap: TypeRecord = {
  widget: CalendarHeatmap,
  entries: [
    {
      type: 'CalendarHeatmap',
      category: 'statistics',
      displayName: '日历热力图',
      displayNameEn: 'Calendar heat map',
      tags: ['date', 'day', '日期'],
      dimensions: 1,
      measures: 1,
    },
  ],
};
