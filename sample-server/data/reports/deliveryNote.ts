/*
 * Defines a delivery note with a second sheet of instructions. On the first sheet, one template
 * row of category, product, quantity and amount grows into a tree, and a total adds up its
 * amounts. Links, warning rules and the seal are prepared as constants and then attached to single
 * cells of that sheet. Several strings refer to other parts of the template by name, address or
 * position: links to a sheet and to fields, rules to cells, the tree to its group. Moving a row or
 * renaming a part means updating them.
 */
import type { QueryParam } from '../../../renderer/contracts/query';
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import type { CellLink, WarnRule } from '../../../renderer/contracts/sheet';
import type { FieldType } from '../../../renderer/contracts/widget';
import { salesOrders } from '../tables/orders';
import { boundTo, cells, spreadsheet } from './sheets';

/** What a region gets, as a tree of categories and products, with paper, pages and looks of its own. */

const orders = boundTo(salesOrders.name);
const number = { fieldType: 'number' };
/**
 * Links name a field together with its table, as in `销售订单.产品类别`, whereas `orders` takes the field
 * alone because `boundTo` already holds the table.
 */
const source = (field: string) => `${salesOrders.name}.${field}`;

const LINE = { style: 'thin', color: '#c0c4cc' };
const border = { left: LINE, right: LINE, top: LINE, bottom: LINE };
const right = { horizontal: 'right' };
/**
 * One array for both sheets, so a change to the title or note style shows on each.
 */
const styles = [
  { font: { bold: true, size: 18 }, alignment: { horizontal: 'center', vertical: 'middle' } },
  { font: { color: '#606266' } },
  { font: { bold: true }, fill: { color: '#ecf0f5' }, border },
  { border },
  { border, alignment: right, format: { quantile: 1 } },
  { border, alignment: right, format: { quantile: 1, decimal: 2 } },
  { border, font: { color: '#1677ff', underline: true } },
  { font: { bold: true }, border, alignment: right, format: { quantile: 1, decimal: 2 } },
];
/**
 * Positions in `styles`, in the same order. Insert a style only at the end, or renumber these.
 */
const [TITLE, NOTE, HEAD, PLAIN, COUNT, AMOUNT, LINK, TOTAL] = [0, 1, 2, 3, 4, 5, 6, 7];

/**
 * `linkColumn` is the column that gets filtered; `name` is what `$PARAM(大区)` in the note row
 * refers to, so renaming the parameter means changing that text too.
 */
const region: QueryParam = {
  id: 1,
  name: '大区',
  type: 1,
  linkColumn: '大区',
  valueType: 3,
  styleType: '1',
  optionsType: 1,
  options: ['华东', '华南', '华北', '西南', '华中'].map((name) => ({ name, value: name })),
  defaultValue: 1,
};

/**
 * All three hang on the category cell. The first has the name of the second sheet as its `url`, so
 * the two must be renamed together. The other two pass on the category of the clicked row: the web
 * page receives it as `category`, the report as `产品类别`.
 */
const links: CellLink[] = [
  { type: 3, url: '签收说明', openType: 1, linkName: '签收说明', params: [] },
  {
    type: 2,
    url: 'https://example.com/products',
    openType: 1,
    linkName: '产品目录',
    params: [{ key: 'category', type: 1, value: source('产品类别') }],
  },
  {
    event: 'penetrate',
    linkType: 1,
    reportId: 9063,
    reportType: 20,
    reportName: '订单汇总',
    version: 2,
    openType: 3,
    params: [{ key: '产品类别', type: 1, value: source('产品类别') }],
  },
];

/**
 * Wraps one condition in the two levels of groups that a filter has. `column` is a cell as row and
 * column, both counted from 0: `3:3` is D4, the amount, and `3:2` is C4, the quantity. Inserting a
 * row above or a column before them makes these point elsewhere.
 */
const when = (column: string, type: number, value: string) => ({
  logic: 1,
  params: [{ logic: 1, params: [{ column, data_type: 2 as FieldType, type, value, logic: 1 }] }],
});
const GREATER = 3;
const LESS = 5;
/**
 * All the rules are attached to the amount cell, though the third tests the quantity. The first
 * two leave a gap on purpose of their limits: 140000 turns red and bold, 120000 green, and 130000
 * meets neither and keeps its usual look. `cond_str` and `style_str` say in words what `filter`
 * and `stylesConfig` hold, so a new limit or colour has to be written in both.
 */
const warn: WarnRule[] = [
  {
    name: '条件1',
    act_on: 1,
    filter: when('3:3', GREATER, '135000'),
    cond_str: '((字段：销售订单.金额)  大于 135000)',
    stylesConfig: { color: '#f5222d', font: { bold: true } },
    style_str: '文字颜色：#f5222d； 文字加粗； ',
  },
  {
    name: '条件2',
    act_on: 1,
    filter: when('3:3', LESS, '126000'),
    cond_str: '((字段：销售订单.金额)  小于 126000)',
    stylesConfig: { color: '#52c41a' },
    style_str: '文字颜色：#52c41a； ',
  },
  {
    name: '条件3',
    act_on: 2,
    filter: when('3:2', LESS, '960'),
    cond_str: '((字段：销售订单.数量)  小于 960)',
    stylesConfig: { bgcolor: '#fff7e6' },
    style_str: '背景色：#fff7e6； ',
  },
];

/**
 * The drawing has to be encoded: a bare `#`, as in its colours, would start the fragment of the
 * URL and cut the picture off there.
 */
const seal = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="120"><circle cx="60" cy="60" r="54" fill="none" stroke="#f5222d" stroke-width="6"/><text x="60" y="71" font-size="32" font-weight="bold" text-anchor="middle" fill="#f5222d">已发货</text></svg>',
)}`;

/**
 * The name must equal the one given to `boundTo`, which the cells use to find their data. Only the
 * first sheet needs it, as the second is plain text.
 */
const dataSources = [{ name: salesOrders.name, sourceType: 'dataset', sourceRef: String(salesOrders.id) }];
const centimetres = (value: number) => ({ value, unitVal: 3 });

/**
 * The tree finds its rows by the label `A4-D4`, so `treeReport.group` and the label in `groups`
 * must stay equal. Title, note and headings are rows 1 to 3, which explains the freeze at A4 and
 * the repeated rows, set once for pages on screen and once for print. The merge in row 2 stops at
 * C to leave D2 for the seal, and the one in row 5 leaves D5 for the sum.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: '送货单',
  viewReportType: 2,
  showSheetTabs: 1,
  parameters: {
    panelStyles: { isOpen: true, initLoad: true },
    paramsManagement: { paramsConfig: [region] },
  },
  sheets: [
    {
      name: '送货单',
      merges: ['A1:D1', 'A2:C2', 'A5:C5'],
      groups: [{ range: 'A4:D4', label: 'A4-D4' }],
      dataSources,
      styles,
      freeze: 'A4',
      columns: [160, 160, 110, 140].map((width, index) => ({ index, width })),
      treeReport: {
        enabled: true,
        group: 'A4-D4',
        icon: true,
        foldIcon: 'fa fa-minus-square-o',
        unfoldIcon: 'fa fa-plus-square-o',
        isUnfold: true,
        isHierarchyEmpty: false,
      },
      paging: {
        type: 1,
        count: 12,
        tailFill: 0,
        repeatRowHead: { start: 1, end: 3, type: 1, enable: true },
        repeatRowFoot: { start: 1, end: 1, type: 2, enable: false },
      },
      print: {
        paper: { type: '3', params: { unit: '2', width: '5.83', height: '8.27' } },
        repeat: { repeatRowHead: { start: 1, end: 3 } },
        params: {
          direction: '1',
          paddingType: 7,
          padding: { top: centimetres(1.2), bottom: centimetres(1.2), left: centimetres(2), right: centimetres(1) },
          autoFill: true,
        },
      },
      waterMask: {
        ...{ open: 1, text: '仓库留存', fontsize: 16, color: '#D8D8D8' },
        ...{ offsetX: 160, offsetY: 90, rotate: -20, fontstyle: ['bold'] },
      },
      rows: [
        { index: 0, height: 44, cells: cells(TITLE, { 0: { text: '送货单' } }) },
        {
          index: 1,
          height: 28,
          cells: cells(NOTE, {
            0: { text: '收货大区：$PARAM(大区)' },
            3: {
              waterMaskImageConfig: {
                ...{ url: seal, w: 90, h: 90, cell: 'D2', x: 30, y: -30 },
                ...{ angle: -12, display: 4, layer: 2, opacity: 70 },
              },
            },
          }),
        },
        {
          index: 2,
          height: 28,
          cells: cells(
            HEAD,
            ['产品类别', '产品', '数量', '金额'].map((text) => ({ text })),
          ),
        },
        {
          index: 3,
          cells: cells(PLAIN, {
            0: { ...orders('产品类别', 'dimension'), links, styleRef: LINK },
            1: orders('产品', 'dimension'),
            2: { ...orders('数量', 'measure', { ...number, aggregate: 'sum' }), styleRef: COUNT },
            3: { ...orders('金额', 'measure', { ...number, aggregate: 'sum' }), warn, styleRef: AMOUNT },
          }),
        },
        { index: 4, height: 30, cells: cells(TOTAL, { 0: { text: '合计' }, 3: { formula: '=SUM(D4)' } }) },
      ],
    },
    {
      name: '签收说明',
      styles,
      columns: [{ index: 0, width: 520 }],
      rows: [
        { index: 0, height: 44, cells: cells(TITLE, { 0: { text: '签收说明' } }) },
        { index: 1, cells: cells(NOTE, { 0: { text: '1. 请当面清点数量，核对无误后签字。' } }) },
        { index: 2, cells: cells(NOTE, { 0: { text: '2. 破损或缺少请在三个工作日内联系我们。' } }) },
      ],
    },
  ],
};

/**
 * The name is given here and again inside the template, so change both.
 */
export const deliveryNote = spreadsheet(9074, '送货单', template, salesOrders);
