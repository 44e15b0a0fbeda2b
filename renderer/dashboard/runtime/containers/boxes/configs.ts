/*
 * Keeps one table of box types, each with its layout mode, initial size and setting blocks. The
 * same blocks make the form for authors, through `getLayoutContainerJsonConfig`, and read saved
 * values, through `layoutConfigOf`, so a default or a least value is changed in one place.
 * `place.ts` then turns the resulting settings into styles and relies on the keys and choice
 * values used here.
 */
import type { Block, Choice, TextKey } from '../../../../charts/core/definition/Block';
import { choice, pixels, size } from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import type { LayoutContainer } from '../../../../contracts/dashboard';
import { recordOf } from '../../../../kernel/records';

/** The boxes that hold other widgets: what authors can set of them, and how that is read. */

export type LayoutConfig = LayoutContainer['layoutConfig'] & { mode: 'free' | 'flex' | 'grid' };

interface BoxType {
  mode: LayoutConfig['mode'];
  width: string;
  height: string;
  /**
   * A function, so each call gets blocks of its own and none are built before they are needed.
   */
  settings: () => Block[];
}

/**
 * The object's keys are the values that get saved; its values are the text keys of the titles
 * shown.
 */
const choices = (names: Readonly<Record<string, TextKey>>): Choice[] =>
  Object.entries(names).map(([value, name]) => ({ name, value }));

const commonSettings = (): Block[] => [
  pixels('neibianju', 'padding', [0, 48], 12),
  pixels('zixiangjianju', 'gap', [0, 48], 12),
  choice('neirongyichu', 'overflow', choices({ hidden: 'yincang', auto: 'zidonggundong', visible: 'xianshiyichu' })),
];

const rowSettings = (): Block[] => [
  choice('pailiefangshi', 'direction', choices({ row: 'hengxiang', column: 'zongxiang' })),
  choice(
    'zhuzhouduiqi',
    'justifyContent',
    choices({
      'flex-start': 'qishi',
      center: 'juzhong',
      'flex-end': 'mowei',
      'space-between': 'liangduanduiqi',
      'space-around': 'junyunfenbu',
    }),
  ),
  choice(
    'jiaochazhouduiqi',
    'alignItems',
    choices({ stretch: 'lashen', 'flex-start': 'qishi', center: 'juzhong', 'flex-end': 'mowei' }),
  ),
  { title: 'yunxuhuanhang', key: 'wrap', widget: 'switch', default: false },
];

/**
 * `rowHeight` is a least height: at 160, `rowStyles` makes a stretched widget of 100px 160px high,
 * and gives a centred one 30px above and below. It looks up `center` and `end` by name, so with
 * `flex-end` a widget would stay at the top.
 */
const gridSettings = (): Block[] => [
  size('lieshu', 'columns', [1, 12], 2),
  pixels('zuixiaohanggao', 'rowHeight', [40, 400], 160),
  choice('zixiangduiqi', 'alignItems', choices({ stretch: 'lashen', start: 'qishi', center: 'juzhong', end: 'mowei' })),
];

export const configs = {
  PanelContainer: { mode: 'free', width: '640px', height: '360px', settings: commonSettings },
  FlexContainer: {
    mode: 'flex',
    width: '760px',
    height: '240px',
    settings: () => [...commonSettings(), ...rowSettings()],
  },
  LayoutGrid: {
    mode: 'grid',
    width: '760px',
    height: '420px',
    settings: () => [...commonSettings(), ...gridSettings()],
  },
} satisfies Record<string, BoxType>;

export type BoxTypeKey = keyof typeof configs;

/**
 * `Object.hasOwn` keeps inherited names such as `toString` from passing for a type; an unknown
 * type is treated as a `PanelContainer`.
 */
export const getLayoutContainerDefinition = (type: string): BoxType =>
  Object.hasOwn(configs, type) ? configs[type as BoxTypeKey] : configs.PanelContainer;

export const getLayoutContainerJsonConfig = (type: string): JsonConfig =>
  buildChartConfig({
    chartConfig: [{ title: 'bujushezhi', key: 'layout', children: getLayoutContainerDefinition(type).settings() }],
    containerMixins: ['base', 'title'],
  });

export const getDefaultLayoutConfig = (type: string): LayoutConfig => layoutConfigOf(type, {});

/** The settings of a box, each as saved, or as it is by default where that can't be read. */
export function layoutConfigOf(type: string, saved: unknown): LayoutConfig {
  const given = recordOf(saved);
  const { mode, settings } = getLayoutContainerDefinition(type);
  // Goes through the blocks, not the saved record, so saved keys without a block are dropped and
  // the mode always comes from the type.
  return { mode, ...Object.fromEntries(settings().map((block) => [block.key, settingOf(block, given[block.key!])])) };
}

function settingOf({ widget, option, default: own, min = 0 }: Block, saved: unknown): unknown {
  // Only real booleans count: the text 'false' would be truthy where `place.ts` tests
  // `layout.wrap`.
  if (widget === 'switch') return typeof saved === 'boolean' ? saved : own;
  if (widget === 'select') return (option as Choice[]).some(({ value }) => value === saved) ? saved : own;
  const [number, fallback] = [saved, own].map((value) => Number.parseFloat(String(value)));
  // What is no number becomes `NaN`, fails the comparison and gives the default. With a `min` of 1
  // and a default of 2, '3px' gives 3, while 0 or 'x' gives 2.
  return number! >= min ? number : fallback;
}
