/*
 * Pairs each of the two outline maps with its entry in the list of chart types. Both take one
 * dimension, whose values name the regions, and one measure, which gives them their values.
 */
import type { TypeRecord } from '../TypeRecord';
import { JsonMap } from './JsonMap';
import { SvgMap } from './SvgMap';

export const svgMap: TypeRecord = {
  widget: SvgMap,
  entries: [
    {
      type: 'SvgMap',
      category: 'map',
      displayName: '自定义SVG地图',
      displayNameEn: 'Map from a picture',
      tags: ['svg', 'floor plan', '平面图'],
      dimensions: 1,
      measures: 1,
    },
  ],
};

export const jsonMap: TypeRecord = {
  widget: JsonMap,
  entries: [
    {
      type: 'JsonMap',
      category: 'map',
      displayName: '自定义JSON地图',
      displayNameEn: 'Map from GeoJSON',
      tags: ['geojson', 'sales area', '销售区域'],
      dimensions: 1,
      measures: 1,
    },
  ],
};
