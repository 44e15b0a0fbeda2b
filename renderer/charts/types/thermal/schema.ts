/*
 * Describes what an author can set for a heatmap, and supplies sample rows for it. The keys under
 * extensions, such as chartStyle.colorCard and seriesLabels, are the ones that
 * applyThermalExtensions reads, so a key renamed here has to be renamed there too.
 */
import { chartshow } from '../../core/base/chartshow';
import { categoryAxisBlock } from '../../core/definition/blocks/axes';
import { gridBlock } from '../../core/definition/blocks/charts';
import { drawnFont, number, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { tableSample } from '../shared/tableSample';

const ACROSS = ['zhanshiyi', 'zhanshier', 'zhanshisan', 'zhanshisi', 'zhanshiwu', 'zhanshiliu'] as const;
const UP = ['shiliyi', 'shilier', 'shilisan', 'shilisi', 'shiliwu', 'shililiu', 'shiliqi'] as const;
/**
 * One row for each member of UP and one number for each of ACROSS, 7 by 6. The lookups in samples
 * rely on this: a longer row or an eighth one would find no name.
 */
const VALUES: readonly (readonly number[])[] = [
  [5, 1, 8, 3, 7, 2],
  [7, 4, 2, 9, 6, 1],
  [1, 6, 10, 4, 3, 8],
  [9, 3, 5, 7, 2, 6],
  [2, 8, 4, 1, 10, 5],
  [4, 7, 6, 3, 8, 9],
  [6, 2, 9, 5, 4, 10],
];

/**
 * Flattens the grid into 42 rows of across, up and value. The third number of the first row
 * becomes the names of 'zhanshisan' and 'shiliyi' with 8. As a function it looks the names up at
 * each call, not once on loading.
 */
const samples = () =>
  VALUES.flatMap((row, y) => row.map((value, x) => [chartshow.t(ACROSS[x]!), chartshow.t(UP[y]!), value]));

export const thermalSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      { ...categoryAxisBlock('xAxis'), title: 'hengzhou' },
      { ...categoryAxisBlock('yAxis'), title: 'zongzhou' },
      gridBlock(),
      {
        title: 'sejie',
        key: 'visualMap',
        children: [number('zuixiaozhi', 'min'), number('zuidazhi', 'max')],
      },
      {
        key: 'extensions',
        children: [
          {
            title: 'jichushezhi',
            key: 'chartStyle',
            children: [
              { ...shown(false), title: 'toumingbeijing', key: 'transparent' },
              { ...shown(false), title: 'xianshisejie', key: 'colorCard' },
            ],
          },
          {
            title: 'biaoqian',
            key: 'seriesLabels',
            children: [
              shown(true, [
                { title: 'biaoqianneirong', key: 'labelFormatter', widget: 'fieldText', default: '' },
                size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0),
                drawnFont(),
              ]),
            ],
          },
        ],
      },
    ],
    dataConfig: tableSample(['leixing', 'fenzu'], 'shuzhi', samples()),
  });
