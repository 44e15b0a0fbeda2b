/*
 * Exports two type records, each pairing a widget class with one entry; both entries spread the
 * same `fields`, so a change to those reaches both charts.
 */
import type { TypeEntry, TypeRecord } from '../TypeRecord';
import { Pie } from './Pie';
import { RosePie } from './RosePie';

const fields: Pick<TypeEntry, 'category' | 'tags' | 'dimensions' | 'measures' | 'drillDown'> = {
  category: 'pie',
  tags: ['share', '占比'],
  dimensions: 1,
  measures: 1,
  drillDown: true,
};

export const pie: TypeRecord = {
  widget: Pie,
  entries: [{ type: 'Pie', displayName: '饼图', displayNameEn: 'Pie chart', ...fields }],
};

export const rosePie: TypeRecord = {
  widget: RosePie,
  entries: [{ type: 'RosePie', displayName: '玫瑰图', displayNameEn: 'Rose chart', ...fields }],
};
