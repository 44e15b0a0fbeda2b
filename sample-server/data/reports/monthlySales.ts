import type { QueryParam } from '../../../renderer/contracts/query';
import type { ReportV2Config, TemplateStyle } from '../../../renderer/contracts/reportTemplate';
import type { CellLink, SheetPaging } from '../../../renderer/contracts/sheet';
import { salesOrders } from '../tables/orders';
import { boundTo, cells, spreadsheet } from './sheets';

/** Sales by region and by product, with a query above them, a total below each page, and a way on from every region. */

const orders = boundTo(salesOrders.name);

const LINE = { style: 'thin', color: '#c0c4cc' };
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };
const money = { quantile: 1 };

const STYLES: TemplateStyle[] = [
  { font: { bold: true, size: 16 }, alignment: { horizontal: 'center' } },
  { font: { bold: true }, fill: { color: '#dde8f5' }, alignment: { horizontal: 'center' }, border },
  { border },
  { border, alignment: { horizontal: 'right' }, format: money },
  { font: { bold: true }, fill: { color: '#f5f7fa' }, border },
  {
    font: { bold: true },
    fill: { color: '#f5f7fa' },
    border,
    alignment: { horizontal: 'right' },
    format: money,
  },
];
const [TITLE, HEAD, TEXT, NUMBER, TOTAL, SUM] = [0, 1, 2, 3, 4, 5];

/** Shows the region on the dashboard "销售总览". */
const overview: CellLink = {
  event: 'penetrate',
  linkType: 1,
  reportId: 9001,
  reportType: 3,
  reportName: '销售总览',
  openType: 1,
  params: [{ key: '大区', type: 1, value: '销售订单.大区' }],
};

const FILTER_AND_SORT = [1, 2];
const header = (...columns: string[]) => ({
  open: true,
  range: 'A2:E2',
  columns: columns.map((column) => ({ column, type: FILTER_AND_SORT })),
});

const paging = (count: number): SheetPaging => ({
  type: 1,
  count,
  repeatRowHead: { start: 2, end: 2, enable: true },
  repeatRowFoot: { start: 6, end: 6, enable: true },
});
const print = {
  paper: { type: 2 },
  repeat: { repeatRowHead: { start: 2, end: 2 }, repeatRowFoot: { start: 6, end: 6 } },
  params: {
    padding: Object.fromEntries(['top', 'bottom', 'left', 'right'].map((side) => [side, { value: 1, unitVal: 3 }])),
  },
};

const numbers = (field: string, more: object = {}) => ({
  ...orders(field, 'measure', { fieldType: 'number', ...more }),
  styleRef: NUMBER,
});

/** Groups in groups with a subtotal for the outer ones, and the totals of the sheet and of the page. */
const sheet = (name: string, title: string, [first, second, third]: [string, string, string?], rowsOnPage: number) => {
  const total = (text: string, quantity: string, amount: string) =>
    cells(TOTAL, {
      0: { text, colSpan: 3 },
      3: { formula: quantity, styleRef: SUM },
      4: { formula: amount, styleRef: SUM },
    });
  return {
    name,
    styles: STYLES,
    merges: ['A1:E1'],
    freeze: 'A3',
    paging: paging(rowsOnPage),
    print,
    dataSources: [{ name: salesOrders.name, sourceType: 'dataset', sourceRef: String(salesOrders.id) }],
    groups: [{ range: 'A3:E5', label: 'A3-E5', header: header('A2', 'B2', 'C2', 'D2', 'E2') }],
    columns: [100, 110, 110, 100, 130].map((width, index) => ({ index, width })),
    rows: [
      { index: 0, height: 44, cells: cells(TITLE, { 0: { text: title } }) },
      {
        index: 1,
        height: 30,
        cells: cells(HEAD, { ...[first, second, third ?? '订单数', '数量', '金额'].map((text) => ({ text })) }),
      },
      {
        index: 2,
        cells: cells(TEXT, {
          0: { ...orders(first, 'dimension', { merge: true }), ...(first === '大区' && { links: [overview] }) },
          1: orders(second, 'dimension', { merge: Boolean(third) }),
          2: third ? orders(third, 'dimension') : numbers('订单数', { field: '状态', aggregate: 'count' }),
          3: numbers('数量'),
          4: numbers('金额'),
        }),
      },
      {
        index: 3,
        cells: cells(TOTAL, {
          1: { text: '小计' },
          2: { styleRef: SUM },
          3: { formula: '=SUM(D3)', styleRef: SUM },
          4: { formula: '=SUM(E3)', styleRef: SUM },
        }),
      },
      { index: 4, cells: total('合计', '=SUM(D3)', '=SUM(E3)') },
      { index: 5, cells: total('本页合计', '=SUM($page(D3))', '=SUM($page(E3))') },
    ],
  };
};

const param = (id: number, name: string, more: Partial<QueryParam> = {}): QueryParam => ({
  id,
  name,
  type: 1,
  linkColumn: name,
  valueType: 3,
  styleType: '2',
  optionsType: 2,
  linkSheet: salesOrders.name,
  sheetOptions: { actual: name, show: name },
  ...more,
});

const template: ReportV2Config = {
  version: '2.0',
  name: '销售月报',
  viewReportType: 0,
  parameters: {
    panelStyles: {
      isOpen: true,
      initLoad: true,
      queryStyle: '1',
      position: '1',
      defaultUnfold: true,
      buttonName: '查询',
    },
    paramsManagement: { paramsConfig: [param(1, '大区', { type: 2, quoteType: 0 }), param(2, '产品类别')] },
  },
  sheets: [
    sheet('大区', '各大区销售额', ['大区', '城市', '产品类别'], 20),
    {
      ...sheet('产品', '各类产品销售额', ['产品类别', '产品'], 12),
      print: { ...print, params: { ...print.params, autoFill: true } },
      charts: {
        products: {
          position: { x: 580, y: 20, w: 520, h: 320 },
          group: 'A3-E5',
          type: '1-1',
          chartOption: { xAxis: { type: 'category' }, yAxis: { type: 'value' }, series: [{ type: 'bar' }] },
        },
      },
    },
  ],
};

export const monthlySales = spreadsheet(9066, '销售月报', template, salesOrders);
