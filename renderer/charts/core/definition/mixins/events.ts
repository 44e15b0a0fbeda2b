/*
 * Describes the click and toolbar settings as plain data. Event types are told apart by number,
 * and the toolbar starts empty.
 */
import type { Mixin } from '.';

export const clickEventMixin: Mixin = {
  click: {
    title: '点击事件',
    key: 'click',
    widget: 'eventEditor',
    positions: [{ name: '图形区域', value: 1 }],
    eventTypes: [
      { name: '联动', value: 1 },
      { name: '钻取', value: 2 },
      { name: '穿透', value: 3 },
    ],
  },
};

export const toolbarMixin: Mixin = {
  toolbar: { title: '工具栏', key: 'toolbar', widget: 'toolbar', default: [] },
};
