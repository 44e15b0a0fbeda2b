/*
 * Builds a sample report of two sheets over the sales orders and hands it to `spreadsheet`. The
 * first sheet describes a single label in A2:B4 and leaves it to `columnsReport` to set copies
 * beside it; the second compares regions by amount and by quantity. Cells get their looks by
 * position in their own sheet's `styles` array, so the index constants and those arrays must keep
 * the same order. The second sheet reuses the first one's `dataSources`, and so has to be declared
 * after it.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import { salesOrders } from '../tables/orders';
import { boundTo, cells, spreadsheet } from './sheets';

/** Three labels beside one another on each page, one for each customer; and two tables over the same regions. */

const orders = boundTo('销售订单');

const grey = { style: 'thin', color: '#c0c4cc' };
/**
 * Has no top or bottom, so that stacked rows of a label join into one box: the name row adds the
 * top edge and the contact row the bottom one.
 */
const around = { left: grey, right: grey };
const frame = { ...around, top: grey, bottom: grey };
const title = {
  font: { bold: true, size: 14 },
  alignment: { horizontal: 'center', vertical: 'middle' },
};
const amount = { quantile: 1 };

/**
 * Positions in `labels.styles`; `TITLE` serves the second sheet too. Position 4 has no name and is
 * set directly on the city cell: the row of region and city isn't merged, so the region cell draws
 * the left edge and the city cell the right one.
 */
const [TITLE, NAME, PLACE, CONTACT] = [0, 1, 2, 3];

/**
 * A label is two columns wide and column C, 15 wide, is the gap that `itemGapCols` counts. Three
 * labels and the two gaps between them take 3 × 2 + 2 = 8 columns, which is why the title is
 * merged over A1:H1. A change to `count` or to the gap needs a new merge.
 */
const labels: ReportV2Config['sheets'][number] = {
  name: '标签',
  merges: ['A1:H1', 'A2:B2', 'A4:B4'],
  groups: [{ range: 'A2:B4', label: '标签', noAggregate: false }],
  dataSources: [{ name: '销售订单', sourceType: 'dataset', sourceRef: String(salesOrders.id) }],
  styles: [
    title,
    { font: { bold: true, size: 13 }, border: { ...around, top: grey } },
    { border: { left: grey } },
    { font: { color: '#606266' }, border: { ...around, bottom: grey } },
    { alignment: { horizontal: 'right' }, border: { right: grey } },
  ],
  columns: [
    { index: 0, width: 90 },
    { index: 1, width: 120 },
    { index: 2, width: 15 },
  ],
  columnsReport: {
    enabled: true,
    targetGroup: '标签',
    count: 3,
    direction: 'right',
    itemGapCols: 1,
    repeatRowHead: { start: 1, end: 1, enable: true },
  },
  rows: [
    { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '客户地址标签' } }) },
    { index: 1, height: 34, cells: cells(NAME, { 0: orders('客户', 'dimension'), 1: {} }) },
    {
      index: 2,
      cells: cells(PLACE, {
        0: orders('大区', 'measure', { aggregate: 'first' }),
        1: { ...orders('城市', 'measure', { aggregate: 'first' }), styleRef: 4 },
      }),
    },
    { index: 3, height: 34, cells: cells(CONTACT, { 0: { text: '采购部 收' }, 1: {} }) },
  ],
};

/**
 * Positions in `regions.styles`, after the shared title at 0. The totals row uses `HEAD` as well,
 * so a change to that style shows above and below the values.
 */
const [HEAD, VALUE, SHARE] = [1, 2, 3];

/**
 * Column D, index 3, belongs to neither group and keeps the two tables apart. In the right one,
 * heading, value and total in column F all have `expandRight`, so that they widen together, one
 * column for each product category.
 */
const regions: ReportV2Config['sheets'][number] = {
  name: '大区对比',
  merges: ['A1:H1'],
  groups: [
    { range: 'A2:C4', label: '金额' },
    { range: 'E2:F4', label: '数量' },
  ],
  dataSources: labels.dataSources,
  styles: [
    title,
    { font: { bold: true }, fill: { color: '#f0f2f5' }, border: frame, format: amount },
    { border: frame, format: amount },
    { border: frame, format: { multiplying: 5, decimal: 1 } },
  ],
  columns: [{ index: 3, width: 30 }],
  rows: [
    { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '各大区的金额与数量' } }) },
    {
      index: 1,
      cells: cells(HEAD, {
        0: { text: '大区' },
        1: { text: '金额' },
        2: { text: '占比' },
        4: { text: '大区' },
        5: { expandRight: true, binding: { source: '销售订单', field: '产品类别', role: 'dimension' } },
      }),
    },
    {
      index: 2,
      cells: cells(VALUE, {
        0: orders('大区', 'dimension'),
        1: {
          ...orders('金额', 'measure', { fieldType: 'number' }),
          warn: [
            {
              name: '低于80万',
              filter: {
                logic: 1,
                params: [{ logic: 1, params: [{ column: '', data_type: 2, type: 5, value: 800_000 }] }],
              },
              act_on: 1,
              stylesConfig: { color: '#f56c6c', font: { bold: true } },
            },
          ],
        },
        2: { formula: '=B3/SUM(B3[!0])', expandDown: true, styleRef: SHARE },
        4: orders('大区', 'dimension'),
        5: { ...orders('数量', 'measure', { fieldType: 'number' }), expandRight: true },
      }),
    },
    {
      index: 3,
      cells: cells(HEAD, {
        0: { text: '合计' },
        1: { formula: '=SUM(B3)' },
        2: {},
        4: { text: '合计' },
        5: { formula: '=SUM(F3)', expandRight: true },
      }),
    },
  ],
};

export const addressLabels = spreadsheet(
  9064,
  '地址标签',
  { version: '2.0', name: '地址标签', viewReportType: 1, sheets: [labels, regions] },
  salesOrders,
);
