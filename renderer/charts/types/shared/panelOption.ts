/*
 * Supplies the starting option and the settings schema of charts that consist of panels. The
 * option leaves grids and series as empty lists, and the schema offers the legend and whatever
 * extensions the caller passes.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

/** The axes come with the panels. */
export const partitionOption = (): ChartOption => ({
  tooltip: { trigger: 'axis', axisPointer: { type: 'line' }, confine: true },
  legend: { show: true, top: 0 },
  grid: [],
  xAxis: {},
  yAxis: {},
  series: [],
});

/** The panels have their places by themselves. */
export function partitionSchema(extensions: Block[] = [], isHorizontal = false): JsonConfig {
  const { chartConfig, ...schema } = schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions,
    isHorizontal,
  });
  // The grid entry is dropped because placePanels computes the margins of each panel, so a setting
  // for one grid has no place here.
  return { ...schema, chartConfig: chartConfig.filter(({ key }) => key !== 'grid') };
}
