/*
 * Registers the region map under one key, with up to three dimensions, as many as there are
 * levels, and one measure.
 */
import type { TypeRecord } from '../TypeRecord';
import { ChinaAreaMap } from './ChinaAreaMap';

export const areaMap: TypeRecord = {
  widget: ChinaAreaMap,
  entries: [
    {
      type: 'ChinaAreaMap',
      category: 'map',
      displayName: '区域地图',
      displayNameEn: 'Region map',
      tags: ['province', 'city', '省', '市'],
      dimensions: [1, 3],
      measures: 1,
      drillDown: true,
    },
  ],
};
