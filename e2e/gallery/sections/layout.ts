/*
 * Shows collapsible panels in three styles and a pair of dividers. The collapse helper supplies
 * the shared items, the panel that is open at first and a flexible width, and a sample overrides
 * what it needs.
 */
import { type CollapseOptions, LmCollapse } from '../../../renderer/widgets/layout/LmCollapse';
import { LmDivider } from '../../../renderer/widgets/layout/LmDivider';
import type { SectionFactory } from '../section';

export const layout: SectionFactory = (say) => {
  // The defaultActiveKey below refers to the key data, so renaming that key means changing both.
  // The disabled item has no children.
  const items = [
    { key: 'data', label: say('数据', 'Data'), children: say('选择数据集和字段', 'Choose a dataset and its fields') },
    { key: 'style', label: say('样式', 'Style'), children: say('颜色、字体与边框', 'Colours, fonts and borders') },
    { key: 'off', label: say('禁用', 'Disabled'), disabled: true },
  ];
  const collapse = (options: CollapseOptions) => (holder: HTMLElement) =>
    new LmCollapse(holder, { items, defaultActiveKey: 'data', style: { flex: '1' }, ...options });
  return {
    id: 'layout',
    title: say('折叠与分隔', 'Collapse and divider'),
    samples: [
      { label: say('折叠', 'Collapse'), build: collapse({}) },
      { label: say('小号', 'Small'), build: collapse({ size: 'small', expandIconPosition: 'end' }) },
      { label: say('无底色', 'Ghost'), build: collapse({ ghost: true, bordered: false, accordion: true }) },
      {
        label: say('分隔线', 'Divider'),
        build: (holder) => {
          // The vertical divider needs a height of its own here, and it is created first so that
          // it precedes the horizontal one.
          const vertical = new LmDivider(holder, { direction: 'vertical', style: { height: '20px', margin: '0 4px' } });
          return [vertical, new LmDivider(holder)];
        },
      },
    ],
  };
};
