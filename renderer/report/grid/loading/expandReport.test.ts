/*
 * Expands three totals with the same warning rule, two naming one dataset by its `name` and its
 * `oname`, the third naming a dataset that has no answer.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import { expandReport } from './expandReport';

test('a total is marked by its value, whatever name its formula has for the dataset', async () => {
  const filter = { logic: 1, params: [{ logic: 1, params: [{ column: '', type: 3, value: 50, data_type: 2 }] }] };
  const warn = [{ filter, stylesConfig: { color: 'red' } }];
  const totals = ['订单', '销售订单', '库存'].map((name, col) => ({
    ...{ col, warn, formula: `=SUM(GETFIELD("${name}","金额"))` },
  }));
  const config = { version: '2.0', sheets: [{ name: 'S', rows: [{ index: 0, cells: totals }] }] } as ReportV2Config;
  // The sum is 60, above the rule's 50, though neither row reaches it alone: the colour has to
  // come from the total.
  const response_data = { columns: ['金额'], data: [[40], [20]] };
  const { records } = await expandReport(config, [{ name: '订单', oname: '销售订单', response_data }]);
  const { rows, styles } = records[0]!;
  const colours = totals.map(({ col }) => styles[rows[0]!.cells[col]!.styleRef ?? -1]?.color);
  expect(colours).toEqual(['red', 'red', undefined]);
});
