import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { SALES, sampleOf } from '../../core/definition/sample';

export const yBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES }),
    blocks: [legendBlock()],
    extensions: [barStyleBlock()],
    isHorizontal: true,
  });
