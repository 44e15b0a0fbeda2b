import { cleanTooltip } from '../../../kernel/html/cleanTooltip';
import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import type { LabelOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { escapeHtml } from '../base/html';
import type { DataHandler } from '../data/DataHandler';
import { measureOfSeries } from './series';
import type { OptionTarget } from './target';
import {
  labelSplice,
  labelTemplateOf,
  plainTemplate,
  replaceMeasure,
  type TemplateValues,
  templateOf,
  templateValues,
} from './templates';

/** The labels of the widget that a text at this position counts for. */
function labelsAt({ definitions: { labelPlace }, chartOptions }: OptionTarget, position: number): LabelOption[] {
  if (labelPlace === 'none') return [];
  if (labelPlace === 'option') return isRecord(chartOptions.label) ? [chartOptions.label] : [];
  const own = listOf<SeriesOption>(chartOptions.series)[position];
  if (!own) return [];
  own.label = { ...own.label };
  return own.label.normal ? [own.label, own.label.normal] : [own.label];
}

const isLabelledBySeries = ({ definitions: { labelPlace } }: OptionTarget) => labelPlace === 'series';

/** The settings of one series' label: those with its name, else those at its place that name no other series. */
function entryOf({ extensions, chartOptions }: OptionTarget, position: number): PlainRecord | undefined {
  const entries = extensions.seriesLabels?.colums_label;
  if (!Array.isArray(entries)) return undefined;
  const names = listOf<SeriesOption>(chartOptions.series).map(({ name }) => name);
  const placed = entries[position];
  const isFree = placed && !names.includes(placed.name as string);
  return entries.find(({ name }) => name === names[position]) ?? (isFree ? placed : undefined);
}

/** Shows the author's text at the points of a series. */
export function chartSplice(data: TemplateValues, txt: string, widget: OptionTarget, labelSeriesIndex = 0): void {
  const formatter = (point: PointEvent) => {
    const index = widget.rowOf(point);
    return index === undefined ? point.name : labelSplice({ data, txt, index });
  };
  const entry = isLabelledBySeries(widget) ? entryOf(widget, labelSeriesIndex) : undefined;
  for (const label of labelsAt(widget, labelSeriesIndex)) {
    label.formatter = formatter;
    if (entry) label.show = entry.show !== false;
  }
}

/** Lets a series show the labels of its type again. @public */
export function deletechartLabelFormatter(widget: OptionTarget, labelSeriesIndex = 0): void {
  for (const label of labelsAt(widget, labelSeriesIndex)) delete label.formatter;
}

/** Writes the author's text at the points that a type labels; without any, that of the type, or values in their format. */
export function setCustomLabel({ that }: { that: OptionTarget }): void {
  const { chartOptions, dataHandler, extensions } = that;
  const series = listOf<SeriesOption>(chartOptions.series);
  const positions = isLabelledBySeries(that) ? series.keys() : [0];
  for (const position of positions) {
    const setting = entryOf(that, position)?.labelFormatter ?? extensions.seriesLabels?.labelFormatter;
    const template = labelTemplateOf(setting);
    if (template) {
      const txt = plainTemplate(template);
      chartSplice(templateValues(txt, dataHandler), txt, that, position);
      continue;
    }
    if (setting) deletechartLabelFormatter(that, position);
    const measure = measureOfSeries(that, position);
    const formatter = that.pointText ? textOfPoint(that) : measure?.format && shownValue(measure, dataHandler);
    if (formatter) for (const label of labelsAt(that, position)) label.formatter ??= formatter;
  }
}

const textOfPoint = (target: OptionTarget) => (point: PointEvent) => String(target.pointText?.(point) ?? '');

const shownValue =
  (measure: BoundField, dataHandler: DataHandler) =>
  ({ value }: PointEvent) =>
    String(dataHandler.formatValue(measure, value) ?? '');

interface TemplateService {
  /** Whether the author wrote a text of his own, and that text. */
  getContent(setting: unknown): { success: boolean; content: string };
  /** The text with a formatted value in the place of its measure. */
  contentrReplace(replacement: { column: BoundField; data: unknown; content: string }): string;
}

const service = (templateIn: (setting: unknown) => string | undefined, show: (value: unknown) => string) => ({
  getContent(setting: unknown) {
    const content = templateIn(setting);
    return { success: content !== undefined, content: content ?? '' };
  },
  contentrReplace: ({ column, data, content }: { column: BoundField; data: unknown; content: string }) =>
    replaceMeasure(content, column, show(data)),
});

/** The texts that authors write for the labels of single measures. */
export const customLabelOWO: TemplateService = service(
  (setting) => {
    const template = labelTemplateOf(setting);
    return template && plainTemplate(template);
  },
  (value) => String(value ?? ''),
);

/** The same for tooltips, as markup. */
export const customTooltipOWO: TemplateService = service((setting) => {
  const template = templateOf(setting);
  return template && cleanTooltip(template);
}, escapeHtml);

/** What the label of a slice says: 1 its name, 2 with its value, 3 with its share, anything else with both. */
export function setLabelType(code: unknown, target: LabelOption, formatData: readonly unknown[] = []): void {
  target.formatter = ({ name, dataIndex, percent = 0 }: PointEvent) => {
    const value = formatData[dataIndex] ?? '';
    const share = `${percent.toFixed(2)}%`;
    if (Number(code) === 1) return name;
    if (Number(code) === 2) return `${name} ${value}`;
    return Number(code) === 3 ? `${name} ${share}` : `${name} ${value} ${share}`;
  };
}
