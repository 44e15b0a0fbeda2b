/*
 * Describes the tooltip settings as plain data: shown at first, with empty content and an empty
 * text style.
 */
import type { Mixin } from '.';

export const tooltipMixin: Mixin = {
  tooltip: {
    title: '提示框',
    key: 'tooltip',
    children: [
      { title: '显示', key: 'show', widget: 'switch', default: true },
      { title: '提示内容', key: 'formatterContent', widget: 'input', default: '' },
      { title: '文字样式', key: 'textStyle', widget: 'fontStyle', default: {} },
    ],
  },
};
