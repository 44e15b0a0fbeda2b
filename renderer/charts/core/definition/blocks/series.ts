import { chartshow } from '../../base/chartshow';
import type { Block, Choice } from '../Block';
import { choice, colour, contents, drawnFont, number, shown, size } from './settings';

/** What charts with series have among their extensions. */

const LABEL_POSITIONS: readonly Choice[] = [
  { name: 'shang', value: 'top' },
  { name: 'neibu', value: 'inside' },
  { name: 'neibudingbu', value: 'insideTop' },
  { name: 'neibudibu', value: 'insideBottom' },
  { name: 'xia', value: 'bottom' },
  { name: 'zuo', value: 'left' },
  { name: 'you', value: 'right' },
];

/** Of slices and stages. */
export const SLICE_LABEL_POSITIONS: readonly Choice[] = [
  { name: 'waibu', value: 'outside' },
  { name: 'neibu', value: 'inside' },
];

const fieldText = (): Block => ({ title: 'biaoqianneirong', key: 'labelFormatter', widget: 'fieldText', default: '' });

const isNoneLeftOut = (): Block => ({
  title: 'xianshiquanbubiaoqian',
  key: 'showAll',
  widget: 'switch',
  default: false,
});

/**
 * How all labels look. Marks in a ring around a middle have a line that leads to their label, and marks with a name of
 * their own say it.
 */
export const labelStyleBlock = ({
  positions = LABEL_POSITIONS,
  hasLeader = false,
  namesMarks = false,
} = {}): Block => ({
  title: 'biaoqianyangshi',
  key: 'labelStyle',
  children: [
    shown(namesMarks, [
      ...(namesMarks ? [contents('biaoqianneirong', 'valueType')] : []),
      choice('weizhi', 'position', [...positions]),
      // Otherwise labels that would cover others are left out.
      ...(namesMarks ? [] : [isNoneLeftOut()]),
      drawnFont(),
    ]),
    ...(hasLeader
      ? [
          {
            title: 'yindaoxian',
            key: 'labelLineShow',
            widget: 'switch',
            default: true,
            children: [{ ...size('yindaoxianchangdu', 'labelLineLength', [0, 100], 15), show: true }],
          } satisfies Block,
        ]
      : []),
  ],
});

/** The text that an author writes for all marks of a chart with one series. */
export const markLabelBlock = (): Block => ({
  title: 'zidingyibiaoqian',
  key: 'seriesLabels',
  children: [fieldText()],
});

/** The labels of single series. */
export const seriesLabelsBlock = (): Block => ({
  title: 'xiliebiaoqian',
  key: 'seriesLabels',
  children: [
    {
      title: 'biaoqian',
      key: 'colums_label',
      widget: 'seriesLabel',
      default: [],
      group: [
        shown(true, [
          choice('weizhi', 'position', [...LABEL_POSITIONS]),
          size('juli', 'distance', [0, 50], 5),
          size('xuanzhuanjiaodu', 'rotate', [-90, 90], 0),
          fieldText(),
          drawnFont(),
        ]),
      ],
    },
  ],
});

const lineSettings = (): Block[] => [
  { title: 'pinghua', key: 'smooth', widget: 'switch', default: false },
  choice('xianxing', 'lineType', [
    { name: 'shixian', value: 'solid' },
    { name: 'xuxian', value: 'dashed' },
    { name: 'dianxian', value: 'dotted' },
  ]),
  size('xiankuan', 'lineWidth', [1, 10], 2),
  {
    title: 'xianshibiaoji',
    key: 'showSymbol',
    widget: 'switch',
    default: true,
    children: [{ ...size('biaojidaxiao', 'lineSymbolSize', [1, 30], 6), show: true }],
  },
];

/** The lines of single series. */
export const seriesLinesBlock = (): Block => ({
  title: 'xilieyangshi',
  key: 'seriesLines',
  children: [{ title: 'xiantiao', key: 'colums_line', widget: 'seriesLabel', default: [], group: lineSettings() }],
});

/** Of charts that mix kinds: how each series is drawn. */
export const seriesMixBlock = (): Block => ({
  title: 'xiliezuhe',
  key: 'seriesMix',
  children: [
    {
      title: 'xilie',
      key: 'colums_label',
      widget: 'seriesLabel',
      default: [],
      group: [
        {
          ...choice('leixing', 'type', [
            { name: 'zhu', value: 'bar' },
            { name: 'xian', value: 'line' },
            { name: 'mianji', value: 'area' },
          ]),
          children: lineSettings().map((setting) => ({ ...setting, show: ['line', 'area'] })),
        },
      ],
    },
  ],
});

/** A colour, or a gradient, for each series. */
export const seriesColoursBlock = (): Block => ({
  title: 'xilieyanse',
  key: 'seriesColors',
  widget: 'seriesColors',
  default: [],
});

/** Marks that are coloured by their value. */
export const valueColoursBlock = (): Block => ({
  title: 'anzhizhuose',
  key: 'seriesColors',
  children: [{ title: 'yanse', key: 'newColor', widget: 'rangeColors', default: {} }],
});

const CALCULATIONS: readonly Choice[] = [
  { name: 'pingjunzhi', value: 'average' },
  { name: 'zuidazhi', value: 'max' },
  { name: 'zuixiaozhi', value: 'min' },
  { name: 'zhongweishu', value: 'median' },
  { name: 'jishu', value: 'count' },
];

/** Choices that are saved as the text that the author saw. By its key they are known in the other language too. */
const textChoices = (...names: Choice['name'][]): Choice[] =>
  names.map((name) => ({ name, value: chartshow.t(name), textKey: name }));

const PLACES: readonly Choice[] = [
  { name: 'moduan', value: 'end' },
  { name: 'zhongjian', value: 'middle' },
  { name: 'kaitou', value: 'start' },
];

const LINE_AXES: readonly Choice[] = [
  { name: 'zongzhou', value: 'yAxis' },
  { name: 'hengzhou', value: 'xAxis' },
];

/** The form of one line stands in `option`. It begins on the axis of the values, which lies below level bars. */
export const referenceLinesBlock = ({ isHorizontal = false } = {}): Block => ({
  title: 'fuzhuxian',
  key: 'referenceLines',
  children: [
    {
      title: 'fuzhuxian',
      key: 'markLine',
      widget: 'markLine',
      default: [],
      option: [
        { title: 'biaoti', key: 'title', widget: 'input', default: '' },
        colour('yanse', 'color'),
        choice('xianxing', 'lineStyle', [
          { name: 'xuxian', value: 'dashed' },
          { name: 'shixian', value: 'solid' },
          { name: 'dianxian', value: 'dotted' },
        ]),
        size('xiankuan', 'linewidth', [1, 10], 1),
        {
          ...choice('suozaizhou', 'Axis', [...LINE_AXES], isHorizontal ? 'xAxis' : 'yAxis'),
          children: [
            { ...choice('biaoqianweizhi', 'yPosition', [...PLACES]), show: ['yAxis', 'ryAxis'] },
            { ...choice('biaoqianweizhi', 'xPosition', [...PLACES]), show: 'xAxis' },
          ],
        },
        {
          ...choice('zhileixing', 'valueType', textChoices('gudingzhi', 'jisuanzhi')),
          children: [
            { ...number('gudingzhi', 'fixedValue', 0), show: chartshow.t('gudingzhi') },
            { ...choice('jisuanfangshi', 'calculation', [...CALCULATIONS]), show: chartshow.t('jisuanzhi') },
            { ...choice('duliang', 'columns', [], ''), show: chartshow.t('jisuanzhi') },
          ],
        },
        choice('xianshineirong', 'contentShow', textChoices('quanxianshi', 'biaoti', 'shuzhi', 'buxianshi')),
        drawnFont('titleTextStyle', 'biaotiyangshi'),
        drawnFont('valueTextStyle', 'shuzhiyangshi'),
      ],
    },
  ],
});

const overflow = (): Block =>
  choice('chaochubufen', 'overflowMode', [
    { name: 'jieduan', value: 'truncate' },
    { name: 'hebing', value: 'merge' },
  ]);

/** Slices beyond the limit can also be joined in one. */
export const dataLimitBlock = ({ joinsRest = false } = {}): Block => ({
  title: 'shujujieduan',
  key: 'dataLimit',
  children: [
    {
      ...shown(false, [number('xianshitiaoshu', 'dataTruncationLength', 20), ...(joinsRest ? [overflow()] : [])]),
      title: 'qiyong',
    },
  ],
});
