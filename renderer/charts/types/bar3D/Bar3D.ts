/*
 * Draws bars as solids on top of the ordinary Cartesian chart. The base class prepares the data,
 * buildSeries makes the series from it, and a last step in _transData turns them into custom
 * series with their own drawing. Texts of points have to undo that form to find the value.
 */
import { isRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { compileBar3D } from '../../core/options/encodings/compilers/bar3D';
import { createSeriesData } from '../../core/options/series';
import { themeManager } from '../../core/theme/ThemeManager';
import { bar3DOption, refreshRenderItems } from './option';
import { bar3DSchema } from './schema';
import { heightOf } from './solid';

/** Bars that look solid. */
export class Bar3D extends CartesianChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      encoding: { compile: compileBar3D },
      defaultOption: bar3DOption(themeManager.tokens),
      jsonConfig: bar3DSchema,
    });
  }

  /** Points hold their place beside their value. */
  override pointText({ seriesIndex = 0, data }: PointEvent): unknown {
    const { bindMeasures } = this.dataHandler;
    const measure = bindMeasures[seriesIndex];
    // A point is [category, value, base] by now. Wrapped as a value, [2, 30, 10] gives 30, neither
    // its place nor what lies under it.
    const value = heightOf(isRecord(data) ? data : { value: data });
    // A series without a measure of its own has no format, so its number is given as it is.
    return measure ? this.dataHandler.formatValue(measure, value) : value;
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    return createSeriesData(dataConfig, chartOptions, dataHandler, null, limit);
  }

  override _transData(): void {
    // The base class goes first, since the refresh rewrites the series it finds in chartOptions.
    super._transData();
    refreshRenderItems(this.chartOptions, this.chartConfig);
  }
}
