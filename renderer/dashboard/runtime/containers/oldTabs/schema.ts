/*
 * Describes the settings that an author can edit for the older tabs: the list of tabs, where the
 * strip stands, and its size, font and colours. The keys are those under which the widget reads
 * the saved record.
 */
import { choice, colour, font, pixels } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';

/**
 * These four numbers are stored in dashboards and looked up again when the strip is styled, so
 * they have to match the directions there.
 */
const ABOVE = 1;
const BELOW = 2;
const LEFT = 3;
const RIGHT = 4;

/**
 * A function, so each call builds its own config. Height is offered only for a strip above or
 * below, width only for one at a side, just as the styling uses them.
 */
export const tabsSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      { title: 'yeqian', key: 'tabConfig', children: [{ key: 'content', widget: 'tabPages', default: [] }] },
      {
        title: 'yeqianyangshi',
        key: 'tabStyle',
        children: [
          {
            ...choice('weizhi', 'style', [
              { name: 'shang', value: ABOVE },
              { name: 'xia', value: BELOW },
              { name: 'zuo', value: LEFT },
              { name: 'you', value: RIGHT },
            ]),
            children: [
              { ...pixels('gaodu', 'height', [20, 80], 23), show: [ABOVE, BELOW] },
              { ...pixels('kuandu', 'width', [40, 240], 70), show: [LEFT, RIGHT] },
            ],
          },
          font(),
          colour('beijingyanse', 'backgroundColor'),
          colour('xuanzhongwenziyanse', 'activeColor'),
          colour('xuanzhongbeijingyanse', 'activeBackgroundColor'),
        ],
      },
    ],
    containerMixins: ['base', 'title'],
    dynamicMixins: ['carousel'],
    eventMixins: [],
  });
