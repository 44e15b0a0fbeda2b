import type { QueryParam } from '../../../renderer/contracts/query';
import type { ReportV2Config, TemplateSheet, TemplateStyle } from '../../../renderer/contracts/reportTemplate';
import { SALES_SERVICE } from '../../routes/publicApis';
import { cardOrders } from '../tables/cardOrders';
import { orderTargets } from '../tables/orderTargets';
import type { SampleReport } from './records';
import { boundTo, cells } from './sheets';

/**
 * Reports whose authors have chosen two datasets of one name: the company's orders, and what a colleague has planned for
 * them. Today's engine refuses such templates, and the older one shows them.
 */

const orders = boundTo(cardOrders.name);
const sales = boundTo(SALES_SERVICE.name);
const TWINS = [cardOrders, orderTargets];

const LINE = { style: 'thin', color: '#c0c4cc' };
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };
const money = { quantile: 1 };
const right = { horizontal: 'right' };
const STYLES: TemplateStyle[] = [
  { font: { bold: true, size: 16 }, alignment: { horizontal: 'center' } },
  { font: { bold: true }, fill: { color: '#dde8f5' }, alignment: { horizontal: 'center' }, border },
  { border },
  { border, alignment: right, format: money },
  { font: { bold: true }, fill: { color: '#f5f7fa' }, border },
  { font: { bold: true }, fill: { color: '#f5f7fa' }, border, alignment: right, format: money },
  { font: { bold: true }, fill: { color: '#dde8f5' }, border, format: { date: 'yyyy-MM' } },
  { border, alignment: right, format: { multiplying: 5, decimal: 1 } },
  { font: { bold: true, size: 13 }, border: { top: LINE, left: LINE, right: LINE } },
  { border: { left: LINE, right: LINE } },
  { font: { color: '#606266' }, border: { bottom: LINE, left: LINE, right: LINE }, format: money },
  { font: { color: '#909399' }, alignment: { horizontal: 'center' } },
  { border, alignment: right, format: { decimal: 2 } },
];
const [TITLE, HEAD, TEXT, NUMBER, TOTAL, SUM, MONTH, SHARE, NAME, PLACE, AMOUNT, FOOT, AVERAGE] = STYLES.keys();

/** The choices of a parameter, which a batch prints one after the other. */
const choice = (name: string, values: readonly string[]): QueryParam => ({
  id: 1,
  name,
  type: 1,
  linkColumn: name,
  valueType: 3,
  styleType: '2',
  optionsType: 1,
  options: values.map((value) => ({ name: value, value })),
});

const customers = Array.from({ length: 40 }, (_, place) => `客户${place + 1}`);
const regions = ['华东', '华南', '华北', '西南', '华中'];

function olderReport(
  id: number,
  name: string,
  { param, viewReportType = 0, more = [] }: { param: QueryParam; viewReportType?: number; more?: object[] },
  sheet: Partial<TemplateSheet>,
  tables = TWINS,
): SampleReport {
  const config: ReportV2Config = {
    version: '2.0',
    name,
    viewReportType,
    toolbarButtonList: [
      ...[1, 2, 3, 4, 5].map((type) => ({ type, id: type, show: true, showIcon: true })),
      {
        type: 6,
        id: 6,
        text: '打印',
        show: true,
        showIcon: true,
        showText: true,
        isBatchPrint: true,
        printParams: [1],
      },
      { type: 7, id: 7, text: '导出', show: true, showIcon: true, showText: true },
    ],
    parameters: {
      panelStyles: { isOpen: true, initLoad: true, queryStyle: '1', position: '1', buttonName: '查询' },
      paramsManagement: { paramsConfig: [param] },
    },
    sheets: [
      {
        name,
        styles: STYLES,
        dataSources: [
          ...tables.map((table) => ({ name: table.name, sourceType: 'dataset', sourceRef: String(table.id) })),
          ...(more.length > 0 ? [{ name: SALES_SERVICE.name, sourceType: 'dataset' }] : []),
        ],
        ...sheet,
      },
    ],
  };
  const data = {
    dataConfig: [...tables.map((table) => ({ id: table.id, name: table.name, type: 2, source: 'datasheet' })), ...more],
  };
  return { id, name, type: 20, folder: '练习', setting: { config, data } };
}

const numbers = (field: string) => ({ ...orders(field, 'measure', { fieldType: 'number' }), styleRef: NUMBER });
const total = (label: number, text: string) =>
  cells(TOTAL!, {
    0: {},
    [label]: { text },
    2: { formula: '=SUM(C3)', styleRef: SUM },
    3: { formula: '=SUM(D3)', styleRef: SUM },
    4: { formula: label === 0 ? '=D5/C5' : '=D4/C4', styleRef: AVERAGE },
  });
/** Since the first day of last month. */
const recent = {
  column: `${cardOrders.name}.日期`,
  type: 4,
  data_type: 1,
  date_value_type: 2,
  date_dynamic_value: '$(21)',
  value: '$(21)',
};

const comparison = olderReport(
  9070,
  '订单对照',
  { param: choice('客户', customers) },
  {
    merges: ['A1:E1'],
    freeze: 'A3',
    columns: [110, 130, 100, 140, 110].map((width, index) => ({ index, width })),
    groups: [
      {
        range: 'A3:E5',
        label: 'A3-E5',
        filter: { logic: 1, params: [{ logic: 1, params: [recent] }] } as never,
        header: {
          open: true,
          range: 'A2:D2',
          columns: ['A2', 'B2', 'C2', 'D2'].map((column) => ({ column, type: [1, 2] })),
        },
      },
    ],
    rows: [
      { index: 0, height: 44, cells: cells(TITLE!, { 0: { text: '上月以来的订单' } }) },
      {
        index: 1,
        height: 30,
        cells: cells(HEAD!, { ...['地区', '客户', '数量', '金额', '均价'].map((text) => ({ text })) }),
      },
      {
        index: 2,
        cells: cells(TEXT!, {
          0: orders('地区', 'dimension', { merge: true }),
          1: orders('客户', 'dimension'),
          2: numbers('数量'),
          3: numbers('金额'),
          4: { formula: '=D3/C3', expandDown: true, styleRef: AVERAGE },
        }),
      },
      { index: 3, cells: total(1, '小计') },
      { index: 4, cells: total(0, '合计') },
    ],
  },
);

const across = { expandRight: true };
const crossing = { expandDown: true, expandRight: true, styleRef: NUMBER };

const byMonth = olderReport(
  9071,
  '月度对照',
  {
    param: choice('地区', regions),
    more: [{ name: SALES_SERVICE.name, type: 2, url: SALES_SERVICE.path, method: 'GET', xpath: '$.data.result.items' }],
  },
  {
    merges: ['A1:F1', 'B2:D2', 'A2:A3'],
    freeze: 'B4',
    columns: [90, 90, 100, 80].map((width, index) => ({ index, width })),
    groups: [
      {
        range: 'A2:F5',
        label: 'A2-F5',
        join: {
          mainSource: cardOrders.name,
          joinType: 'left',
          relations: [
            {
              targetSource: SALES_SERVICE.name,
              fields: ['地区', '月份'].map((field) => ({ sourceField: field, targetField: field })),
            },
          ],
        },
        header: { open: true, range: 'A2:A2', columns: [{ column: 'A2', type: [1, 2] }] },
      },
    ],
    rows: [
      { index: 0, height: 44, cells: cells(TITLE!, { 0: { text: '目标与实际' } }) },
      {
        index: 1,
        height: 30,
        cells: cells(HEAD!, {
          0: { text: '地区' },
          1: { ...across, binding: orders('月份', 'dimension', { fieldType: 'date' }).binding, styleRef: MONTH },
          4: { text: '目标' },
          5: { text: '实际' },
        }),
      },
      {
        index: 2,
        cells: cells(HEAD!, {
          1: { text: '目标', ...across },
          2: { text: '实际', ...across },
          3: { text: '完成', ...across },
        }),
      },
      {
        index: 3,
        cells: cells(TEXT!, {
          0: orders('地区', 'dimension'),
          1: { ...numbers('目标'), ...crossing },
          2: { ...sales('金额', 'measure', { fieldType: 'number' }), ...crossing },
          3: { ...crossing, formula: '=C4/B4', styleRef: SHARE },
          4: { formula: '=SUM(B4)', expandDown: true, styleRef: NUMBER },
          5: { formula: '=SUM(C4)', expandDown: true, styleRef: NUMBER },
        }),
      },
      {
        index: 4,
        cells: cells(SUM!, {
          0: { text: '合计', styleRef: TOTAL },
          1: { formula: '=SUM(B4)', ...across },
          2: { formula: '=SUM(C4)', ...across },
          3: { formula: '=C5/B5', ...across, styleRef: SHARE },
          4: { formula: '=SUM(B4)' },
          5: { formula: '=SUM(C4)' },
        }),
      },
    ],
  },
  [orderTargets, cardOrders],
);

const foot = { start: 6, end: 6, enable: true };

const cards = olderReport(
  9072,
  '客户卡片',
  { param: choice('客户', customers), viewReportType: 1 },
  {
    merges: ['A1:H1', 'A2:B2', 'A3:B3', 'A6:H6'],
    groups: [{ range: 'A2:B5', label: 'A2-B5', noAggregate: false }],
    columns: [90, 120, 15].map((width, index) => ({ index, width })),
    columnsReport: { enabled: true, targetGroup: 'A2-B5', count: 3, direction: 'right', itemGapCols: 1 },
    paging: { type: 2, repeatRowFoot: foot },
    print: {
      paper: { type: 2, params: { unit: 2, width: 8.27, height: 11.69 } },
      repeat: { repeatRowFoot: { start: foot.start, end: foot.end } },
      params: {
        padding: Object.fromEntries(['top', 'bottom', 'left', 'right'].map((side) => [side, { value: 1, unitVal: 3 }])),
      },
    },
    rows: [
      { index: 0, height: 40, cells: cells(TITLE!, { 0: { text: '客户卡片' } }) },
      { index: 1, height: 34, cells: cells(NAME!, { 0: orders('客户', 'dimension'), 1: {} }) },
      { index: 2, cells: cells(PLACE!, { 0: orders('地区', 'measure', { aggregate: 'first' }), 1: {} }) },
      {
        index: 3,
        cells: cells(AMOUNT!, { 0: { text: '金额' }, 1: orders('金额', 'measure', { fieldType: 'number' }) }),
      },
      {
        index: 4,
        cells: cells(AMOUNT!, {
          0: { text: '订单数' },
          1: orders('卡号', 'measure', { aggregate: 'count', fieldType: 'number' }),
        }),
      },
      { index: 5, height: 30, cells: cells(FOOT!, { 0: { text: '仅供内部使用' } }) },
    ],
  },
);

export const olderReports = [comparison, byMonth, cards];
