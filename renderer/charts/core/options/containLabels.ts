import { isGiven, listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { OptionTarget } from './target';

/** How the drawing library keeps the labels of the axes inside a grid; its older switch lets them stick out sideways. */
export const labelBounds = (areInside: unknown): PlainRecord =>
  areInside ? { outerBoundsMode: 'same', outerBoundsContain: 'axisLabel' } : { outerBoundsMode: 'auto' };

/** Names at the ends of a level axis would stick out of the drawing. */
const isNamedAtEnd = ({ name, nameLocation = 'end', show }: AxisOption) =>
  isGiven(name) && show !== false && ['start', 'end'].includes(String(nameLocation));

export function containLabels({ chartOptions: { grid, xAxis } }: OptionTarget): void {
  for (const [place, own] of listOf<PlainRecord>(grid).entries()) {
    if (own.containLabel !== undefined) Object.assign(own, labelBounds(own.containLabel));
    delete own.containLabel;
    const axes = listOf<AxisOption>(xAxis).filter(({ gridIndex = 0 }) => gridIndex === place);
    if (axes.some(isNamedAtEnd)) own.outerBoundsContain = 'all';
  }
}
