import type { DataBinding } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { Block, TextKey } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  markLabelBlock,
  SLICE_LABEL_POSITIONS,
  seriesColoursBlock,
} from '../../core/definition/blocks/series';
import { size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';

const SLICES: readonly [TextKey, number][] = [
  ['zhanshiyi', 400],
  ['zhanshier', 335],
  ['zhanshisan', 310],
  ['zhanshisi', 234],
  ['zhanshiwu', 135],
];

/** What a new pie shows. */
export function sliceSample(): DataBinding {
  const [dimension, measure] = [chartshow.t('mingcheng'), chartshow.t('xiaoshoue')];
  return {
    indexs: [{ name: dimension, uuid: 'name', type: 3 }],
    columns: [{ name: measure, uuid: 'value', type: 2, aggregate: 1 }],
    data: SLICES.map(([name, value]) => ({ [dimension]: chartshow.t(name), [measure]: value })),
  };
}

const pieStyleBlock = (): Block => ({
  title: 'bingtuyangshi',
  key: 'pieStyle',
  children: [
    size('neibanjing', 'innerRadius', [0, 100], 0),
    size('waibanjing', 'outerRadius', [0, 100], 65),
    size('shuipingzhongxin', 'centerX', [0, 100], 50),
    size('chuizhizhongxin', 'centerY', [0, 100], 55),
  ],
});

export const pieSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock({ namesMarks: true }),
      {
        key: 'extensions',
        children: [
          pieStyleBlock(),
          seriesColoursBlock(),
          labelStyleBlock({ positions: SLICE_LABEL_POSITIONS, hasLeader: true, namesMarks: true }),
          markLabelBlock(),
          dataLimitBlock({ joinsRest: true }),
        ],
      },
    ],
    dataConfig: sliceSample(),
  });
