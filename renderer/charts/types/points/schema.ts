/*
 * Describes the settings forms of the scatter and bubble charts, together with their sample data.
 * `schemaOfPoints` holds what the two have in common, and each chart adds its own style block and
 * measures. The nested keys form the paths along which style.ts looks the settings up, so a key
 * renamed here has to be renamed there too.
 */
import type { Block } from '../../core/definition/Block';
import { valueAxisBlock } from '../../core/definition/blocks/axes';
import { gridBlock } from '../../core/definition/blocks/charts';
import {
  dataLimitBlock,
  labelStyleBlock,
  markLabelBlock,
  referenceLinesBlock,
} from '../../core/definition/blocks/series';
import { choice, colour, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

/**
 * The numbers in `show` are values of `colorType`: 1 is one colour, 2 a linear and 3 a radial
 * gradient, as `fillOf` tells them apart. The last three settings are tenths, so 4 means 0.4 of
 * the point's box.
 */
const fill = (): Block => ({
  ...choice('zhuose', 'colorType', [
    { name: 'chunse', value: 1 },
    { name: 'xianxingjianbian', value: 2 },
    { name: 'jingxiangjianbian', value: 3 },
  ]),
  children: [
    { ...colour('yanse', 'BaseColor'), show: 1 },
    { ...colour('qishiyanse', 'StartColor'), show: [2, 3] },
    { ...colour('jieshuyanse', 'EndColor'), show: [2, 3] },
    { ...size('jianbianx', 'ThreeX', [0, 10], 4), show: 3 },
    { ...size('jianbiany', 'ThreeY', [0, 10], 3), show: 3 },
    { ...size('jianbianbanjing', 'ThreeR', [0, 10], 5), show: 3 },
  ],
});

/**
 * The keys are those that `shadowOf` copies. Colour and blur are parameters because a scatter
 * point starts without a visible shadow and a bubble with a blur of 10.
 */
const shadow = (own: string, blur: number): Block[] => [
  colour('yinyingyanse', 'shadowColor', own),
  size('shuipingpianyi', 'shadowOffsetX', [-30, 30], 0),
  size('chuizhipianyi', 'shadowOffsetY', [-30, 30], 0),
  size('mohu', 'shadowBlur', [0, 50], blur),
];

/**
 * Both appliers in style.ts find the fill under `series.itemStyle`.
 */
const itemStyle = (children: Block[]): Block => ({ key: 'series', children: [{ key: 'itemStyle', children }] });

const scatterStyleBlock = (): Block => ({
  title: 'dianyangshi',
  key: 'scatterStyle',
  children: [size('dandaxiao', 'symbolSize', [1, 60], 15), itemStyle([fill(), ...shadow('rgba(0, 0, 0, 0)', 0)])],
});

/**
 * The switch keeps its own value under `UseShadow`, while the shadow's settings are read from
 * `UseShadow_children` beside it.
 */
const bubbleStyleBlock = (): Block => ({
  title: 'dianyangshi',
  key: 'bubbleStyle',
  children: [
    itemStyle([fill()]),
    {
      title: 'yinying',
      key: 'UseShadow',
      widget: 'switch',
      default: false,
      children: [
        {
          key: 'UseShadow_children',
          children: [itemStyle(shadow('rgba(0, 0, 0, 0.3)', 10).map((block) => ({ ...block, show: true })))],
        },
      ],
    },
  ],
});

/** Two or three measures by month: neither axis has names. */
const schemaOfPoints = (style: Block, measures: Parameters<typeof sampleOf>[0], blocks: Block[] = []): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      { ...valueAxisBlock('xAxis'), title: 'hengzhou' },
      { ...valueAxisBlock('yAxis'), title: 'zongzhou' },
      gridBlock(),
      ...blocks,
      {
        key: 'extensions',
        children: [style, labelStyleBlock(), markLabelBlock(), referenceLinesBlock(), dataLimitBlock()],
      },
    ],
    dataConfig: sampleOf(measures),
  });

export const scatterSchema = (): JsonConfig =>
  schemaOfPoints(scatterStyleBlock(), { xiaoshoue: SALES, chengben: COSTS });

/**
 * The third measure of the sample, from which the bubbles get their areas.
 */
const PROFITS: readonly number[] = [60, 210, 130, 320, 250, 400];

/**
 * The largest bubble has no default here. As long as it is empty, `Bubble` fits the diameter to
 * the room; a number from the author is taken as it is.
 */
export const bubbleSchema = (): JsonConfig =>
  schemaOfPoints(bubbleStyleBlock(), { xiaoshoue: SALES, chengben: COSTS, lirun: PROFITS }, [
    {
      title: 'daxiao',
      key: 'customBubble',
      children: [
        size('zuixiaoqipao', 'MinsymbolSize', [1, 100], 10),
        size('zuidaqipao', 'MaxsymbolSize', [1, 200], null),
      ],
    },
  ]);
