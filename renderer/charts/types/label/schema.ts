/*
 * Builds the settings form of the text widget: its content, font and layout. The defaults for
 * text, link and both positions repeat those of `defaults()` in Label.ts, so change them in both
 * places or the form will differ from what an untouched label shows.
 */
import { chartshow } from '../../core/base/chartshow';
import type { Choice } from '../../core/definition/Block';
import { choice, font } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';

const HORIZONTAL: readonly Choice[] = [
  { name: 'zuoduiqi', value: 'flex-start' },
  { name: 'juzhong', value: 'center' },
  { name: 'youduiqi', value: 'flex-end' },
];
/**
 * Same values as above with another meaning: the box is a flex row, where `alignItems` works from
 * top to bottom.
 */
const VERTICAL: readonly Choice[] = [
  { name: 'shang', value: 'flex-start' },
  { name: 'zhongjian', value: 'center' },
  { name: 'xia', value: 'flex-end' },
];

export const labelSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'neirong',
        key: 'content',
        children: [
          { title: 'wenben', key: 'text', widget: 'input', default: chartshow.t('biaoti') },
          { title: 'lianjiedizhi', key: 'link', widget: 'input', type: 'url', default: '' },
        ],
      },
      font(),
      {
        title: 'buju',
        key: 'layout',
        children: [
          choice('shuipingweizhi', 'justifyContent', [...HORIZONTAL], 'center'),
          choice('chuizhiweizhi', 'alignItems', [...VERTICAL], 'center'),
        ],
      },
    ],
  });
