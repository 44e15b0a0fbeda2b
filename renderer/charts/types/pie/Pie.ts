import { isRecord, listOf } from '../../../kernel/records';
import type { LegendOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { chartLegendFormat } from '../../core/options/legendFormat';
import { themeManager } from '../../core/theme/ThemeManager';
import { membersBelowZero } from '../shared/values';
import { hideLostLabels } from './labels';
import { applyPieStyle, drawnLabels, labelSlices, pieOption } from './option';
import { SlicedChart } from './SlicedChart';
import { pieSchema } from './schema';
import type { Slice } from './slices';

/** The lines between more slices would cover them. */
const MOST_LINED = 100;

/** The shares of a whole. */
export class Pie extends SlicedChart {
  definition(): void {
    const defaultOption = pieOption(themeManager.tokens);
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption,
      drawn: drawnLabels(defaultOption),
      jsonConfig: pieSchema,
      labelPlace: 'first',
      seriesShow: 0,
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.slice },
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    applyPieStyle(this.extensions.pieStyle, this.chartOptions);
  }

  protected override get belowZero(): string[] {
    return membersBelowZero(this);
  }

  protected putSlices(slices: Slice[], name: string): void {
    const { chartConfig, chartOptions } = this;
    const [series, ...others] = listOf<SeriesOption>(chartOptions.series);
    // The library leaves out what is less than nothing, but its legend would still name it.
    const data = slices.filter(({ value }) => !(Number(value) < 0));
    const pie: SeriesOption = { ...series, name, data };
    if (data.length > MOST_LINED) pie.itemStyle = { ...pie.itemStyle, borderWidth: 0 };
    labelSlices(pie, data, chartConfig);
    chartOptions.series = [pie, ...others];
    chartLegendFormat(chartOptions);
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    this.#colourLabels();
    hideLostLabels(this.chartOptions);
  }

  /** Labels and legend name the same slices, so they look alike, whatever else is set. */
  #colourLabels(): void {
    const [series] = listOf<SeriesOption>(this.chartOptions.series);
    const [legend] = listOf<LegendOption>(this.chartOptions.legend);
    const { chartTextColor, textColorSecondary, textColorPrimary, surfaceBg } = themeManager.tokens;
    const own = isRecord(legend?.textStyle) ? legend.textStyle.color : undefined;
    const color = own || chartTextColor || textColorSecondary || textColorPrimary;
    if (series?.type !== 'pie' || !color) return;
    // Meant for the ground of the chart, it needs some of that around it within a slice.
    const isInside = /^(inside|inner)$/.test(String(series.label?.position));
    series.label = { ...(isInside && { textBorderColor: surfaceBg, textBorderWidth: 2 }), ...series.label, color };
  }
}
