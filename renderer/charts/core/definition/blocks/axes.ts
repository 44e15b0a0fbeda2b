import type { Block, TextKey } from '../Block';
import { axisNumberFormat, choice, drawnFont, number, shown, size } from './settings';

const INTERVALS: readonly [TextKey, unknown][] = [
  ['zidong', ''],
  ['quanbu', 0],
  ['gediyige', 1],
  ['geliangge', 2],
  ['gewuge', 5],
  ['geshige', 10],
];

const line = (title: TextKey, key: string, own: boolean): Block => ({ title, key, children: [shown(own)] });

const label = (labelShown: boolean, own: Block[]): Block => ({
  title: 'biaoqian',
  key: 'axisLabel',
  children: [shown(labelShown), ...own, drawnFont()],
});

const rotation = () => size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0);

export const categoryAxisBlock = (key: 'xAxis' | 'yAxis' = 'xAxis'): Block => ({
  title: 'leimuzhou',
  key,
  children: [
    { title: 'mingcheng', key: 'name', widget: 'input', default: '' },
    label(true, [
      choice(
        'biaoqianjiange',
        'interval',
        INTERVALS.map(([name, value]) => ({ name, value })),
      ),
      rotation(),
    ]),
    number('biaoqianzuichangzishu', 'labelLength'),
    line('zhouxian', 'axisLine', true),
    line('wanggexian', 'splitLine', false),
  ],
});

const valueAxisChildren = (labelShown: boolean): Block[] => [
  { title: 'mingcheng', key: 'name', widget: 'input', default: '' },
  label(labelShown, [rotation(), axisNumberFormat()]),
  line('zhouxian', 'axisLine', false),
  line('wanggexian', 'splitLine', true),
  number('zuixiaozhi', 'min'),
  number('zuidazhi', 'max'),
];

export const valueAxisBlock = (key: 'xAxis' | 'yAxis' = 'yAxis', labelShown = true): Block => ({
  title: 'shuzhizhou',
  key,
  children: valueAxisChildren(labelShown),
});

/** Which of the two value axes a series belongs to. */
const axisOfSeries = (): Block =>
  choice('suozaizhou', 'referenceLine', [
    { name: 'zuozhou', value: 0 },
    { name: 'youzhou', value: 1 },
  ]);

const axesOfSeries = (): Block => ({
  title: 'xilie',
  key: 'colums_label',
  widget: 'seriesLabel',
  default: [],
  group: [axisOfSeries()],
});

interface RightAxisOptions {
  /** The type has the axis whatever its author says. */
  isFixed?: boolean;
  placesSeries?: boolean;
}

/** Among the extensions: the value axis on the right, for types that have one. */
export function rightAxisBlock({ isFixed = false, placesSeries = false }: RightAxisOptions = {}): Block {
  const settings: Block[] = [
    ...valueAxisChildren(true),
    ...(placesSeries ? [axesOfSeries()] : []),
    // Without a control: another setting must not change the ticks.
    ...(isFixed ? [{ key: 'alignTicks' }] : []),
  ];
  const isUse: Block = {
    title: 'qiyong',
    key: 'isUse',
    widget: 'switch',
    default: false,
    children: settings.map(whenOn),
  };
  return { title: 'youshuzhizhou', key: 'rightYAxis', children: isFixed ? settings : [isUse] };
}

/** A setting that shows while the switch above it is on; of a group, all that it holds. */
const whenOn = (block: Block): Block =>
  block.widget ? { show: true, ...block } : { ...block, children: block.children?.map(whenOn) };
