/*
 * Runs the demo's address label report over the sample orders, from its configuration to the
 * finished sheets, and compares the text, formulas and colours that the two sheets show.
 */
import { expect, test } from 'vitest';
import { addressLabels } from '../../../sample-server/data/reports/addressLabels';
import { salesOrders } from '../../../sample-server/data/tables/orders';
import type { ReportV2Config } from '../../contracts/reportTemplate';
import { shown } from './fixtures/sketch';
import { processReportToSpreadData } from './index';

test('the demo prints an address label for each customer, and compares its regions', () => {
  const { config } = addressLabels.setting as { config: ReportV2Config };
  const columns = salesOrders.columns.map(({ name }) => name);
  const data = [...salesOrders.rows(new Date(2026, 11, 31))];
  const [labels, regions] = processReportToSpreadData(config, { 销售订单: { columnarRows: true, columns, data } }, {});
  expect(shown(labels!).slice(0, 4)).toEqual([
    '客户地址标签 - - - - - - -',
    '客户1 - - 客户2 - - 客户3 -',
    '华东 上海 - 西南 成都 - 华南 广州',
    '采购部 收 - - 采购部 收 - - 采购部 收 -',
  ]);
  // Names are gathered from all lines, wherever on the sheet a label stands. A set of 240 alone
  // would let a repeated label pass; the length catches it.
  const names = shown(labels!).flatMap((line) => line.match(/客户\d+/g) ?? []);
  expect(new Set(names).size).toBe(240);
  expect(names).toHaveLength(240);

  expect(shown(regions!).slice(1, 4)).toEqual([
    '大区 金额 占比 - 大区 办公家具 办公用品 电子设备',
    '华北 1084513 =B3/SUM(B3[!0]) - 华北 3978 3798 4224',
    '华东 1580711 =B3/SUM(B3[!0]) - 华东 3971 3823 4204',
  ]);
  // Index 2 is the first region, 华北, whose share is worked out from B3, and cell 1 is its amount.
  // Of these five rows only the last has a colour.
  const colours = [2, 3, 4, 5, 6].map((row) => regions!.styles[regions!.rows[row]!.cells[1]!.styleRef!]!.color);
  expect(colours).toEqual([undefined, undefined, undefined, undefined, '#f56c6c']);
});
