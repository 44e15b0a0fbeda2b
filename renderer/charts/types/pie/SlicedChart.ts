import { listOf } from '../../../kernel/records';
import type { LabelOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { getColumnName } from '../../core/base/texts';
import { LibraryChart } from '../../core/LibraryChart';
import { setCustomLabel } from '../../core/options/labels';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { setCustomTooltip } from '../../core/options/tooltip';
import { limitBySettings, someTruncationCfg, type Truncation } from '../../core/options/zoom';
import { drawnSlices, type Slice } from './slices';
import { describeSlice, setSliceTooltip } from './tooltip';

/** One measure split by a dimension, each part a mark with a name of its own: slices, or the stages of a funnel. */
export abstract class SlicedChart extends LibraryChart {
  /** Puts the slices into the option; the name is that of their measure. */
  protected abstract putSlices(slices: Slice[], name: string): void;

  /** What the labels say by their kind. */
  #label?: LabelOption['formatter'];

  /** What the tooltip says unless its author wrote another. */
  protected describeSlice = describeSlice;

  _transOption(chartConfig: ChartConfig): void {
    const { chartOptions } = this;
    limitBySettings(this);
    mergeChartOption([], chartConfig, chartOptions);
    processExtensions(chartConfig, chartOptions);
    // The parts share no axis.
    chartOptions.tooltip = { ...chartOptions.tooltip, trigger: 'item' };
  }

  _transData(): void {
    const { dataConfig, dataHandler } = this;
    const [measure] = dataConfig.columns ?? [];
    if (dataHandler.renderIndexs.length === 0 || !measure) return;
    this.putSlices(drawnSlices(this), getColumnName(measure));
    this.#label = listOf<SeriesOption>(this.chartOptions.series)[0]?.label?.formatter;
    setCustomTooltip({ that: this });
    setSliceTooltip(this, this.describeSlice);
    setCustomLabel({ that: this });
  }

  /** Unless the author wrote a text: their kind among the settings, else what tells the parts from each other. */
  override pointText(point: PointEvent): unknown {
    return typeof this.#label === 'function' ? this.#label(point) : point.name;
  }

  override OUT_EXEC_TRUNCATION(params: Truncation): void {
    someTruncationCfg({ that: this, params });
  }
}
