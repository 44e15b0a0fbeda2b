/*
 * Draws bars in a polar coordinate system, with categories along the radius and values around the
 * angle. The settings are read first: placePolar turns them into a circle and says whether the
 * series add up, and buildSeries needs that answer later. Each render then fits the ring names to
 * the current room.
 */
import { listOf } from '../../../kernel/records';
import type { LegendOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { compilePolarBar } from '../../core/options/encodings/compilers/polarBar';
import { createSeriesData } from '../../core/options/series';
import { themeManager } from '../../core/theme/ThemeManager';
import { nameRings, normalizePolarSeries, placePolar, polarBarOption } from './option';
import { polarBarSchema } from './schema';

/** Bars that run around a middle, each as far as its value. */
export class PolarBar extends CartesianChart {
  #isStacked = false;

  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      categoryAxis: 'radiusAxis',
      encoding: { compile: compilePolarBar },
      defaultOption: polarBarOption(themeManager.tokens),
      jsonConfig: polarBarSchema,
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    // placePolar deletes the custom settings as it reads them, so its answer is kept here; a
    // second call on the same options would return false.
    this.#isStacked = placePolar(this.chartOptions);
    // One series at a time, unless they are there to add up.
    if (!this.#isStacked) return;
    for (const legend of listOf<LegendOption>(this.chartOptions.legend)) {
      if (legend.selectedMode === 'single') legend.selectedMode = 'multiple';
    }
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    const series = createSeriesData(dataConfig, chartOptions, dataHandler, null, limit);
    // One shared stack name makes the bars add up; the copies leave the series from
    // createSeriesData without it.
    const stacked = this.#isStacked ? series.map((one) => ({ ...one, stack: 'total' })) : series;
    return normalizePolarSeries(stacked) as SeriesOption[];
  }

  override render(): void {
    // Must come before drawing, as it sets the label interval. In a room of 400 by 200 with radius
    // 0% to 55%, the names have 55 pixels; ten names want 160, so every third is shown.
    nameRings(this.chartOptions, this.room);
    super.render();
  }
}
