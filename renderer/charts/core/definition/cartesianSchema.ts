import type { DataBinding } from '../../contracts';
import type { Block } from './Block';
import { categoryAxisBlock, valueAxisBlock } from './blocks/axes';
import { gridBlock } from './blocks/charts';
import {
  dataLimitBlock,
  labelStyleBlock,
  referenceLinesBlock,
  seriesColoursBlock,
  seriesLabelsBlock,
} from './blocks/series';
import { buildChartConfig } from './buildChartConfig';
import type { JsonConfig, SchemaBlock } from './ChartDefinition';

interface SchemaParts {
  /** What a new chart shows. */
  dataConfig: DataBinding;
  /** Settings of the chart beside its axes, such as the legend. */
  blocks?: Block[];
  /** What only this type has among its extensions: the style of its marks. */
  extensions?: Block[];
  /** In place of a colour for each series. */
  colours?: Block;
  /** Level bars have their categories on the y axis. */
  isHorizontal?: boolean;
  /** The chart can leave out all categories after the first ones. */
  isLimitable?: boolean;
  /** The library draws some marks without any. */
  hasLabels?: boolean;
}

/** What can be edited of a chart with axes. The frame and the other tabs are those of all widgets. */
export const schemaOf = ({
  dataConfig,
  blocks = [],
  extensions = [],
  colours = seriesColoursBlock(),
  isHorizontal = false,
  isLimitable = true,
  hasLabels = true,
}: SchemaParts): JsonConfig & { chartConfig: SchemaBlock[] } =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      ...blocks,
      categoryAxisBlock(isHorizontal ? 'yAxis' : 'xAxis'),
      valueAxisBlock(isHorizontal ? 'xAxis' : 'yAxis'),
      gridBlock(),
      {
        key: 'extensions',
        children: [
          ...extensions,
          colours,
          ...(hasLabels ? [labelStyleBlock(), seriesLabelsBlock()] : []),
          referenceLinesBlock({ isHorizontal }),
          ...(isLimitable ? [dataLimitBlock()] : []),
        ],
      },
    ],
    dataConfig,
  });
