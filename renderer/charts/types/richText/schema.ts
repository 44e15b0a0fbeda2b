/*
 * Describes a settings form with one group and one rich-text field, stored as txt and empty at
 * first.
 */
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';

export const richTextSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'neirong',
        key: 'chartBasic',
        children: [{ title: 'wenben', key: 'txt', widget: 'richContent', default: '' }],
      },
    ],
  });
