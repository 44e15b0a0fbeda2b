/*
 * Builds finished SchemaBlock trees: the titles are Chinese texts already, not keys that
 * translateBlock would look up. A block with a widget edits a value and carries its default, while
 * one without only groups its children, and the keys on the way down give the place of the value,
 * such as `legend.show`. Several builders begin with the switch from `shown`, whose argument
 * decides whether the part is visible until an author says otherwise.
 */
import type { SchemaBlock } from './ChartDefinition';

/** Settings that many types have in their own panels. Each call gives new ones. */

const shown = (fallback: boolean): SchemaBlock => ({ title: '显示', key: 'show', widget: 'switch', default: fallback });

/**
 * A default here has to equal the value of one of the options beside it, as 'left' does for
 * OffsetStartX; a default outside the list would match no entry.
 */
export const legendBlock = (): SchemaBlock => ({
  title: '图例',
  key: 'legend',
  children: [
    shown(true),
    {
      title: '排列',
      key: 'orient',
      widget: 'select',
      default: 'horizontal',
      option: [
        { name: '水平', value: 'horizontal' },
        { name: '垂直', value: 'vertical' },
      ],
    },
    {
      title: '水平位置',
      key: 'OffsetStartX',
      widget: 'select',
      default: 'left',
      option: [
        { name: '左', value: 'left' },
        { name: '中', value: 'center' },
        { name: '右', value: 'right' },
      ],
    },
    {
      title: '垂直位置',
      key: 'OffsetStartY',
      widget: 'select',
      default: 'top',
      option: [
        { name: '上', value: 'top' },
        { name: '中', value: 'middle' },
        { name: '下', value: 'bottom' },
      ],
    },
    { title: '水平边距', key: 'leftDistance', widget: 'slider', min: 0, max: 200, default: 0 },
    { title: '垂直边距', key: 'topDistance', widget: 'slider', min: 0, max: 200, default: 0 },
    { title: '文字样式', key: 'textStyle', widget: 'fontStyle', default: {} },
  ],
});

/**
 * The key sets defaults as well as the place of the values: 'xAxis' starts with its line on and
 * its grid lines off, 'yAxis' the other way round. `labelShown` touches the labels alone.
 */
export const axisBlock = (key: 'xAxis' | 'yAxis', title: string, labelShown = true): SchemaBlock => ({
  title,
  key,
  children: [
    {
      title: '标签',
      key: 'axisLabel',
      children: [
        shown(labelShown),
        { title: '旋转角度', key: 'rotate', widget: 'slider', min: -90, max: 90, default: 0 },
        { title: '文字样式', key: 'textStyle', widget: 'fontStyle', default: {} },
      ],
    },
    { title: '轴线', key: 'axisLine', children: [shown(key === 'xAxis')] },
    { title: '网格线', key: 'splitLine', children: [shown(key === 'yAxis')] },
  ],
});

/** The range of a value axis. */
export const rangeBlocks = (): SchemaBlock[] => [
  { title: '最小值', key: 'min', widget: 'input', type: 'number', default: '' },
  { title: '最大值', key: 'max', widget: 'input', type: 'number', default: '' },
];

/**
 * The rows mix strings and numbers, so TypeScript types each item as either; String() satisfies
 * the types and leaves the texts as they are. The first row becomes a slider at `grid.top` from 0
 * to 200 that starts at 40.
 */
export const gridBlock = (): SchemaBlock => ({
  title: '绘图区',
  key: 'grid',
  children: [
    ['上边距', 'top', 40],
    ['右边距', 'right', 20],
    ['下边距', 'bottom', 12],
    ['左边距', 'left', 16],
  ].map(([title, key, fallback]) => ({
    title: String(title),
    key: String(key),
    widget: 'slider',
    min: 0,
    max: 200,
    default: fallback,
  })),
});

/** What charts with series have among their extensions. */
export const seriesExtensionBlocks = (): SchemaBlock[] => [
  { title: '系列颜色', key: 'seriesColors', widget: 34, default: [] },
  {
    title: '系列标签',
    key: 'seriesLabels',
    children: [{ title: '标签', key: 'colums_label', widget: 24, default: [] }],
  },
  {
    title: '辅助线',
    key: 'referenceLines',
    children: [{ title: '辅助线', key: 'markLine', widget: 'markLine', default: [] }],
  },
  {
    title: '数据截断',
    key: 'dataLimit',
    children: [
      {
        ...shown(false),
        title: '启用',
        children: [
          { title: '显示条数', key: 'dataTruncationLength', widget: 'input', type: 'number', default: 20, show: true },
        ],
      },
    ],
  },
];

/**
 * The width starts at null, outside the 1 to 100 of its slider, which keeps "no width chosen"
 * apart from every real width. The background colour shows only while the switch above it is on.
 */
export const barStyleBlock = (): SchemaBlock => ({
  title: '柱体样式',
  key: 'barStyle',
  children: [
    { title: '柱宽', key: 'barWidth', widget: 'slider', min: 1, max: 100, default: null },
    {
      title: '显示背景',
      key: 'showBackground',
      widget: 'switch',
      default: false,
      children: [{ title: '背景颜色', key: 'backgroundColor', widget: 'colorPicker', default: '', show: true }],
    },
    { title: '圆角', key: 'customRadius', widget: 28, default: { useVal: true, auto: true, enable: {} } },
  ],
});
