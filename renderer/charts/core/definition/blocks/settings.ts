import type { Block, Choice, TextKey } from '../Block';

/** Settings as they stand in many blocks. Each call gives a new one. */

export const shown = (fallback: boolean, children?: Block[]): Block => ({
  title: 'xianshi',
  key: 'show',
  widget: 'switch',
  default: fallback,
  ...(children && { children: children.map((child) => ({ show: true, ...child })) }),
});

/** A colour. Without one of its own it follows the theme, and can do so again after an author has chosen another. */
export const colour = (title: TextKey, key: string, own?: string): Block => ({
  title,
  key,
  widget: 'colorPicker',
  ...(own === undefined ? { default: { mode: 'auto' }, allowAuto: true } : { default: own }),
});

export const font = (key = 'textStyle', title: TextKey = 'wenziyangshi'): Block => ({
  title,
  key,
  widget: 'fontStyle',
  default: {},
});

/** Of texts that are drawn with the chart: no line can stand below them. */
export const drawnFont = (...names: Parameters<typeof font>): Block => ({ ...font(...names), allowUnderline: false });

export const size = (title: TextKey, key: string, [min, max]: readonly [number, number], own: unknown): Block => ({
  title,
  key,
  widget: 'slider',
  min,
  max,
  default: own,
});

/** A size that is saved as a CSS length. */
export const pixels = (title: TextKey, key: string, range: readonly [number, number], own: number): Block => ({
  ...size(title, key, range, `${own}px`),
  styleUnit: 'px',
});

export const number = (title: TextKey, key: string, own: unknown = ''): Block => ({
  title,
  key,
  widget: 'input',
  type: 'number',
  default: own,
});

/** The first choice is the one of a new widget. */
export const choice = (title: TextKey, key: string, option: Choice[], own = option[0]?.value): Block => ({
  title,
  key,
  widget: 'select',
  default: own,
  option,
});

/** Each name with what is saved for it. */
export const choices = (...entries: [name: TextKey, value: unknown][]): Choice[] =>
  entries.map(([name, value]) => ({ name, value }));

const CONTENTS = choices(
  ['mingcheng', 1],
  ['mingchengyushuzhi', 2],
  ['mingchengyuzhanbi', 3],
  ['mingchengshuzhiyuzhanbi', 4],
);

/** What a text says of a mark: its name, its value, its share. */
export const contents = (title: TextKey, key: string): Block => choice(title, key, CONTENTS);

const UNITS = choices(['wu', 0], ['qian', 1], ['wan', 2], ['baiwan', 3], ['yi2', 4], ['baifenbi', 5]);
const PLACES = choices(['moren', 0], ['lingwei', 5], ['yiwei', 1], ['liangwei', 2], ['sanwei', 3]);

/** How the numbers of an axis are written. */
export const axisNumberFormat = (): Block => ({
  key: 'formatter',
  children: [choice('danwei', 'Magnification', UNITS), choice('xiaoshuweishu', 'decimalPoint', PLACES)],
});

/** What `getImageStyle` takes for nothing, too. */
export const WHOLE_PICTURE = 4;

const FILLS = choices(['lashen', 1], ['pingpu', 2], ['fugai', 3], ['wanzheng', WHOLE_PICTURE]);

/** How a picture fills its box, by number. */
export const pictureFill = (key: string): Block => choice('tupiantianchong', key, FILLS);

export const BACKGROUND_SIZES: readonly Choice[] = [
  { name: 'wanzheng', value: 'contain' },
  { name: 'fugai', value: 'cover' },
  { name: 'lashen', value: '100% 100%' },
  { name: 'pingpu', value: 'auto' },
];

/** What lies behind a part of the frame: a gradient over a picture over a colour. */
export const grounds = (): Block[] => [
  colour('beijingyanse', 'backgroundColor'),
  { title: 'jianbianbeijing', key: 'background', widget: 'gradient', default: { show: false, value: '' } },
  { title: 'beijingtupian', key: 'backgroundImage', widget: 'builtInPicture', default: '' },
  choice('tupiantianchong', 'backgroundSize', [...BACKGROUND_SIZES]),
];
