import { extendDisplayTexts } from '../../widgets/base/texts';

// What the designer of reports says, in English.
extendDisplayTexts({
  数据面板: 'Data',
  设置面板: 'Settings',
  调整宽度: 'Change the width',
  展开: 'Unfold',
  收起: 'Fold',
  数据集: 'Datasets',
  添加: 'Add',
  刷新: 'Refresh',
  更多: 'More',
  编辑: 'Edit',
  '搜索字段...': 'Search fields...',
  '添加数据集后，把字段拖到单元格中': 'Add a dataset, then drag its fields onto cells',
  数据表: 'Data sheets',
  'API 接口': 'Web services',
  'JSON 数据': 'JSON rows',
  名称: 'Name',
  数据: 'Data',
  请输入名称: 'Enter a name',
  已有同名的数据集: 'Another dataset has this name',
  '请输入一组记录，例如 [{"城市": "上海", "金额": 100}]':
    'Enter a list of records, such as [{"city": "Shanghai", "amount": 100}]',
});
