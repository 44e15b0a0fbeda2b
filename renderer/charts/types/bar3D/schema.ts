/*
 * Lists the settings of solid bars: a legend and a style block with stacking, width and gap.
 */
import type { Block } from '../../core/definition/Block';
import { legendBlock } from '../../core/definition/blocks/legend';
import { size } from '../../core/definition/blocks/settings';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, SALES, sampleOf } from '../../core/definition/sample';

/**
 * refreshRenderItems reads these keys from `extensions.chartStyle`, so they change together, as
 * does the gap of 30, its fallback there. While the width is null, the gap decides it.
 */
const solidBlock = (): Block => ({
  title: 'zhutiyangshi',
  key: 'chartStyle',
  children: [
    { title: 'duidie', key: 'stack', widget: 'switch', default: false },
    size('zhukuan', 'barWidth', [1, 100], null),
    size('jianju', 'barCategoryGap', [0, 90], 30),
  ],
});

export const bar3DSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ xiaoshoue: SALES, chengben: COSTS }),
    blocks: [legendBlock()],
    extensions: [solidBlock()],
  });
