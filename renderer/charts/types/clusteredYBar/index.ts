/*
 * Registers the clustered horizontal bar type by pairing its widget class with one catalogue entry
 * in the bar category, with drill-down on.
 */
import type { TypeRecord } from '../TypeRecord';
import { ClusteredYBar } from './ClusteredYBar';

export const clusteredYBar: TypeRecord = {
  widget: ClusteredYBar,
  entries: [
    {
      type: 'ClusteredYBar',
      category: 'bar',
      displayName: '簇状条形图',
      displayNameEn: 'Clustered horizontal bars',
      tags: ['row', '横向', '柱形'],
      dimensions: 1,
      measures: [1, -1],
      drillDown: true,
    },
  ],
};
