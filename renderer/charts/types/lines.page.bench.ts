/*
 * Times chart widgets next to options written directly for the drawing library. For lines, points
 * and pies, `measure` gets the rows for the widget and an equivalent option built from the same
 * rows. The dial is timed separately, because there an update of an existing chart counts, and
 * both sides work on the same one.
 */
import { afterAll, beforeAll, describe } from 'vitest';
import { bench } from '../../../e2e/kit/bench';
import type { SeriesOption } from '../../platform/drawing';
import { inNextTask } from '../core/base/nextTask';
import type { LibraryChart } from '../core/LibraryChart';
import { draw, listOf, measure, paint, valueAt } from './benchWidgets';
import { getPie3D, roomOption } from './pie3D/option';

const lineRows = listOf(10_000, (row) => [`${row}`, ...listOf(5, (series) => valueAt(row, series))]);
// Column 0 of a row is its name, so series 0 reads column 1.
measure('5 lines of 10,000 points each', 'Line', lineRows, {
  xAxis: { type: 'category', data: lineRows.map(([name]) => name) },
  yAxis: { type: 'value' },
  series: listOf(5, (series) => ({ type: 'line', data: lineRows.map((row) => row[series + 1]) }) as SeriesOption),
});

/**
 * The remainder scatters x over 0 to 10,006 in a fixed order: row 1 gives 7919, row 2 gives 5831.
 */
const points = listOf(50_000, (row) => [`${row}`, (row * 7919) % 10_007, valueAt(row, row % 13)]);
measure('50,000 points', 'ScatterPoint', points, {
  xAxis: { type: 'value' },
  yAxis: { type: 'value' },
  series: [{ type: 'scatter', data: points.map(([, x, y]) => [x, y]) }],
});

const slices = listOf(1000, (row) => [`${row}`, valueAt(row)]);
measure('a pie of 1000 slices', 'Pie', slices, {
  legend: { type: 'scroll' },
  series: [{ type: 'pie', data: slices.map(([name, value]) => ({ name, value })) as SeriesOption['data'] }],
});

const parts = [50, 30, 20].map((value, row) => [`${row}`, value] as const);
measure('a solid pie of three slices', 'pie3D', parts as unknown as unknown[][], {
  ...roomOption(),
  series: getPie3D(
    parts.map(([name, value]) => ({ name, value })),
    0,
    0.55,
  ),
});

describe('dials', () => {
  let dial: LibraryChart;
  beforeAll(async () => {
    dial = await draw('Gauge', ['rate'], [[40]], 0);
  });
  afterAll(() => dial.destroy());
  bench('a new value on a dial', {
    async run() {
      // A random value gives the dial a new position to draw in each round.
      await dial.update(null, { columns: ['rate'], data: [[Math.random() * 100]] });
      paint(dial.drawing!);
    },
    // Each widget draws in a task of its own, for which the next value waits too.
    async baseline() {
      // The `true` replaces the former option instead of merging into it.
      await inNextTask(() => dial.drawing!.setOption(dial.chartOptions, true)).done;
      paint(dial.drawing!);
    },
    goal: 'at most 1.2 times as long',
  });
});
