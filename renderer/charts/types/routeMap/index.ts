/*
 * Registers the route map: four dimensions, two names and two coordinates, with one measure, and
 * drilling down allowed.
 */
import type { TypeRecord } from '../TypeRecord';
import { RouteMap } from './RouteMap';

export const routeMap: TypeRecord = {
  widget: RouteMap,
  entries: [
    {
      type: 'RouteMap',
      category: 'map',
      displayName: '路线地图',
      displayNameEn: 'Route map',
      tags: ['flow', 'delivery', '流向', '物流'],
      dimensions: 4,
      measures: 1,
      drillDown: true,
    },
  ],
};
