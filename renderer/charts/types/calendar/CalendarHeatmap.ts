/*
 * Turns rows of a date and a value into the coloured cells of a calendar. `fill` makes the cells
 * and then fits the calendar to them: the years follow from the dates, the cell height and the
 * month names from the room, and the colour scale from the values. Colours that warnings set are
 * kept after the settings have been applied.
 */
import { mergeRecords, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { keepOwnColours } from '../shared/ownColours';
import { dayOf, inferDateRange } from './days';
import { calendarOption, cellHeight, nameMonths } from './option';
import { calendarSchema } from './schema';

/** What the days of the week and the year take on the left. */
const BESIDE = 56;

/** A value for each day, as its colour in a calendar. */
export class CalendarHeatmap extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      showsDays: true,
      supportWarn: true,
      defaultOption: calendarOption(themeManager.tokens),
      jsonConfig: calendarSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.inside },
    });
  }

  protected fill(series: SeriesOption): void {
    // Rows without a readable day or a value are dropped. `sourceIndex` keeps the place in `rows`,
    // since the place in `data` no longer matches once a row is missing.
    const { chartOptions, rows } = this;
    series.data = rows.flatMap(([date, value], sourceIndex) => {
      const day = dayOf(date);
      return day && value !== null && value !== '' ? [{ value: [day, Number(value)], sourceIndex }] : [];
    });
    const range = inferDateRange(rows.map(([date]) => date));
    const { width, height } = this.room;
    const calendar = recordOf(chartOptions.calendar);
    // A single year comes as a string and counts as 1; "2021-01-01" to "2023-12-31" gives 3.
    const years = Array.isArray(range) ? Number(range[1].slice(0, 4)) - Number(range[0].slice(0, 4)) + 1 : 1;
    const monthLabel = { ...recordOf(calendar.monthLabel), formatter: nameMonths(years, width) };
    const left = Math.max(BESIDE, width * 0.1);
    // `left` and `cellSize` stand before the spread and are mere defaults that the calendar's
    // settings override. `range` and `monthLabel` stand after it and win.
    chartOptions.calendar = { left, cellSize: ['auto', cellHeight(height)], ...calendar, range, monthLabel };
    // Without any extent the scale runs from 0 to 100. If all values are 5 it runs from 0 to 5,
    // and if all are -3, from -3 to 1.
    const extent = extentOf(rows.map((row) => row[1])) ?? { min: 0, max: 100 };
    // One and the same value everywhere is no range.
    const bounds = extent.min === extent.max ? { min: Math.min(0, extent.min), max: Math.max(1, extent.max) } : extent;
    chartOptions.visualMap = mergeRecords(chartOptions.visualMap, bounds);
  }

  /** The colour of a warning wins over the scale. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    // Has to follow the call to `super`, as it works on the options which that leaves behind.
    keepOwnColours(this.chartOptions);
  }

  protected describe({ value }: PointEvent): string {
    // The pair is the one `fill` stored: the day first, then the number.
    const [day, amount] = value as [string, number];
    return escapeHtml(day) + chartshow.t('brzhi') + escapeHtml(this.shownValue(amount));
  }
}
