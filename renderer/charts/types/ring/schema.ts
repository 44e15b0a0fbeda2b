/*
 * Describes the settings of the ring in four groups under extensions. The groups for layout,
 * circle and text are flattened into one record before styling, so their keys must not clash; the
 * group for the maximum is read separately by ringMaximum.
 */
import type { Block } from '../../core/definition/Block';
import { choice, colour, drawnFont, number, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

/**
 * The defaults repeat the radii and the centre of ringOption, so change them together.
 */
const ringLayout = (): Block => ({
  title: 'weizhiyudaxiao',
  key: 'ringLayout',
  children: [
    size('neibanjing', 'innerRadius', [0, 100], 66),
    size('waibanjing', 'outerRadius', [0, 100], 82),
    size('shuipingzhongxin', 'centerX', [0, 100], 50),
    size('chuizhizhongxin', 'centerY', [0, 100], 50),
  ],
});

const ringCircle = (): Block => ({
  title: 'huanyangshi',
  key: 'ringCircle',
  children: [
    colour('zhiyanse', 'rZeroColor'),
    colour('shengyuyanse', 'rOneColor'),
    colour('waikuangyanse', 'rBgColor'),
    colour('neibuyanse', 'rBgInsideColor'),
  ],
});

/**
 * A switch with the font it governs. centreText hides a line on an explicit false, so a missing
 * setting shows it.
 */
const line = (title: Block['title'], key: string, text: string): Block => ({
  title,
  key,
  widget: 'switch',
  default: true,
  children: [{ ...drawnFont(text), show: true }],
});

/**
 * With titlePosition false the name stands above the value. A textSpacing of null leaves the gap
 * to styleRing, which takes half the title's size: 7 for letters of 14.
 */
const ringText = (): Block => ({
  title: 'zhongxinwenzi',
  key: 'ringText',
  children: [
    line('xianshibiaoti', 'titleShow', 'titleTextStyle'),
    line('xianshishuzhi', 'valShow', 'valueTextStyle'),
    choice('biaotiweizhi', 'titlePosition', [
      { name: 'shang', value: false },
      { name: 'xia', value: true },
    ]),
    size('jianju', 'textSpacing', [0, 60], null),
  ],
});

/**
 * maxValue has no effect until isAuto is on; until then the ring uses the usual maximum.
 */
const customValue = (): Block => ({
  title: 'zuidazhi',
  key: 'customValue',
  children: [
    {
      title: 'zidingyizuidazhi',
      key: 'isAuto',
      widget: 'switch',
      default: false,
      children: [{ ...number('zuidazhi', 'maxValue', 100), show: true }],
    },
  ],
});

export const ringSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [{ key: 'extensions', children: [ringLayout(), ringCircle(), ringText(), customValue()] }],
    dataConfig: valueSampleOf({ wanchenglv: [62, 100] }),
  });
