/*
 * Describes the settings form of the two-sided bar chart and its sample data. The keys are the
 * contract with the drawing code: chartStyle feeds the panel layout and bar styling, yAxisLabel
 * the names in the middle, and both sit under extensions, where the chart looks for them.
 */
import type { Block } from '../../core/definition/Block';
import { valueAxisBlock } from '../../core/definition/blocks/axes';
import { legendBlock } from '../../core/definition/blocks/legend';
import {
  dataLimitBlock,
  labelStyleBlock,
  seriesColoursBlock,
  seriesLabelsBlock,
} from '../../core/definition/blocks/series';
import { drawnFont, number, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { productSample } from '../../core/definition/sample';

/**
 * The defaults of the margins, widths and centerPosition repeat the fallbacks in
 * resolveBidirectionalLayout, so change them together. topMargin starts as null because any
 * number, even 0, would switch off the room kept for a legend above the panels.
 */
const panelsBlock = (): Block => ({
  title: 'zhutiyangshi',
  key: 'chartStyle',
  children: [
    size('shangbianju', 'topMargin', [0, 100], null),
    size('xiabianju', 'bottomMargin', [0, 100], 20),
    size('zuobianju', 'leftMargin', [0, 100], 5),
    size('youbianju', 'rightMargin', [0, 100], 5),
    size('zuocekuandu', 'leftWidth', [0, 100], 30),
    size('youcekuandu', 'rightWidth', [0, 100], 30),
    size('mingchengweizhi', 'centerPosition', [0, 100], 50),
    size('zhukuan', 'barWidth', [1, 100], null),
    { key: 'yAxis', children: [{ title: 'congxiadaoshang', key: 'inverse', widget: 'switch', default: false }] },
    { title: 'yuanjiao', key: 'customRadius', widget: 'radius', default: { useVal: true, auto: true, enable: {} } },
  ],
});

/**
 * labelLength and rotate are read by Bidirectional under these very names, so renaming a key here
 * cuts the setting off.
 */
const namesBlock = (): Block => ({
  title: 'leimuzhou',
  key: 'yAxisLabel',
  children: [
    number('biaoqianzuichangzishu', 'labelLength'),
    size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0),
    drawnFont(),
  ],
});

export const bidirectionalSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      valueAxisBlock('xAxis', false),
      {
        key: 'extensions',
        children: [
          panelsBlock(),
          namesBlock(),
          seriesColoursBlock(),
          labelStyleBlock(),
          seriesLabelsBlock(),
          dataLimitBlock(),
        ],
      },
    ],
    dataConfig: productSample(),
  });
