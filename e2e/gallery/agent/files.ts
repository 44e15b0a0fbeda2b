/*
 * Sample files and tool records for the panel beside a conversation, under the names that `side`
 * takes in the address. The files are bundled samples or data URLs built by text, so no download
 * server is needed; `missing` has no URL at all, just a reference to the local device. The gallery
 * page looks a name up in files first and then in tools, so a name used in both would show the
 * file.
 */
import type { FileLink, ToolRecord } from '../../../renderer/agent/core/types';
import chinese from '../../../renderer/agent/views/files/samples/chinese.pdf?url';
import pdf from '../../../renderer/agent/views/files/samples/policy.pdf?url';
import sheet from '../../../renderer/agent/views/files/samples/report.xlsx?url';

/**
 * The content has to be encoded: a bare # would start the fragment of the URL, and the markdown
 * sample, which begins with one, would come out empty.
 */
const text = (type: string, content: string) => `data:${type};charset=utf-8,${encodeURIComponent(content)}`;

/**
 * A page whose chart is drawn by a script from a CDN, so a preview that runs no scripts shows just
 * the heading. The fixed height gives the chart room to draw in.
 */
const page = `<!doctype html><html><head><title>页面</title>
<script src="https://cdn.jsdelivr.net/npm/echarts@5/dist/echarts.min.js"></script></head>
<body><h1>三季度回款</h1><div id="c" style="height:300px"></div>
<script>echarts.init(document.getElementById('c')).setOption({xAxis:{data:['华东','华南','西南']},yAxis:{},series:[{type:'line',data:[1124,902,468]}]})</script>
</body></html>`;

/** What can stand beside the conversation: `?side=pdf`. */
export const files: Record<string, FileLink> = {
  pdf: { filename: '销售制度.pdf', download_url: pdf, size: 4288 },
  chinese: { filename: '中文.pdf', download_url: chinese },
  sheet: { filename: '三季度回款汇总.xlsx', download_url: sheet, size: 7194 },
  html: { filename: '回款.html', download_url: text('text/html', page) },
  markdown: {
    filename: '纪要.md',
    download_url: text('text/markdown', '# 例会纪要\n\n- 华东新签 3 家经销商\n- 采购周期缩短'),
  },
  code: {
    filename: 'growth.py',
    download_url: text(
      'text/x-python',
      'import pandas as pd\n\ndef growth(now, last):\n    return (now - last) / last\n',
    ),
  },
  archive: { filename: '全部资料.zip', download_url: text('application/zip', ''), mime_type: 'application/zip' },
  missing: { filename: '汇总.csv', storage: 'local_device', artifact_id: 'l-1' },
};

/**
 * One record that succeeded, one that failed, and one whose output is numbered passages with
 * source and score, parted by a line of dashes. The first output is a JSON array of 12 rows, from
 * 1000 in month 1 to 1000 + 11 × 37 = 1407 in month 12.
 */
export const tools: Record<string, ToolRecord> = {
  tool: {
    name: 'fetch_table_data',
    status: 'done',
    duration: 0.8,
    purpose: '读取三季度应收台账',
    input: '{"table":"应收台账","months":3}',
    output: JSON.stringify(Array.from({ length: 12 }, (_, index) => ({ 月份: index + 1, 回款: 1000 + index * 37 }))),
  },
  failure: {
    name: 'Bash',
    status: 'error',
    duration: 65,
    input: '{"command":"python report.py"}',
    error_message: 'ModuleNotFoundError: No module named "pandas"',
  },
  knowledge: {
    name: 'knowledge_search',
    display_name: '知识库检索',
    status: 'done',
    duration: 1.2,
    input: '{"query":"逾期应收"}',
    output:
      '[1] (来源: 客户信用管理办法.pdf, 相关度: 0.856)\n逾期三十日以内的应收款，由责任销售经理书面催收。\n\n---\n\n[2] (来源: 财务制度.docx, 相关度: 0.61)\n超过九十日的应收款计提坏账准备。',
  },
};
