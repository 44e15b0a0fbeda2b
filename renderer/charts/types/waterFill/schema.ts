/*
 * Describes the settings form of the water ball and the sample value it starts with. Small
 * functions build one block each, and waterSchema puts them in order under the key extensions. The
 * keys inside the blocks are the names that the functions in waterFill/option.ts read, so a key
 * must be renamed in both places. The numbers given as defaults repeat those of waterOption, with
 * the title's gap as the exception: 8 here, 30 there.
 */
import type { Block } from '../../core/definition/Block';
import { seriesColoursBlock } from '../../core/definition/blocks/series';
import { choice, colour, drawnFont, number, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';
import { rangeBlock } from '../gauge/schema';

/**
 * A switch with the fields that belong to it. The children are copied before show is set, so the
 * blocks handed in stay as they were.
 */
const onOff = (title: Block['title'], key: string, own: boolean, children: Block[] = []): Block => ({
  title,
  key,
  widget: 'switch',
  default: own,
  children: children.map((child) => ({ ...child, show: true })),
});

/**
 * Radius and centre are percentages of 80, 50 and 50, as waterOption draws them; a change of one
 * default needs the other changed too.
 */
const ball = (): Block => ({
  title: 'shuiqiuyangshi',
  key: 'chartStyle',
  children: [
    choice('xingzhuang', 'shape', [
      { name: 'yuanxing', value: 'circle' },
      { name: 'fangxing', value: 'rect' },
      { name: 'yuanjiaofangxing', value: 'roundRect' },
      { name: 'sanjiaoxing', value: 'triangle' },
      { name: 'lingxing', value: 'diamond' },
      { name: 'tuding', value: 'pin' },
      { name: 'jiantou', value: 'arrow' },
    ]),
    size('banjing', 'radius', [10, 100], 80),
    size('shuipingzhongxin', 'centerX', [0, 100], 50),
    size('chuizhizhongxin', 'centerY', [0, 100], 50),
  ],
});

/**
 * Outline fields sit under the outline's switch, the ground's fields stand beside it.
 * applyBackground also reads shadow settings, for which this form has no field.
 */
const ground = (): Block => ({
  title: 'beijingyuwaikuang',
  key: 'background',
  children: [
    colour('beijingyanse', 'bgColor'),
    size('biankuangkuandu', 'bgBorderWidth', [0, 20], 2),
    colour('biankuangyanse', 'bgBorderColor'),
    onOff('waikuangxianshi', 'outlineShow', true, [
      size('waikuangkuandu', 'outlineWidth', [0, 20], 2),
      colour('waikuangyanse', 'outlineColor'),
      size('waikuangjuli', 'outlineDistance', [0, 40], 8),
    ]),
  ],
});

/**
 * Opacity is kept as a percentage, 47 here, and applyWave divides it by 100.
 */
const waves = (): Block => ({
  title: 'bolang',
  key: 'wave',
  children: [
    size('toumingdu', 'opacity', [0, 100], 47),
    size('zhenfu', 'amplitude', [0, 100], 25),
    size('bochang', 'waveLength', [10, 100], 65),
    onOff('bolangdonghua', 'waveAnimation', true, [
      choice('fangxiang', 'direction', [
        { name: 'xiangyou', value: 'right' },
        { name: 'xiangzuo', value: 'left' },
      ]),
    ]),
  ],
});

/**
 * waveText compares with "Originally" letter for letter, so that value can't be respelt here
 * alone. titlePosition is true for a title above the value.
 */
const value = (): Block => ({
  title: 'shuzhixianshi',
  key: 'setValue',
  children: [
    onOff('xianshi', 'valueShow', true, [
      choice('xianshifangshi', 'pointerType', [
        { name: 'baifenbi', value: 'proportion' },
        { name: 'yuanshizhi', value: 'Originally' },
      ]),
      drawnFont(),
      number('zuobianju', 'left', 50),
      number('shangbianju', 'top', 50),
    ]),
    onOff('xianshibiaoti', 'titleShow', true, [
      drawnFont('titleStyle', 'biaotiyangshi'),
      size('biaotijianju', 'titleSpacing', [0, 60], 8),
      { title: 'biaotizaishang', key: 'titlePosition', widget: 'switch', default: true },
    ]),
  ],
});

export const waterSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      { key: 'extensions', children: [ball(), seriesColoursBlock(), ground(), waves(), value(), rangeBlock('auto')] },
    ],
    dataConfig: valueSampleOf({ wanchenglv: [0.62] }),
  });
