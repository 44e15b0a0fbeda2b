import { extendDisplayTexts } from '../../../widgets/base/texts';

// What the settings of the toolbar's buttons say, in English.
extendDisplayTexts({
  添加自定义按钮: 'Add a button',
  自定义按钮: 'Button',
  没有配置项: 'There is nothing to set here',
  显示名称: 'Show the name',
  显示图标: 'Show the icon',
  图标: 'Icon',
  颜色: 'Colour',
  导出类型: 'File types',
  文件名: 'File name',
  导出隐藏行列: 'With hidden rows and columns',
  导出公式: 'With formulas',
  导出空页签: 'With empty sheets',
  批量参数: 'Parameters of the batch',
  点击后: 'A click',
  打开报表: 'Opens a report',
  打开网址: 'Opens an address',
  通知所在页面: 'Tells the page around it',
  执行任务: 'Runs tasks',
  报表: 'Report',
  任务: 'Tasks',
  网址: 'Address',
  打开方式: 'Opens in',
  新窗口: 'New window',
  当前窗口: 'This window',
});
