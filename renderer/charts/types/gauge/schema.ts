/*
 * Builds the settings of the two dials. `dialBlock` turns a few numbers into the blocks of the
 * series, and `schemaOf` adds range and value colours under `extensions`, with a sample value of
 * 62 and 100. The default numbers repeat those in the option of the same dial, so a change belongs
 * in both places.
 */
import type { Block } from '../../core/definition/Block';
import { valueColoursBlock } from '../../core/definition/blocks/series';
import { choice, colour, drawnFont, number, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

/**
 * The default is passed as text with its sign: 88 becomes `88%`, the form that `radius` has in the
 * option.
 */
const percent = (title: Block['title'], key: string, own: number): Block => ({
  ...size(title!, key, [10, 100], `${own}%`),
  styleUnit: '%',
});

/**
 * These are the words that `endOf` compares with. With another one, the end stays open.
 */
type RangeMode = 'auto' | 'fixed';

/**
 * The number is a child of the choice, and its `show` ties it to the choice `fixed`.
 */
const end = (title: Block['title'], key: string, fixed: Block, own: RangeMode): Block => ({
  ...choice(
    title!,
    key,
    [
      { name: 'zidong', value: 'auto' },
      { name: 'guding', value: 'fixed' },
    ],
    own,
  ),
  children: [{ ...fixed, show: 'fixed' }],
});

/** Both ends follow the data, or stand where the author puts them. `own` is what a new widget does. */
export const rangeBlock = (own: RangeMode): Block => ({
  title: 'fanwei',
  key: 'range',
  children: [
    end('zuixiaozhifangshi', 'isAutoMin', number('zuixiaozhi', 'min', 0), own),
    end('zuidazhifangshi', 'isAutoMax', number('zuidazhi', 'max', 100), own),
  ],
});

const text = (title: Block['title'], key: string): Block => ({ title, key, children: [shown(true), drawnFont()] });

interface DialParts {
  radius: number;
  /**
   * In degrees. From 210 down to -30 the dial spans 240 of them.
   */
  angles: readonly [start: number, end: number];
  /**
   * The default of both the ring and the progress arc, so that the arc covers the ring.
   */
  width: number;
  /**
   * Blocks that one dial has and the other lacks; they go between the progress bar and the texts.
   */
  parts: Block[];
}

/** The settings stand where the drawing library looks for them. */
const dialBlock = ({ radius, angles: [start, end], width, parts }: DialParts): Block => ({
  title: 'biaopanyangshi',
  key: 'series',
  children: [
    percent('banjing', 'radius', radius),
    size('qishijiaodu', 'startAngle', [-360, 360], start),
    size('jieshujiaodu', 'endAngle', [-360, 360], end),
    { key: 'axisLine', children: [{ key: 'lineStyle', children: [size('huankuan', 'width', [1, 60], width)] }] },
    {
      title: 'jindutiao',
      key: 'progress',
      children: [
        shown(true),
        size('kuandu', 'width', [1, 60], width),
        { key: 'itemStyle', children: [colour('yanse', 'color')] },
      ],
    },
    ...parts,
    text('mingcheng', 'title'),
    text('shuzhi', 'detail'),
  ],
});

const hand = (): Block => ({
  title: 'zhizhen',
  key: 'pointer',
  children: [
    shown(true),
    size('kuandu', 'width', [1, 20], 5),
    { key: 'itemStyle', children: [colour('yanse', 'color')] },
  ],
});

const schemaOf = (dial: Block): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      dial,
      { key: 'extensions', children: [rangeBlock('fixed'), { ...valueColoursBlock(), title: 'fenduanyanse' }] },
    ],
    dataConfig: valueSampleOf({ wanchenglv: [62, 100] }),
  });

export const gaugeSchema = (): JsonConfig =>
  schemaOf(
    dialBlock({
      radius: 88,
      angles: [210, -30],
      width: 10,
      parts: [hand(), size('fenduanshu', 'splitNumber', [1, 20], 5), text('kedubiaoqian', 'axisLabel')],
    }),
  );

/**
 * No hand, sections or scale labels here, because the option of this dial hides them.
 */
export const progressGaugeSchema = (): JsonConfig =>
  schemaOf(dialBlock({ radius: 90, angles: [225, -45], width: 16, parts: [] }));
