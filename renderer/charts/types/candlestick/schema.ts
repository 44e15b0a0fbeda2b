/*
 * Describes the settings and sample of the candlestick chart. The sample columns follow the order
 * that candles need, and six rows suffice for the five-period average.
 */
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { sampleOf } from '../../core/definition/sample';

export const candlestickSchema = (): JsonConfig =>
  schemaOf({
    blocks: [legendBlock()],
    hasLabels: false,
    dataConfig: sampleOf({
      kaipanjia: [20, 24, 23, 27, 25, 29],
      shoupanjia: [24, 23, 27, 25, 29, 32],
      zuidijia: [19, 21, 22, 24, 24, 28],
      zuigaojia: [25, 26, 28, 28, 30, 33],
    }),
  });
