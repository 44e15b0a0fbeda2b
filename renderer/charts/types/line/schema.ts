/*
 * Adds to the shared cartesian form what a line chart needs: a legend, settings for its lines, and
 * a right axis. The sample has two measures, so more than one line can be shown.
 */
import { rightAxisBlock } from '../../core/definition/blocks/axes';
import { legendBlock } from '../../core/definition/blocks/legend';
import { seriesLinesBlock } from '../../core/definition/blocks/series';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const lineSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions: [seriesLinesBlock(), rightAxisBlock({ placesSeries: true })],
  });
