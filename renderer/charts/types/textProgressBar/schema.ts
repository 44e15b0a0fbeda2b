/*
 * Describes the settings form of the text progress bar and its sample data. Small builders make
 * the blocks for the icon, the two values and the bar, and the last function joins them in the
 * order in which the widget shows its pieces. The keys have to equal those of the settings record,
 * since the drawing code reads the author's choices under these names.
 */
import type { Block, TextKey } from '../../core/definition/Block';
import { choice, colour, font, number, size } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';

const MARGINS: readonly [TextKey, string][] = [
  ['shangbianju', 'marginTop'],
  ['youbianju', 'marginRight'],
  ['xiabianju', 'marginBottom'],
  ['zuobianju', 'marginLeft'],
];

/**
 * A switch with the fields that belong to it. The child is spread last, so a child with its own
 * condition keeps it and the others get true.
 */
const onOff = (title: TextKey, key: string, own: boolean, children: Block[] = []): Block => ({
  title,
  key,
  widget: 'switch',
  default: own,
  children: children.map((child) => ({ show: true, ...child })),
});

/**
 * Each field below the type names in show the value of the choice it belongs to: 2 for the icon
 * with its colour and size, 1 for the upload, 3 for the address. A new choice needs a number of
 * its own here and a case in iconPart.
 */
const icon = (): Block => ({
  title: 'tubiao',
  key: 'imageStyle',
  children: [
    onOff('xianshi', 'textIsShow', false, [
      number('kuandu', 'imageBoxWeight', 30),
      {
        ...choice(
          'leixing',
          'imageType',
          [
            { name: 'tubiao', value: 2 },
            { name: 'beijingtupian', value: 1 },
            { name: 'tupiandizhi', value: 3 },
          ],
          2,
        ),
        children: [
          { title: 'tubiao', key: 'imageIcon', widget: 'icon', default: 'fa-address-book', show: 2 },
          { ...colour('yanse', 'imageIconColor'), show: 2 },
          { ...number('daxiao', 'imageIconSize', 30), show: 2 },
          { title: 'beijingtupian', key: 'imageUpload', widget: 'picture', default: '', show: 1 },
          { title: 'tupiandizhi', key: 'imageUrl', widget: 'input', default: '', show: 3 },
        ],
      },
    ]),
  ],
});

/**
 * The name is built into three keys: 'Main' gives showMainValue, progressMainValueStyle and
 * mainValueMargin. Its capital matters, as the margin alone uses it in lower case.
 */
const value = (title: TextKey, key: string, name: 'Main' | 'Vice'): Block => ({
  title,
  key,
  children: [
    onOff('xianshi', `show${name}Value`, false, [
      font(`progress${name}ValueStyle`),
      size('jianju', `${name.toLowerCase()}ValueMargin`, [0, 5], 1),
    ]),
  ],
});

/**
 * The number of decimals hangs below the switch for the percentage, though draw passes it on in
 * both cases.
 */
const bar = (): Block => ({
  title: 'jindutiaoyangshi',
  key: 'progressBarStyle',
  children: [
    number('gaodu', 'progressBarHeight', 20),
    number('yuanjiao', 'progressBarRadius', 20),
    colour('yanse', 'progressBarColor'),
    { title: 'jianbianyanse', key: 'progressBarGradient', widget: 'gradient', default: { show: false, value: '' } },
    onOff('xianshibaifenbi', 'BarPercent', true, [size('xiaoshuweishu', 'decimal', [0, 6], 2)]),
    font('progressValueStyle'),
  ],
});

/**
 * The sample sets 820 against 1000, the value first and the target second, as draw reads them: a
 * share of 82 percent.
 */
export const textProgressSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'neibianju',
        key: 'borderBoxStyle',
        children: MARGINS.map(([title, key]) => size(title, key, [0, 100], 10)),
      },
      icon(),
      value('zhushuzhi', 'mainValue', 'Main'),
      bar(),
      value('fushuzhi', 'viceValue', 'Vice'),
    ],
    dataConfig: valueSampleOf({ xiaoshoue: [820], mubiaozhi: [1000] }),
  });
