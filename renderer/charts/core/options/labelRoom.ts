import { isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import type { OptionTarget } from './target';

interface PlacedLabel {
  dataIndex?: number;
  /** The mark that the label belongs to. */
  rect: DOMRect;
  labelRect: DOMRect;
}

const isShown = (label: LabelOption | undefined) => label?.show || label?.normal?.show;

const hasOwnLabel = (point: unknown) => isRecord(point) && isShown(point.label as LabelOption | undefined);

/** Kinds whose labels stand at their marks, and would cover each other. */
const CROWDED = ['bar', 'line', 'scatter', 'effectScatter'];

/**
 * Of labels that would cover each other some are left out, unless the author wants all of them. Those of single points,
 * such as warnings, always show. A label wider than its bar would run into the texts of the value axis: it moves into
 * the plot instead.
 */
export function layOutLabels(target: OptionTarget): void {
  const { chartOptions, extensions } = target;
  const hideOverlap = !extensions.labelStyle?.showAll;
  const isTurned = listOf<AxisOption>(chartOptions.yAxis)[0]?.type === 'category';
  const keepsOffAxis = !isTurned && listOf(chartOptions.grid).length <= 1;
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    const { type = '', label, data = [], labelLayout } = series;
    if (!CROWDED.includes(type) || !(isShown(label) || data.some(hasOwnLabel))) continue;
    if (typeof labelLayout === 'function') continue;
    const layout = { hideOverlap, ...(labelLayout as object | undefined) };
    const movesOffAxis = type === 'bar' && keepsOffAxis;
    series.labelLayout = ({ dataIndex = -1, rect, labelRect }: PlacedLabel) => {
      const own = hasOwnLabel(data[dataIndex]) ? { ...layout, hideOverlap: false } : layout;
      const plot = movesOffAxis ? target.plotRect() : undefined;
      const left = rect.x + (rect.width - labelRect.width) / 2;
      return plot ? { ...own, dx: Math.max(0, plot.x - left) } : own;
    };
  }
}
