/*
 * Builds the settings of what surrounds the content of a widget: its container, its title and its
 * selector bar. Each builder nests its values under a key of its own, so `grounds()` can serve
 * both `style` and `titleStyle` without their values meeting. Texts are keys until translateBlock
 * replaces them.
 */
import type { Block, Choice } from '../Block';
import { choice, colour, font, grounds, pixels, shown } from './settings';

/**
 * Shared by all calls, hence readonly; frameBlock spreads it into a new array, though the entries
 * themselves stay the same objects.
 */
const LINES: readonly Choice[] = [
  { name: 'shixian', value: 'solid' },
  { name: 'xuxian', value: 'dashed' },
  { name: 'dianxian', value: 'dotted' },
];

/**
 * The map at the end makes every setting depend on the switch, so one added to the array is hidden
 * with the rest. Offsets and spread may be negative, but blur starts at 0, since CSS allows no
 * negative blur.
 */
const shadow = (): Block => ({
  title: 'yinying',
  key: 'boxShadow',
  widget: 'switch',
  default: false,
  children: [
    pixels('shuipingpianyi', 'boxShadowOffsetX', [-50, 50], 0),
    pixels('chuizhipianyi', 'boxShadowOffsetY', [-50, 50], 0),
    pixels('mohu', 'boxShadowBlur', [0, 100], 5),
    pixels('kuozhan', 'boxShadowSpread', [-50, 50], 2),
    colour('yanse', 'boxShadowColor'),
  ].map((block) => ({ ...block, show: true })),
});

/**
 * The radius is a text with its unit, '0px', not a number.
 */
export const frameBlock = (): Block => ({
  title: 'rongqiyangshi',
  key: 'style',
  children: [
    ...grounds(),
    pixels('biankuangkuandu', 'borderWidth', [0, 20], 0),
    choice('biankuangxianxing', 'borderStyle', [...LINES]),
    colour('biankuangyanse', 'borderColor'),
    { title: 'yuanjiao', key: 'borderRadius', widget: 'radius', default: '0px' },
    pixels('neibianju', 'padding', [0, 60], 12),
    shadow(),
  ],
});

/**
 * Gives two sibling blocks, `title` for the content and `titleStyle` for the look, so a caller has
 * to spread them into its list.
 */
export const titleBlocks = (): Block[] => [
  {
    title: 'biaoti',
    key: 'title',
    children: [
      shown(false),
      { title: 'biaotineirong', key: 'text', widget: 'input', default: '' },
      choice('biaotiweizhi', 'labelPosition', [
        { name: 'shang', value: 'top' },
        { name: 'zuo', value: 'left' },
      ]),
      choice('duiqifangshi', 'textAlign', [
        { name: 'zuoduiqi', value: 'left' },
        { name: 'juzhong', value: 'center' },
        { name: 'youduiqi', value: 'right' },
      ]),
    ],
  },
  {
    title: 'biaotiyangshi',
    key: 'titleStyle',
    children: [
      pixels('gaodu', 'height', [20, 120], 36),
      font(),
      choice('zhuangshi', 'subStyle', [
        { name: 'wu', value: 'none' },
        { name: 'shutiao', value: 'bar' },
        { name: 'xiahuaxian', value: 'underline' },
        { name: 'sekuai', value: 'block' },
        { name: 'sidai', value: 'ribbon' },
        { name: 'keji', value: 'technology' },
      ]),
      ...grounds(),
    ],
  },
];

/**
 * Method 2 shows the proportion, 3 the absolute width, and 1 neither, as it needs no further
 * number.
 */
export const selectorBlock = (): Block => ({
  title: 'xuanzeqiyangshi',
  key: 'selectorStyle',
  children: [
    shown(true),
    {
      ...choice('kuandufenpei', 'method', [
        { name: 'dengkuan', value: 1 },
        { name: 'anbili', value: 2 },
        { name: 'gudingkuandu', value: 3 },
      ]),
      children: [
        { title: 'bili', key: 'proportion', widget: 'input', default: '', show: 2 },
        { title: 'kuandu', key: 'absolute', widget: 'input', default: '', show: 3 },
      ],
    },
    pixels('jianju', 'spacing', [0, 40], 8),
    pixels('gaodu', 'height', [24, 60], 32),
    font('selectorTextStyle'),
    colour('beijingyanse', 'backgroundColor'),
    colour('biankuangyanse', 'borderColor'),
  ],
});
