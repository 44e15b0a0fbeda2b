/*
 * Describes the settings form of a web page: its address, how it opens, its scrollbars and its
 * sandbox, all under the key "web" that WebPage reads. The first choice of each list equals the
 * default in DEFAULT_WEB_CONFIG. "window" and "open" are compared letter for letter where they are
 * used.
 */
import { choice } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';

export const webPageSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'wangye',
        key: 'web',
        children: [
          { title: 'lianjiedizhi', key: 'url', widget: 'input', type: 'url', default: '' },
          choice('dakaifangshi', 'openMode', [
            { name: 'qianru', value: 'embed' },
            { name: 'xinchuangkou', value: 'window' },
          ]),
          choice('gundongtiao', 'scrolling', [
            { name: 'zidong', value: 'auto' },
            { name: 'xianshi', value: 'yes' },
            { name: 'yincang', value: 'no' },
          ]),
          choice('anquanjibie', 'sandboxMode', [
            { name: 'anquan', value: 'safe' },
            { name: 'kaifang', value: 'open' },
          ]),
        ],
      },
    ],
  });
