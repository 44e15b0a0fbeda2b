/*
 * Draws how the values of one measure spread over ranges of equal width. `fill` sorts the values
 * into bins, then gives the counts to the bars and the bounds to the category axis, matched by
 * index. Since a bar sums up many rows, `rowOf` names none, and `describe` writes the tooltip from
 * the range and its count.
 */
import { listOf, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { resolveAxisFormatters } from '../../core/options/axisFormat';
import { compileNone } from '../../core/options/encodings/compilers/none';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { type BinSettings, binData } from './bins';
import { histogramOption } from './option';
import { histogramSchema } from './schema';

/** How often the values of a measure lie in each range. */
export class Histogram extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 3,
      encoding: { compile: compileNone },
      defaultOption: histogramOption(themeManager.tokens),
      jsonConfig: histogramSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    resolveAxisFormatters(this);
  }

  /** A bar stands for many rows. */
  override rowOf(): undefined {}

  protected fill(series: SeriesOption): void {
    const { chartOptions, dataHandler, extensions } = this;
    const [measure] = dataHandler.bindMeasures;
    // Without a measure the list is empty, and `binData` then returns no labels and no counts.
    const values = measure ? dataHandler.filteredValues(measure) : [];
    const { labels, counts } = binData(values, recordOf(extensions.binning) as BinSettings);
    series.data = counts;
    const [ranges] = listOf<AxisOption>(chartOptions.xAxis);
    if (!ranges) return;
    ranges.data = labels;
    // A name that the axis already has is kept.
    ranges.name ||= measure && getColumnName(measure);
  }

  protected describe(hovered: PointEvent): string {
    // An axis tooltip passes a list of points; with one bar series the first is enough.
    const [point] = listOf(hovered);
    if (!point) return '';
    return `${point.marker ?? ''}${escapeHtml(point.name)}${chartshow.t('brpinci')}${escapeHtml(point.value)}`;
  }
}
