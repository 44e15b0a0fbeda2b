/*
 * Describes the settings panel of the box plot and the sample it shows before real data is bound.
 * The nesting of the keys is the contract with the code that draws: the axis code reads
 * `extensions.chartBase`, `extensions.category` and `extensions.value` by these very names, so a
 * key renamed here silently loses its effect there. The samples give each of three months 24
 * values. In the first, 23 lie between 60 and 109 and the last is 190, far enough out to be drawn
 * as an outlier with the default whiskers.
 */
import type { Block } from '../../core/definition/Block';
import { dataLimitBlock } from '../../core/definition/blocks/series';
import { choice, drawnFont, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { tableSample } from '../shared/tableSample';

/**
 * Called once for categories and once for values, so each section owns its blocks and the value
 * axis can add its number format without touching the other. The keys are those of the library's
 * axis options, since the settings are merged straight into an axis.
 */
const axis = (): Block[] => [
  { title: 'mingcheng', key: 'name', widget: 'input', default: '' },
  {
    title: 'biaoqian',
    key: 'axisLabel',
    children: [shown(true), size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0), drawnFont()],
  },
  { title: 'zhouxian', key: 'axisLine', children: [shown(true)] },
  { title: 'wanggexian', key: 'splitLine', children: [shown(true)] },
];

/** Values by month, with one far from the others. */
const samples = () =>
  [0, 1, 2].flatMap((month) =>
    Array.from({ length: 24 }, (_, place) => [
      `${month + 1}`,
      place === 23 ? 190 + month * 20 : 60 + month * 15 + ((place * 37) % 50),
    ]),
  );

/**
 * The default 1.5 for `boundIQR` equals the fallback of `prepareBoxplotData`, so a chart without
 * the setting looks the same; "none" draws whiskers to the ends. `decimal` starts as null and not
 * as 0, because `numberFormat` gives a chosen 0 a code of its own.
 */
export const boxPlotSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        key: 'extensions',
        children: [
          {
            title: 'jichushezhi',
            key: 'chartBase',
            children: [
              choice('fangxiang', 'shapeDirection', [
                { name: 'zongxiang', value: 'vertical' },
                { name: 'hengxiang', value: 'horizontal' },
              ]),
              choice(
                'xuxianchangdu',
                'boundIQR',
                [
                  { name: 'yidianwubei', value: 1.5 },
                  { name: 'sanbei', value: 3 },
                  { name: 'daojizhi', value: 'none' },
                ],
                1.5,
              ),
              {
                key: 'grid',
                children: [
                  size('shangbianju', 'top', [0, 200], 40),
                  size('xiabianju', 'bottom', [0, 200], 12),
                  size('zuobianju', 'left', [0, 200], 16),
                  size('youbianju', 'right', [0, 200], 20),
                ],
              },
            ],
          },
          { title: 'leimuzhou', key: 'category', children: axis() },
          {
            title: 'shuzhizhou',
            key: 'value',
            children: [
              ...axis(),
              {
                key: 'FormatObj',
                children: [
                  {
                    key: 'dataFormat',
                    children: [
                      choice('danwei', 'scale', [
                        { name: 'wu', value: '' },
                        { name: 'qian', value: 'thousand' },
                        { name: 'wan', value: 'tenThousand' },
                        { name: 'baiwan', value: 'million' },
                        { name: 'yi2', value: 'hundredMillion' },
                        { name: 'baifenbi', value: 'percent' },
                      ]),
                      size('xiaoshuweishu', 'decimal', [0, 6], null),
                    ],
                  },
                ],
              },
            ],
          },
          dataLimitBlock(),
        ],
      },
    ],
    dataConfig: tableSample(['yuefen'], 'xiaoshoue', samples()),
  });
