/*
 * Offers the tooltip settings and a sample with two measures, the fewest that the chart takes.
 */
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const parallelSchema = (): JsonConfig =>
  buildChartConfig({ mixins: ['tooltip'], dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }) });
