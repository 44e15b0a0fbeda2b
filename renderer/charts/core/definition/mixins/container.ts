/*
 * Describes the settings of a widget's container as plain data: its box, its title and its
 * selector. Each record is keyed by the same name as the key of the block it holds, and the tables
 * in the index pick the records up by mixin name.
 */
import type { Mixin } from '.';

/**
 * Sliders have bare numbers as limits but save a length with its unit: padding runs from 0 to 60
 * and starts as 12px. A default that lacks the unit would differ in form from the others.
 */
export const containerBaseMixin: Mixin = {
  style: {
    title: '容器样式',
    key: 'style',
    children: [
      { title: '背景颜色', key: 'backgroundColor', widget: 'colorPicker', default: { mode: 'auto' } },
      { title: '背景图片', key: 'backgroundImage', widget: 100, default: '' },
      { title: '边框宽度', key: 'borderWidth', widget: 'slider', styleUnit: 'px', min: 0, max: 20, default: '0px' },
      { title: '边框颜色', key: 'borderColor', widget: 'colorPicker', default: { mode: 'auto' } },
      { title: '圆角', key: 'borderRadius', widget: 28, default: '0px' },
      { title: '内边距', key: 'padding', widget: 'slider', styleUnit: 'px', min: 0, max: 60, default: '12px' },
    ],
  },
};

/**
 * Gives two blocks, one for what the title says and where it stands, one for its looks. The title
 * is off and empty at first.
 */
export const containerTitleMixin: Mixin = {
  title: {
    title: '标题',
    key: 'title',
    children: [
      { title: '显示', key: 'show', widget: 'switch', default: false },
      { title: '标题内容', key: 'text', widget: 'input', default: '' },
      {
        title: '标题位置',
        key: 'labelPosition',
        widget: 'select',
        default: 'top',
        option: [
          { name: '上方', value: 'top' },
          { name: '左侧', value: 'left' },
        ],
      },
      {
        title: '对齐方式',
        key: 'textAlign',
        widget: 'select',
        default: 'left',
        option: [
          { name: '左对齐', value: 'left' },
          { name: '居中', value: 'center' },
          { name: '右对齐', value: 'right' },
        ],
      },
    ],
  },
  titleStyle: {
    title: '标题样式',
    key: 'titleStyle',
    children: [
      { title: '高度', key: 'height', widget: 'slider', styleUnit: 'px', min: 20, max: 120, default: '36px' },
      { title: '文字样式', key: 'textStyle', widget: 'fontStyle', default: {} },
      { title: '背景', key: 'background', widget: 'colorPicker', default: '' },
    ],
  },
};

/**
 * The show of proportion and absolute repeats the value of the method they belong to, 2 and 3.
 * Equal widths, 1, need no further field. Whoever renumbers the options must change both places.
 */
export const containerSelectorMixin: Mixin = {
  selectorStyle: {
    title: '选择器样式',
    key: 'selectorStyle',
    children: [
      { title: '显示', key: 'show', widget: 'switch', default: true },
      {
        title: '宽度分配',
        key: 'method',
        widget: 'select',
        default: 1,
        option: [
          { name: '等宽', value: 1 },
          { name: '按比例', value: 2 },
          { name: '固定宽度', value: 3 },
        ],
        children: [
          { title: '比例', key: 'proportion', widget: 'input', default: '', show: 2 },
          { title: '宽度', key: 'absolute', widget: 'input', default: '', show: 3 },
        ],
      },
      { title: '间距', key: 'spacing', widget: 'slider', styleUnit: 'px', min: 0, max: 40, default: '8px' },
      { title: '高度', key: 'height', widget: 'slider', styleUnit: 'px', min: 24, max: 60, default: '32px' },
      { title: '文字样式', key: 'selectorTextStyle', widget: 'fontStyle', default: {} },
      { title: '背景颜色', key: 'backgroundColor', widget: 'colorPicker', default: { mode: 'auto' } },
      { title: '边框颜色', key: 'borderColor', widget: 'colorPicker', default: { mode: 'auto' } },
    ],
  },
};
