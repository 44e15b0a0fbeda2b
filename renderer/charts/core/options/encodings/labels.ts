import type { LabelSettings } from '../../../../contracts/widget';
import { listOf, type PlainRecord } from '../../../../kernel/records';
import type { LabelOption, PointEvent, SeriesOption } from '../../../../platform/drawing';
import { change } from './changes';
import { type EncodedPoint, type EncodingJob, nameWithoutRow, seriesOf } from './points';
import { formatTemplate } from './templates';

const isOutside = (position: string) => position === 'top' || position === 'outside';

/** What types with marks of other shapes answer to a wanted position. */
export const LABEL_POSITIONS = {
  slice: (wanted: string): string => (wanted === 'top' ? 'outside' : wanted),
  inside: (wanted: string): string => (isOutside(wanted) ? 'inside' : wanted),
  beside: (wanted: string): string => (isOutside(wanted) ? 'right' : wanted),
};

/** The position of a label that a type can draw. */
export function resolveLabelPosition({ categoryAxis, encoding }: EncodingJob['traits'], position = 'top'): string {
  if (encoding?.labelPosition) return encoding.labelPosition(position);
  if (categoryAxis === 'yAxis') return LABEL_POSITIONS.beside(position);
  return position === 'outside' ? 'top' : position;
}

/** What a label writes for a point with a row. */
export const labelFormatter =
  ({ template, fields }: LabelSettings) =>
  (point: PointEvent): string =>
    nameWithoutRow(point) ??
    formatTemplate(template, (point.data as EncodedPoint | null)?.__visualEncodingRow ?? {}, fields, false);

const hidden = (label: LabelOption | undefined): LabelOption => ({
  ...label,
  show: false,
  ...(label?.normal && { normal: { ...label.normal, show: false } }),
});

/** What types with a label in a place of its own do when labels are switched off. */
export const HIDE_LABELS = {
  /** Of a dial, the text below the hand. */
  detail({ chartOptions }: EncodingJob): void {
    const [series] = listOf<SeriesOption>(chartOptions.series);
    if (series)
      change(chartOptions, series, { detail: { ...(series.detail as PlainRecord | undefined), show: false } });
  },
  /** Of the first series. */
  first({ chartOptions }: EncodingJob): void {
    const [series] = listOf<SeriesOption>(chartOptions.series);
    if (series) change(chartOptions, series, { label: hidden(series.label) });
  },
  /** Of a ring, at the first point of the second series. */
  ring({ chartOptions }: EncodingJob): void {
    const series = listOf<SeriesOption>(chartOptions.series)[1];
    const point = series?.data?.[0] as EncodedPoint | undefined;
    if (!series || !point) return;
    const label = hidden({ normal: {}, ...(point.label as LabelOption | undefined) });
    change(chartOptions, series, { data: [{ ...point, label }, ...series.data!.slice(1)] });
  },
};

/** How labels make room for each other. Those inside their mark stay there. */
const labelLayoutOf = ({ allowOverlap, autoAdjust }: LabelSettings, position: string): PlainRecord => ({
  hideOverlap: allowOverlap !== true,
  ...(autoAdjust !== false && !/^(inside|outside)/.test(position) && { moveOverlap: 'shiftX' }),
});

/** Writes the bound fields at the points of series. */
export function applyLabels(job: EncodingJob, targets = seriesOf(job)): void {
  const { traits, chartOptions, encodings } = job;
  const { label } = encodings;
  if (label.fields.length === 0 && label.show !== false) return;
  const position = resolveLabelPosition(traits, label.position);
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
