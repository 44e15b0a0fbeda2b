/*
 * Draws rows as the stages of a funnel, on top of what a chart made of slices already does. The
 * theme's default option takes the author's place and shape settings first, then the slices that
 * have a value. Labels are placed last, because that needs the finished series, the palette and
 * the room of the widget. The series in chartOptions is the state that these steps share and
 * replace.
 */
import { listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { drawnLabels } from '../pie/option';
import { SlicedChart } from '../pie/SlicedChart';
import type { Slice } from '../pie/slices';
import { labelStages, placeLabels } from './labels';
import { applyFunnelExtensions, funnelOption } from './option';
import { funnelSchema } from './schema';

/** The stages of a process, and how many come as far as that. */
export class Funnel extends SlicedChart {
  definition(): void {
    const defaultOption = funnelOption(themeManager.tokens);
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption,
      drawn: drawnLabels(defaultOption),
      jsonConfig: funnelSchema,
      labelPlace: 'first',
      seriesShow: 0,
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.inside },
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    // Runs after the inherited step, so that the funnel's own settings have the last word on place
    // and shape.
    applyFunnelExtensions(chartConfig, this.chartOptions);
  }

  protected putSlices(slices: Slice[], name: string): void {
    const [series] = listOf<SeriesOption>(this.chartOptions.series);
    // The library would draw a stage without a value as a very small one.
    const data = slices.filter(({ value }) => value !== null);
    const funnel: SeriesOption = { ...series, name, data };
    // Gets the filtered stages, so the first one with a value counts as 100%: of the values null,
    // 80 and 20, the last reads 25%.
    labelStages(funnel, data, this.chartConfig);
    this.chartOptions.series = funnel;
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    const { chartOptions, room } = this;
    // Saved settings may be those of a list of series.
    const [series] = listOf<SeriesOption>(chartOptions.series);
    // The ink of a label inside is chosen against the colour of its stage, so this has to be the
    // palette that the stages are drawn in.
    const palette = listOf(chartOptions.color ?? themeManager.tokens.colorPalette);
    if (series) chartOptions.series = placeLabels(series, palette, room);
  }
}
