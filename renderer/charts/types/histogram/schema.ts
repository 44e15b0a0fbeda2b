/*
 * Describes the settings of the histogram, among them how values are binned. The keys `binning`,
 * `binMethod` and `binCount` must match those that `Histogram` and `binData` read. The method
 * values must match as well, since an unknown one is binned like 'sturges'.
 */
import { categoryAxisBlock, valueAxisBlock } from '../../core/definition/blocks/axes';
import { gridBlock } from '../../core/definition/blocks/charts';
import { labelStyleBlock, seriesColoursBlock } from '../../core/definition/blocks/series';
import { choice, number } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

/**
 * With 'sturges' these 18 values make ceil(log2(18) + 1) = 6 bins, each 40 / 6 ≈ 6.67 wide, with
 * the counts 2, 3, 6, 4, 2 and 1.
 */
const AMOUNTS: readonly number[] = [12, 18, 21, 22, 25, 26, 27, 29, 30, 31, 31, 33, 34, 36, 38, 41, 44, 52];

export const histogramSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      categoryAxisBlock(),
      valueAxisBlock(),
      gridBlock(),
      {
        key: 'extensions',
        children: [
          {
            title: 'fenxiang',
            key: 'binning',
            children: [
              {
                ...choice('fenxiangfangfa', 'binMethod', [
                  { name: 'zidong', value: 'sturges' },
                  { name: 'zhengtaifenbu', value: 'scott' },
                  { name: 'zidingyi', value: 'custom' },
                ]),
                children: [{ ...number('fenxiangshu', 'binCount', 10), show: 'custom' }],
              },
            ],
          },
          seriesColoursBlock(),
          labelStyleBlock(),
        ],
      },
    ],
    dataConfig: valueSampleOf({ xiaoshoue: AMOUNTS }),
  });
