/*
 * Runs whole scripts on two small frames and compares the resulting table or the refusal's
 * message. The tables of cases cover joining, grouping, filtering and stacking, then refusals from
 * parsing, from running and from the final check of `result`.
 */
import { expect, test } from 'vitest';
import { frameOf, runScript } from './run';

const orders = frameOf({
  columns: ['月份', '大区', '金额'],
  data: [
    ['2026-01-05', '华东', 3],
    ['2026-01-20', '华东', 4],
    ['2026-02-01', '华南', 5],
  ],
});
/**
 * 华北 has no order and 华南 has no target, so the left join must drop the one and fill the other with
 * null.
 */
const targets = frameOf({
  columns: ['大区', '目标'],
  data: [
    ['华东', 14],
    ['华北', 9],
  ],
});
const run = (script: string) =>
  runScript(script, {
    tables: new Map([
      ['订单', orders],
      ['目标', targets],
    ]),
  });

test.each([
  [
    `import pandas as pd
orders = tables['订单']  # 明细
orders['月'] = orders['月份'].str[:7]
result = (orders.groupby(['大区', '月'], as_index=False)['金额'].sum()
  .merge(tables["目标"], on='大区', how='left'))
result['完成率'] = (result['金额'] / result['目标']).round(2)`,
    ['大区', '月', '金额', '目标', '完成率'],
    [
      ['华东', '2026-01', 7, 14, 0.5],
      ['华南', '2026-02', 5, null, null],
    ],
  ],
  [
    `result = tables['订单'][(tables['订单']['金额'] > 3) & ~tables['订单']['大区'].isin(['华南'])]`,
    ['月份', '大区', '金额'],
    [['2026-01-20', '华东', 4]],
  ],
  [
    `result = pd.concat([tables['订单'][['大区']], tables['目标']]).drop_duplicates('大区').sort_values('大区', ascending=False)`,
    ['大区', '目标'],
    [
      ['华南', null],
      ['华北', 9],
      ['华东', null],
    ],
  ],
])('script %#', (script, columns, data) => {
  expect(run(script)).toEqual({ columns, data });
});

// toThrow with a text looks for it within the message, so a case need not quote the whole.
test.each([
  ["x = 1\nresult = tables['没有']", "第 2 行：KeyError: '没有'"],
  ['import os\nresult = os.listdir()', "第 2 行：NameError: 'os'"],
  ["result = tables['订单'].constructor", "第 1 行：KeyError: 'constructor'"],
  ['result = 5', '脚本没有把结果数据表赋给 result'],
  ['result = tables[', '第 1 行：语句不完整'],
])('%s is refused', (script, message) => {
  expect(() => run(script)).toThrow(message);
});
