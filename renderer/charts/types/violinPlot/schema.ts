/*
 * Describes the settings of a violin plot, from legend and axes to series colours and data limit,
 * with 60 sample values for each of two months.
 */
import { categoryAxisBlock, valueAxisBlock } from '../../core/definition/blocks/axes';
import { gridBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { dataLimitBlock, seriesColoursBlock } from '../../core/definition/blocks/series';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { tableSample } from '../shared/tableSample';

/** In one month most values lie around a middle, in the other around two. */
const samples = () =>
  [0, 1].flatMap((month) =>
    Array.from({ length: 60 }, (_, place) => {
      // Swings between -12 and 12, and gives the same rows each time, unlike random numbers.
      const wave = Math.sin(place) * 12;
      // The first month stays within 68 to 92. In the second, the even places move up by 45 to 113
      // at least, which leaves a gap between its two groups.
      return [`${month + 1}`, Math.round(80 + wave + (month === 1 && place % 2 === 0 ? 45 : 0))];
    }),
  );

export const violinSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      categoryAxisBlock(),
      valueAxisBlock(),
      gridBlock(),
      { key: 'extensions', children: [seriesColoursBlock(), dataLimitBlock()] },
    ],
    dataConfig: tableSample(['yuefen'], 'xiaoshoue', samples()),
  });
