import { expect, test } from 'vitest';
import type { PointEvent } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import { setlabelBeforeFormatter } from './pointLabels';

const widgetOf = (type: string, valueType: unknown) =>
  ({
    definitions: { type },
    chartConfig: { custom: { valueType, scaleDecimals: 1 }, label: { valueType }, FormatData: ['5元'] },
    chartOptions: { seriesZerodata: [5], seriesOneData: [20], series: [{ label: { formatter: 'own' } }] },
    dataHandler: {
      bindMeasures: [{ uuid: 'm' }],
      getFormatDataByColumn: () => ['5元'],
      allDf: { $data: [['A', 'x', 7]] },
    },
  }) as unknown as LMChart;

test.each([
  ['ProgressBar', '1', '25.0%'],
  ['ProgressBar', 2, '5'],
  ['ProgressBar', 3, '5(25.0%)'],
  ['Pie', 2, 'A 5元'],
  ['PercentStackBar', 0, '5元(12.50%)'],
  ['GroupPercentStackBar', 0, '7(12.50%)'],
  ['GroupLine', 0, ''],
  ['Bar', 0, 12.5],
])('the label of a point in a %s, kind %s', (type, valueType, text) => {
  const that = widgetOf(type, valueType);
  const params: PointEvent = { name: 'A', seriesName: 'x', seriesIndex: 0, dataIndex: 0, value: 12.5 };
  expect(setlabelBeforeFormatter({ params, that })).toBe(text);
  expect(that.chartOptions.series).toEqual([{ label: { formatter: 'own' } }]);
});
