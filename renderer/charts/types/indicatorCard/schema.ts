/*
 * Builds the settings form of the card together with its sample data. Small helpers return blocks
 * that the exported function nests: a switch with its dependants, an icon group, and a pair of
 * affix inputs. The resulting keys, such as `mainText.val` or `subVal.val.showPosition`, are the
 * ones that `readSettings` merges over its defaults, so a key renamed here must be renamed in
 * settings.ts too.
 */
import type { Block, Choice } from '../../core/definition/Block';
import { choice, colour, font, number } from '../../core/definition/blocks/settings';
import { buildChartConfig } from '../../core/definition/buildChartConfig';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { valueSampleOf } from '../../core/definition/sample';
import { icon as iconSettings } from './settings';

const PLACES: readonly Choice[] = [
  { name: 'zuoduiqi', value: 'flex-start' },
  { name: 'juzhong', value: 'center' },
  { name: 'youduiqi', value: 'flex-end' },
];
/**
 * The values have to stay those of `IconKind` in settings.ts, where `none` is the default.
 */
const KINDS: readonly Choice[] = [
  { name: 'wu', value: 'none' },
  { name: 'tubiao', value: 'ICON' },
  { name: 'tupian', value: 'IMAGE' },
];

/** A setting, or all of a group, that shows while the switch above is on. */
const whileOn = (block: Block): Block =>
  block.widget ? { show: true, ...block } : { ...block, show: true, children: block.children?.map(whileOn) };

/**
 * A child with a widget keeps a `show` of its own, and its children are left alone. A group has
 * its `show` replaced and is walked into.
 */
const used = (own: boolean, children: Block[]): Block => ({
  title: 'xianshi',
  key: 'use',
  widget: 'switch',
  default: own,
  children: children.map(whileOn),
});

/**
 * The fields hang below the choice of kind, and `show` names the kinds they belong to: an `IMAGE`
 * has a picture and a size, an `ICON` has a glyph, a colour and a size.
 */
const icon = (own: 'none' | 'ICON' = 'none'): Block => ({
  title: 'tubiao',
  key: 'icon',
  children: [
    {
      ...choice('leixing', 'use', [...KINDS], own),
      children: [
        { title: 'tubiao', key: 'data', widget: 'icon', default: iconSettings().data, show: 'ICON' },
        { title: 'tupian', key: 'address', widget: 'picture', default: '', show: 'IMAGE' },
        { ...colour('yanse', 'color'), show: 'ICON' },
        { ...number('daxiao', 'fontSize'), show: ['ICON', 'IMAGE'] },
      ],
    },
  ],
});

const affixes = (): Block[] => [
  { title: 'qianzhui', key: 'prefix', widget: 'input', default: '' },
  { title: 'houzhui', key: 'suffix', widget: 'input', default: '' },
];

export const cardSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      { title: 'buju', key: 'layout', children: [choice('duiqifangshi', 'align', [...PLACES])] },
      {
        title: 'biaoti',
        key: 'mainText',
        children: [used(true, [{ title: 'wenben', key: 'val', widget: 'input', default: '' }, font(), icon()])],
      },
      {
        title: 'zhushuzhi',
        key: 'mainVal',
        children: [used(true, [...affixes(), font(), icon()])],
      },
      {
        title: 'fushuzhi',
        key: 'subVal',
        children: [
          used(true, [
            ...affixes(),
            {
              key: 'val',
              children: [
                choice('weizhi', 'showPosition', [
                  { name: 'danduyihang', value: 'onlyOne' },
                  { name: 'biaotipang', value: 'mainText' },
                  { name: 'zhushuzhixia', value: 'mainVal' },
                ]),
              ],
            },
            font(),
            icon(),
          ]),
        ],
      },
      { title: 'zhutubiao', key: 'mainIcon', children: [used(false, [icon('ICON')])] },
    ],
    dataConfig: valueSampleOf({ duliangyi: [100, 100, 100], dulianger: [60, 97, 98] }),
  });
