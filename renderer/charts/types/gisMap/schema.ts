/*
 * Builds the settings of the point map, with six cities as its sample.
 */
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { regionBlocks, startBlock } from '../maps/schema';
import { tableSample } from '../shared/tableSample';

/**
 * Each row is longitude, latitude, name and value: the three keys given to `tableSample`, then the
 * measure.
 */
const PLACES: readonly (readonly unknown[])[] = [
  [116.4, 39.9, '北京', 560],
  [121.47, 31.23, '上海', 610],
  [113.26, 23.13, '广州', 480],
  [104.07, 30.66, '成都', 390],
  [108.95, 34.26, '西安', 240],
  [87.62, 43.82, '乌鲁木齐', 90],
];

export const gisMapSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [startBlock('country'), ...regionBlocks({ hasValues: false })],
    dataConfig: tableSample(['jingdu', 'weidu2', 'jingweiduming'], 'xiaoshoue', PLACES),
  });
