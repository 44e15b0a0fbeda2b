import { listOf, type PlainRecord } from '../../../kernel/records';
import type { OptionTarget } from './target';

/** How the drawing library keeps the labels of the axes inside a grid; its older switch lets them stick out sideways. */
export const labelBounds = (areInside: unknown): PlainRecord =>
  areInside ? { outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' } : { outerBoundsMode: 'auto' };

export function containLabels({ chartOptions }: OptionTarget): void {
  for (const grid of listOf<PlainRecord>(chartOptions.grid)) {
    if (grid.containLabel === undefined) continue;
    Object.assign(grid, labelBounds(grid.containLabel));
    delete grid.containLabel;
  }
}
