/*
 * Builds the configuration of the radar chart and its sample data: a legend, the shape as polygon
 * or circle, the font of the names and the colours of the series. Each call of the function builds
 * a new object, and the sample carries two series, sales and costs.
 */
import { legendBlock } from '../../core/definition/blocks/legend';
import { seriesColoursBlock } from '../../core/definition/blocks/series';
import { choice, drawnFont } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const radarSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      {
        title: 'huituqu',
        key: 'radar',
        children: [
          choice('xingzhuang', 'shape', [
            { name: 'duobianxing', value: 'polygon' },
            { name: 'yuanxing', value: 'circle' },
          ]),
          drawnFont('name', 'biaoqianyangshi'),
        ],
      },
      { key: 'extensions', children: [seriesColoursBlock()] },
    ],
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
  });
