/*
 * Defines a spreadsheet report of two sheets over the same dataset of orders. The first lists
 * orders with one template row generated from COLUMNS, and the second crosses cities with products
 * inside a group for each region. Cells get their fields from the orders binding, whose name has
 * to match the one in dataSources. Both sheets share the style list and point into it by position.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import { regionOrderTable } from '../tables/regionOrders';
import { boundTo, cells, spreadsheet } from './sheets';

/** A hundred thousand orders in one list, and the same in tables: cities by products within each region. */

const orders = boundTo('orders');
const number = { fieldType: 'number' };

const line = { style: 'thin', color: '#c0c4cc' };
const border = { left: line, right: line, top: line, bottom: line };
const money = { quantile: 1, decimal: 2 };
const right = { horizontal: 'right' };
/**
 * Cells refer to these by position, so a new style belongs at the end, or the constants below must
 * be renumbered with it.
 */
const styles = [
  { font: { bold: true, size: 14 }, alignment: { vertical: 'middle' } },
  { font: { bold: true }, fill: { color: '#f0f2f5' }, border },
  { border },
  { border, format: money, alignment: right },
  { font: { bold: true }, fill: { color: '#f0f2f5' }, border, format: money, alignment: right },
  { font: { bold: true, size: 12 }, alignment: { vertical: 'middle' } },
  { border, alignment: right },
];
const [TITLE, HEAD, PLAIN, MONEY, TOTAL, REGION, COUNT] = [0, 1, 2, 3, 4, 5, 6];

/**
 * The position in this list is the column on the sheet, so order is in A and amount in L. The
 * group A3:L3, the header columns, the sum of L3 and the split at column 9 are written for this
 * order and have to change with it.
 */
const COLUMNS: [field: string, title: string, width: number][] = [
  ['order', '订单号', 90],
  ['ordered', '下单日期', 110],
  ['delivered', '送达日期', 110],
  ['region', '大区', 110],
  ['city', '城市', 130],
  ['customer', '客户', 130],
  ['product', '产品', 100],
  ['seller', '销售员', 110],
  ['channel', '渠道', 90],
  ['quantity', '数量', 80],
  ['price', '单价', 100],
  ['amount', '金额', 120],
];
/**
 * Index 11, which is column L: the sum in the title row thus stands above the amounts.
 */
const AMOUNT = COLUMNS.length - 1;
const dataSources = [{ name: 'orders', sourceType: 'dataset', sourceRef: String(regionOrderTable.id) }];

/** Readers sort and filter by these columns. */
const header = { open: true, columns: ['A2', 'D2', 'F2', 'L2'].map((column) => ({ column, type: [1, 2] })) };

/**
 * The first nine columns are plain, and the last three are numbers: quantity takes the style for
 * counts, price and amount the one for money. The styleRef is set after the spread binding, so it
 * prevails.
 */
const ledger: ReportV2Config['sheets'][number] = {
  name: '流水',
  merges: ['A1:I1', 'J1:K1'],
  groups: [{ range: 'A3:L3', label: '订单', noAggregate: true, header }],
  dataSources,
  styles,
  freeze: 'B3',
  columns: COLUMNS.map(([, , width], index) => ({ index, width })),
  rows: [
    {
      index: 0,
      height: 40,
      cells: cells(TITLE, {
        0: { text: '订单流水' },
        9: { text: '金额合计' },
        [AMOUNT]: { formula: '=SUM(L3)', styleRef: TOTAL },
      }),
    },
    { index: 1, cells: COLUMNS.map(([, text], col) => ({ col, text, styleRef: HEAD })) },
    {
      index: 2,
      cells: cells(
        PLAIN,
        Object.fromEntries(
          COLUMNS.map(([field], col) => [
            col,
            {
              ...orders(field, 'measure', col < 9 ? {} : number),
              styleRef: col < 9 ? PLAIN : col === 9 ? COUNT : MONEY,
            },
          ]),
        ),
      ),
    },
  ],
};

/**
 * Spread into the product heading, the amounts and both total rows, so that column B grows to the
 * right by product in all of them together.
 */
const acrossProducts = { expandRight: true };

/**
 * The inner range A3:C5 holds the product heading, the city row and the subtotal; the region's
 * name in row 2 and the total in row 6 lie only in the outer range A2:C6. Moving a row means
 * adjusting both ranges and the formulas that name B4, C4 and C5.
 */
const byRegion: ReportV2Config['sheets'][number] = {
  name: '大区城市',
  freeze: 'B2',
  merges: ['A1:C1', 'A2:C2'],
  groups: [{ range: 'A2:C6', label: '大区', children: [{ range: 'A3:C5', label: '城市' }] }],
  dataSources,
  styles,
  columns: [
    { index: 0, width: 140 },
    { index: 1, width: 115 },
    { index: 2, width: 130 },
  ],
  rows: [
    { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '各大区城市的产品销售额' } }) },
    { index: 1, height: 36, cells: cells(REGION, { 0: { ...orders('region', 'dimension'), expandDown: false } }) },
    {
      index: 2,
      cells: cells(HEAD, {
        0: { text: '城市' },
        1: { ...orders('product', 'dimension'), expandDown: false, ...acrossProducts },
        2: { text: '合计' },
      }),
    },
    {
      index: 3,
      cells: cells(PLAIN, {
        0: orders('city', 'dimension'),
        1: { ...orders('amount', 'measure', number), ...acrossProducts, styleRef: MONEY },
        2: { formula: '=SUM(B4)', expandDown: true, styleRef: MONEY },
      }),
    },
    {
      index: 4,
      cells: cells(TOTAL, {
        0: { text: '小计', styleRef: HEAD },
        1: { formula: '=SUM(B4)', ...acrossProducts },
        2: { formula: '=SUM(C4)' },
      }),
    },
    {
      index: 5,
      cells: cells(TOTAL, {
        0: { text: '总计', styleRef: HEAD },
        1: { formula: '=SUM(B4)', ...acrossProducts },
        2: { formula: '=SUM(C5)' },
      }),
    },
  ],
};

export const orderLedger = spreadsheet(
  9065,
  '订单流水',
  { version: '2.0', name: '订单流水', viewReportType: 0, sheets: [ledger, byRegion] },
  regionOrderTable,
);
