/*
 * Puts together the settings that the bar charts offer, with sample data to draw before there are
 * rows. The plain schema has two sample measures and a legend, the one for bars coloured by value
 * a single measure and no legend.
 */
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { valueColoursBlock } from '../../core/definition/blocks/series';
import { setByPath } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

export const barSchema = (isLimitable = true): JsonConfig =>
  schemaOf({
    isLimitable,
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions: [barStyleBlock()],
  });

/** A new chart of one measure shows no labels of the value axis. */
export function standardBarSchema(): JsonConfig {
  const schema = schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES }),
    extensions: [barStyleBlock()],
    colours: valueColoursBlock(),
  });
  // The path starts at an object with `children`, hence the wrapper. The write lands in the schema
  // itself, which is then returned.
  setByPath({ children: schema.chartConfig }, ['yAxis', 'axisLabel', 'show', 'default'], false);
  return schema;
}
