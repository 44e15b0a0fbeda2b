/*
 * Describes the settings form of the 3D pie, with the keys under which the choices are stored.
 * `shapeOf` and `placeOf` in option.ts read these keys back.
 */
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import { dataLimitBlock, seriesColoursBlock } from '../../core/definition/blocks/series';
import { size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { sliceSample } from '../pie/schema';

/**
 * Both are tenths: `partOf` divides them by ten, so 5.5 becomes 0.55, the same size that `shapeOf`
 * falls back to.
 */
const shape = (): Block => ({
  title: 'bingtuxingzhuang',
  key: 'shape',
  children: [size('neibanjing', 'radiusIn', [0, 9], 0), size('daxiaobili', 'size', [1, 10], 5.5)],
});

/**
 * Percentages, from which `placeOf` takes 50: a centre of 70 moves the room by 20%.
 */
const centre = (): Block => ({
  title: 'zhongxin',
  key: 'pieCenter',
  children: [size('shuipingzhongxin', 'centerX', [0, 100], 50), size('chuizhizhongxin', 'centerY', [0, 100], 50)],
});

export const pie3DSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock({ namesMarks: true }),
      { key: 'extensions', children: [shape(), centre(), seriesColoursBlock(), dataLimitBlock({ joinsRest: true })] },
    ],
    dataConfig: sliceSample(),
  });
