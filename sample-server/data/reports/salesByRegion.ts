/*
 * Builds two sample reports over regionOrderTable that lay out the same five-column sheet in two
 * stored shapes. The first is a ReportV2Config with nested rows and cells, the second a list of
 * sheets with one flat cellConfig. Both go through spreadsheet(), which wraps them with the data
 * sheet they read. Positions count from 0 but formulas and ranges count rows from 1, so index 2 is
 * row 3. A change to one shape has to be made in the other too, or the two reports drift apart.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import type { Json } from '../../../renderer/contracts/widget';
import { regionOrderTable } from '../tables/regionOrders';
import { boundTo, cells, spreadsheet } from './sheets';

/** Orders by region and city, with subtotals and a total: one template in today's form, and as it was stored before. */

const TITLE = 'Practice orders by region';
const HEADS = ['Region', 'City', 'Orders', 'Amount', 'Average'];

/**
 * The name has to equal the one under dataSources in the template, since a binding finds its
 * dataset by that name.
 */
const bound = boundTo('orders');

/**
 * Row 3 is the only bound row, and the group A3:E5 ties the subtotal and total rows to it.
 * Averages are divided again in each row (D4/C4, D5/C5) instead of summed, because a sum of
 * averages is no average.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: TITLE,
  viewReportType: 0,
  sheets: [
    {
      name: 'Sales',
      merges: ['A1:E1'],
      groups: [{ range: 'A3:E5', label: 'A3-E5' }],
      dataSources: [{ name: 'orders', sourceType: 'dataset', sourceRef: '107' }],
      styles: [
        { font: { bold: true, size: 14 }, alignment: { horizontal: 'center' } },
        { font: { bold: true } },
        {},
        { alignment: { vertical: 'top' } },
      ],
      freeze: 'A3',
      rows: [
        { index: 0, height: 40, cells: [{ col: 0, text: TITLE, styleRef: 0 }] },
        { index: 1, cells: HEADS.map((text, col) => ({ col, text, styleRef: 1 })) },
        {
          index: 2,
          cells: cells(2, {
            0: { ...bound('region', 'dimension', { merge: true }), styleRef: 3 },
            1: bound('city', 'dimension'),
            2: bound('quantity', 'measure', { aggregate: 'sum', fieldType: 'number' }),
            3: bound('amount', 'measure', { fieldType: 'number' }),
            4: { expandDown: true, formula: '=D3/C3' },
          }),
        },
        {
          index: 3,
          cells: cells(1, { 1: { text: 'Subtotal' }, 2: {}, 3: { formula: '=SUM(D3)' }, 4: { formula: '=D4/C4' } }),
        },
        {
          index: 4,
          cells: cells(1, {
            0: { text: 'Total', colSpan: 2 },
            2: {},
            3: { formula: '=SUM(D3)' },
            4: { formula: '=D5/C5' },
          }),
        },
      ],
    },
  ],
};

/**
 * Type of the older cells whose value names a dataset field, such as orders.city.
 */
const DATA = 2;
const FORMULA = 5;
/**
 * Also used for the cells without a value in column C of the two summary rows.
 */
const PLAIN = 6;
const DOWN = 1;

/**
 * The extra settings are spread last, so they win over the defaults: the title passes styleIndex 0
 * and replaces the 1 given here.
 */
const older = (row: number, column: number, type: number, value: string | undefined, more: Json = {}): Json => ({
  row,
  column,
  type,
  value,
  styleIndex: 1,
  ...more,
});
/**
 * Fixed to row index 2, the one that repeats downwards. Region needs another style, so its
 * styleIndex 3 is set after this result is spread.
 */
const olderBound = (column: number, field: string, dataConfig: Json): Json =>
  older(2, column, DATA, `orders.${field}`, { styleIndex: 2, expansion: DOWN, valueType: 1, dataConfig });

const olderSheets = [
  {
    name: 'Sales',
    SheetData: {
      viewReportType: 0,
      cellConfig: [
        older(0, 0, PLAIN, TITLE, { styleIndex: 0, rowSpan: 1, columnSpan: 5 }),
        ...HEADS.map((text, column) => older(1, column, PLAIN, text)),
        { ...olderBound(0, 'region', { value: 'orders.region', axisType: 1, merge: 1, order: 0 }), styleIndex: 3 },
        olderBound(1, 'city', { value: 'orders.city', axisType: 1, merge: 0, order: 0 }),
        olderBound(2, 'quantity', { value: 'orders.quantity', axisType: 2, Aggregate: 1, data_type: '2' }),
        olderBound(3, 'amount', { value: 'orders.amount', axisType: 2, data_type: '2' }),
        older(2, 4, FORMULA, '=D3/C3', { styleIndex: 2, expansion: DOWN }),
        older(3, 1, PLAIN, 'Subtotal'),
        older(3, 2, PLAIN, undefined),
        older(3, 3, FORMULA, '=SUM(D3)'),
        older(3, 4, FORMULA, '=D4/C4'),
        older(4, 0, PLAIN, 'Total', { rowSpan: 1, columnSpan: 2 }),
        older(4, 2, PLAIN, undefined),
        older(4, 3, FORMULA, '=SUM(D3)'),
        older(4, 4, FORMULA, '=D5/C5'),
      ],
      dataGroupConfig: [
        { name: '分组1', id: 1, group: { type: 1, manger: [{ position: 'A3:E5', label: 'A3-E5', children: [] }] } },
      ],
      stylesConfig: [
        { font: { bold: true, size: 14 }, align: 'center' },
        { font: { bold: true } },
        {},
        { valign: 'top' },
      ],
      rowHead: [{ row: 0, height: 40 }],
      pageFreezeConfig: { config: { repeatRowHead: { start: 1, end: 2, type: 1, enable: true } }, freeze: [1] },
    },
  },
];

export const salesByRegion = [
  spreadsheet(9061, '多级分组', template, regionOrderTable),
  spreadsheet(9062, '多级分组（旧格式）', olderSheets, regionOrderTable),
];
