/*
 * Defines a spreadsheet report whose references are meant to fail a check in many different
 * places. Names occur in the query parameters, the group's sort and filter, bound cells, formulas,
 * a warning and a link, so each of these paths has something to look up. References that resolve
 * stand beside those that don't, such as 地区 and 金额 of the orders. Replacing a missing name with an
 * existing one takes that case away from the sample.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import { cardOrders } from '../tables/cardOrders';
import { boundTo, cells, spreadsheet } from './sheets';

/** A report that names datasets, fields and parameters which are gone: its author is told before he saves it. */

const orders = boundTo('订单');
/**
 * Matches the second entry of dataSources by name, so the binding itself is declared and it is the
 * dataset behind it that can't be found.
 */
const returns = boundTo('退货');
const STYLE = 0;
/**
 * For the two measures that are summed; the amount in column D gives only its field type and no
 * aggregate.
 */
const number = { fieldType: 'number', aggregate: 'sum' };

/**
 * The parameters fail in different ways: 大区表 is not among the sheet's data sources, and 年份 is the
 * name of neither parameter. One formula puts two field names into a single GETFIELD text, so a
 * check has to split it at the comma to judge 金额 and 折扣 separately.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: '引用检查',
  parameters: {
    panelStyles: { isOpen: false },
    paramsManagement: {
      paramsConfig: [
        { id: 1, name: '大区', type: 1, linkColumn: '地区', optionsType: 2, linkSheet: '大区表' },
        {
          ...{ id: 2, name: '客户', type: 1, linkColumn: '客户', optionsType: 2, linkSheet: '订单' },
          sheetOptions: { actual: '客户', show: '客户简称' },
          associationParamsOption: { open: true, assParams: [{ sheetParamsValue: '年份', paramsValue: '大区' }] },
        },
      ],
    },
  },
  sheets: [
    {
      name: '订单',
      merges: [],
      styles: [{ border: { bottom: { style: 'thin', color: '#c0c4cc' } } }],
      dataSources: [
        { name: '订单', sourceType: 'dataset', sourceRef: String(cardOrders.id) },
        { name: '退货', sourceType: 'dataset', sourceRef: '199' },
      ],
      groups: [
        {
          range: 'A2:G2',
          sort: [{ field: '评分', direction: 'asc' }],
          filter: {
            logic: 1,
            params: [{ logic: 1, params: [{ column: '订单.状态', data_type: 3, type: 8, value: '', logic: 1 }] }],
          },
        },
      ],
      rows: [
        {
          index: 0,
          cells: ['地区', '退货金额', '折扣', '金额', '退货', '折扣合计', '客户'].map((text, col) => ({ col, text })),
        },
        {
          index: 1,
          cells: cells(STYLE, {
            0: orders('地区', 'dimension'),
            1: returns('金额', 'measure', number),
            2: orders('折扣', 'measure', number),
            3: orders('金额', 'measure', { fieldType: 'number' }),
            4: { formula: '=SUM(GETFIELD("退货","金额"))' },
            5: { formula: '=SUM(GETFIELD("订单","金额, 折扣"))' },
            6: {
              ...orders('客户', 'dimension'),
              warn: [
                {
                  name: '折扣过高',
                  act_on: 1,
                  filter: {
                    logic: 1,
                    params: [{ logic: 1, params: [{ column: '1:2', data_type: 2, type: 3, value: '0.5', logic: 1 }] }],
                  },
                  stylesConfig: { color: '#c41d7f' },
                },
              ],
              links: [
                {
                  type: 2,
                  url: '/report-preview?id=9063',
                  openType: 1,
                  params: [{ key: '编号', type: 1, value: '订单.客户编号' }],
                },
              ],
            },
          }),
        },
      ],
    },
  ],
};

/**
 * Only the orders' table is handed over, so the returns remain a name without data.
 */
export const referenceCheck = spreadsheet(9073, '引用检查', template, cardOrders);
