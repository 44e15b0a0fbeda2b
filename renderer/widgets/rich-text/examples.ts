/** Pieces of markup to begin with, by their names. */
export const codeExamples: readonly { label: string; code: string }[] = [
  { label: '标题', code: '<h2 style="margin: 0; color: #3b6fb6">标题</h2>' },
  {
    label: '图片与说明',
    code: '<figure style="margin: 0; text-align: center">\n  <img src="/static/logo.svg" alt="" style="max-width: 100%">\n  <figcaption>说明</figcaption>\n</figure>',
  },
  {
    label: '两列',
    code: '<div style="display: flex; gap: 16px">\n  <div style="flex: 1">左</div>\n  <div style="flex: 1">右</div>\n</div>',
  },
  {
    label: '表格',
    code: '<table style="width: 100%; border-collapse: collapse">\n  <tr><th style="border: 1px solid #c8d0dc">地区</th><th style="border: 1px solid #c8d0dc">销售额</th></tr>\n  <tr><td style="border: 1px solid #c8d0dc">华东</td><td style="border: 1px solid #c8d0dc">120</td></tr>\n</table>',
  },
  {
    label: '进度条',
    code: '<div style="height: 8px; border-radius: 4px; background: #dfe6f0">\n  <div style="width: 60%; height: 8px; border-radius: 4px; background: #3b6fb6"></div>\n</div>',
  },
];
