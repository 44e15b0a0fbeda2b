/*
 * Describes the settings form of the progress bars and its sample of three products with a value
 * and a target each. What is set under progressStyle and labelStyle reaches ProgressBar through
 * its extensions, so the keys here must match the names read there. The choice of label content is
 * exported on its own, without a default.
 */
import type { Block, Choice } from '../../core/definition/Block';
import { categoryAxisBlock } from '../../core/definition/blocks/axes';
import { gridBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { dataLimitBlock, markLabelBlock, seriesColoursBlock } from '../../core/definition/blocks/series';
import { choice, drawnFont, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { sampleOf } from '../../core/definition/sample';

/**
 * The value 'insideLeft' equals LABEL_PLACE, the one position at which ProgressBar moves the
 * labels of short bars.
 */
const POSITIONS: Choice[] = [
  { name: 'zuo', value: 'insideLeft' },
  { name: 'neibu', value: 'inside' },
  { name: 'you', value: 'right' },
];

/** What a label says of a value and its target. */
export const ratioChoice = (): Block =>
  choice('biaoqianneirong', 'valueType', [
    { name: 'zhanbi', value: 1 },
    { name: 'shuzhi', value: 2 },
    { name: 'shuzhiyuzhanbi', value: 3 },
  ]);

/**
 * The defaults repeat those of progressBarOption: width 30, corners 30 and the first row on top.
 * The corners are free text for parseBorderRadius, so '30px' gives 30 and '4px 0px 2px 0px' a list
 * of four.
 */
const progressStyle = (): Block => ({
  title: 'jindutiaoyangshi',
  key: 'progressStyle',
  children: [
    size('kuandu', 'barWidth', [1, 100], 30),
    { title: 'yuanjiao', key: 'borderRadius', widget: 'input', default: '30px' },
    { title: 'fanxiang', key: 'inverse', widget: 'switch', default: true },
  ],
});

/**
 * The default is laid over a new block from ratioChoice, so other users of that function don't get
 * it. Kind 3 shows the value with its share.
 */
const labelStyle = (): Block => ({
  title: 'biaoqianyangshi',
  key: 'labelStyle',
  children: [
    shown(true, [
      { ...ratioChoice(), default: 3 },
      size('xiaoshuweishu', 'decimalPlaces', [0, 6], 0),
      choice('weizhi', 'position', POSITIONS),
      drawnFont(),
    ]),
  ],
});

/**
 * Both sample lists need one number for each of the three members, since they are matched by
 * place: 820 stands against 1000.
 */
export const progressBarSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      categoryAxisBlock('yAxis'),
      gridBlock(),
      {
        key: 'extensions',
        children: [progressStyle(), seriesColoursBlock(), labelStyle(), markLabelBlock(), dataLimitBlock()],
      },
    ],
    dataConfig: sampleOf(
      { xiaoshoue: [820, 932, 1134], mubiaozhi: [1000, 1200, 1200] },
      { dimension: 'chanpin', members: ['bangongyongpin', 'bangongjiaju', 'dianzishebei'] },
    ),
  });
