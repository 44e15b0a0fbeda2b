import { extendDisplayTexts } from '../../../widgets/base/texts';

// What the centre of templates says, in English.
extendDisplayTexts({
  正在读取当前报表配置: 'Reading the report',
  正在获取样例数据: 'Fetching sample rows',
  正在分析数据源: 'Looking for datasets',
  '正在转换为模板 JSON': 'Making the template',
  模板已生成: 'The template is made',
  模板中心: 'Templates',
  搜索模板: 'Search templates',
  预览并使用: 'Preview and use',
  '加载中...': 'Loading...',
  没有找到模板: 'No templates found',
  模板读取失败: 'The template could not be read',
  模板无法使用: 'This template could not be used',
  追加到当前报表: 'Add to this report',
  替换当前报表: 'Replace this report',
  '当前报表的内容将被模板替换，保存后无法找回。是否继续？':
    'The template takes the place of all that is in this report. Once saved, that is lost. Go on?',
});
