/*
 * Checks how series in older shapes, and values that are infinite, reach the drawing library.
 */
import { expect, test } from 'vitest';
import type { SeriesOption } from '../../../platform/drawing';
import { toPlainForm } from './plainForm';

/**
 * The series is replaced, not changed, so it is read back from the option; passed in bare, it
 * comes back bare.
 */
const plain = (series: SeriesOption): SeriesOption => {
  const chartOptions = { series };
  toPlainForm({ chartOptions });
  return chartOptions.series;
};

test('styles of older records keep what stands beside their plain state', () => {
  const point = { value: 1, itemStyle: { normal: { color: 'red' }, opacity: 1 } };
  expect(
    plain({
      label: { show: true, normal: { position: 'top' }, emphasis: { color: 'blue' } } as never,
      emphasis: { label: { fontSize: 9 } },
      data: [point, 2],
    }),
  ).toEqual({
    label: { show: true, position: 'top' },
    emphasis: { label: { fontSize: 9, color: 'blue' } },
    data: [{ value: 1, itemStyle: { color: 'red', opacity: 1 } }, 2],
  });
});

test('values without end are no marks', () => {
  const none = Number.POSITIVE_INFINITY;
  // Infinity of either sign becomes '-', also inside a pair or a record; gaps already written as
  // '-' or null stay.
  expect(plain({ data: [1, -none, [2, none], { value: none, name: 'a' }, '-', null] }).data).toEqual([
    1,
    '-',
    [2, '-'],
    { value: '-', name: 'a' },
    '-',
    null,
  ]);
});
