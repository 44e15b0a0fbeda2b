/*
 * Describes the settings of drop-downs, lists and panels. All three share the blocks for custom
 * options, order and default, and add what their kind needs. The keys and numbers are stored and
 * read again by the controls, so neither can change alone.
 */
import type { Block, Choice } from '../../../../charts/core/definition/Block';
import { choice, colour, font, number } from '../../../../charts/core/definition/blocks/settings';
import { controlSchema, fieldStyle, text, toggle } from '../base/schema';

const ORDERS: Choice[] = [
  { name: 'shujushunxu', value: 0 },
  { name: 'shengxu', value: 1 },
  { name: 'jiangxu', value: 2 },
];

/**
 * Called once per schema, so the three don't share block objects. The inner switch lies within
 * setDefault, as the default needs both.
 */
const options = (): Block[] => [
  toggle('zidingyixuanxiang', 'setOption', [
    { title: 'xuanxiang', key: 'customOption', widget: 'optionList', default: [] },
  ]),
  choice('paixu', 'sort', ORDERS),
  toggle('shezhimorenzhi', 'setDefault', [toggle('xuanzhongdiyixiang', 'dynamicDefault', [], true)]),
];

export const dropDownSchema = controlSchema({
  hasData: true,
  effect: [...options(), text('tishiwenzi', 'textTips')],
});

/**
 * The list control has widths for 1 and 3; the 2 has no entry there and ends as auto.
 */
const WIDTHS: Choice[] = [
  { name: 'zishiying', value: 2 },
  { name: 'dengkuan', value: 1 },
  { name: 'gudingkuandu', value: 3 },
];

const DIRECTIONS: Choice[] = [
  { name: 'hengxiang', value: 'row' },
  { name: 'zongxiang', value: 'column' },
];

/**
 * The fixed width appears for type 3 alone, and its 100 is also what the list falls back to.
 */
export const listSchema = controlSchema({
  hasData: true,
  effect: options(),
  style: {
    title: 'guolvqiyangshi',
    key: 'filterStyle',
    children: [
      font('TextStyle'),
      colour('xuanzhongwenziyanse', 'activeColor'),
      choice('pailiefangxiang', 'flexDirection', DIRECTIONS),
      {
        ...choice('kuandufenpei', 'methodType', WIDTHS),
        children: [{ ...number('kuandu', 'customWidth', 100), show: 3 }],
      },
    ],
  },
});

/**
 * showAll exists for panels alone, where it adds the "any" button.
 */
export const panelSchema = controlSchema({
  hasData: true,
  effect: [...options(), toggle('xianshibuxian', 'showAll')],
  style: fieldStyle(colour('xuanzhongwenziyanse', 'activeTextColor'), colour('xuanzhongbeijingyanse', 'activeBgColor')),
});
