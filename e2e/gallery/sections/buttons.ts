/*
 * Lists the button samples of the gallery: types, states, sizes, icons, links and full width. The
 * section is put together when the factory is called, but a button is created only when its
 * sample's build gets a holder. Texts are picked by say at that first moment, so another language
 * needs another call of the factory.
 */
import {
  DELETE_OUTLINED_SVG,
  EDIT_OUTLINED_SVG,
  icon,
  SEARCH_OUTLINED_SVG,
} from '../../../renderer/widgets/base/icons';
import { type ButtonOptions, LmButton } from '../../../renderer/widgets/button/LmButton';
import type { SectionFactory } from '../section';

export const buttons: SectionFactory = (say) => {
  // Returns a build function for the given options. It puts one button per option into the holder,
  // in their order, and hands them all back so that the caller can destroy them.
  const row =
    (...options: ButtonOptions[]) =>
    (holder: HTMLElement) =>
      options.map((option) => new LmButton(holder, option));
  // Shared by four samples. Those for danger, disabled and loading copy each option before adding
  // their flag; setting it on these objects would change the other samples as well.
  const types: ButtonOptions[] = [
    { type: 'primary', children: say('保存', 'Save') },
    { type: 'default', children: say('取消', 'Cancel') },
    { type: 'dashed', children: say('添加字段', 'Add field') },
    { type: 'text', children: say('更多', 'More') },
    { type: 'link', children: say('查看详情', 'Details') },
  ];
  // The icon-only buttons have no children, and one of them passes plain text, '+', in place of an
  // SVG icon.
  return {
    id: 'button',
    title: say('按钮', 'Button'),
    samples: [
      { label: say('类型', 'Types'), build: row(...types) },
      { label: say('危险', 'Danger'), build: row(...types.map((option) => ({ ...option, danger: true }))) },
      { label: say('禁用', 'Disabled'), build: row(...types.map((option) => ({ ...option, disabled: true }))) },
      { label: say('加载中', 'Loading'), build: row(...types.map((option) => ({ ...option, loading: true }))) },
      {
        label: say('尺寸', 'Sizes'),
        build: row(
          { size: 'large', type: 'primary', children: say('大号', 'Large') },
          { size: 'middle', type: 'primary', children: say('中号', 'Middle') },
          { size: 'small', type: 'primary', children: say('小号', 'Small') },
        ),
      },
      {
        label: say('图标', 'Icons'),
        build: row(
          { icon: icon(SEARCH_OUTLINED_SVG), children: say('查询', 'Search'), type: 'primary' },
          { icon: icon(EDIT_OUTLINED_SVG), children: say('编辑', 'Edit'), iconPlacement: 'end' },
          { icon: icon(SEARCH_OUTLINED_SVG), shape: 'circle', type: 'primary' },
          { icon: icon(EDIT_OUTLINED_SVG) },
          { icon: icon(DELETE_OUTLINED_SVG), type: 'link', danger: true },
          { icon: '+', size: 'small' },
        ),
      },
      {
        label: say('填充与链接', 'Filled and links'),
        build: row(
          { variant: 'filled', children: say('填充', 'Filled') },
          { variant: 'filled', color: 'primary', children: say('填充', 'Filled') },
          { href: 'https://example.com', target: '_blank', children: say('打开页面', 'Open page') },
          { href: 'https://example.com', disabled: true, children: say('打开页面', 'Open page') },
          { shape: 'round', type: 'primary', children: say('圆角', 'Round') },
        ),
      },
      { label: say('通栏', 'Block'), build: row({ block: true, type: 'primary', children: say('登录', 'Log in') }) },
    ],
  };
};
