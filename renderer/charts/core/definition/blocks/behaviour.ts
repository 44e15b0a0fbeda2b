/*
 * Builds the settings for what a widget does rather than how it looks: refreshing, cycling
 * tooltips, and reacting to clicks and to choices made elsewhere. Titles and choice names are text
 * keys that translateBlock turns into texts later, while a nested `show` names the value that the
 * block above must have. The constant tables are turned into new arrays on each call, so no two
 * blocks share a list of options. Defaults are not translated later, which is why responseBlock
 * calls chartshow.t itself for its prompt.
 */
import { chartshow } from '../../base/chartshow';
import type { Block, Choice, TextKey } from '../Block';
import { choice, number } from './settings';

/**
 * Hours 0 to 23, so the entry at index 9 is named "9:00" and has the value 9. The cast is needed
 * because a Choice accepts only known text keys; translateBlock still passes these names through
 * chartshow.t like the others.
 */
const HOURS: readonly Choice[] = Array.from({ length: 24 }, (_, hour) => ({
  // A time of day is the same in every language.
  name: `${hour}:00` as TextKey,
  value: hour,
}));

/**
 * Pairs of a text key and the value of the choice; refreshBlock offers them in this order.
 */
const EASINGS: readonly [TextKey, string][] = [
  ['yunsu', 'linear'],
  ['xiankuaihouman', 'cubicOut'],
  ['xianmanhoukuai', 'cubicIn'],
  ['tanxing', 'elasticOut'],
];

/**
 * Both switches have the key `open`, kept apart by the groups around them: `autoRefresh.open` and
 * `animation.open` below it. With the default type 2 the interval shows, and with type 1 the list
 * of hours, which starts with hour 0 ticked. The animation group has no value of its own, so the
 * condition stands on the switch inside it. In the spread blocks `show` comes last, so that it
 * wins over anything the helper sets.
 */
export const refreshBlock = (): Block => ({
  title: 'zidongshuaxin',
  key: 'autoRefresh',
  children: [
    {
      title: 'qiyong',
      key: 'open',
      widget: 'switch',
      default: false,
      children: [
        {
          title: 'shuaxinfangshi',
          key: 'type',
          widget: 'radio',
          default: 2,
          show: true,
          option: [
            { name: 'anjiange', value: 2 },
            { name: 'anzhengdian', value: 1 },
          ],
          children: [
            { ...number('jiangemiao', 'interval', 10), show: 2 },
            { title: 'shijian', key: 'time', widget: 'checkboxes', default: [0], option: [...HOURS], show: 1 },
          ],
        },
        {
          key: 'animation',
          children: [
            {
              title: 'shuaxindonghua',
              key: 'open',
              widget: 'switch',
              default: false,
              show: true,
              children: [
                { ...number('shichanghaomiao', 'duration', 1000), show: true },
                {
                  ...choice(
                    'huandong',
                    'easing',
                    EASINGS.map(([name, value]) => ({ name, value })),
                  ),
                  show: true,
                },
              ],
            },
          ],
        },
      ],
    },
  ],
});

/**
 * Intervals in milliseconds. Rounding 1800 to 2000 would leave saved records that hold 1800
 * without a matching choice.
 */
const SPEEDS: readonly [TextKey, number][] = [
  ['yimiao', 1000],
  ['banmiao', 500],
  ['yidianwumiao', 1500],
  // Saved records have this value under this name.
  ['liangmiao', 1800],
  ['sanmiao', 3000],
];

/** The tooltips of the marks, one after another. */
export const carouselBlock = (): Block => ({
  title: 'kongjianzhanshidonghua',
  key: 'interactions',
  children: [
    {
      key: 'tooltipCarousel',
      children: [
        {
          title: 'lunbo',
          key: 'open',
          widget: 'switch',
          default: false,
          children: [
            {
              ...choice(
                'donghuasudu',
                'interval',
                SPEEDS.map(([name, value]) => ({ name, value })),
              ),
              show: true,
            },
            { title: 'chufaliandong', key: 'triggerLinkage', widget: 'switch', default: false, show: true },
          ],
        },
      ],
    },
  ],
});

/**
 * `positions` and `eventTypes` are among the lists that translateBlock walks, so their names get
 * translated; a list under a new field name would keep its bare keys unless it is added there too.
 */
export const clickBlock = (): Block => ({
  title: 'dianjishijian',
  key: 'clickEvent',
  children: [
    {
      title: 'dianjishijian',
      key: 'events',
      widget: 'eventEditor',
      default: [],
      positions: [{ name: 'tuxingquyu', value: 1 }],
      eventTypes: [
        { name: 'liandong', value: 1 },
        { name: 'zuanqu', value: 2 },
        { name: 'chuantou', value: 3 },
      ],
    },
  ],
});

/** How a widget answers a choice in another one. */
export const responseBlock = (): Block => ({
  title: 'xiangyingshijian',
  key: 'responseEvent',
  children: [
    {
      title: 'canyuliandong',
      key: 'linkage_open',
      widget: 'switch',
      default: true,
      children: [
        {
          ...choice('wuliandongzhishi', 'linkage_errorType', [
            { name: 'baochishangcijieguo', value: 1 },
            { name: 'xianshitishi', value: 2 },
          ]),
          show: true,
          children: [
            {
              title: 'tishiwenzi',
              key: 'linkage_promptText',
              widget: 'input',
              default: chartshow.t('wuciliandongzhi'),
              show: 2,
            },
          ],
        },
      ],
    },
  ],
});

/**
 * The group and its control share a title but not a key: the list stands at `toolbarEvent.toolbar`
 * and starts empty.
 */
export const toolbarBlock = (): Block => ({
  title: 'gongjulan',
  key: 'toolbarEvent',
  children: [{ title: 'gongjulan', key: 'toolbar', widget: 'toolbar', default: [] }],
});

/**
 * The value stands at `filterControl.filterScope`, an empty list until an author sets it.
 */
export const filterScopeBlock = (): Block => ({
  title: 'guolvkongzhi',
  key: 'filterControl',
  children: [{ title: 'kongzhifanwei', key: 'filterScope', widget: 'filterScope', default: [] }],
});
