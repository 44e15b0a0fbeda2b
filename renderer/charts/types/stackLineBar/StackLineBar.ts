/*
 * Draws measures as bars, lines or areas over categories that may be grouped by several
 * dimensions. The order of the rows is worked out once, in nameCategories, and kept in #rows;
 * labels, values and the way back from a mark to its row all go through it. So nameCategories has
 * to run before buildSeries. After the base has put the options together, _transData aligns the
 * value axes and draws the groups, and the margin found there is set in the later configuration
 * step.
 */
import { isGiven, listOf, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import type { Mark } from '../../core/base/mark';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { axesAt, VALUE_AXES } from '../../core/options/axes';
import { createSeriesData } from '../../core/options/series';
import { themeManager } from '../../core/theme/ThemeManager';
import { nestRows, showHierarchy } from '../shared/hierarchy';
import { applyComboSeriesType, findComboSeriesConfig, mixOf, mixSample } from './kinds';
import { stackLineBarOption } from './option';
import { mixedSchema } from './schema';
import { alignZeros } from './valueAxes';

const isEndless = (value: unknown) => value === Number.POSITIVE_INFINITY || value === 'Infinity';

const isOnSecond = (entry: PlainRecord | null) => Number(entry?.referenceLine) === 1;

/** Each measure as bars, a line or an area, on one of two value axes. Outer dimensions group the categories. */
export class StackLineBar extends CartesianChart {
  /** By category. */
  #rows: number[] = [];
  /**
   * Undefined where no group labels are drawn; the margin of the grid then stays as it is.
   */
  #bottom?: number;

  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption: stackLineBarOption(themeManager.tokens),
      jsonConfig: mixedSchema,
    });
  }

  /**
   * With #rows as [2, 0, 1], the first mark stands for row 2 of the data. Series that draw the
   * groups stand for no row.
   */
  override rowOf({ seriesIndex = 0, dataIndex }: Mark): number | undefined {
    const series = listOf<SeriesOption>(this.chartOptions.series)[seriesIndex];
    return series?.partitionHierarchySeries ? undefined : (this.#rows[dataIndex] ?? dataIndex);
  }

  protected override nameCategories(limit: Limit): void {
    const { df, renderIndexs } = this.dataHandler;
    const columns = renderIndexs.map(({ uuid }) => this.dataHandler.getDataByColumn(uuid));
    // The limit cuts the row numbers, not the values, so that labels and bars lose the same
    // categories.
    this.#rows = limit(nestRows(columns, [...Array(df?.size ?? 0).keys()])) as number[];
    super.nameCategories((values) => this.#rows.map((row) => values[row]));
  }

  protected buildSeries(): SeriesOption[] {
    const { categoryAxis } = this.definitions;
    const { seriesMix, rightYAxis } = this.extensions;
    const entries = mixOf(seriesMix);
    const bars = this.createBars();
    const [first] = bars;
    // Has to come before the kinds are applied, as those copy each series.
    if (first && categoryAxis === 'xAxis') first.data = first.data?.map((value) => (isEndless(value) ? 0 : value));
    const entryOf = ({ name }: SeriesOption, position: number) => findComboSeriesConfig(entries, name, position);
    const mixed =
      this.mockData && entries.length === 0
        ? mixSample(bars)
        : bars.map((one, position) => {
            const entry = entryOf(one, position);
            return entry ? applyComboSeriesType(one, entry.type, entry) : one;
          });
    // The author says it of one series, or the lines belong to the second axis.
    const settings = [mixOf(rightYAxis), entries];
    // One entry with referenceLine 1 switches the automatic choice off for all series: if only bar
    // "a" is placed on the second axis, line "b" stays on the first.
    const isSaid = settings.flat().some(isOnSecond);
    const hasSecond = this.#valueAxes.length > 1;
    return mixed.map((one, position) => {
      const named = settings.map((own) => findComboSeriesConfig(own, one.name, position));
      // The settings of the second axis come first where they name the series.
      const isPlaced = isOnSecond(named.find((entry) => isGiven(entry?.referenceLine)) ?? null);
      const belongs = isSaid ? isPlaced : one.type === 'line';
      // With a single value axis this is 0 for every series, whatever the settings say, so none
      // points to an axis that doesn't exist.
      return { ...one, [this.#axisKey]: Number(hasSecond && belongs) };
    });
  }

  /** All measures as bars. */
  protected createBars(): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler } = this;
    return createSeriesData(dataConfig, chartOptions, dataHandler, null, (values) =>
      this.#rows.map((row) => values[row]),
    );
  }

  override _transData(): void {
    super._transData();
    // Needs the finished series with their axis indexes, so it comes after the base.
    alignZeros(this.#valueAxes, listOf<SeriesOption>(this.chartOptions.series), this.#axisKey);
    this.#bottom = this.definitions.categoryAxis === 'xAxis' ? showHierarchy(this, this.#rows) : undefined;
  }

  /** A slider has the margin below the group labels, not theirs. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    if (this.#bottom === undefined) return;
    for (const grid of listOf<PlainRecord>(this.chartOptions.grid)) grid.bottom = this.#bottom;
  }

  get #valueAxes(): AxisOption[] {
    return axesAt(this.chartOptions, VALUE_AXES[this.definitions.categoryAxis]);
  }

  /**
   * The values run along the axis that the categories don't take: categories on y mean value axes
   * on x.
   */
  get #axisKey(): 'xAxisIndex' | 'yAxisIndex' {
    return this.definitions.categoryAxis === 'yAxis' ? 'xAxisIndex' : 'yAxisIndex';
  }
}
