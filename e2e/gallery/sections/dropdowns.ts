/*
 * Builds dropdown menus that open by click, hover or right-click over one shared list of items.
 * The menu helper makes a button with a dropdown around it, and the context menu sample attaches
 * its dropdown to a plain area instead. The shared items nest three levels deep, from move through
 * b to c, and end with a disabled entry.
 */
import { LmButton } from '../../../renderer/widgets/button/LmButton';
import { type DropdownOptions, LmDropdown } from '../../../renderer/widgets/dropdown/LmDropdown';
import { LmMessage } from '../../../renderer/widgets/message/LmMessage';
import type { SectionFactory } from '../section';

export const dropdowns: SectionFactory = (say) => {
  const items = [
    { key: 'copy', label: say('复制', 'Copy') },
    { key: 'rename', label: say('重命名', 'Rename') },
    {
      key: 'move',
      label: say('移动到', 'Move to'),
      children: [
        { key: 'a', label: say('华东区', 'East') },
        { key: 'b', label: say('华北区', 'North'), children: [{ key: 'c', label: say('北京', 'Beijing') }] },
      ],
    },
    { key: 'delete', label: say('删除', 'Delete'), disabled: true },
  ];
  // The options are spread last, so a sample can replace the shared items or the click handler,
  // which otherwise shows the chosen key as a notice.
  const menu = (options: DropdownOptions) => (holder: HTMLElement) => {
    const host = document.createElement('div');
    holder.append(host);
    const button = new LmButton(host, { children: say('操作', 'Actions') });
    return [new LmDropdown(host, { items, onClick: ({ key }) => void LmMessage.info(key), ...options }), button];
  };
  // Index 0 gives 8 px and index 39 gives 47 px.
  const fonts = Array.from({ length: 40 }, (_, index) => ({ key: index + 8, label: `${index + 8} px` }));
  return {
    id: 'dropdown',
    title: say('下拉菜单', 'Dropdown'),
    samples: [
      { label: say('点击', 'Click'), build: menu({ trigger: 'click' }) },
      { label: say('悬停', 'Hover'), build: menu({ trigger: 'hover', placement: 'bottomCenter', arrow: true }) },
      {
        label: say('滚动', 'Scrolling'),
        build: menu({
          trigger: 'click',
          items: fonts,
          menuMaxHeight: 'auto',
          overlayStyle: { width: '100px', '--lm-font-size': '13px' },
        }),
      },
      {
        label: say('右键', 'Context menu'),
        // Passes no onClick, so choosing an item here shows no notice.
        build: (holder) => {
          const area = document.createElement('div');
          area.style.cssText = 'flex: 1; padding: 24px; border: 1px dashed var(--lm-color-border); text-align: center';
          area.textContent = say('在此处右键', 'Right-click here');
          holder.append(area);
          return new LmDropdown(area, { trigger: 'contextMenu', items });
        },
      },
    ],
  };
};
