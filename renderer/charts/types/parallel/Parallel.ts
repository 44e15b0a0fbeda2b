/*
 * Draws each row as one line over parallel axes, first a category axis for each dimension, then a
 * value axis for each measure. `fill` and `describe` rely on this order: the place of a value in
 * its row is also the number of its axis and of its field.
 */
import { recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { axisFormatter } from '../../core/options/adHocFormatters';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { parallelOption } from './option';
import { parallelSchema } from './schema';

/** The part of the widget that names take, and what keeps them from its edge. */
const NAMES = 0.22;
/**
 * Taken off the room for names: a widget 400 wide leaves them 0.22 * 400 - 12 = 76.
 */
const LETTER = 12;
/**
 * The least room above the axes: at a height of 400, 15% gives 60 and wins; at 200 it gives only
 * 30, and this holds.
 */
const ABOVE = 36;

/** An axis for each field, and a line over all of them for each row. */
export class Parallel extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: parallelOption(themeManager.tokens),
      jsonConfig: parallelSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
    });
  }

  protected fill(series: SeriesOption): void {
    const { chartOptions, dataHandler, namedRows } = this;
    const { bindMeasures, renderIndexs } = dataHandler;
    const names = renderIndexs.map((field, dim) => ({
      dim,
      name: getColumnName(field),
      type: 'category',
      // On the side where no lines are.
      axisLabel: { margin: -8, align: 'right', width: this.room.width * NAMES - LETTER, overflow: 'truncate' },
      data: [...new Set(namedRows.map((row) => String(row[dim] ?? '')))],
    }));
    // Numbers go on after the names: with one dimension, two measures get axes 1 and 2. `scale`
    // lets an axis start away from 0.
    const values = bindMeasures.map((measure, place) => ({
      dim: renderIndexs.length + place,
      name: getColumnName(measure),
      scale: true,
      ...(measure.format && {
        axisLabel: { formatter: axisFormatter(this, measure, ['parallelAxis', renderIndexs.length + place]) },
      }),
    }));
    // The names of the axes stand above them.
    chartOptions.parallel = { top: Math.max(ABOVE, this.room.height * 0.15), ...recordOf(chartOptions.parallel) };
    // Only name axes need the wide left side. Settings already in `parallel` are spread last and
    // win.
    if (names.length > 0) chartOptions.parallel = { left: `${NAMES * 100}%`, ...recordOf(chartOptions.parallel) };
    chartOptions.parallelAxis = [...names, ...values];
    series.data = namedRows.map((row) => ({ value: row.map((value) => value ?? '-') }));
  }

  protected describe({ value, marker = '' }: PointEvent): string {
    const { bindMeasures, renderIndexs, formatValue } = this.dataHandler;
    const fields = [...renderIndexs, ...bindMeasures];
    const lines = (value as unknown[]).map((one, place) => {
      const field = fields[place]!;
      // Names and the '-' of a missing value are shown as they are; only real values are
      // formatted.
      const shown = place < renderIndexs.length || one === '-' ? one : formatValue.call(this.dataHandler, field, one);
      return escapeHtml(`${getColumnName(field)}: ${shown}`);
    });
    // The marker is markup from the library, so it's added after the escaping.
    return marker + lines.join('<br/>');
  }
}
