/*
 * Builds the setting blocks for maps: the look of regions, the colour scale, and the start with
 * its limits. Their keys are a contract with the code that reads the settings: `styleRegions`
 * looks up `custom`, `highlight` and `shadow`, and the values of `levelBottom` and `levelTop` are
 * the numbers that the functions in `regions.ts` compare. Renaming a key or changing a value here
 * needs the same change there.
 */
import type { Block } from '../../core/definition/Block';
import { choice, colour, drawnFont, shown, size } from '../../core/definition/blocks/settings';

/**
 * Shared by the plain and the highlighted look, as `styleRegions` reads the same two keys from
 * both. It skips a width of 0, so the width of the style below then stays.
 */
const border = (width: number): Block[] => [
  colour('biankuangyanse', 'borderColor'),
  size('biankuangkuandu', 'borderWidth', [0, 10], width),
];

/** How the regions of a map look. On some maps they are the ground, and have no values. */
export const regionBlocks = ({ showsNames = true, hasValues = true, borderWidth = 1 } = {}): Block[] => [
  {
    title: 'quyuyangshi',
    key: 'custom',
    children: [
      colour('quyuyanse', 'areaColor'),
      ...border(borderWidth),
      { ...shown(showsNames), title: 'xianshimingcheng', key: 'showText' },
      ...(hasValues ? [{ ...shown(false), title: 'xianshishuzhi' as const, key: 'showNum' }] : []),
      { ...shown(false), title: 'gudingditu', key: 'roam' },
      drawnFont(),
    ],
  },
  {
    title: 'xuanzhongyangshi',
    key: 'highlight',
    children: [
      colour('quyuyanse', 'AreaColor'),
      ...border(1),
      { ...shown(true), title: 'xianshimingcheng', key: 'showText' },
      drawnFont(),
    ],
  },
  {
    title: 'yinying',
    key: 'shadow',
    children: [
      colour('yinyingyanse', 'shadowColor'),
      size('mohu', 'shadowBlur', [0, 50], 0),
      size('shuipingpianyi', 'shadowOffsetX', [-30, 30], 0),
      size('chuizhipianyi', 'shadowOffsetY', [-30, 30], 0),
    ],
  },
];

/**
 * The switch is used just as `shown` returns it; in `regionBlocks`, a title and key spread after
 * it win over its own.
 */
export const scaleBlock = (): Block => ({ title: 'sejie', key: 'visualMap', children: [shown(false)] });

/** Where a map of administrative regions starts, and how far readers can go from there. */
export const startBlock = (type: 'province' | 'country'): Block => ({
  title: 'qishiquyu',
  key: 'chartBasic',
  children: [
    { title: 'qishiquyu', key: 'region', widget: 'region', type, default: [] },
    choice('xiazuanfanwei', 'levelBottom', [
      { name: 'buxian', value: 3 },
      { name: 'quanguodaosheng', value: 1 },
      { name: 'shengdaoshi', value: 2 },
    ]),
    choice('fanhuifanwei', 'levelTop', [
      { name: 'buxian', value: 3 },
      { name: 'fanhuidaoquanguo', value: 2 },
      { name: 'fanhuidaoshi', value: 1 },
      { name: 'bufanhui', value: 0 },
    ]),
  ],
});
