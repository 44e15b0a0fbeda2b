/*
 * Times the redraw of a chart widget against the drawing library painting a ready option. Both are
 * built once before the runs, in boxes of equal size, and released afterwards. Each run ends in a
 * flush, so that painting is part of the time on both sides.
 */
import { afterAll, beforeAll, describe } from 'vitest';
import { bench } from '../../../e2e/kit/bench';
import { type ChartOption, createDrawing, type Drawing } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import type { LibraryChart } from '../core/LibraryChart';
import { ChartFactory } from './ChartFactory';

/** Measures widgets of any type beside the drawing library alone. */

const [width, height] = ['900px', '400px'];

function createBox(): HTMLElement {
  const box = document.body.appendChild(document.createElement('div'));
  Object.assign(box.style, { width, height });
  return box;
}

export const listOf = <Item>(length: number, item: (position: number) => Item) =>
  Array.from({ length }, (_, at) => item(at));

/** The waves of a year, a little different for each series. */
export const valueAt = (row: number, series = 0) => Math.round((2 + series + Math.sin(row / 50 + series)) * 1000) / 10;

/**
 * The first names become dimensions and the others measures: c0, c1, c2 with one dimension gives
 * c0 against c1 and c2.
 */
export async function draw(type: string, names: string[], data: unknown[][], dimensions = 1): Promise<LibraryChart> {
  const widget = new ChartFactory().createChart(type, createBox(), {
    dimensions: names.slice(0, dimensions),
    measures: names.slice(dimensions),
    chartConfig: { animation: false },
  } as unknown as WidgetRecord) as LibraryChart;
  widget.setStyle({ width, height });
  widget.ensureRuntimeInit();
  await widget.update(null, { columns: names, data });
  return widget;
}

/**
 * The library otherwise leaves painting to the next animation frame, which would fall outside the
 * measured time.
 */
export const paint = (drawing: Drawing) => (drawing as unknown as { getZr(): { flush(): void } }).getZr().flush();

/** From the grouped rows to the picture, beside the library with the same marks. */
export function measure(
  name: string,
  type: string,
  rows: unknown[][],
  option: ChartOption,
  { dimensions = 1, goal = 'at most 1.5 times as long' } = {},
): void {
  describe(name, () => {
    let [widget, alone]: [LibraryChart?, Drawing?] = [];
    beforeAll(async () => {
      // Columns are counted on the first row, so rows must hold at least one.
      const names = rows[0]!.map((_, column) => `c${column}`);
      widget = await draw(type, names, rows, dimensions);
      alone = createDrawing(createBox(), 'light');
    });
    afterAll(() => {
      widget!.destroy();
      alone!.dispose();
    });
    bench(name, {
      run() {
        widget!.redraw();
        paint(widget!.drawing!);
      },
      baseline() {
        // Clearing first makes the library build the whole picture on each run instead of updating
        // the last one.
        alone!.clear();
        alone!.setOption({ animation: false, ...option }, true);
        paint(alone!);
      },
      goal,
    });
  });
}
