/*
 * Checks the label texts by kind, against one stubbed target whose row and formatted value are
 * fixed.
 */
import { expect, test } from 'vitest';
import type { PointEvent } from '../../../platform/drawing';
import { rowOfPoint } from '../base/mark';
import { POINT_TEXTS } from './pointLabels';
import type { OptionTarget } from './target';

const targetOf = (valueType: unknown) =>
  ({
    rowOf: rowOfPoint,
    chartConfig: { custom: { valueType, scaleDecimals: 1 } },
    chartOptions: { seriesZerodata: [5], seriesOneData: [20], series: [{ label: { formatter: 'own' } }] },
    dataHandler: {
      bindMeasures: [{ uuid: 'm' }],
      getFormatDataByColumn: () => ['5元'],
      allDf: { $data: [['A', 'x', 7]] },
    },
  }) as unknown as OptionTarget;

// For progress, 5 of 20 makes 25.0% with one decimal. The stacked and grouped kinds print the
// point's own 12.5 as the share, and a value that is no pair gives an empty label.
test.each<[keyof typeof POINT_TEXTS, unknown, string]>([
  ['progress', '1', '25.0%'],
  ['progress', 2, '5'],
  ['progress', 3, '5(25.0%)'],
  ['stackedPercent', 0, '5元(12.50%)'],
  ['groupedPercent', 0, '7(12.50%)'],
  ['pair', 0, ''],
])('the label of a point: %s, kind %s', (kind, valueType, text) => {
  const target = targetOf(valueType);
  const point: PointEvent = { name: 'A', seriesName: 'x', seriesIndex: 0, dataIndex: 0, value: 12.5 };
  expect(POINT_TEXTS[kind](point, target)).toBe(text);
  expect(target.chartOptions.series).toEqual([{ label: { formatter: 'own' } }]);
});
