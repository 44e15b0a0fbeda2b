import { extendDisplayTexts } from '../../widgets/base/texts';

// What the sheet itself says, in English.
extendDisplayTexts({
  目标区域包含不可编辑的单元格: 'Some of these cells are locked',
  不能粘贴到合并单元格的一部分: 'Part of a merged cell cannot be pasted over',
  添加分组成功: 'Group added',
  '与当前分组内的分组区域同级，请添加新的分组': 'This area lies beside the group; add a new group for it',
  '与现有分组单元格冲突，请重新选择区域后再添加分组':
    'This area crosses another one of the group; select a different one',
  '选中分组区域与{name}内分组出现交叉，请重新选择分组区域':
    'This area crosses the group "{name}"; select a different one',
  '该区域已存在于{name}，可直接编辑{name}，无需重复添加。':
    'This area belongs to the group "{name}" already; edit that group instead',
});
