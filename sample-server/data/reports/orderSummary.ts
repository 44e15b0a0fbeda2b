/*
 * Defines a report of two sheets over one dataset of orders. The first has a single template row
 * for the regions, where formulas pick the matching orders by the region in A3, and the second
 * draws its totals from the first sheet's columns and from the dataset itself. The second sheet
 * refers to the first by its name, so renaming that sheet means changing TOTALS too.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import { cardOrders } from '../tables/cardOrders';
import { boundTo, cells, spreadsheet } from './sheets';

/** A report whose figures are formulas: one row for each region, and what they come to on a second sheet. */

const orders = boundTo('订单');
/** A column of the dataset, and which of its rows belong to the region. */
const field = (name: string) => `GETFIELD("订单","${name}")`;
/**
 * A range and its criterion in one piece, to be pasted into SUMIFS, COUNTIFS and MAXIFS. A3 is the
 * cell that holds the region in the template row.
 */
const ofRegion = `${field('地区')},A3`;

const line = { style: 'thin', color: '#c0c4cc' };
const border = { left: line, right: line, top: line, bottom: line };
const styles = [
  { font: { bold: true, size: 14 }, alignment: { horizontal: 'center', vertical: 'middle' } },
  { font: { bold: true }, fill: { color: '#f0f2f5' }, border },
  { border },
  { border, format: { quantile: 1, decimal: 2 }, alignment: { horizontal: 'right' } },
  { border, format: { multiplying: 5, decimal: 1 }, alignment: { horizontal: 'right' } },
];
const [TITLE, HEAD, PLAIN, MONEY, SHARE] = [0, 1, 2, 3, 4];

const HEADS = ['地区', '金额', '累计', '占比', '金额大写', '说明', '最近下单', '回款到期'];
/**
 * Formulas expand downwards so that each region gets its own copy beside its name.
 */
const formula = (text: string, styleRef = PLAIN) => ({ formula: text, expandDown: true, styleRef });
const dataSources = [{ name: '订单', sourceType: 'dataset', sourceRef: String(cardOrders.id) }];

/**
 * HEADS and the cells of row 3 match by position. Column C adds the region's amount to the running
 * sum of the region before: amounts of 10, 20 and 30 give 10, 30 and 60. Column H depends on G and
 * lies one month after the latest order.
 */
const regions: ReportV2Config['sheets'][number] = {
  name: '地区',
  merges: ['A1:H1'],
  groups: [{ range: 'A3:H3', label: '地区' }],
  dataSources,
  styles,
  freeze: 'B3',
  columns: [
    { index: 4, width: 250 },
    { index: 5, width: 130 },
  ],
  rows: [
    { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '订单汇总' } }) },
    { index: 1, cells: HEADS.map((text, col) => ({ col, text, styleRef: HEAD })) },
    {
      index: 2,
      cells: cells(PLAIN, {
        0: orders('地区', 'dimension'),
        1: formula(`=SUMIFS(${field('金额')},${ofRegion})`, MONEY),
        2: formula('=C3[A3:-1]+B3', MONEY),
        3: formula('=B3/SUM(B3[!0])', SHARE),
        4: formula('=MONEYSTRING(B3)'),
        5: formula(`=A3&"："&COUNTIFS(${ofRegion})&" 单"`),
        6: formula(`=MAXIFS(${field('日期')},${ofRegion})`),
        7: formula('=EDATE(G3,1)'),
      }),
    },
  ],
};

/**
 * Entries fill the rows from 2 on, so the sum has to stay first: the amount in words and the
 * average both read B2. Whole columns are used because the number of regions depends on the data;
 * the heading's text doesn't disturb SUM or MAX. If two regions share the highest amount, MATCH
 * with 0 finds the upper one.
 */
const TOTALS: [title: string, formula: string, styleRef?: number][] = [
  ['合计', "=SUM('地区'!B:B)", MONEY],
  ['大写', '=MONEYSTRING(B2)'],
  ['金额最高的地区', "=INDEX('地区'!A:A,MATCH(MAX('地区'!B:B),'地区'!B:B,0))"],
  ['平均每单', `=ROUND(B2/COUNTA(${field('卡号')}),2)`, MONEY],
  ['没有数量的订单', `=COUNTIF(${field('数量')},"=")`],
];

const total: ReportV2Config['sheets'][number] = {
  name: '总计',
  merges: ['A1:B1'],
  dataSources,
  styles,
  columns: [
    { index: 0, width: 130 },
    { index: 1, width: 380 },
  ],
  rows: [
    { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '全部地区' } }) },
    ...TOTALS.map(([text, sum, styleRef = PLAIN], place) => ({
      index: place + 1,
      cells: cells(HEAD, { 0: { text }, 1: { formula: sum, styleRef } }),
    })),
  ],
};

export const orderSummary = spreadsheet(
  9063,
  '订单汇总',
  { version: '2.0', name: '订单汇总', sheets: [regions, total] },
  cardOrders,
);
