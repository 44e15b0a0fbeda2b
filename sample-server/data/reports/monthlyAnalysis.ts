import { salesOrders } from '../tables/orders';

/** The text of "月度经营分析", as the document pages of analyses store theirs. */

const token = (name: string, aggregate: string, label: string, format?: object): string => {
  const { data_type } = salesOrders.columns.find((column) => column.name === name)!;
  const shown = format ? ` data-doc-field-format="${JSON.stringify(format).replaceAll('"', '&quot;')}"` : '';
  return (
    `<span contenteditable="false" data-doc-field="${name}" data-doc-dataset="${salesOrders.id}" data-doc-field-name="${name}"` +
    ` data-doc-field-type="${data_type}" data-doc-field-aggregate="${aggregate}"${shown} title="${name}（${label}）">${name}</span>`
  );
};

const component = (page: string, title: string, size: string): string =>
  `<section contenteditable="false" data-doc-component="${page}" data-component-size="${size}">` +
  `<header draggable="true"><span data-component-title="">${title}</span></header>` +
  '<div data-component-preview=""><div data-component-chart-mount=""></div></div></section>';

interface Cell {
  content: string;
  colspan?: number;
  rowspan?: number;
}

const table = (id: string, rows: readonly (readonly Cell[])[]): string => {
  const cell = ({ content, colspan, rowspan }: Cell, column: number, row: number) => {
    const spans = `${colspan ? ` colspan="${colspan}"` : ''}${rowspan ? ` rowspan="${rowspan}"` : ''}`;
    return `<td${spans} data-doc-row="${row}" data-doc-column="${column}">${content}</td>`;
  };
  const written = rows.map((cells, row) => `<tr>${cells.map((one, column) => cell(one, column, row)).join('')}</tr>`);
  return `<table data-doc-table="${id}"><tbody>${written.join('')}</tbody></table>`;
};

const total = token('金额', 'sum', '求和', { multiplying: 2, decimal: 2 });
const mean = token('金额', 'avg', '平均值', { decimal: 0, quantile: 1, addSuffix: ' 元' });
const customers = token('客户', 'dcount', '去重计数');
const largest = token('金额', 'max', '最大值', { quantile: 1 });
const middle = token('金额', 'median', '中位数', { quantile: 1 });

export const monthlyAnalysis = [
  '<h1>月度经营分析</h1>',
  `<p>订单总额为 <strong>${total}</strong>，平均每单 ${mean}，来自 ${customers} 家客户。</p>`,
  '<h2>各大区的表现</h2>',
  component('regions', '各大区金额', 'large'),
  `<p>最大的一单是 <span style="color: rgb(192, 57, 43);">${largest}</span> 元，订单金额的中位数是 ${middle} 元。</p>`,
  table('table-1767225600000-0', [
    [{ content: '<p style="text-align: center;"><strong>走势和说明</strong></p>', colspan: 2 }],
    [
      { content: component('months', '每月金额', 'medium') },
      { content: '<p>年底集中下单，因此第四季度明显高于其他季度。</p><p>退货不计入。</p>', rowspan: 2 },
    ],
    [{ content: '<p>单位：元，含税</p>' }],
  ]),
  '<h2>现场</h2>',
  `<figure data-doc-media=""><img src="/media/samples/${encodeURIComponent('仓库')}.svg" alt="仓库"><figcaption>华东仓库，月底盘点</figcaption></figure>`,
  '<h2>下个月要做的事</h2>',
  '<ul class="document-check-list"><li data-checked="true"><p>核对华南的应收账款</p></li><li><p>与三家大客户谈明年的合同</p></li></ul>',
].join('');
