/*
 * Puts together the settings and the sample data of the chart of bars and lines, for upright or
 * horizontal bars. The chart's definitions hold the function itself, so the schema is built only
 * when it is called.
 */
import { rightAxisBlock } from '../../core/definition/blocks/axes';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { seriesMixBlock } from '../../core/definition/blocks/series';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const mixedSchema = (isHorizontal = false): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions: [barStyleBlock(), seriesMixBlock(), rightAxisBlock({ placesSeries: true })],
    isHorizontal,
  });
