import type { SeriesOption } from '../../platform/drawing';
import type { ChartConfig } from '../contracts';
import { setDataZoom, type ZoomConfig } from './draw/zoom';
import { LibraryChart } from './LibraryChart';
import { keepAxisTypes, setCategories } from './options/axes';
import { resolveAxisFormatters } from './options/axisFormat';
import { applyBarStyle, flattenBars } from './options/barStyle';
import { colourSample, setChartColor } from './options/colours';
import { setCustomLabel } from './options/labels';
import { mergeChartOption } from './options/merge';
import { processExtensions } from './options/processExtensions';
import { withRightAxis } from './options/rightAxis';
import { setCustomTooltip } from './options/tooltip';
import { limitBySettings, setTruncationData, someTruncationCfg, type Truncation } from './options/zoom';
import { themeManager } from './theme/ThemeManager';

/** Cuts a list to the data limit of the widget. */
export type Limit = (values: readonly unknown[]) => unknown[];

/** A chart with axes. A type says what its series are; settings, categories, colours and texts are the same for all. */
export abstract class CartesianChart extends LibraryChart {
  /** The series with their values. Those of the default option, with the settings of the author, are in `chartOptions`. */
  protected abstract buildSeries(limit: Limit): SeriesOption[];

  /** Writes the innermost dimension along the category axis. Charts with groups write more. */
  protected nameCategories(limit: Limit): void {
    const { chartOptions, dataHandler, definitions } = this;
    const { categoryAxis } = definitions;
    const dimension = dataHandler.renderIndexs.at(-1);
    if (!dimension || categoryAxis === 'none') return;
    setCategories(chartOptions, limit(dataHandler.getFormatDataByColumn(dimension.uuid)), categoryAxis);
  }

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions, definitions } = this;
    limitBySettings(this);
    const restoreTypes = keepAxisTypes(chartOptions);
    mergeChartOption([], withRightAxis(chartConfig, definitions), chartOptions);
    restoreTypes();
    processExtensions(chartConfig, chartOptions);
    resolveAxisFormatters(this);
  }

  _transData(): void {
    const { chartOptions, dataHandler, definitions, extensions } = this;
    const { categoryAxis } = definitions;
    if (categoryAxis !== 'none' && dataHandler.renderIndexs.length === 0) return;
    setTruncationData({
      that: this,
      fn: (limit) => {
        this.nameCategories(limit);
        chartOptions.series = this.buildSeries(limit);
      },
    });
    if (this.mockData) this._applyMockSeriesColors();
    applyBarStyle(extensions.barStyle, chartOptions, categoryAxis === 'yAxis');
    setChartColor({ that: this });
    setCustomTooltip({ that: this });
    setCustomLabel({ that: this });
    flattenBars(chartOptions);
  }

  /** A sample shows the palette in turn. */
  _applyMockSeriesColors(): void {
    if (!this.themeRuntime) colourSample(this.chartOptions, themeManager.tokens.colorPalette);
  }

  override OUT_EXEC_TRUNCATION(params: Truncation): void {
    someTruncationCfg({ that: this, params });
  }

  override OUT_EXCE_DATA_ZOOM(config: ZoomConfig): void {
    const isPolar = ['radiusAxis', 'angleAxis'].includes(this.definitions.categoryAxis);
    setDataZoom({ type: isPolar ? 'polar' : 'xyAxis', that: this, config });
  }
}
