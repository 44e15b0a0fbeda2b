/*
 * Describes the settings form of the word cloud and its sample of six products with their sales.
 * The keys under wordStyle are the ones that Wordcloud reads when it fills the series.
 */
import { legendBlock } from '../../core/definition/blocks/legend';
import { colour, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { SALES, sampleOf } from '../../core/definition/sample';

/**
 * The sizes 14 and 48 are the form's defaults; a record that holds none gets the sizeRange of
 * wordcloudOption, 12 to 60 unless the theme has its own. The two ranges overlap, so a minimum of
 * 50 with a maximum of 20 can be chosen, and Wordcloud then draws all words at 50.
 */
export const wordcloudSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      legendBlock(),
      {
        key: 'extensions',
        children: [
          {
            title: 'wenziyangshi',
            key: 'wordStyle',
            children: [
              size('zuixiaozihao', 'minSize', [6, 60], 14),
              size('zuidazihao', 'maxSize', [12, 120], 48),
              { title: 'xuanzhuan', key: 'rotates', widget: 'switch', default: false },
              {
                title: 'chunse',
                key: 'onlyColor',
                widget: 'switch',
                default: false,
                children: [{ ...colour('yanse', 'color'), show: true }],
              },
            ],
          },
        ],
      },
    ],
    dataConfig: sampleOf(
      { xiaoshoue: SALES },
      {
        dimension: 'chanpin',
        members: ['dianshi', 'kongtiao', 'bingxiang', 'bangongyongpin', 'bangongjiaju', 'dianzishebei'],
      },
    ),
  });
