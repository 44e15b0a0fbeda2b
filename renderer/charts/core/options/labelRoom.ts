import { isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import type { OptionTarget } from './target';

interface PlacedLabel {
  /** The mark that the label belongs to. */
  rect: DOMRect;
  labelRect: DOMRect;
}

const isLabelled = ({ label, data }: SeriesOption) =>
  label?.show || data?.some((point) => isRecord(point) && (point.label as LabelOption | undefined)?.show);

/** A label wider than its bar would run into the texts of the value axis: it moves into the plot instead. */
export function keepLabelsOffAxis(target: OptionTarget): void {
  const { chartOptions } = target;
  const isTurned = listOf<AxisOption>(chartOptions.yAxis)[0]?.type === 'category';
  if (isTurned || listOf(chartOptions.grid).length > 1) return;
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    if (series.type !== 'bar' || !isLabelled(series)) continue;
    const layout = isRecord(series.labelLayout) ? series.labelLayout : {};
    series.labelLayout = ({ rect, labelRect }: PlacedLabel) => {
      const plot = target.plotRect();
      const left = rect.x + (rect.width - labelRect.width) / 2;
      return plot ? { ...layout, dx: Math.max(0, plot.x - left) } : layout;
    };
  }
}
