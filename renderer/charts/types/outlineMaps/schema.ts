/*
 * Builds the settings of both outline maps. They share the blocks for regions, scale and colours,
 * and differ in the key that holds the outline, the files accepted and the sample rows.
 */
import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { TextKey } from '../../core/definition/Block';
import { valueColoursBlock } from '../../core/definition/blocks/series';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { PROVINCE_SALES } from '../areaMap/schema';
import { regionBlocks, scaleBlock } from '../maps/schema';
import { tableSample } from '../shared/tableSample';
import { ROOMS } from './plan';

/** `accept`: the files whose text can be the outlines. */
const schemaOf = (title: TextKey, key: string, accept: string, dataConfig: DataBinding): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      { title, key, widget: 'input', accept, default: '' },
      ...regionBlocks({ showsNames: false, borderWidth: 2 }),
      scaleBlock(),
      { key: 'extensions', children: [valueColoursBlock()] },
    ],
    dataConfig,
  });

/**
 * The sample rows use the same text keys as the rooms of the default plan, so they match its
 * regions. The formula gives the six rooms 4, 11, 18, 5, 12 and 19: all different, so each can
 * have its own colour.
 */
export const svgMapSchema = (): JsonConfig =>
  schemaOf(
    'ditusvg',
    'saveSvgPath',
    '.svg',
    tableSample(
      ['quyu'],
      'renshu',
      ROOMS.map(([key], place) => [chartshow.t(key), 4 + ((place * 7) % 20)]),
    ),
  );

export const jsonMapSchema = (): JsonConfig =>
  schemaOf('ditujson', 'saveJsonPath', '.json,.geojson', tableSample(['quyu'], 'xiaoshoue', PROVINCE_SALES));
