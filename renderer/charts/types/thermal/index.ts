/*
 * Registers the heat map with two dimensions for its columns and rows and one measure for the
 * colours.
 */
import type { TypeRecord } from '../TypeRecord';
import { Thermal } from './Thermal';

export const thermal: TypeRecord = {
  widget: Thermal,
  entries: [
    {
      type: 'Thermal',
      category: 'statistics',
      displayName: '热力图',
      displayNameEn: 'Heat map',
      tags: ['grid', 'matrix', '色块', '矩阵'],
      dimensions: 2,
      measures: 1,
    },
  ],
};
