/*
 * Describes the settings form of the polar lines and its sample data. Categories lie on the angle
 * axis here and values on the radius axis, the reverse of the polar bars, so the two titles are
 * paired with the other keys.
 */
import type { Block, TextKey } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  seriesColoursBlock,
  seriesLinesBlock,
} from '../../core/definition/blocks/series';
import { drawnFont, shown } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

/**
 * Both axes start with labels, line and split lines shown, so unlike the polar bars this needs no
 * argument for the line.
 */
const axisBlock = (title: TextKey, key: string): Block => ({
  title,
  key,
  children: [
    { title: 'biaoqian', key: 'axisLabel', children: [shown(true), drawnFont()] },
    { title: 'zhouxian', key: 'axisLine', children: [shown(true)] },
    { title: 'wanggexian', key: 'splitLine', children: [shown(true)] },
  ],
});

export const polarLineSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      axisBlock('leimuzhou', 'angleAxis'),
      axisBlock('shuzhizhou', 'radiusAxis'),
      { key: 'extensions', children: [seriesColoursBlock(), seriesLinesBlock(), labelStyleBlock(), dataLimitBlock()] },
    ],
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
  });
