import { isRecord, listOf } from '../../../kernel/records';
import type { LegendOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { getColumnName } from '../../core/base/texts';
import { LibraryChart } from '../../core/LibraryChart';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { setCustomLabel } from '../../core/options/labels';
import { chartLegendFormat } from '../../core/options/legendFormat';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { setCustomTooltip } from '../../core/options/tooltip';
import { someTruncationCfg, type Truncation } from '../../core/options/zoom';
import { themeManager } from '../../core/theme/ThemeManager';
import { applyPieStyle, labelSlices, pieOption } from './option';
import { pieSchema } from './schema';
import { drawnSlices } from './slices';
import { setSliceTooltip } from './tooltip';

/** One measure, split by a dimension. */
export class Pie extends LibraryChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption: pieOption(themeManager.tokens),
      jsonConfig: pieSchema,
      labelPlace: 'first',
      seriesShow: 0,
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.slice },
    });
  }

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions, extensions } = this;
    const { dataLimit, pieStyle } = extensions;
    if (dataLimit) {
      const { show, dataTruncationLength, overflowMode } = dataLimit;
      this.OUT_EXEC_TRUNCATION({ use: show, num: dataTruncationLength, overflowMode });
    }
    mergeChartOption([], chartConfig, chartOptions);
    processExtensions(chartConfig, chartOptions);
    applyPieStyle(pieStyle, chartOptions);
    // Slices share no axis.
    chartOptions.tooltip = { ...chartOptions.tooltip, trigger: 'item' };
  }

  _transData(): void {
    const { chartConfig, chartOptions, dataConfig, dataHandler } = this;
    const [measure] = dataConfig.columns ?? [];
    const [series, ...others] = listOf<SeriesOption>(chartOptions.series);
    if (dataHandler.renderIndexs.length === 0 || !measure) return;
    const slices = drawnSlices(this);
    const pie: SeriesOption = { ...series, name: getColumnName(measure), data: slices };
    labelSlices(pie, slices, chartConfig);
    chartOptions.series = [pie, ...others];
    chartLegendFormat(chartOptions);
    setCustomTooltip({ that: this });
    setSliceTooltip(this);
    setCustomLabel({ that: this });
  }

  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    this.#colourLabels();
  }

  /** Labels and legend name the same slices, so they look alike, whatever else is set. */
  #colourLabels(): void {
    const [series] = listOf<SeriesOption>(this.chartOptions.series);
    const [legend] = listOf<LegendOption>(this.chartOptions.legend);
    const { chartTextColor, textColorSecondary, textColorPrimary } = themeManager.tokens;
    const own = isRecord(legend?.textStyle) ? legend.textStyle.color : undefined;
    const color = own || chartTextColor || textColorSecondary || textColorPrimary;
    if (series && color) series.label = { ...series.label, color };
  }

  override OUT_EXEC_TRUNCATION(params: Truncation): void {
    someTruncationCfg({ that: this, params });
  }
}
