/*
 * Draws one box for each group of values and the values beyond the whiskers as points. buildSeries
 * decides what the groups are and keeps their names and outliers on the instance, where the
 * tooltip, rowOf and createOutlierData pick them up later. A group is known by its position
 * throughout, so names, boxes and outliers have to stay in the same order. The points are left
 * empty at first and filled once the colours of the chart are settled.
 */
import { listOf, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { resolveAxisFormatters } from '../../core/options/axisFormat';
import { themeManager } from '../../core/theme/ThemeManager';
import { numbersByMember, numbersOf } from '../shared/statistics';
import { type BoxPlotData, prepareBoxplotData } from './boxes';
import { applyBoxplotAxisExtensions, axesOf, boxPlotOption, isOnSide } from './option';
import { boxPlotSchema } from './schema';

const STATISTICS = ['min', 'Q1', 'median', 'Q3', 'max'];

/** How values are spread, as a box for each member of a dimension, or for each measure. */
export class BoxPlot extends CartesianChart {
  /**
   * Pairs of box position and value: [2, 95] is the value 95 belonging to the third box.
   */
  OUTLIERS: BoxPlotData['outliers'] = [];
  /** Whether the groups are members of a dimension. */
  _boxplotUseDimension = false;
  #names: string[] = [];

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      aggregateMockData: true,
      categoryAxis: 'none',
      labelPlace: 'none',
      defaultOption: boxPlotOption(themeManager.tokens),
      jsonConfig: boxPlotSchema,
    });
  }

  get axisSettings() {
    return axesOf(this.chartConfig);
  }

  /** A box of a dimension stands for the row of its member, and so do the values outside it. */
  override rowOf({ seriesIndex, dataIndex }: Mark): number | undefined {
    // Without a dimension a box sums up a whole measure, so there is no single row to point to.
    if (!this._boxplotUseDimension) return undefined;
    // In the second series dataIndex counts outliers, not boxes. With outliers [[0, 9], [2, 95]],
    // the point at 1 leads to row 2. This needs the points to keep the order of OUTLIERS.
    return seriesIndex === 1 ? this.OUTLIERS[dataIndex]?.[0] : dataIndex;
  }

  override _transOption(chartConfig: ChartConfig): void {
    const { chartOptions } = this;
    const { xAxis, yAxis } = chartOptions;
    // The default axes change places before the base class receives the config, so that the
    // category axis already stands on the side by then.
    if (isOnSide(chartConfig)) Object.assign(chartOptions, { xAxis: yAxis, yAxis: xAxis });
    super._transOption(chartConfig);
    applyBoxplotAxisExtensions(chartOptions, chartConfig);
    resolveAxisFormatters(this);
  }

  /** Each box has a colour of its own. */
  override _applyMockSeriesColors(): void {}

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartConfig, chartOptions, dataHandler, extensions } = this;
    const { bindMeasures } = dataHandler;
    // With several dimensions bound, the last of those shown forms the groups.
    const dimension = dataHandler.renderIndexs.at(-1);
    this._boxplotUseDimension = dimension !== undefined;
    // Grouping by a dimension uses the first measure only; without one, each bound measure becomes
    // a group.
    const groups = dimension
      ? numbersByMember(dataHandler, dimension, bindMeasures[0]!)
      : bindMeasures.map((measure) => numbersOf(dataHandler, measure));
    const names = dimension ? dataHandler.getFormatDataByColumn(dimension.uuid) : bindMeasures.map(getColumnName);
    this.#names = limit(names).map((name) => String(name ?? ''));
    const { boundIQR } = recordOf(extensions.chartBase);
    // Names and groups pass through the same limit, so a position means the same box in both.
    const { boxData, outliers } = prepareBoxplotData(limit(groups) as number[][], { boundIQR });
    this.OUTLIERS = outliers;
    // The names belong on whichever axis holds the categories, which is the vertical one when the
    // boxes lie on their side.
    const [axis] = listOf<AxisOption>(chartOptions[isOnSide(chartConfig) ? 'yAxis' : 'xAxis'] as AxisOption);
    if (axis) axis.data = this.#names;
    const [boxes, points] = listOf<SeriesOption>(chartOptions.series);
    return [
      { ...boxes, data: boxData },
      { ...points, data: [] },
    ];
  }

  override _transData(): void {
    super._transData();
    // The text is put together on hovering, so it reads the names and outliers of the latest
    // build. An axis tooltip passes a list, of which the first point is used.
    const formatter = (hovered: PointEvent | PointEvent[]) => this.#describe(listOf(hovered)[0]);
    this.chartOptions.tooltip = { ...this.chartOptions.tooltip, formatter };
  }

  /** The palette that the boxes have is known only now. */
  override _applyPostDataChartConfig(): void {
    // The base class goes first because createOutlierData reads the colours from chartOptions.
    super._applyPostDataChartConfig();
    createOutlierData({ that: this });
  }

  #describe(point: PointEvent | undefined): string {
    if (!point) return '';
    const { dataHandler } = this;
    const isOutlier = point.seriesType === 'scatter';
    const group = isOutlier ? (this.OUTLIERS[point.dataIndex]?.[0] ?? 0) : point.dataIndex;
    // Boxes of a dimension all share the first measure and its format; otherwise the box at
    // position 2 is formatted by the third measure.
    const measure = dataHandler.bindMeasures[this._boxplotUseDimension ? 0 : group];
    // The tooltip is HTML, so values are escaped here and names in the head below.
    const shown = (value: unknown) => escapeHtml(measure ? dataHandler.formatValue(measure, value) : value);
    const head = `${point.marker ?? ''}${escapeHtml(this.#names[group])}<br/>`;
    if (isOutlier) return head + shown(this.OUTLIERS[point.dataIndex]?.[1]);
    // The library puts the position of the box before its numbers.
    const numbers = listOf(point.value).slice(-STATISTICS.length);
    // Taking the last five entries turns [2, 10, 20, 30, 40, 50] into the numbers 10 to 50,
    // matched to STATISTICS by place.
    return head + STATISTICS.map((name, place) => `${name}: ${shown(numbers[place])}<br/>`).join('');
  }
}

/** The values outside the whiskers as points, each in the colour of its box. */
export function createOutlierData({ that }: { that: BoxPlot }): void {
  const { chartOptions, OUTLIERS } = that;
  const points = listOf<SeriesOption>(chartOptions.series)[1];
  if (!points) return;
  const [across] = listOf<AxisOption>(chartOptions.xAxis);
  const [up] = listOf<AxisOption>(chartOptions.yAxis);
  // The direction is read from the finished axes, not from the config.
  const isSideways = up?.type === 'category';
  const names = (isSideways ? up : across)?.data ?? [];
  const own = listOf<string>(chartOptions.color as string[]);
  // Colours set on the chart come first, then the theme's palette, then one fixed colour, so the
  // list is empty only if the palette is.
  const colours = own.length > 0 ? own : (themeManager.tokens.colorPalette ?? ['#5470c6']);
  // Outliers of a group without a name on the axis are left out. Colours repeat by position: with
  // five of them, group 6 gets the one at 1.
  points.data = OUTLIERS.filter(([group]) => group < names.length).map(([group, value]) => ({
    name: String(names[group]),
    // By its position: two members may be shown under one name.
    value: isSideways ? [value, group] : [group, value],
    itemStyle: { color: colours[group % colours.length] },
  }));
}
