/*
 * Builds the settings of the clustered horizontal bars from shared blocks: two sample measures, a
 * legend, and the bar style as an extension, with the horizontal flag set.
 */
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const clusteredYBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions: [barStyleBlock()],
    isHorizontal: true,
  });
