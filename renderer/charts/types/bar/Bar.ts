import { listOf } from '../../../kernel/records';
import { type AxisOption, plotRectOf, type SeriesOption } from '../../../platform/drawing';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { createSeriesData } from '../../core/options/series';
import { setvisualMap } from '../../core/options/valueColours';
import type { Truncation } from '../../core/options/zoom';
import { themeManager } from '../../core/theme/ThemeManager';
import { createHandle, LEAST_OFFSET, marginOf, type Side, withMargin } from './gridHandle';
import { defaultOption, standardOption, stepOption } from './option';
import { barSchema, standardBarSchema } from './schema';

/** Vertical bars: any measures over a category, one measure coloured by its value, or steps. */
export class Bar extends CartesianChart {
  declare _mode?: 'standard' | 'step';
  #axisHandle: ReturnType<typeof createHandle> | null = null;

  definition(): void {
    const { tokens } = themeManager;
    Object.assign(this.definitions, {
      type: 'Bar',
      supportWarn: true,
      dataType: 1,
      jsonConfig: () => barSchema(this._mode !== 'step'),
    });
    if (this._mode === 'standard') {
      Object.assign(this.definitions, {
        leavesOutMeasures: true,
        defaultOption: standardOption(tokens),
        jsonConfig: standardBarSchema,
      });
    } else this.definitions.defaultOption = this._mode === 'step' ? stepOption(tokens) : defaultOption();
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    if (this._mode !== 'standard') return createSeriesData(dataConfig, chartOptions, dataHandler, null, limit);
    // One measure alone is coloured by its value.
    const [measure] = dataConfig.columns ?? [];
    const [series] = listOf<SeriesOption>(chartOptions.series);
    if (!measure) return [];
    return [
      { type: 'bar', ...series, name: getColumnName(measure), data: limit(dataHandler.getDataByColumn(measure.uuid)) },
    ];
  }

  override _transData(): void {
    super._transData();
    if (this._mode === 'standard') setvisualMap({ that: this });
  }

  override _applyMockSeriesColors(): void {
    if (!this._mode) super._applyMockSeriesColors();
  }

  /** Steps lead from the first value to the last: none can be left out. */
  override OUT_EXEC_TRUNCATION(params: Truncation): void {
    if (this._mode !== 'step') super.OUT_EXEC_TRUNCATION(params);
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

  /** In the editor of a chart the value axis can be dragged sideways. On a page of many, a drag moves the whole chart. */
  _ensureYAxisDragHandle(): void {
    const keepGrid = this.$parent?.options?.keepGrid;
    if (this.#axisHandle || !this.drawing || !keepGrid) return;
    this.#axisHandle = createHandle(this.controlEl, {
      start: () => {
        const side = this.#valueSide;
        const offset = marginOf(this.chartOptions.grid, side);
        return (distance) => this._setYAxisGridLeft(offset + (side === 'left' ? distance : -distance), side);
      },
      end: () => keepGrid(this.chartConfig.grid),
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
