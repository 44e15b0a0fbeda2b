import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { templateOf } from '../../core/options/templates';
import { createSeriesData, drawnSeries, fallBarOption, hidden, setSeriesColor } from './option';
import { fallBarSchema } from './schema';

/** The series of the rises and of the falls. */
const [RISES, FALLS] = [1, 2];

/** A waterfall: each value is a change, and its bar begins where the last one ended. */
export class FallBar extends CartesianChart {
  #isFall: boolean[] = [];

  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      seriesShow: 'all',
      defaultOption: fallBarOption(),
      jsonConfig: fallBarSchema,
    });
  }

  override rowOf({ seriesIndex, dataIndex }: Mark): number | undefined {
    return seriesIndex === (this.#isFall[dataIndex] ? FALLS : RISES) ? dataIndex : undefined;
  }

  /** A fall is drawn by its length. */
  override pointText({ seriesIndex, value }: PointEvent): unknown {
    const [measure] = this.dataHandler.bindMeasures;
    return measure && this.dataHandler.formatValue(measure, seriesIndex === FALLS ? -Number(value) : value);
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const [measure] = dataHandler.bindMeasures;
    if (!measure) return [];
    const data = limit(dataHandler.getDataByColumn(measure.uuid));
    this.#isFall = data.map((value) => Number(value) < 0);
    createSeriesData({ data, chartOptions });
    return drawnSeries(listOf<SeriesOption>(chartOptions.series));
  }

  /** A sample has the colours of any other waterfall. */
  override _applyMockSeriesColors(): void {}

  override _transData(): void {
    super._transData();
    const { chartConfig, chartOptions } = this;
    setSeriesColor({ chartConfig, chartOptions, index: RISES, fname: 'riseStyle' });
    setSeriesColor({ chartConfig, chartOptions, index: FALLS, fname: 'fallStyle' });
    this.#setTooltip();
  }

  /** A colour that is left from another type must not show what the bars stand on. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    const [base] = listOf<SeriesOption>(this.chartOptions.series);
    if (base) base.itemStyle = hidden();
  }

  /** Of a category, either the rise or the fall is there. */
  #setTooltip(): void {
    const { chartConfig, chartOptions } = this;
    const { formatter: written } = chartOptions.tooltip ?? {};
    const hasTemplate = templateOf(chartConfig.tooltip?.formatterContent) && typeof written === 'function';
    const formatter = (hovered: PointEvent | PointEvent[]) => {
      const point = listOf(hovered).find((one) => this.rowOf(one) !== undefined);
      if (!point) return '';
      if (hasTemplate) return written([point]);
      const value = escapeHtml(this.pointText(point));
      return `${point.marker ?? ''}${escapeHtml(point.name)}<br/>${escapeHtml(point.seriesName)}:${value}`;
    };
    chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
  }
}
