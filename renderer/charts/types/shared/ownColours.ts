import { listOf, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';

/** Lets the colours of single cells, such as those of warnings, win over the colour scale. */
export function keepOwnColours({ series }: ChartOption): void {
  const [cells] = listOf<SeriesOption>(series);
  if (!cells) return;
  cells.data = cells.data?.map((cell) =>
    recordOf(recordOf(cell).itemStyle).color ? { ...recordOf(cell), visualMap: false } : cell,
  );
}
