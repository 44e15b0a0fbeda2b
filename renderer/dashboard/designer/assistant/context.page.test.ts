/*
 * Checks what the assistant is told of a dashboard: the short text, the resources of a
 * conversation and the list of filter controls. The records come from the sample server and pass
 * through readSetting first, as plain literals would lack what it fills in.
 */
import { expect, test } from 'vitest';
import { orders, titled, widget } from '../../../../sample-server/data/reports/records';
import { salesOverview } from '../../../../sample-server/data/reports/salesOverview';
import { readSetting } from '../../records/read';
import { buildAiContextText, buildReportResources, collectFilterChartData } from './context';

/**
 * One field with a plain name, one marked as gone, and one whose key and name stand in different
 * members. The second must not turn up in any result.
 */
const fields = [
  { name: '大区', data_type: 3 },
  { name: '已删除', valid: false },
  { o_name: 'c2', title: '金额' },
];

// The dataset without an id is left out. An interval wins over a schedule, a carousel without
// "open" counts as on, and the second chart, having no title, is called by its position.
test('the assistant reads each chart and each dataset', () => {
  const text = buildAiContextText(
    readSetting({
      version: 2,
      charts: [
        widget('a', 'Bar', titled('销售额'), { interactions: { tooltipCarousel: { interval: 3 } } }),
        widget('b', 'Line', { autoRefresh: { interval: 30, schedule: ['08:00'] } as never }),
      ],
      data: {
        dataConfig: [
          { ...orders, fields },
          { type: 1, name: '没有编号' },
        ],
      },
    }),
  );
  expect(text.split('\n')).toEqual([
    'BI 仪表盘，共 2 个图表：',
    '当前数据面板数据表：',
    '  - [101] 销售订单，字段：大区、金额',
    '  1. [a] Bar「销售额」 carousel=on,interval=3 autoRefresh=off',
    '  2. [b] Line「图表2」 carousel=off autoRefresh=interval:30s',
  ]);
  expect(buildAiContextText(readSetting({ version: 2 }))).toBe('BI 仪表盘，共 0 个图表：');
});

// The empty report name gives way to the usual one.
test('a conversation takes the dashboard along, with its data and without keys', () => {
  const apiConfig = { secret: 'S' };
  const saveData = readSetting({ version: 2, data: { dataConfig: [{ ...orders, fields }], apiConfig } });
  const [report, sheet] = buildReportResources({ reportId: 1, reportName: '', reportType: 3, saveData });
  const setting = { ...saveData, data: { ...saveData.data, apiConfig: {} } };
  expect(report).toMatchObject({ type: 'report', id: 1, name: '当前报表', meta: { current_setting: setting } });
  expect(sheet).toMatchObject({ type: 'datasheet', id: '101', meta: { columns: ['大区', '金额'] } });
});

// Sorted, so that the order of the layers doesn't matter.
test('a click can hand on what the filter controls hold, and nothing of buttons', () => {
  const controls = collectFilterChartData(readSetting(structuredClone(salesOverview.setting)));
  expect(controls.map(({ value }) => value).sort()).toEqual([
    'amount',
    'category',
    'customer',
    'dates',
    'region',
    'state',
  ]);
});
