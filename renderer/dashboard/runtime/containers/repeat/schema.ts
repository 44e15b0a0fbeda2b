/*
 * Describes the settings form of the repeated grid, its starting values and the sample data of a
 * new one. The form is assembled from small block builders, and its keys are the ones that the
 * grid reads when it computes paging and styles. GridContainer merges the saved settings over the
 * defaults, so a starting value that stands both there and in the form has to be changed in both
 * places.
 */
import { chartshow } from '../../../../charts/core/base/chartshow';
import type { Block, Choice } from '../../../../charts/core/definition/Block';
import {
  choice,
  colour,
  number,
  pictureFill,
  pixels,
  WHOLE_PICTURE,
} from '../../../../charts/core/definition/blocks/settings';
import { buildChartConfig } from '../../../../charts/core/definition/buildChartConfig';
import type { JsonConfig } from '../../../../charts/core/definition/ChartDefinition';
import { type DataBinding, FieldType } from '../../../../contracts/widget';

/** What authors can set of a grid of repeated widgets, and how a new one begins. */
export const gridContainerDefaults = {
  grid: {
    gap: 8,
    colCountType: 'fixed',
    colCount: 2,
    rowCountType: 'auto',
    pagination: { use: false, show: true, position: 'bottom' },
  },
  cells: { widthType: 'auto', heightType: 'auto', padding: 0 },
  gridStyle: {},
  paddingStyle: {},
};

/**
 * The grid code tests for "auto" alone and treats any other value as fixed.
 */
const MODES: Choice[] = [
  { name: 'zidong', value: 'auto' },
  { name: 'guding', value: 'fixed' },
];

/**
 * Stores the mode under its own key beside the number: "colCount" yields colCountType and
 * colCount. The number block is tied to the mode "fixed".
 */
const fixedOrAuto = (title: Block['title'], key: string, own: string, fixed: Block): Block => ({
  ...choice(title!, `${key}Type`, MODES, own),
  children: [{ ...fixed, show: 'fixed' }],
});

/**
 * Built anew for each use, since the cells and the grid both carry these blocks. boxStyleOf reads
 * the same keys for either of them.
 */
const box = (): Block[] => [
  colour('beijingyanse', 'backgroundColor'),
  { title: 'jianbianbeijing', key: 'gradientBgColor', widget: 'gradient', default: { show: false, value: '' } },
  { title: 'beijingtupian', key: 'backgroundImage', widget: 'builtInPicture', default: '' },
  pictureFill('backgroundSize'),
  { title: 'yuanjiao', key: 'borderRadius', widget: 'radius', default: '0px' },
  pixels('biankuangkuandu', 'borderWidth', [0, 20], 0),
  colour('biankuangyanse', 'borderColor'),
];

/**
 * GridContainer joins these four into one CSS padding and puts 0 for a side without a length.
 */
const margins = (): Block[] => [
  pixels('shang', 'top', [0, 60], 0),
  pixels('you', 'right', [0, 60], 0),
  pixels('xia', 'bottom', [0, 60], 0),
  pixels('zuo', 'left', [0, 60], 0),
];

/**
 * Numbers and position depend on the switch above them. "bottom" puts the bar after the grid; any
 * other position puts it before.
 */
const pages = (): Block => ({
  key: 'pagination',
  children: [
    {
      title: 'fenye',
      key: 'use',
      widget: 'switch',
      default: false,
      children: [
        { title: 'xianshiyema', key: 'show', widget: 'switch', default: true, show: true },
        {
          ...choice('yemaweizhi', 'position', [
            { name: 'xia', value: 'bottom' },
            { name: 'shang', value: 'top' },
          ]),
          show: true,
        },
      ],
    },
  ],
});

const SAMPLES = [
  'zhanshiyi',
  'zhanshier',
  'zhanshisan',
  'zhanshisi',
  'zhanshiwu',
  'zhanshiliu',
  'zhanshiqi',
  'zhanshiba',
  'zhanshijiu',
  'zhanshishi',
] as const;

/**
 * The translated name is both the name of the field and the key in every row, so it is read once
 * and used for both. There are no measures: the ten texts alone form the groups.
 */
function sample(): DataBinding {
  const name = chartshow.t('zhanshi');
  return {
    indexs: [{ name, uuid: 'name', type: FieldType.text, sort: 0 }],
    columns: [],
    data: SAMPLES.map((key) => ({ [name]: chartshow.t(key) })),
  };
}

/** A picture whose author has not said how it fills its place. */
export const drawnGrid = () => ({
  cells: { backgroundSize: WHOLE_PICTURE },
  gridStyle: { backgroundSize: WHOLE_PICTURE },
});

/**
 * As a function it translates the sample when the schema is asked for, not when the module loads.
 */
export const gridContainerSchema = (): JsonConfig =>
  buildChartConfig({
    chartConfig: [
      {
        title: 'wangge',
        key: 'grid',
        children: [
          pixels('jianju', 'gap', [0, 48], 8),
          fixedOrAuto('lieshu', 'colCount', 'fixed', number('lieshu', 'colCount', 2)),
          fixedOrAuto('hangshu', 'rowCount', 'auto', number('hangshu', 'rowCount', 1)),
          pages(),
        ],
      },
      {
        title: 'danyuange',
        key: 'cells',
        children: [
          fixedOrAuto('kuandu', 'width', 'auto', pixels('kuandu', 'width', [40, 800], 200)),
          fixedOrAuto('gaodu', 'height', 'auto', pixels('gaodu', 'height', [40, 800], 160)),
          pixels('neibianju', 'padding', [0, 48], 0),
          ...box(),
        ],
      },
      { title: 'wanggeyangshi', key: 'gridStyle', children: box() },
      { title: 'neibianju', key: 'paddingStyle', children: margins() },
    ],
    dataConfig: sample(),
    containerMixins: ['base', 'title'],
  });
