/*
 * Builds the settings of the three selectors from shared parts: a block for the titles of the
 * fields and one for the choices. Each selector passes in its own width methods, spacing and extra
 * blocks. The saved keys are what Selector, shareRoom and groupWidths read, so both sides must
 * change together.
 */
import type { Block, Choice, TextKey } from '../../../../charts/core/definition/Block';
import { choice, colour, font, pixels } from '../../../../charts/core/definition/blocks/settings';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { text, toggle, widgetSchema } from '../base/schema';

const alignment = (): Block =>
  choice('duiqifangshi', 'textAlign', [
    { name: 'zuoduiqi', value: 'left' },
    { name: 'juzhong', value: 'center' },
    { name: 'youduiqi', value: 'right' },
  ]);

const titles = (...sizes: Block[]): Block => ({
  title: 'ziduanbiaoti',
  key: 'selectorTitle',
  children: [toggle('xianshi', 'showTitle', [], true), ...sizes, alignment(), font('titleTextStyle')],
});

interface Style {
  widths: Choice[];
  more?: Block[];
  spacing: number;
}

/**
 * Finds the number behind a width method by its name, because the same method has different
 * numbers: a fixed width is 3 for drop-downs and panels but 1 for radio buttons.
 */
const valueNamed = (choices: readonly Choice[], wanted: TextKey) => choices.find(({ name }) => name === wanted)?.value;

/**
 * The proportion field is added only where the widths include 'anbili'; without that check it
 * would have no value to be shown for.
 */
const controls = ({ widths, more = [], spacing }: Style): Block => ({
  title: 'xuanzeqiyangshi',
  key: 'selectorControlStyle',
  children: [
    {
      ...choice('kuandufenpei', 'methodControl', widths),
      children: [
        { ...text('kuandu', 'absolute'), show: valueNamed(widths, 'gudingkuandu') },
        ...(valueNamed(widths, 'anbili')
          ? [{ ...text('bili', 'proportion'), show: valueNamed(widths, 'anbili') }]
          : []),
      ],
    },
    pixels('jianju', 'selectorSpacing', [0, 40], spacing),
    font('selectorTextStyle'),
    ...more,
  ],
});

const frame = (): Block[] => [
  colour('beijingyanse', 'bgColor'),
  pixels('biankuangkuandu', 'borderWidth', [0, 10], 1),
  colour('biankuangyanse', 'borderColor'),
];

/**
 * The blocks are built once, at load; each call of the returned function makes a new config around
 * them.
 */
const schema =
  (...chartConfig: Block[]) =>
  (): JsonConfig =>
    widgetSchema({ chartConfig, hasData: true });

export const dropdownSelectorSchema = schema(
  titles(pixels('gaodu', 'titleHeight', [16, 60], 20), pixels('jianju', 'titleRight', [0, 40], 0)),
  controls({
    widths: [
      { name: 'dengkuan', value: 1 },
      { name: 'anbili', value: 2 },
      { name: 'gudingkuandu', value: 3 },
    ],
    spacing: 8,
    more: frame(),
  }),
);

const sideTitles = (): Block =>
  titles(pixels('kuandu', 'titleWidth', [0, 200], 60), pixels('jianju', 'titleRight', [0, 40], 0));

/**
 * These numbers must agree with EQUAL and NATURAL in PanelSelector, where whatever is neither 1
 * nor 2 is a fixed width.
 */
export const panelSelectorSchema = schema(
  sideTitles(),
  controls({
    widths: [
      { name: 'gudingkuandu', value: 3 },
      { name: 'zishiying', value: 2 },
      { name: 'dengkuan', value: 1 },
    ],
    spacing: 0,
    more: [...frame(), colour('xuanzhongwenziyanse', 'activeColor'), colour('xuanzhongbeijingyanse', 'activeBgColor')],
  }),
);

/**
 * Numbered in reverse to the panel: RadioSelector takes 1 as fixed and falls back to equal widths.
 */
export const radioSelectorSchema = schema(
  sideTitles(),
  controls({
    widths: [
      { name: 'dengkuan', value: 3 },
      { name: 'zishiying', value: 2 },
      { name: 'gudingkuandu', value: 1 },
    ],
    spacing: 0,
  }),
);
