/*
 * Turns the bound columns into one scatter series and says what its axes stand for.
 * `nameCategories` has to run before `buildSeries`, because it leaves the category places in
 * `#categoryOf` that the series takes as its first coordinate. `Bubble` builds on the result and
 * reads the third entry of each `value` as a size, so the order of the entries matters.
 */
import { listOf } from '../../../kernel/records';
import type { AxisOption, ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField } from '../../contracts';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { setCategories } from '../../core/options/axes';
import { createTooltip } from '../../core/options/defaultTooltip';
import { templateOf } from '../../core/options/templates';
import { distinctPlaces } from '../shared/groups';

/**
 * A point for each row. Two measures are its place; one alone stands over the innermost dimension. A point has the place
 * of its row among the others.
 */
export abstract class Points extends CartesianChart {
  /** The place of each row along a category axis; nothing while a measure lies there. */
  #categoryOf: number[] | null = null;

  override definition(): void {
    Object.assign(this.definitions, { supportWarn: true, dataType: 1, seriesShow: 'all', categoryAxis: 'none' });
  }

  protected override nameCategories(limit: Limit): void {
    const { chartOptions, dataHandler } = this;
    const [first, second] = dataHandler.bindMeasures;
    const dimension = second ? undefined : dataHandler.renderIndexs.at(-1);
    describeAxes(chartOptions.xAxis, dimension ? 'category' : 'value', dimension ?? first);
    describeAxes(chartOptions.yAxis, 'value', second ?? first);
    // A widget can be drawn again with other measures. Places left from an earlier draw would push
    // a wrong first coordinate into `buildSeries`.
    this.#categoryOf = null;
    if (!dimension) return;
    // Limited first, so that the axis gets no category without a point. Rows x, y, x give the
    // categories x and y and the places 0, 1, 0.
    const { distinct, placeOf } = distinctPlaces(limit(dataHandler.getFormatDataByColumn(dimension.uuid)));
    this.#categoryOf = placeOf;
    setCategories(chartOptions, distinct);
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler } = this;
    const [template] = listOf<SeriesOption>(chartOptions.series);
    const columns = dataHandler.bindMeasures.map(({ uuid }) => dataHandler.getDataByColumn(uuid));
    const places = this.#categoryOf ? [this.#categoryOf, ...columns] : columns;
    const names = this.#namesOf(dataHandler.renderIndexs.at(-1));
    const points = limit(places[0] ?? []).map((_, row) => {
      // The row number ties the columns together. A gap becomes null, which keeps the later
      // measures at their index.
      const value = places.map((values) => values[row] ?? null);
      return names ? { name: String(names[row] ?? ''), value } : { value };
    });
    return [{ ...template, type: 'scatter', data: points }];
  }

  #namesOf(dimension: BoundField | undefined): readonly unknown[] | undefined {
    return dimension && this.dataHandler.getFormatDataByColumn(dimension.uuid);
  }

  override _transData(): void {
    super._transData();
    const { chartConfig, chartOptions, dataConfig, dataHandler } = this;
    // An author's own template wins over the default tooltip.
    if (!templateOf(chartConfig.tooltip?.formatterContent)) createTooltip(dataHandler, dataConfig, chartOptions, this);
  }

  override pointText({ name, value }: PointEvent): unknown {
    // Without a dimension there is no name, and the second entry, the upright coordinate, speaks
    // for the point.
    return name || listOf(value)[1];
  }
}

/** Without a name nobody could tell which measure an axis shows. */
function describeAxes(axes: ChartOption['xAxis'], type: string, field: BoundField | undefined): void {
  for (const axis of listOf<AxisOption>(axes)) {
    Object.assign(axis, { type, name: axis.name || (field && getColumnName(field)) });
  }
}
