import { listOf, type PlainRecord } from '../../../../kernel/records';
import type { LabelOption, PointEvent, SeriesOption } from '../../../../platform/drawing';
import { change } from './changes';
import { type EncodedPoint, type EncodingJob, isHorizontal, seriesOf } from './points';
import type { LabelSettings } from './settings';
import { formatTemplate } from './templates';

const PIES = ['Pie', 'RosePie', 'Pie3D', 'pie3D'];
const INSIDE_ONLY = ['Thermal', 'RectTree', 'Flora', 'Funnel', 'CalendarHeatmap'];
const GRAPHS = ['RelationGraph', 'Sankey', 'Tree'];

/** The position of a label that a kind of chart can draw. */
export function resolveLabelPosition(chartType: string, position = 'top'): string {
  const isOutside = position === 'top' || position === 'outside';
  if (isHorizontal(chartType) || GRAPHS.includes(chartType)) return isOutside ? 'right' : position;
  if (PIES.includes(chartType)) return position === 'top' ? 'outside' : position;
  if (INSIDE_ONLY.includes(chartType)) return isOutside ? 'inside' : position;
  return position === 'outside' ? 'top' : position;
}

/** What a label writes for a point with a row. */
export const labelFormatter =
  ({ template, fields }: LabelSettings) =>
  ({ data }: PointEvent): string =>
    formatTemplate(template, (data as EncodedPoint | null)?.__visualEncodingRow ?? {}, fields, false);

const hidden = (label: LabelOption | undefined): LabelOption => ({
  ...label,
  show: false,
  ...(label?.normal && { normal: { ...label.normal, show: false } }),
});

/** Some kinds have their label in a place of their own, and it goes when labels are switched off. */
export function applySpecialLabelVisibility({ chartType, chartOptions, encodings }: EncodingJob): void {
  if (encodings.label.show !== false) return;
  const [first, second] = listOf<SeriesOption>(chartOptions.series);
  if (chartType === 'Gauge' && first) {
    change(chartOptions, first, { detail: { ...(first.detail as PlainRecord | undefined), show: false } });
  }
  if (['ProgressBar', 'WaterFill'].includes(chartType) && first) {
    change(chartOptions, first, { label: hidden(first.label) });
  }
  const point = second?.data?.[0] as EncodedPoint | undefined;
  if (chartType === 'Ring' && second && point) {
    const label = hidden({ normal: {}, ...(point.label as LabelOption | undefined) });
    change(chartOptions, second, { data: [{ ...point, label }, ...second.data!.slice(1)] });
  }
}

/** How labels make room for each other. Those inside their mark stay there. */
const labelLayoutOf = ({ allowOverlap, autoAdjust }: LabelSettings, position: string): PlainRecord => ({
  hideOverlap: allowOverlap !== true,
  ...(autoAdjust !== false && !/^(inside|outside)/.test(position) && { moveOverlap: 'shiftX' }),
});

/** Writes the bound fields at the points of series. */
export function applyLabels(job: EncodingJob, targets = seriesOf(job)): void {
  const { chartType, chartOptions, encodings } = job;
  const { label } = encodings;
  if (label.fields.length === 0 && label.show !== false) return;
  const position = resolveLabelPosition(chartType, label.position);
  const settings: LabelOption = {
    show: label.show !== false && label.fields.length > 0,
    position,
    rotate: Number(label.rotation) || 0,
    formatter: labelFormatter(label),
  };
  for (const series of targets) {
    const { normal, ...own } = series.label ?? {};
    const merged: LabelOption = { ...own, ...settings };
    if (normal) merged.normal = { ...own, ...normal, ...settings };
    change(chartOptions, series, { label: merged, labelLayout: labelLayoutOf(label, position) });
  }
}
