/*
 * Builds the settings form of the counter. Its five sections have the keys that readFlipSettings
 * merges over the defaults of flipSettings, so a section renamed here would no longer reach the
 * widget.
 */
import type { Block, TextKey } from '../../core/definition/Block';
import { choice, colour, font, number, pixels, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

/**
 * The order is only that of the fields in the form; the widget reads the widths by key and puts
 * them in CSS order itself.
 */
const SIDES: readonly [TextKey, string][] = [
  ['shang', 'top'],
  ['xia', 'bottom'],
  ['zuo', 'left'],
  ['you', 'right'],
];

/**
 * Serves both the text before the number and the one after it, which differ in title and key
 * alone.
 */
const affix = (title: TextKey, key: string): Block => ({
  title,
  key,
  children: [
    { title: 'wenben', key: 'text', widget: 'input', default: '' },
    font(),
    pixels('neibianju', 'padding', [0, 60], 0),
  ],
});

/**
 * The border colour shows for the type border and the picture for image, while the four widths
 * stand outside that choice because both kinds of frame use them. An empty integerDigits adds no
 * zeros; a count below the number's own digits cuts nothing off.
 */
export const flipSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      affix('qianzhui', 'prefix'),
      {
        title: 'shuzi',
        key: 'number',
        children: [
          number('zhengshuweishu', 'integerDigits'),
          font(),
          colour('beijingyanse', 'backgroundColor'),
          pixels('neibianju', 'padding', [0, 60], 0),
          pixels('zuobianju', 'marginLeft', [0, 60], 0),
          pixels('youbianju', 'marginRight', [0, 60], 0),
        ],
      },
      {
        title: 'shuzibiankuang',
        key: 'numberBorder',
        children: [
          {
            ...choice('leixing', 'type', [
              { name: 'xian', value: 'border' },
              { name: 'tupian', value: 'image' },
            ]),
            children: [
              { ...colour('biankuangyanse', 'borderColor'), show: 'border' },
              { title: 'tupian', key: 'imageUrl', widget: 'picture', default: '', show: 'image' },
            ],
          },
          ...SIDES.map(([title, key]) => size(title, key, [0, 40], 0)),
        ],
      },
      {
        title: 'fengefu',
        key: 'separator',
        children: [
          { title: 'qianfenwei', key: 'thousandSeparator', widget: 'switch', default: false },
          size('xiaoshuweishu', 'decimals', [0, 6], 0),
          pixels('neibianju', 'padding', [0, 60], 0),
        ],
      },
      affix('houzhui', 'suffix'),
    ],
    dataConfig: valueSampleOf({ xiaoshoue: [820] }),
  });
