import { displayText, extendDisplayTexts } from '../../widgets/base/texts';

extendDisplayTexts({
  组件图层: 'Layers',
  图表控件: 'Charts',
  图文控件: 'Pictures and texts',
  表格控件: 'Tables',
  过滤控件: 'Filters',
  导航控件: 'Navigation',
  模型控件: 'Models',
  其他控件: 'More',
  模板中心: 'Templates',
});

/** A text of the dashboard designer in the display language. */
export const say = displayText;
