/*
 * Builds the settings form of the waterfall, whose two colour blocks end up in setSeriesColor.
 */
import type { Block, TextKey } from '../../core/definition/Block';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import { colour } from '../../core/definition/blocks/settings';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { sampleOf } from '../../core/definition/sample';

/**
 * With use switched on, start and end replace the plain colour; if one of them is cleared, the
 * other serves for both ends.
 */
const colourBlock = (title: TextKey, key: string): Block => ({
  title,
  key,
  children: [
    colour('yanse', 'color'),
    {
      key: 'gradient',
      children: [
        {
          title: 'xianxingjianbian',
          key: 'use',
          widget: 'switch',
          default: false,
          children: [
            { ...colour('qishiyanse', 'start', '#5B96F7'), show: true },
            { ...colour('jieshuyanse', 'end', '#CFE0FD'), show: true },
          ],
        },
      ],
    },
  ],
});

/**
 * The keys riseStyle and fallStyle must match the names that FallBar passes on. The sample has
 * changes of both signs, so both colours show: its running total goes 320, 500, 360, 570, 310,
 * 400.
 */
export const fallBarSchema = (): JsonConfig =>
  schemaOf({
    dataConfig: sampleOf({ lirun: [320, 180, -140, 210, -260, 90] }),
    blocks: [legendBlock()],
    extensions: [barStyleBlock(), colourBlock('zhengzhi', 'riseStyle')],
    colours: colourBlock('fuzhi', 'fallStyle'),
  });
