/*
 * Builds the HTML shown for hovered points when a chart's author wrote no tooltip. createTooltip
 * stores a formatter on the option; at each call it finds the data row through the widget, then
 * reads the formatted values of that row column by column from the data handler. A mark that
 * stands for no row is described by its own name and value instead.
 */
import { isMissing, listOf } from '../../../kernel/records';
import type { ChartOption, PointEvent } from '../../../platform/drawing';
import type { BoundField, DataBinding } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { escapeHtml } from '../base/html';
import { getColumnName } from '../base/texts';
import { isUnanswered } from '../data/columns';
import type { DataHandler } from '../data/DataHandler';
import { getDisplayValue } from './series';
import type { OptionTarget } from './target';

/** The coloured mark of the measure at that position among the hovered points. */
export const getMarker = (points: readonly PointEvent[], position: number): string =>
  points.find(({ seriesIndex }) => seriesIndex === position)?.marker ?? points[position]?.marker ?? '';

const line = (name: string, value: unknown, marker = '') =>
  `${marker}<span>${escapeHtml(name)}:${escapeHtml(value)}</span><br>`;

/** What a tooltip says of a mark that stands for no single row. */
export const describePoint = ({ name, value, marker }: PointEvent): string =>
  line(name, getDisplayValue({ value }), marker);

/** The tooltip of a chart whose author wrote none: its dimension, then each measure with its value. */
export function createTooltip(
  dataHandler: DataHandler,
  _dataConfig: DataBinding | null,
  chartOptions: ChartOption,
  widget: OptionTarget,
): void {
  // Which text stands in for an empty measure depends on isUnanswered, asked with the measure's
  // masked column and its aggregate.
  const missing = ({ name, aggregate }: BoundField) =>
    chartshow.t(isUnanswered(widget.maskedColumns[name], aggregate) ? 'wuquanxian' : 'wushuju');

  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const points = listOf(hovered);
    // No hovered point gives -1, a place where no column has a value, so the texts for missing
    // values appear. Undefined is a different case: there is a mark, but no row behind it.
    const row = points[0] ? widget.rowOf(points[0]) : -1;
    if (row === undefined) return describePoint(points[0]!);
    const dimension = dataHandler.renderIndexs.at(-1);
    const head = dimension && dataHandler.getFormatDataByColumn(dimension.uuid)[row];
    const measures = dataHandler.bindMeasures.map((measure, position) => {
      const value = dataHandler.getFormatDataByColumn(measure.uuid)[row];
      const shown = isMissing(value) ? missing(measure) : value;
      return line(getColumnName(measure), shown, getMarker(points, position));
    });
    // Without a dimension the first entry is undefined, and the filter drops it.
    return [dimension && line(getColumnName(dimension), isMissing(head) ? chartshow.t('wushuju') : head), ...measures]
      .filter(Boolean)
      .join('');
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
