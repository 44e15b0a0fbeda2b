import { listOf } from '../../../kernel/records';
import { type AxisOption, plotRectOf, type SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { getColumnName } from '../../core/base/texts';
import { LibraryChart } from '../../core/LibraryChart';
import { setCategories, YAxisMinMax } from '../../core/options/axes';
import { resolveAxisFormatters } from '../../core/options/axisFormat';
import { applyBarStyle } from '../../core/options/barStyle';
import { setChartColor, setColor } from '../../core/options/colours';
import { setCustomLabel } from '../../core/options/labels';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { createSeriesData } from '../../core/options/series';
import { setCustomTooltip } from '../../core/options/tooltip';
import { setvisualMap } from '../../core/options/valueColours';
import {
  setDataZoom,
  setTruncationData,
  someTruncationCfg,
  type Truncation,
  type ZoomConfig,
} from '../../core/options/zoom';
import { themeManager } from '../../core/theme/ThemeManager';
import { metaOf } from '../catalogue';
import { createHandle, LEAST_OFFSET, marginOf, type Side, withMargin } from './gridHandle';
import { colourSample, defaultOption, flattenNarrowBars, standardOption, stepOption } from './option';
import { barSchema, standardBarSchema } from './schema';

/** Vertical bars: any measures over a category, one measure coloured by its value, or steps. */
export class Bar extends LibraryChart {
  static readonly meta = metaOf('Bar');

  declare _mode?: 'standard' | 'step';
  #axisHandle: ReturnType<typeof createHandle> | null = null;

  definition(): void {
    const { tokens } = themeManager;
    Object.assign(this.definitions, {
      type: 'Bar',
      supportWarn: true,
      indexCount: 1,
      columnCount: [1, -1],
      columnName: chartshow.t('duliang'),
      dataType: 1,
    });
    if (this._mode === 'standard') {
      Object.assign(this.definitions, {
        columnCount: 1,
        defaultOption: standardOption(tokens),
        jsonConfig: standardBarSchema,
      });
    } else if (this._mode === 'step') {
      Object.assign(this.definitions, { defaultOption: stepOption(tokens), jsonConfig: barSchema });
    } else {
      Object.assign(this.definitions, { defaultOption: defaultOption(), jsonConfig: barSchema });
    }
  }

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions, extensions } = this;
    const { dataLimit } = extensions;
    if (dataLimit) this.OUT_EXEC_TRUNCATION({ use: dataLimit.show, num: dataLimit.dataTruncationLength });
    mergeChartOption([], chartConfig, chartOptions);
    processExtensions(chartConfig, chartOptions);
    YAxisMinMax(chartOptions);
    resolveAxisFormatters(chartOptions);
  }

  _transData(): void {
    const dimension = this.dataHandler.renderIndexs.at(-1);
    if (!dimension) return;
    const names = this.dataHandler.getFormatDataByColumn(dimension.uuid);
    if (this._mode === 'standard') this._transDataStandard(names);
    else if (this._mode === 'step') this._transDataStep(names);
    else this.#transDataDefault(names);
    flattenNarrowBars(this.chartOptions);
  }

  #transDataDefault(names: readonly unknown[]): void {
    const { chartOptions, dataConfig, dataHandler, extensions } = this;
    setTruncationData({
      that: this,
      fn: (filter) => {
        setCategories(chartOptions, filter(names));
        createSeriesData(dataConfig, chartOptions, dataHandler, null, filter);
      },
    });
    if (this.mockData) this._applyMockSeriesColors();
    applyBarStyle(extensions.barStyle, chartOptions);
    setChartColor({ that: this });
    setCustomTooltip({ that: this });
    setCustomLabel({ that: this });
    setColor({ that: this });
  }

  _transDataStandard(names: readonly unknown[]): void {
    const { chartOptions, dataHandler, extensions } = this;
    const [measure] = this.dataConfig.columns ?? [];
    const [series = { type: 'bar' }] = listOf<SeriesOption>(chartOptions.series);
    if (!measure) return;
    setTruncationData({
      that: this,
      fn: (filter) => {
        setCategories(chartOptions, filter(names));
        series.data = filter(dataHandler.getDataByColumn(measure.uuid));
      },
    });
    series.name = getColumnName(measure);
    chartOptions.series = [series];
    applyBarStyle(extensions.barStyle, chartOptions);
    setChartColor({ that: this });
    setCustomLabel({ that: this });
    setCustomTooltip({ that: this });
    setvisualMap({ that: this });
  }

  _transDataStep(names: readonly unknown[]): void {
    const { chartOptions, dataConfig, dataHandler, extensions } = this;
    setCategories(chartOptions, names);
    createSeriesData(dataConfig, chartOptions, dataHandler);
    applyBarStyle(extensions.barStyle, chartOptions);
    setCustomTooltip({ that: this });
    setCustomLabel({ that: this });
  }

  _applyMockSeriesColors(): void {
    if (!this.themeRuntime) colourSample(this.chartOptions, themeManager.tokens.colorPalette);
  }

  override OUT_EXEC_TRUNCATION(params: Truncation): void {
    someTruncationCfg({ that: this, params });
  }

  override OUT_EXCE_DATA_ZOOM(config: ZoomConfig): void {
    setDataZoom({ type: 'xyAxis', that: this, config });
  }

  /** Linked widgets need nothing of a bar chart. */
  dataLinkage(): void {}

  override render(): void {
    super.render();
    this._ensureYAxisDragHandle();
    this._syncYAxisDragHandle();
  }

  override resize(): void {
    super.resize();
    this._syncYAxisDragHandle();
  }

  override destroy(): void {
    this._removeYAxisDragHandle();
    super.destroy();
  }

  /** In the designer the value axis can be dragged sideways. */
  _ensureYAxisDragHandle(): void {
    if (this.#axisHandle || !this.drawing || this.useType !== 'isDesigner') return;
    this.#axisHandle = createHandle(this.controlEl, {
      start: () => {
        const side = this.#valueSide;
        const offset = marginOf(this.chartOptions.grid, side);
        return (distance) => this._setYAxisGridLeft(offset + (side === 'left' ? distance : -distance), side);
      },
    });
  }

  get #valueSide(): Side {
    return listOf<AxisOption>(this.chartOptions.yAxis)[0]?.position === 'right' ? 'right' : 'left';
  }

  /** Moves an edge of the plot, and keeps that with the settings of the widget. */
  _setYAxisGridLeft(value: number, side: Side = 'left'): void {
    const offset = Math.round(Math.min(Math.max(value, LEAST_OFFSET), this.controlEl.el.clientWidth / 2));
    this.chartOptions.grid = withMargin(this.chartOptions.grid, side, offset);
    this.chartConfig.grid = withMargin(this.chartConfig.grid, side, offset);
    const { grid } = this.chartOptions;
    this.drawing?.setOption({ grid: Array.isArray(grid) ? grid : { [side]: offset } });
    this._syncYAxisDragHandle();
  }

  /** Puts the handle on the value axis. */
  _syncYAxisDragHandle(): void {
    if (!this.#axisHandle || !this.drawing) return;
    const plot = plotRectOf(this.drawing);
    const side = this.#valueSide;
    const offset = Math.min(marginOf(this.chartOptions.grid, side), this.controlEl.el.clientWidth);
    const left = plot ? plot.x + (side === 'right' ? plot.width : 0) : offset;
    this.#axisHandle.handle.css({ left: `${left}px`, right: '' });
  }

  _removeYAxisDragHandle(): void {
    this.#axisHandle?.end();
    this.#axisHandle?.handle.el.remove();
    this.#axisHandle = null;
  }
}
