/*
 * Shows cascaders and tree selects over the same tree of regions. The two helpers spread a
 * sample's options over shared defaults, so a sample may bring its own data, as the one with five
 * thousand nodes does. A cascader's value is the whole path from the root, such as east, zj, hz,
 * while a tree select names the node alone, hz.
 */
import { type CascaderOptions, LmCascader } from '../../../renderer/widgets/cascader/LmCascader';
import { LmTreeSelect, type TreeSelectOptions } from '../../../renderer/widgets/tree-select/LmTreeSelect';
import type { SectionFactory } from '../section';

export const hierarchies: SectionFactory = (say) => {
  const regions = [
    {
      value: 'east',
      label: say('华东', 'East'),
      children: [
        {
          value: 'zj',
          label: say('浙江省', 'Zhejiang'),
          children: [
            { value: 'hz', label: say('杭州市', 'Hangzhou') },
            { value: 'nb', label: say('宁波市', 'Ningbo'), disabled: true },
          ],
        },
        { value: 'sh', label: say('上海市', 'Shanghai') },
      ],
    },
    { value: 'north', label: say('华北', 'North'), children: [{ value: 'bj', label: say('北京市', 'Beijing') }] },
  ];
  // The regions are written with label and value as the cascader reads them; this maps them to the
  // title and key of the tree select.
  const fieldNames = { title: 'label', key: 'value', children: 'children' };
  // 50 groups with 99 shops apiece make 50 + 50 × 99 = 5,000 nodes. Group values are numbers and
  // shop values are strings, so the sample's value of 3 and '3-7' selects Region 4 and Shop 4-8.
  const many = Array.from({ length: 50 }, (_, group) => ({
    value: group,
    label: say(`大区 ${group + 1}`, `Region ${group + 1}`),
    children: Array.from({ length: 99 }, (_, place) => ({
      value: `${group}-${place}`,
      label: say(`门店 ${group + 1}-${place + 1}`, `Shop ${group + 1}-${place + 1}`),
    })),
  }));
  const cascader = (options: CascaderOptions) => (holder: HTMLElement) =>
    new LmCascader(holder, { options: regions, ...options });
  const tree = (options: TreeSelectOptions) => (holder: HTMLElement) =>
    new LmTreeSelect(holder, { treeData: regions, fieldNames, treeDefaultExpandAll: true, ...options });
  return {
    id: 'hierarchy',
    title: say('级联与树选择', 'Cascaders and tree selects'),
    samples: [
      { label: say('级联', 'Cascader'), build: cascader({ value: ['east', 'zj', 'hz'], showSearch: true }) },
      {
        label: say('悬停展开', 'Opens on hover'),
        build: cascader({ expandTrigger: 'hover', changeOnSelect: true, size: 'small' }),
      },
      { label: say('树选择', 'Tree select'), build: tree({ showSearch: true, value: 'hz', allowClear: true }) },
      { label: say('可勾选', 'Check boxes'), build: tree({ treeCheckable: true, value: ['hz', 'sh'] }) },
      {
        label: say('五千节点', '5,000 nodes'),
        build: tree({ treeData: many, showSearch: true, multiple: true, value: [3, '3-7'] }),
      },
      {
        label: say('禁用', 'Disabled'),
        // Built without the helpers: the cascader's path stops at the first level, and the tree
        // select has neither data nor a value.
        build: (holder) => [
          new LmCascader(holder, { options: regions, disabled: true, value: ['north'], style: { width: '180px' } }),
          new LmTreeSelect(holder, { disabled: true, style: { width: '180px' } }),
        ],
      },
    ],
  };
};
