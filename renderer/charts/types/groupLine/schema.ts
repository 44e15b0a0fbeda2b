/*
 * Builds the settings of the grouped lines, a legend block and a block for the lines, together
 * with sample data in groups.
 */
import { legendBlock } from '../../core/definition/blocks/legend';
import { seriesLinesBlock } from '../../core/definition/blocks/series';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { groupSampleOf } from '../../core/definition/sample';

export const groupLineSchema = (): JsonConfig =>
  schemaOf({ dataConfig: groupSampleOf(), blocks: [legendBlock()], extensions: [seriesLinesBlock()] });
