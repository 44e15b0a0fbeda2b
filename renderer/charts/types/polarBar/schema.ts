/*
 * Describes the settings form of the polar bars and the sample data that goes with it. The blocks
 * are built by functions, so each call of the schema gets fresh objects. Their keys are the paths
 * under which the chart later finds the settings.
 */
import type { Block, TextKey } from '../../core/definition/Block';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  seriesColoursBlock,
  seriesLabelsBlock,
} from '../../core/definition/blocks/series';
import { drawnFont, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

/**
 * The axis line and the split lines have opposite defaults: the radius axis starts with its line
 * and no split lines, the angle axis the other way round.
 */
const axisBlock = (title: TextKey, key: string, line: boolean): Block => ({
  title,
  key,
  children: [
    { title: 'biaoqian', key: 'axisLabel', children: [shown(true), drawnFont()] },
    { title: 'zhouxian', key: 'axisLine', children: [shown(line)] },
    { title: 'wanggexian', key: 'splitLine', children: [shown(!line)] },
  ],
});

/**
 * These keys are the ones placePolar reads from custom, and the defaults repeat those in
 * polarBarOption, so change both together. A number such as 55 becomes '55%' there.
 */
const circleBlock = (): Block => ({
  title: 'weizhiyudaxiao',
  key: 'custom',
  children: [
    { title: 'duidie', key: 'isStack', widget: 'switch', default: false },
    size('neibanjing', 'radiusIn', [0, 100], 0),
    size('waibanjing', 'radiusOut', [0, 100], 55),
    size('shuipingzhongxin', 'centerX', [0, 100], 50),
    size('chuizhizhongxin', 'centerY', [0, 100], 60),
  ],
});

export const polarBarSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      circleBlock(),
      axisBlock('leimuzhou', 'radiusAxis', true),
      axisBlock('shuzhizhou', 'angleAxis', false),
      {
        key: 'extensions',
        children: [barStyleBlock(), seriesColoursBlock(), labelStyleBlock(), seriesLabelsBlock(), dataLimitBlock()],
      },
    ],
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
  });
