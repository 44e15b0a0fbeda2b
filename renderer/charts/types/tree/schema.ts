/*
 * Lets an author set the tooltip and the style of the names, and takes its sample rows from
 * regionSample.
 */
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { nameStyleBlock } from '../shared/markLabels';
import { regionSample } from '../shared/regionSample';

export const treeSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [{ key: 'extensions', children: [nameStyleBlock()] }],
    dataConfig: regionSample(),
  });
