/*
 * Describes the settings that an author can change on a comparison chart, with sample data. Apart
 * from the legend and the tooltip mixin, the blocks listed here sit under the extensions key. The
 * keys are a contract with the option functions and the widget, which read layout, leftAxis,
 * rightAxis, categoryAxis, barStyle and seriesLabels by name.
 */
import type { Block } from '../../core/definition/Block';
import { valueAxisBlock } from '../../core/definition/blocks/axes';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { dataLimitBlock, seriesColoursBlock } from '../../core/definition/blocks/series';
import { choice, drawnFont, number, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { productSample } from '../../core/definition/sample';

/**
 * The bottom margin has no default on purpose of the legend: ComparisonBar makes room for one only
 * while this value is unset. The other defaults repeat the fallbacks in resolveComparisonLayout()
 * and have to change together with them.
 */
const layoutBlock = (): Block => ({
  title: 'huituqu',
  key: 'layout',
  children: [
    size('shangbianju', 'topMargin', [0, 100], 6),
    size('xiabianju', 'bottomMargin', [0, 100], null),
    size('zuobianju', 'leftMargin', [0, 100], 2),
    size('youbianju', 'rightMargin', [0, 100], 2),
    size('zhongxin', 'centerPosition', [0, 100], 50),
    size('jianju', 'centerGap', [0, 20], 0),
  ],
});

/**
 * axesOfSides() applies these to the names on both sides, also the transparent ones on the right,
 * so both panels lose equal room.
 */
const namesBlock = (): Block => ({
  title: 'leimuzhou',
  key: 'categoryAxis',
  children: [
    { title: 'congshangdaoxia', key: 'inverse', widget: 'switch', default: true },
    shown(true, [
      size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0),
      number('biaoqianzuichangzishu', 'labelLength'),
      drawnFont(),
    ]),
  ],
});

/**
 * The positions are described from the bar's point of view, and applyComparisonStyle() translates
 * them into positions of the drawing library.
 */
const labelsBlock = (): Block => ({
  title: 'biaoqianyangshi',
  key: 'seriesLabels',
  children: [
    shown(false, [
      choice('weizhi', 'position', [
        { name: 'waibu', value: 'outside' },
        { name: 'neibu', value: 'inside' },
        { name: 'zhongjian', value: 'center' },
      ]),
      size('juli', 'distance', [0, 50], 4),
      { title: 'biaoqianneirong', key: 'labelFormatter', widget: 'fieldText', default: '' },
      drawnFont(),
    ]),
  ],
});

/**
 * The shared value axis block appears twice. The spread comes first, so that the title and key of
 * each side replace its own.
 */
export const comparisonSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      {
        key: 'extensions',
        children: [
          layoutBlock(),
          { ...valueAxisBlock(), title: 'zuozhou', key: 'leftAxis' },
          { ...valueAxisBlock(), title: 'youzhou', key: 'rightAxis' },
          namesBlock(),
          barStyleBlock(),
          seriesColoursBlock(),
          labelsBlock(),
          dataLimitBlock(),
        ],
      },
    ],
    dataConfig: productSample(),
  });
