/*
 * Draws candles from the bound measures and adds lines with averages of the closing values.
 * `buildSeries` relies on the order of the measures: opening, closing, lowest, highest. The
 * tooltip is composed here too, unless the author wrote a template for it.
 */
import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { templateOf } from '../../core/options/templates';
import { themeManager } from '../../core/theme/ThemeManager';
import { numberOf } from '../shared/numberOf';
import { calculateMA } from './movingAverage';
import { candlestickOption } from './option';
import { candlestickSchema } from './schema';

const PERIODS = [5, 10, 20];

/** How a price moved in each period: its first, last, lowest and highest value, with averages of the last ones. */
export class Candlestick extends CartesianChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      labelPlace: 'none',
      defaultOption: candlestickOption(themeManager.tokens),
      jsonConfig: candlestickSchema,
    });
  }

  /** Red and green are the same for samples. */
  override _applyMockSeriesColors(): void {}

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const [template] = listOf<SeriesOption>(chartOptions.series);
    // One array per measure, all cut by the same `limit` so that their rows stay aligned.
    const columns = dataHandler.bindMeasures.map(({ uuid }) => limit(dataHandler.getDataByColumn(uuid)).map(numberOf));
    // The second measure holds the closing values and sets the number of candles; without it there
    // are none.
    const [, closes = []] = columns;
    const candles = closes.map((_, row) => columns.map((column) => column[row] ?? '-'));
    // A gap becomes NaN and not 0, so `calculateMA` leaves out each average that would include it
    // rather than pulling it down.
    const prices = closes.map((close) => close ?? Number.NaN);
    // An average is drawn only with more candles than its period: ten candles get MA5 alone,
    // eleven also MA10.
    return [
      { ...template, name: chartshow.t('kxian'), data: candles },
      ...PERIODS.filter((period) => candles.length > period).map((period) => ({
        type: 'line',
        name: `MA${period}`,
        data: calculateMA(prices, period),
        smooth: true,
        showSymbol: false,
        lineStyle: { width: 1 },
      })),
    ];
  }

  override _transData(): void {
    super._transData();
    const { chartConfig, chartOptions } = this;
    // A template of the author takes precedence over the built-in text.
    if (templateOf(chartConfig.tooltip?.formatterContent)) return;
    // The library passes one point or a list, depending on the trigger; `listOf` evens that out.
    const formatter = (hovered: PointEvent | PointEvent[]) => this.#describe(listOf(hovered));
    chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
  }

  #describe(points: readonly PointEvent[]): string {
    const { dataHandler } = this;
    const [first] = points;
    if (!first) return '';
    // Prices are read anew from the data by row, formatted for each measure, instead of from the
    // hovered candle.
    const prices = dataHandler.bindMeasures.map((measure) => {
      return [getColumnName(measure), dataHandler.getFormatDataByColumn(measure.uuid)[first.dataIndex] ?? '-'];
    });
    const [measure] = dataHandler.bindMeasures;
    // Keeps the average lines only, and skips the first rows, where an average is still "-".
    const averages = points
      .filter(({ seriesType, value }) => seriesType === 'line' && value !== '-')
      .map(({ marker = '', seriesName, value }) => {
        // Averages have no measure of their own and borrow the format of the first one.
        return `${marker}${escapeHtml(seriesName)}: ${escapeHtml(measure ? dataHandler.formatValue(measure, value) : value)}`;
      });
    const lines = prices.map(([name, value]) => `${escapeHtml(name)}: ${escapeHtml(value)}`);
    return [escapeHtml(first.name), ...lines, ...averages].join('<br/>');
  }
}
