/*
 * Builds the settings forms of the two event charts, one laid out horizontally and one vertically.
 * Both wrap their blocks in the key extensions, share the symbol block and the sample, and differ
 * in how labels are set: the horizontal form has a place and margin plus two text lines, the
 * vertical one a distance and a rich text column. Each call makes fresh blocks, so that neither
 * form holds parts of the other.
 */
import type { Block, Choice, TextKey } from '../../core/definition/Block';
import { choice, colour, drawnFont, shown, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { SALES, sampleOf } from '../../core/definition/sample';

/**
 * The codes 1 to 6 are the keys of SYMBOL_MAP in option.ts, so a code added here needs an entry
 * there too. The empty value has no entry in that map.
 */
const SYMBOLS: readonly Choice[] = [
  { name: 'yuanxing', value: '' },
  { name: 'kongxinyuan', value: 1 },
  { name: 'fangxing', value: 2 },
  { name: 'yuanjiaofangxing', value: 3 },
  { name: 'lingxing', value: 4 },
  { name: 'tuding', value: 5 },
  { name: 'jiantou', value: 6 },
];

/**
 * The size of 15 repeats symbolSize in the chart options, so that form and chart start out alike;
 * change both together. SYMBOLS is spread because it is readonly and shared.
 */
const symbols = (): Block => ({
  title: 'dianyangshi',
  key: 'symbolStyle',
  children: [choice('xingzhuang', 'symbol', [...SYMBOLS]), size('dandaxiao', 'symbolSize', [4, 60], 15)],
});

const lines = (title: TextKey, key: string): Block => ({
  title,
  key,
  children: [shown(true, [drawnFont(), size('jianju', 'distance', [0, 40], 0)])],
});

const sample = () => sampleOf({ xiaoshoue: SALES.slice(0, 5) });

/**
 * The entries with show: true belong to the switch above them and apply while it is on.
 */
export const horizontalSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        key: 'extensions',
        children: [
          {
            title: 'biaoqian',
            key: 'AxisText',
            children: [
              {
                title: 'xianshi',
                key: 'label__show',
                widget: 'switch',
                default: true,
                children: [
                  {
                    ...choice('weizhi', 'type', [
                      { name: 'shangxiajiaoti', value: 'alternate' },
                      { name: 'shang', value: 'top' },
                      { name: 'xia', value: 'bottom' },
                    ]),
                    show: true,
                  },
                  { ...size('juli', 'marginTop', [0, 150], 30), show: true },
                ],
              },
            ],
          },
          lines('mingcheng', 'dimension'),
          lines('shuzhi', 'bolder'),
          symbols(),
        ],
      },
    ],
    dataConfig: sample(),
  });

/**
 * Blocks without a title only add a level to the key path, so the text colour ends up under
 * eventLabel, rich, columns.
 */
export const verticalSchema = (): JsonConfig =>
  buildChartConfig({
    mixins: ['tooltip'],
    chartConfig: [
      {
        key: 'extensions',
        children: [
          {
            title: 'biaoqian',
            key: 'eventLabel',
            children: [
              shown(true, [
                size('juli', 'distance', [0, 100], 15),
                {
                  key: 'rich',
                  children: [
                    {
                      key: 'columns',
                      children: [colour('beijingyanse', 'backgroundColor', 'rgba(255,255,255,0)'), drawnFont()],
                    },
                  ],
                },
              ]),
            ],
          },
          symbols(),
        ],
      },
    ],
    dataConfig: sample(),
  });
