/*
 * Offers the map of points, whose three dimensions are longitude, latitude and name, with one
 * measure for the value.
 */
import type { TypeRecord } from '../TypeRecord';
import { ChinaMapGIS } from './ChinaMapGIS';

export const gisMap: TypeRecord = {
  widget: ChinaMapGIS,
  entries: [
    {
      type: 'ChinaMapGIS',
      category: 'map',
      displayName: 'GIS地图',
      displayNameEn: 'Map of places',
      tags: ['longitude', 'latitude', 'points', '经纬度'],
      dimensions: 3,
      measures: 1,
      drillDown: true,
    },
  ],
};
