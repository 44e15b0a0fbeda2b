/*
 * Describes the settings form of level bars by handing the shared schema a legend, the bar styles
 * and the horizontal flag.
 */
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { productSample } from '../../core/definition/sample';

export const yBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: productSample(1),
    blocks: [legendBlock()],
    extensions: [barStyleBlock()],
    isHorizontal: true,
  });
