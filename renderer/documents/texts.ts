import { extendDisplayTexts } from '../widgets/base/texts';

/** What live pages and analysis documents say outside the pages of the client. */
extendDisplayTexts({
  '加载中…': 'Loading…',
  重试: 'Try again',
  '草稿已更新，请刷新后查看最新内容': 'The draft has changed: refresh to see what is in it now',
  没有权限查看此报表或其数据: 'You may not see this report or its data',
  报表绑定的数据资源已失效或无权访问: 'The data behind this report is gone, or you may not use it',
  '报表筛选配置已失效，请重新生成或调整报表': 'The filters of this report no longer hold: build it again, or change it',
  报表字段已变更或无权访问: 'A field of this report has changed, or you may not see it',
  报表数据查询失败: 'The data of this report could not be read',
  '网络连接失败，请检查网络': 'No connection. Please check your network',
  分析文档: 'Document',
  暂无数据: 'No data',
  请先配置组件字段: 'This component needs fields',
  组件已不存在: 'This component is gone',
  字段已不存在: 'this field is gone',
  数据没有加载出来: 'The data did not come',
  下载: 'Download',
  '文档中的字段或图表加载超时，请刷新后重试':
    'Fields or charts of the document take too long: refresh it, and try again',
  计数: 'count',
  去重计数: 'different values',
  最大值: 'largest',
  最小值: 'smallest',
  平均值: 'average',
  中位数: 'median',
  标准差: 'standard deviation',
  方差: 'variance',
  求和: 'sum',
  '控件 ID 必须以英文字母开头，只能包含字母、数字、下划线和连字符。':
    'An id begins with a letter, which letters, digits, “_” and “-” may follow.',
  '控件 ID 已存在。': 'This id is taken.',
  '请选择筛选器绑定项。': 'Choose what the filter narrows.',
});
