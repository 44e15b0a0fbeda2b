/*
 * Describes the settings and the sample data of the route map. The block routeStyle is what
 * setRouteStyle reads, so its keys must match there; the blocks for regions and the starting map
 * are shared with other maps.
 */
import type { Block } from '../../core/definition/Block';
import { choice, colour, drawnFont, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { regionBlocks, startBlock } from '../maps/schema';
import { tableSample } from '../shared/tableSample';

/**
 * The values are symbol names of the drawing library and are passed on unchanged. Moving marks
 * start as arrows and places as circles.
 */
const shape = (own: 'arrow' | 'circle'): Block =>
  choice(
    'xingzhuang',
    'shape',
    [
      { name: 'yuanxing', value: 'circle' },
      { name: 'jiantou', value: 'arrow' },
      { name: 'fangxing', value: 'rect' },
      { name: 'sanjiaoxing', value: 'triangle' },
      { name: 'lingxing', value: 'diamond' },
      { name: 'tuding', value: 'pin' },
    ],
    own,
  );

/**
 * The defaults mirror routeMapOption in other units: a length of 30 becomes a trail of 0.3, and a
 * bend of 20 a curveness of 0.2.
 */
const styleBlock = (): Block => ({
  title: 'luxianyangshi',
  key: 'routeStyle',
  children: [
    {
      title: 'yidongbiaoji',
      key: 'flow',
      children: [
        size('zhouqimiao', 'times', [1, 20], 6),
        colour('yanse', 'color'),
        shape('arrow'),
        size('daxiao', 'size', [1, 30], 8),
      ],
    },
    {
      title: 'tuowei',
      key: 'flowEnd',
      children: [size('changdu', 'long', [0, 100], 30), colour('yanse', 'color'), size('kuandu', 'width', [1, 10], 3)],
    },
    {
      title: 'xiantiao',
      key: 'lines',
      children: [
        choice('xianxing', 'type', [
          { name: 'shixian', value: 'solid' },
          { name: 'xuxian', value: 'dashed' },
          { name: 'dianxian', value: 'dotted' },
        ]),
        colour('yanse', 'color'),
        size('xiankuan', 'width', [1, 10], 1),
        size('wanqudu', 'size', [0, 100], 20),
      ],
    },
    {
      title: 'didian',
      key: 'effectScatter',
      children: [shape('circle'), size('daxiao', 'size', [1, 30], 8), colour('yanse', 'color')],
    },
    drawnFont(),
  ],
});

/**
 * The columns follow INDEXS_TYPES, and the measure comes fifth, where getCoordFn reads it.
 * Coordinates are texts with the longitude first.
 */
const ROUTES: readonly (readonly unknown[])[] = [
  ['上海', '成都', '121.47,31.23', '104.07,30.66', 320],
  ['上海', '广州', '121.47,31.23', '113.26,23.13', 280],
  ['上海', '北京', '121.47,31.23', '116.40,39.90', 260],
  ['广州', '昆明', '113.26,23.13', '102.83,24.88', 90],
];

export const routeMapSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [startBlock('country'), ...regionBlocks({ hasValues: false }), styleBlock()],
    dataConfig: tableSample(['qidian', 'zhongdian', 'qidianzuobiao', 'zhongdianzuobiao'], 'xiaoshoue', ROUTES),
  });
