/*
 * Defines a printable bill as a template with one sheet, one query parameter and two toolbar
 * buttons. The chosen customer narrows the rows through the parameter's `linkColumn` and appears
 * in the greeting through `$PARAM(客户)`. Both buttons carry the same parameter's id, which is how
 * printing and exporting in bulk know what to run through. One detail row stands for all orders of
 * the customer, with the total below it in the same group.
 */
import type { QueryParam } from '../../../renderer/contracts/query';
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import type { SheetToolbarButton } from '../../../renderer/contracts/sheet';
import { salesOrders } from '../tables/orders';
import { boundTo, cells, spreadsheet } from './sheets';

/** The bill of one customer, for one or for forty of them at once. */

const orders = boundTo(salesOrders.name);

const LINE = { style: 'thin', color: '#909399' };
/**
 * Shared by the amounts and the total, so that both show the same decimals.
 */
const money = { quantile: 1, decimal: 2 };
/**
 * Positions in the sheet's `styles` array, in the same order. `DAY` and `HEAD_RIGHT` stand at the
 * end and are set on single cells, over the style of their row. A style put in between shifts all
 * that follow.
 */
const [TITLE, NOTE, HEAD, TEXT, AMOUNT, TOTAL, FOOT, DAY, HEAD_RIGHT] = [0, 1, 2, 3, 4, 5, 6, 7, 8];

/**
 * Ties the parameter to `printParams` and `exportParams`, which list ids and not names.
 */
const CUSTOMER = 1;
/**
 * The options are counted from 1 while the index starts at 0, so they run from `客户1` to `客户40`.
 * They have to match the customer names in the orders, or a choice finds no rows. `name` is also
 * what the text in A2 refers to.
 */
const customer: QueryParam = {
  id: CUSTOMER,
  name: '客户',
  type: 1,
  linkColumn: '客户',
  valueType: 3,
  styleType: '1',
  optionsType: 1,
  options: Array.from({ length: 40 }, (_, place) => ({ name: `客户${place + 1}`, value: `客户${place + 1}` })),
  defaultValue: 1,
};

/**
 * The id is the type, so two buttons of one type need an `id` of their own in `more`, which is
 * spread last.
 */
const button = (type: number, text: string, more: Partial<SheetToolbarButton> = {}): SheetToolbarButton => ({
  type,
  id: type,
  text,
  show: true,
  showIcon: true,
  showText: true,
  ...more,
});

/**
 * Row numbers come in two kinds: `index` starts at 0, while `merges`, formulas and the print
 * repeats start at 1. So repeating 1 to 3 means the title, greeting and headings at indexes 0 to
 * 2, and 6 is the page number row at index 5. `SUM(E4)` names the detail cell as it stands in the
 * template, before it grows. In the heading row, spreading the array fills keys 0 to 2, and 3 and
 * 4 are added for right alignment.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: '客户账单',
  viewReportType: 0,
  toolbarButtonList: [
    button(6, '打印', { isBatchPrint: true, printParams: [CUSTOMER] }),
    button(7, '导出', { isBatchExport: true, exportParams: [CUSTOMER], exportFileName: '客户账单' }),
  ],
  parameters: {
    panelStyles: {
      isOpen: true,
      initLoad: true,
      queryStyle: '2',
      buttonName: '选择客户',
      color: '#fff',
      bgColor: '#4E89FB',
    },
    paramsManagement: { paramsConfig: [customer] },
  },
  sheets: [
    {
      name: '账单',
      merges: ['A1:E1', 'A2:E2', 'A5:D5', 'A6:E6'],
      groups: [{ range: 'A4:E5', label: 'A4-E5' }],
      dataSources: [{ name: salesOrders.name, sourceType: 'dataset', sourceRef: String(salesOrders.id) }],
      styles: [
        { font: { bold: true, size: 20 }, alignment: { horizontal: 'center' } },
        { font: { color: '#606266' } },
        { font: { bold: true }, fill: { color: '#ecf0f5' }, border: { top: LINE, bottom: LINE } },
        { border: { bottom: { style: 'thin', color: '#e4e7ed' } } },
        { border: { bottom: { style: 'thin', color: '#e4e7ed' } }, alignment: { horizontal: 'right' }, format: money },
        { font: { bold: true }, border: { top: LINE }, alignment: { horizontal: 'right' }, format: money },
        { font: { color: '#909399', size: 11 }, alignment: { horizontal: 'center' }, border: { top: LINE } },
        { border: { bottom: { style: 'thin', color: '#e4e7ed' } }, format: { date: 'yyyy-MM-dd' } },
        {
          font: { bold: true },
          fill: { color: '#ecf0f5' },
          border: { top: LINE, bottom: LINE },
          alignment: { horizontal: 'right' },
        },
      ],
      columns: [150, 130, 130, 100, 140].map((width, index) => ({ index, width })),
      print: {
        paper: { type: 2 },
        repeat: { repeatRowHead: { start: 1, end: 3 }, repeatRowFoot: { start: 6, end: 6 } },
        params: {
          direction: 2,
          padding: Object.fromEntries(
            ['top', 'bottom', 'left', 'right'].map((side) => [side, { value: 1.5, unitVal: 3 }]),
          ),
        },
      },
      rows: [
        { index: 0, height: 50, cells: cells(TITLE, { 0: { text: '账单' } }) },
        { index: 1, height: 30, cells: cells(NOTE, { 0: { text: '致：$PARAM(客户)' } }) },
        {
          index: 2,
          height: 30,
          cells: cells(HEAD, {
            ...['下单日期', '产品类别', '产品'].map((text) => ({ text })),
            3: { text: '数量', styleRef: HEAD_RIGHT },
            4: { text: '金额', styleRef: HEAD_RIGHT },
          }),
        },
        {
          index: 3,
          cells: cells(TEXT, {
            0: { ...orders('下单日期', 'detail' as never, { fieldType: 'date', sort: 'asc' }), styleRef: DAY },
            1: orders('产品类别', 'detail' as never),
            2: orders('产品', 'detail' as never),
            3: { ...orders('数量', 'detail' as never, { fieldType: 'number' }), styleRef: AMOUNT },
            4: { ...orders('金额', 'detail' as never, { fieldType: 'number' }), styleRef: AMOUNT },
          }),
        },
        { index: 4, height: 32, cells: cells(TOTAL, { 0: { text: '应付金额' }, 4: { formula: '=SUM(E4)' } }) },
        { index: 5, height: 36, cells: cells(FOOT, { 0: { text: '第 $$CUR_PAGE() 页，共 $$TOTAL_PAGE() 页' } }) },
      ],
    },
  ],
};

/**
 * The watermark is set on the finished report, beside the template and not within it.
 */
export const customerBill = { ...spreadsheet(9067, '客户账单', template, salesOrders), watermark: 1 };
