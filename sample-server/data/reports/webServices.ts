/*
 * Fills one sheet from three sources at once: departments and headcounts from web services, and
 * sales from a data sheet. Bindings, template sources and data settings all take their names from
 * the same three imported objects, and this shared name is what joins a cell to its data. The
 * report is written out here because spreadsheet() provides for a single data sheet only.
 */
import type { ReportV2Config } from '../../../renderer/contracts/reportTemplate';
import { API_ACCESS, HEADCOUNT_API } from '../../routes/publicApis';
import { departmentTable } from '../tables/departments';
import { salesOrders } from '../tables/orders';
import type { SampleReport } from './records';
import { boundTo, cells } from './sheets';

/** Two web services of the platform beside a data sheet, each with rows of its own. */

const departments = boundTo(departmentTable.name);
const headcount = boundTo(HEADCOUNT_API.name);
const orders = boundTo(salesOrders.name);

const LINE = { style: 'thin', color: '#c0c4cc' };
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };
/**
 * Positions in the styles list of the template, so the order of that list must stay the same as
 * here.
 */
const [TITLE, HEAD, TEXT] = [0, 1, 2];

/**
 * The three blocks fill A:B, D:E and G:H, with the 30 wide columns C and F as gaps. Each has its
 * own group on row 3, so that a long list in one block need not stretch the others. The access
 * settings are spread after url and would replace it if they held one.
 */
const template: ReportV2Config = {
  version: '2.0',
  name: '接口数据',
  viewReportType: 0,
  // An address of its own would name another platform.
  apiConfig: { url: '', ...API_ACCESS },
  sheets: [
    {
      name: '接口',
      merges: ['A1:H1'],
      groups: [
        { range: 'A3:B3', label: '部门' },
        { range: 'D3:E3', label: '人数' },
        { range: 'G3:H3', label: '销售' },
      ],
      dataSources: [departmentTable, HEADCOUNT_API, salesOrders].map(({ name }) => ({ name, sourceType: 'dataset' })),
      styles: [
        { font: { bold: true, size: 14 }, alignment: { horizontal: 'center' } },
        { font: { bold: true }, fill: { color: '#dde8f5' }, border },
        { border },
      ],
      columns: [120, 120, 30, 120, 80, 30, 100, 120].map((width, index) => ({ index, width })),
      rows: [
        { index: 0, height: 40, cells: cells(TITLE, { 0: { text: '来自两个接口和一张数据表' } }) },
        {
          index: 1,
          cells: cells(HEAD, {
            0: { text: '部门' },
            1: { text: '上级' },
            3: { text: '中心' },
            4: { text: '人数' },
            6: { text: '大区' },
            7: { text: '金额' },
          }),
        },
        {
          index: 2,
          cells: cells(TEXT, {
            0: departments('部门', 'dimension'),
            1: departments('上级', 'measure', { aggregate: 'first' }),
            3: headcount('上级', 'dimension'),
            4: headcount('人数', 'measure', { fieldType: 'number' }),
            6: orders('大区', 'dimension'),
            7: orders('金额', 'measure', { fieldType: 'number' }),
          }),
        },
      ],
    },
  ],
};

/**
 * Entries of this type are found by path, the third one by the id of its data sheet. For the
 * departments the path is their table id as text.
 */
const WEB_SERVICE = 3;

export const webServices: SampleReport = {
  id: 9069,
  name: '接口数据',
  type: 20,
  folder: '报表',
  setting: {
    config: template,
    data: {
      dataConfig: [
        { name: departmentTable.name, type: WEB_SERVICE, path: String(departmentTable.id), request_method: 0 },
        { name: HEADCOUNT_API.name, type: WEB_SERVICE, path: HEADCOUNT_API.path, request_method: 1 },
        { id: salesOrders.id, name: salesOrders.name, type: 2, source: 'datasheet' },
      ],
    },
  },
};
