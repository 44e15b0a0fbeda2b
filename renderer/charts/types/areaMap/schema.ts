/*
 * Describes the settings of a region map and brings a sample of ten provinces with their sales.
 */
import { valueColoursBlock } from '../../core/definition/blocks/series';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { regionBlocks, scaleBlock, startBlock } from '../maps/schema';
import { tableSample } from '../shared/tableSample';

/** As the outlines name them. */
export const PROVINCE_SALES: readonly (readonly [string, number])[] = [
  ['广东', 1290],
  ['江苏', 1180],
  ['浙江', 934],
  ['山东', 820],
  ['四川', 710],
  ['湖北', 580],
  ['北京', 560],
  ['陕西', 340],
  ['云南', 260],
  ['新疆', 150],
];

/**
 * The sample names its dimension by the text key that `LEVEL_KINDS` has for `province`, the same
 * level that `startBlock` gets. Change the two together.
 */
export const areaMapSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      startBlock('province'),
      ...regionBlocks(),
      scaleBlock(),
      { key: 'extensions', children: [valueColoursBlock()] },
    ],
    dataConfig: tableSample(['shengji'], 'xiaoshoue', PROVINCE_SALES),
  });
