/*
 * Builds the descriptions of the settings for two displays: one that writes date, week and time as
 * text, and one with a dial and hands. Small helpers make the blocks that recur, and
 * buildChartConfig puts them together with a sample of data. The keys are the contract with the
 * rest: those of the text clock are the names that settings.ts merges and clockText.ts reads, so a
 * key renamed here alone would leave its setting without effect. The schemas are functions, so
 * each call builds its blocks anew.
 */
import type { Block, Choice, TextKey } from '../../../../charts/core/definition/Block';
import { choice, colour, font, number, shown, size } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { valueSampleOf } from '../../../../charts/core/definition/sample';
import { text, toggle } from '../../controls/base/schema';

/** What authors can set of the clocks. */

const sample = () => valueSampleOf({ shuzhi: [1, 2, 3, 4] });

/** Choices that stand for themselves, by the codes under which they are saved. */
const coded = (names: Readonly<Record<number, string>>): Choice[] =>
  Object.entries(names).map(([code, name]) => ({ name: name as TextKey, value: Number(code) }));

/**
 * The values must stay numbers that clockText.ts can tell apart: 0 keeps the digits, and 1 turns
 * them into Chinese numerals, so 25 is written 二十五.
 */
const numerals = (key: string): Block =>
  choice('shuzixingshi', key, [
    { name: 'alaboshuzi', value: 0 },
    { name: 'zhongwenshuzi', value: 1 },
  ]);

/**
 * For parts of the date and time that are shown from the start. getDefaultOption in settings.ts
 * holds true for the same keys, and the two should be changed together.
 */
const on = (title: TextKey, key: string): Block => toggle(title, key, [], true);

/**
 * First values stand here and again in getDefaultOption, such as 500 for delay, 3 for weekType and
 * 5 for the paddings, so a change in one place calls for the same in the other. The settings of
 * the periods use flat keys like timePeriods__isShow, the form into which flattenTimePeriods
 * brings older ones. The fixed texts have to stay under extensions, because
 * buildDataTimeRenderConfig reads them from there and not from the top level.
 */
export const dataTimeSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'buju',
        key: 'chartBasic',
        children: [
          choice('pailiefangshi', 'flexDirection', [
            { name: 'zongxiang', value: 'column' },
            { name: 'hengxiang', value: 'row' },
          ]),
          choice('duiqifangshi', 'alignItems', [
            { name: 'juzhong', value: 'center' },
            { name: 'qishi', value: 'flex-start' },
            { name: 'mowei', value: 'flex-end' },
          ]),
          number('gengxinjiange', 'delay', 500),
        ],
      },
      {
        title: 'riqi',
        key: 'date',
        children: [
          on('xianshinian', 'showYear'),
          on('xianshiyue', 'showMounth'),
          on('xianshiri', 'showDay'),
          numerals('dateNumType'),
          choice(
            'riqigeshi',
            'dateJoinMark',
            coded({ 0: '2026-01-31', 1: '2026/01/31', 2: '2026年01月31日', 3: '2026.01.31' }),
          ),
          font('dateTextStyle'),
          size('youbianju', 'rightPadding', [0, 40], 5),
        ],
      },
      {
        title: 'xingqi',
        key: 'week',
        children: [
          toggle('xianshixingqi', 'isShowWeek', [
            choice('weizhi', 'weekPosition', [
              { name: 'riqihou', value: 'dateLast' },
              { name: 'riqiqian', value: 'dateFirst' },
              { name: 'shijianhou', value: 'timeLast' },
            ]),
            choice('xingqigeshi', 'weekType', coded({ 1: '周一', 2: 'Mon', 3: '星期一', 4: 'Monday' }), 3),
            font('weekTextStyle'),
            size('zuobianju', 'leftPadding', [0, 40], 5),
          ]),
        ],
      },
      {
        title: 'shijian',
        key: 'time',
        children: [
          on('xianshishi', 'showHour'),
          on('xianshifen', 'showMinute'),
          on('xianshimiao', 'showSecond'),
          numerals('timeNumType'),
          choice('shijiangeshi', 'timeJoinMark', coded({ 0: '12:30:59', 1: '12时30分59秒' })),
          choice('xiaoshizhi', 'timeType', [
            { name: 'ershisixiaoshi', value: 24 },
            { name: 'shierxiaoshi', value: 12 },
          ]),
          toggle(
            'xianshishangxiawu',
            'timePeriods__isShow',
            [
              choice('weizhi', 'timePeriods__position', [
                { name: 'shijianqian', value: 'previous' },
                { name: 'shijianhou', value: 'last' },
              ]),
              choice('shangxiawugeshi', 'timePeriods__type', [
                { name: 'AM / PM' as TextKey, value: 'en' },
                { name: '上午 / 下午' as TextKey, value: 'zh' },
              ]),
            ],
            true,
          ),
          font('timeTextStyle'),
        ],
      },
      {
        key: 'extensions',
        children: [
          {
            title: 'gudingwenzi',
            key: 'fixedTime',
            children: [
              toggle('xianshigudingwenzi', 'isFreezetime', [
                text('riqi', 'freezeDate', '0000-00-00'),
                text('xingqi', 'freezeWeek', 'NULL'),
                text('shijian', 'freezeTime', '00:00:00'),
                text('shangxiawu', 'freezeSession', 'NULL'),
              ]),
            ],
          },
        ],
      },
    ],
    dataConfig: sample(),
    containerMixins: ['base', 'title'],
  });

/**
 * The pair gives the first width and length, while the limits are the same for all hands. HPointer
 * with [6, 50] is thus 6 percent of the radius wide and reaches half of it. From hours to seconds
 * the pairs grow thinner and longer, which keeps the hands apart when they lie over each other.
 */
const hand = (title: TextKey, key: string, [width, length]: readonly [number, number]): Block => ({
  title,
  key,
  children: [
    shown(true, [
      size('kuandu', 'width', [1, 12], width),
      size('changdu', 'length', [10, 100], length),
      colour('yanse', 'color'),
    ]),
  ],
});

/** The blocks of the dial. Sizes are in percent of its radius. */
export const clockExtensions = (): Block[] => [
  {
    title: 'biaokuang',
    key: 'borderStyle',
    children: [
      size('xiankuan', 'width', [0, 12], 3),
      colour('yanse', 'color'),
      colour('beijingyanse', 'backgroundColor', 'transparent'),
    ],
  },
  {
    title: 'kedubiaoqian',
    key: 'textStyle',
    children: [shown(true, [size('daxiao', 'fontSize', [6, 24], 13), colour('yanse', 'color')])],
  },
  {
    title: 'zhongxindian',
    key: 'seriesZero',
    children: [shown(true, [size('daxiao', 'size', [1, 20], 5), colour('yanse', 'color')])],
  },
  hand('shizhen', 'HPointer', [6, 50]),
  hand('fenzhen', 'MPointer', [4, 72]),
  hand('miaozhen', 'SPointer', [2, 82]),
];

/**
 * The blocks of the dial are the whole chartConfig here, at its top level and not under
 * extensions. Unlike the text clock, this one takes no title mixin.
 */
export const clockSchema = (): JsonConfig =>
  buildChartConfig({ chartConfig: clockExtensions(), dataConfig: sample(), containerMixins: ['base'] });
