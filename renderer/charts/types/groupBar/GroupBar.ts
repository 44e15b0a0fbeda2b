/*
 * Turns rows into bars by group and member, or by measure in the mode `merge`, where the base
 * class does most of the work. `nameCategories` has to run first, since it sorts the rows into
 * groups. `buildSeries` makes layers of these and a series of each layer, and `_transData` then
 * settles grounds, widths and tooltips. The private fields carry the result of one step to the
 * next, and `rowOf` uses the layers to find the row of a mark.
 */
import { sumOf } from '../../../kernel/numbers';
import { isGiven, isRecord, listOf, mergeRecords, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { Mark } from '../../core/base/mark';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { setCategories } from '../../core/options/axes';
import { barCorners, parseRadiusConfig } from '../../core/options/corners';
import { compilePercentSeries } from '../../core/options/encodings/compilers/percentSeries';
import { createSeriesData, sharedLook } from '../../core/options/series';
import { resolveAdaptiveColors, resolveColor } from '../../core/theme/resolveColor';
import { drawnGroups, type Groups, NO_GROUPS } from '../shared/groups';
import { setGroupTooltip } from '../shared/groupTooltip';
import { crowdedAmong } from '../shared/largest';
import { oldLabelOf } from '../shared/olderLabels';
import { setShareAxis, setShareTooltip, sharesOf, shareText, shownMeasure } from '../shared/shares';
import { besideLayers, type Layer, placeBeside, stackedLayers } from './layers';
import { groupBarOption, type StackMode } from './option';
import { groupBarSchema } from './schema';
import { applyStackGroups } from './stackGroups';

/**
 * Settings that go from `chartStyle` to each series as they are.
 */
const GAPS = ['barGap', 'barCategoryGap', 'barMinWidth', 'barMaxWidth', 'barMinHeight'];

/**
 * One measure over two dimensions: the members of each group beside each other, on top of each other, or as shares of
 * their total. Or several measures over one dimension, in stacks that the author makes.
 */
export class GroupBar extends CartesianChart {
  /**
   * Set from outside this class. `declare` creates no field, so that value isn't overwritten with
   * undefined. An empty mode means bars beside each other.
   */
  declare _stackMode: StackMode;
  #groups: Groups = NO_GROUPS;
  /**
   * A layer has the same index as its series, on which `rowOf` relies.
   */
  #layers: Layer[] = [];
  /** The rows of each group that no layer has. */
  #others: number[][] = [];

  definition(): void {
    const mode = this._stackMode;
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      defaultOption: groupBarOption(mode),
      jsonConfig: () => groupBarSchema(mode),
      ...(mode !== 'merge' && { seriesShow: 'member' }),
      ...(mode === 'percent' && { encoding: { compile: compilePercentSeries } }),
    });
  }

  /**
   * The first column holds the groups and is left out.
   */
  protected override get crowded(): string[] {
    return crowdedAmong(this, this.dataHandler.renderIndexs.slice(1));
  }

  /**
   * Points follow the groups, not the rows, so the layer tells the row. The result is undefined
   * where a group lacks the member, and for the sums of `#restOf`, which have no layer.
   */
  override rowOf(mark: Mark): number | undefined {
    if (this._stackMode === 'merge') return super.rowOf(mark);
    return this.#layers[mark.seriesIndex ?? 0]?.rows[mark.dataIndex];
  }

  /**
   * In shares, the value of the measure gets a second line with its percentage. A point without
   * text gets no share either.
   */
  override pointText(point: PointEvent): string {
    const text = shownMeasure(point, this) ?? '';
    return this._stackMode === 'percent' && text ? `${text}\n${shareText(point.value)}` : text;
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    if (this._stackMode === 'percent') setShareAxis(this.chartOptions.yAxis);
  }

  protected override nameCategories(limit: Limit): void {
    if (this._stackMode === 'merge') {
      super.nameCategories(limit);
      return;
    }
    const { chartOptions, dataHandler } = this;
    const [outer, inner] = dataHandler.renderIndexs;
    if (!outer || !inner) return;
    const { groups, others } = drawnGroups(this, !this._stackMode);
    // The same limit cuts categories, rows and others, so that one index means one group in all
    // three. It counts groups, and so never cuts through one.
    this.#groups = { ...groups, categories: limit(groups.categories), rowsOf: limit(groups.rowsOf) as number[][] };
    this.#others = limit(others) as number[][];
    // Only the axis gets formatted names; `#groups` keeps the raw categories.
    const names = this.#groups.categories.map((category) => dataHandler.formatValue(outer, category));
    setCategories(chartOptions, names);
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataConfig, dataHandler, extensions } = this;
    if (this._stackMode === 'merge') {
      const series = createSeriesData(dataConfig, chartOptions, dataHandler, null, limit);
      applyStackGroups(extensions, series, dataHandler.bindMeasures);
      return series;
    }
    const inner = dataHandler.renderIndexs[1];
    const [measure] = dataHandler.bindMeasures;
    if (!inner || !measure) return [];
    // An author can switch stacking off in the style, and the members then stand beside each
    // other.
    const isStacked = Boolean(this._stackMode) && this.#style.stack !== false;
    this.#layers = isStacked ? stackedLayers(this.#groups) : besideLayers(this.#groups);
    // Needs the new layers, whose axis numbers tell how many axes there must be.
    if (!isStacked) this.#layAxes();
    // The number of members comes from the data, so the first series of the option lends its look
    // to all of them.
    const template = sharedLook(listOf(chartOptions.series)[0]);
    const values = dataHandler.getDataByColumn(measure.uuid);
    // Later spreads win: the placement over the template, and the settings of the panel over both.
    // A missing row is compared with undefined, because 0 is a row too.
    const series: SeriesOption[] = this.#layers.map(({ member, rows, beside }) => ({
      ...template,
      type: 'bar',
      name: String(dataHandler.formatValue(inner, member) ?? ''),
      data: rows.map((row) => (row === undefined ? null : (values[row] ?? null))),
      ...(beside ? placeBeside(beside, this.#groups, this.#style) : { stack: 'total' }),
      ...this.#oldLook,
    }));
    // Behind the layers, so that their indexes still match, and before `sharesOf`, so that the
    // totals include these sums.
    if (isStacked) series.push(...this.#restOf(values).map((data) => ({ ...template, ...this.#oldLook, ...data })));
    return this._stackMode === 'percent' ? sharesOf(series) : series;
  }

  /** Stacks are as high as all their members: those without a layer share one, and another one below zero. */
  #restOf(values: readonly unknown[]): SeriesOption[] {
    // The drawing library stacks values above and below zero apart, so they are summed apart: 5,
    // -2 and 3 give 8 and -2. What isn't a number counts as 0, and a sum of 0 becomes null.
    const sums = [Math.max, Math.min].map((side) =>
      this.#others.map((rows) => sumOf(rows.map((row) => side(0, Number(values[row]) || 0))) || null),
    );
    // A side that is empty in every group makes no series.
    return sums
      .filter((data) => data.some(Boolean))
      .map((data) => ({ type: 'bar', name: chartshow.t('qita'), data, stack: 'total' }));
  }

  override _transData(): void {
    super._transData();
    if (this._stackMode === 'merge') {
      this.#sizeStacks();
      return;
    }
    this.#layGrounds();
    if (this._stackMode === 'percent') setShareTooltip(this);
    else setGroupTooltip(this, { fromTop: this._stackMode === 'stack' });
  }

  /** Groups of each size have an axis: the ground of the largest ones is that of all. */
  #layGrounds(): void {
    // The highest place occurs in the largest groups. With groups of one and three it is 2, and
    // the axis of that layer keeps its grounds. Stacks have no places, so axis 0 is taken.
    const places = this.#layers.map(({ beside }) => beside?.place ?? 0);
    const largest = this.#layers[places.indexOf(Math.max(...places))]?.beside?.axis;
    for (const series of listOf<SeriesOption>(this.chartOptions.series))
      if (series.showBackground) series.showBackground = (series.xAxisIndex ?? 0) === (largest ?? 0);
  }

  /** Stacks of measures have their width in pixels, while other bars have it in percent of a category. */
  #sizeStacks(): void {
    // `fixedWidth` decides which of the two settings holds the width.
    const { barWidth, customBarWidth, fixedWidth } = this.extensions.barStyle ?? {};
    const width = fixedWidth ? customBarWidth : barWidth;
    if (!isGiven(width)) return;
    for (const series of listOf<SeriesOption>(this.chartOptions.series)) series.barWidth = Number(width);
  }

  get #style(): Record<string, unknown> {
    const { chartStyle } = this.extensions;
    return recordOf(chartStyle);
  }

  /** What the panel keeps among other settings by now. */
  get #oldLook(): SeriesOption {
    const { barBackground, seriesLabels } = this.extensions;
    const { itemStyle } = this.#style;
    const { customRadius, borderRadius } = recordOf(itemStyle);
    const own = isGiven(borderRadius) ? parseRadiusConfig(borderRadius) : undefined;
    // `customRadius` goes before `borderRadius`. With neither, the corners of the template stay.
    const radius = isGiven(customRadius) ? (barCorners(customRadius, false) ?? 0) : own;
    // A gap of 0 is a setting too, so only empty, null and undefined are left out.
    const given = GAPS.filter((key) => !['', null, undefined].includes(this.#style[key] as string));
    return {
      // The theme keeps bars slim until an author says how wide they are.
      ...(given.includes('barCategoryGap') && { barMaxWidth: '100%' }),
      ...Object.fromEntries(given.map((key) => [key, this.#style[key]])),
      ...(isRecord(barBackground) && {
        showBackground: Boolean(barBackground.showBackground),
        backgroundStyle: { color: resolveColor(barBackground.backgroundColor) || undefined },
      }),
      ...(radius !== undefined && { itemStyle: { borderRadius: radius as number[] } }),
      label: oldLabelOf(seriesLabels),
    };
  }

  /** One axis for the groups of each size; the first one alone is seen, with lines between the groups if there are any. */
  #layAxes(): void {
    const { chartOptions, extensions } = this;
    const [first = {}] = listOf<AxisOption>(chartOptions.xAxis);
    // The hidden axes share this list, so the categories must have been named before.
    const { data } = first;
    const { splitLine } = recordOf(extensions.group);
    if (isRecord(splitLine)) first.splitLine = mergeRecords(first.splitLine ?? {}, splitLine);
    resolveAdaptiveColors(first.splitLine);
    // Axes count from 0, so the highest number is also how many must be added: groups of one and
    // three bars give 1. Each layer has `beside` here, as this runs for bars beside each other.
    const count = Math.max(0, ...this.#layers.map(({ beside }) => beside!.axis));
    const hidden = Array.from({ length: count }, () => ({
      type: 'category',
      data,
      show: false,
      inverse: first.inverse,
      position: 'bottom',
      axisPointer: { type: 'none' },
    }));
    // When all groups share one axis, the option keeps the axis it has.
    if (count > 0) chartOptions.xAxis = [first, ...hidden];
  }
}
