/*
 * Shows the tree with checkboxes, with icons and lines, and disabled, over one small set of
 * regions three levels deep.
 */
import { LmTree, type TreeOptions } from '../../../renderer/widgets/tree/LmTree';
import type { SectionFactory } from '../section';

export const trees: SectionFactory = (say) => {
  // Keys are what samples use to refer to nodes: 'sh' is checked in two of them and 'east' is
  // selected throughout. 'east' has two children, so checking one leaves the parent partly
  // checked.
  const treeData = [
    {
      title: say('全国', 'China'),
      key: 'cn',
      children: [
        {
          title: say('华东', 'East'),
          key: 'east',
          children: [
            { title: say('上海', 'Shanghai'), key: 'sh' },
            { title: say('浙江', 'Zhejiang'), key: 'zj' },
          ],
        },
        { title: say('华北', 'North'), key: 'north' },
      ],
    },
  ];
  // Options come after the defaults, so a sample may replace the data, the expansion or the
  // selection.
  const tree = (options: TreeOptions<object>) => (holder: HTMLElement) =>
    new LmTree(holder, { treeData, defaultExpandAll: true, selectedKeys: ['east'], style: { flex: '1' }, ...options });
  return {
    id: 'tree',
    title: say('树', 'Tree'),
    samples: [
      { label: say('可勾选', 'Checkable'), build: tree({ checkable: true, checkedKeys: ['sh'] }) },
      { label: say('图标与连线', 'Icons and lines'), build: tree({ showIcon: true, showLine: true, blockNode: true }) },
      { label: say('禁用', 'Disabled'), build: tree({ checkable: true, checkedKeys: ['sh'], disabled: true }) },
    ],
  };
};
