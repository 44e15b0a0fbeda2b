import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { sampleOf } from '../../core/definition/sample';

export const yBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf(
      { xiaoshoue: [1330, 1134, 820] },
      { dimension: 'chanpin', members: ['bangongyongpin', 'bangongjiaju', 'dianzishebei'] },
    ),
    blocks: [legendBlock()],
    extensions: [barStyleBlock()],
    isHorizontal: true,
  });
