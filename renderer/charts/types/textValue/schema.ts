/*
 * Describes the settings form of the text value, with one sample measure of 820. The fields lie
 * under textStyle, with the gradient one level deeper in background, because draw reads them from
 * exactly these places. The position offers left and right, and the gap runs from 0 to 100.
 */
import { choice, font, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

export const textValueSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'wenziyangshi',
        key: 'textStyle',
        children: [
          font('titleTextStyle', 'biaotiyangshi'),
          font('valueTextStyle', 'shuzhiyangshi'),
          choice('biaotiweizhi', 'fontPosition', [
            { name: 'zuo', value: 'left' },
            { name: 'you', value: 'right' },
          ]),
          size('jianju', 'textMargin', [0, 100], 30),
          {
            key: 'background',
            children: [
              { title: 'jianbianbeijing', key: 'colorStops', widget: 'gradient', default: { show: false, value: '' } },
            ],
          },
        ],
      },
    ],
    dataConfig: valueSampleOf({ xiaoshoue: [820] }),
  });
