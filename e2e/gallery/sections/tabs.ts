/*
 * Shows the tab bar in its types, sizes and positions, all starting from the same three items.
 * Most samples differ only in the options passed to one helper; the editable one also keeps its
 * own list of tabs and hands it back to the widget after each edit.
 */
import { LmTabs, type TabItem, type TabsOptions } from '../../../renderer/widgets/tabs/LmTabs';
import type { SectionFactory } from '../section';

export const tabs: SectionFactory = (say) => {
  const items: TabItem[] = [
    { key: 'data', label: say('数据', 'Data'), children: say('字段与数据集', 'Fields and datasets') },
    { key: 'style', label: say('样式', 'Style'), children: say('颜色与字体', 'Colours and fonts') },
    { key: 'event', label: say('事件', 'Events'), disabled: true },
  ];
  const bar = (options: TabsOptions) => (holder: HTMLElement) =>
    new LmTabs(holder, { items, style: { flex: '1' }, ...options });
  return {
    id: 'tabs',
    title: say('标签页', 'Tabs'),
    samples: [
      { label: say('线条', 'Line'), build: bar({}) },
      { label: say('居中小号', 'Centred, small'), build: bar({ centered: true, size: 'small' }) },
      { label: say('卡片', 'Cards'), build: bar({ type: 'card', tabBarExtraContent: say('共 3 项', '3 items') }) },
      {
        label: say('可编辑', 'Editable'),
        build: (holder) => {
          // The list is replaced on each edit and never changed in place, because the other
          // samples share the initial array.
          let shown = items;
          const cards = new LmTabs(holder, {
            items,
            type: 'editable-card',
            style: { flex: '1' },
            onEdit: (key, action) => {
              const label = say('新标签', 'New tab');
              // A random key keeps new tabs apart although they all bear the same label. Any
              // action other than adding removes the tab with the given key: closing 'style'
              // leaves 'data' and 'event'.
              if (action === 'add') shown = [...shown, { key: crypto.randomUUID(), label, children: label }];
              else shown = shown.filter((item) => item.key !== key);
              // The widget is told the new list explicitly; without this call the edit would not
              // show.
              cards.setItems(shown);
            },
          });
          return cards;
        },
      },
      { label: say('左侧', 'Left'), build: bar({ tabPosition: 'left' }) },
      { label: say('底部', 'Bottom'), build: bar({ tabPosition: 'bottom' }) },
    ],
  };
};
