/*
 * Draws streams over a time axis from rows of date, stream name and value. Filling the series
 * turns each date into a timestamp and remembers how that date is written. The tooltip later looks
 * the text up by the same timestamp, so it depends on the last fill.
 */
import { readColumnDate } from '../../../kernel/dates';
import { listOf, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { compileNone } from '../../core/options/encodings/compilers/none';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { numberOf } from '../shared/numberOf';
import { themeRiverOption } from './option';
import { themeRiverSchema } from './schema';

/** Streams that grow and shrink over time. */
export class ThemeRiver extends MarkChart {
  /** How each moment is written. */
  #moments = new Map<number, string>();

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      categoryAxis: 'none',
      labelPlace: 'none',
      encoding: { compile: compileNone },
      defaultOption: themeRiverOption(themeManager.tokens),
      jsonConfig: themeRiverSchema,
    });
  }

  /** The library asks for the stream, not for one of its moments. */
  override rowOf(): undefined {}

  /**
   * Starts with a new map, so dates of earlier data do not linger.
   */
  protected fill(series: SeriesOption): void {
    this.#moments = new Map();
    const axis = recordOf(this.chartOptions.singleAxis);
    // Of a low widget, a share is too little for the legend and the dates.
    const { height } = this.room;
    // The floors take over in low widgets: a height of 400 gives 60 above and 40 below, while 200
    // would give 30 and 20 and gets 32 and 26.
    this.chartOptions.singleAxis = { ...axis, top: Math.max(height * 0.15, 32), bottom: Math.max(height * 0.1, 26) };
    const names = this.namedRows;
    // A row whose date can't be read is left out. The index still counts the original rows, so
    // names and values stay together after a gap.
    series.data = this.rows.flatMap(([date, , value], row) => {
      const moment = readColumnDate(date)?.date.getTime();
      if (moment === undefined) return [];
      // Rows of the same moment share one entry, and the last one written stays.
      this.#moments.set(moment, String(names[row]![0]));
      // A value that is no number counts as 0, so the stream keeps a point at that moment.
      return [[moment, numberOf(value) ?? 0, String(names[row]![1] ?? '')]];
    });
  }

  /**
   * The pointer works on the axis, so several streams can arrive at once. They share a moment,
   * which is therefore taken from the first; without one the tooltip is empty.
   */
  protected describe(hovered: PointEvent): string {
    const points = listOf(hovered);
    const [moment] = listOf<number>(points[0]?.value as number[]);
    if (moment === undefined) return '';
    // The marker is HTML from the library and goes in as it is; names and amounts are text and are
    // escaped.
    const lines = points.map(({ marker = '', value }) => {
      const [, amount, name] = value as [number, number, string];
      return `${marker}${escapeHtml(name)}: ${escapeHtml(this.shownValue(amount))}`;
    });
    return [escapeHtml(this.#moments.get(Number(moment))), ...lines].join('<br/>');
  }
}
