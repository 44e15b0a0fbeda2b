/*
 * Draws one chart as a set of small panels, each with its own pair of axes and its own series.
 * `nameCategories` splits the rows and keeps the result in `partitionData`, which series, tooltip
 * and layout read, so it has to run before them. `render`, and a `resize` that changes the
 * drawing, call `#layOut`, which writes places, names and titles into `chartOptions`. As it can
 * run repeatedly over the same options, it keeps the author's wishes apart from what an earlier
 * run wrote. Subclasses supply the mark and the axes of a panel, and can turn the direction of the
 * values.
 */
import { listOf, mergeRecords, type PlainRecord } from '../../../kernel/records';
import type { AxisOption, ChartOption, LegendOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import { listen } from '../../../widgets/base/events';
import type { BoundField } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { axisFormatter } from '../../core/options/adHocFormatters';
import { setAxisLabelLen } from '../../core/options/axes';
import { lengthOf, shorten } from '../../core/options/categoryLabels';
import { isAtBottom } from '../../core/options/legend';
import { sharedLook } from '../../core/options/series';
import { templateOf } from '../../core/options/templates';
import { extentOf } from '../../core/options/valueColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { makeVerticalHierarchySeries } from './hierarchy';
import { placePanels } from './panelPlaces';
import { buildPartitionPanelTitles, getPartitionSourceValues, resolveAxisNameGap, verticalAxisName } from './panels';
import { type PartitionData, partitionRows } from './partition';

/**
 * Zero isn't empty: it still gets its line in the tooltip.
 */
const isEmpty = (value: unknown) => value === null || value === undefined || value === '' || value === '-';

/**
 * Tells the series of panels from others, which have no such index.
 */
const isPosition = (value: unknown): value is number => Number.isInteger(value);

/** What a legend, or a slider, takes of the height. */
const LEGEND = 36;
const SLIDER = 44;
/**
 * A rough width for one unit of `lengthOf`, used to judge whether the last category name fits.
 */
const LETTER = 12;
/** What the name of a value axis takes, letter under letter. */
const AXIS_NAME = 16;

/**
 * One chart in many panels, which share their categories and the pointer. Fields with the role "partition" say what the
 * panels stand for; without them each measure has its own.
 */
export abstract class PanelChart extends CartesianChart {
  /**
   * Null until `nameCategories` has run; the places that read it with `!` count on that order.
   */
  partitionData: PartitionData | null = null;
  /**
   * Set together with `partitionData`, so that the tooltip's field names match its values.
   */
  #fields: Record<'dimensions' | 'partitions', BoundField[]> = { dimensions: [], partitions: [] };
  /** What the author calls the value axes. */
  #ownNames: unknown[] = [];
  /** Where the pointer is, in the drawing. */
  #pointer: [x: number, y: number] | null = null;
  /**
   * Removes the pointer listeners. While it is set, `render` adds no second pair.
   */
  #stopsFollowing: (() => void) | null = null;

  /** How the marks of the series are drawn. */
  protected abstract get mark(): SeriesOption;
  /** The axes of one panel, before what the author says of them. */
  protected abstract axesOf(panel: number, categories: readonly unknown[]): Record<'xAxis' | 'yAxis', AxisOption>;

  /** Whether the values run to the right. */
  protected get isLevel(): boolean {
    // By default the categories lie along the x axis. A subclass that returns true swaps the roles
    // of the two axes throughout.
    return false;
  }

  /** Those of one axis hold for all panels. */
  get axisSettings() {
    const { xAxis, yAxis } = this.chartConfig;
    // A panel without settings of its own takes those of the first axis, or an empty record if
    // there are none. Before the rows are split, the author's list is given as it is.
    const forPanels = (axes: unknown) => {
      const own = listOf(axes as AxisOption[]);
      return this.partitionData?.panels.map((_, panel) => own[panel] ?? own[0] ?? {}) ?? own;
    };
    return { xAxis: forPanels(xAxis), yAxis: forPanels(yAxis) };
  }

  /**
   * `dataIndex` is a place within the panel, not a row of the data: `rowsOf` leads from one to the
   * other. The result is undefined for a series without a panel and for a place without a row.
   */
  override rowOf({ seriesIndex = 0, dataIndex }: Mark): number | undefined {
    const panel = listOf<SeriesOption>(this.chartOptions.series)[seriesIndex]?.partitionPanelIndex;
    return isPosition(panel) ? this.partitionData?.rowsOf[panel]?.[dataIndex] : undefined;
  }

  override pointText({ seriesIndex = 0, value }: PointEvent): unknown {
    const measure = this.#measureOf(listOf<SeriesOption>(this.chartOptions.series)[seriesIndex]);
    return measure ? this.dataHandler.formatValue(measure, value) : value;
  }

  #measureOf(series: SeriesOption | undefined): BoundField | undefined {
    // A series without a measure index becomes -1, which finds nothing, so `pointText` returns the
    // value unformatted.
    return this.dataHandler.bindMeasures[Number(series?.partitionMeasureIndex ?? -1)];
  }

  protected override nameCategories(limit: Limit): void {
    const { chartOptions, dataHandler } = this;
    const isPartition = ({ role }: BoundField) => role === 'partition';
    const partitions = dataHandler.renderIndexs.filter(isPartition);
    const dimensions = dataHandler.renderIndexs.filter((field) => !isPartition(field));
    this.#fields = { dimensions, partitions };
    // `partitionRows` gets the shown texts alone, so different values that are formatted alike
    // can't be told apart there.
    const shown = (field: BoundField) =>
      getPartitionSourceValues(this, field).map((value) => dataHandler.formatValue(field, value) ?? '');
    this.partitionData = partitionRows({
      partitions: partitions.map(shown),
      dimensions: dimensions.map(shown),
      measureCount: dataHandler.bindMeasures.length,
      limit,
    });
    const { categories, panels } = this.partitionData;
    const own = { xAxis: listOf<AxisOption>(chartOptions.xAxis), yAxis: listOf<AxisOption>(chartOptions.yAxis) };
    const axes = panels.map((_, panel) => this.axesOf(panel, categories));
    for (const key of ['xAxis', 'yAxis'] as const) {
      chartOptions[key] = axes.map((axis, panel) => {
        // The `data` of the axis settings is left out, so that it can't compete with the
        // categories from `axesOf`. `gridIndex` is written last, so that no setting ties the axis
        // to another panel.
        const { data: _data, ...settings } = own[key][panel] ?? own[key][0] ?? {};
        return { ...(mergeRecords(axis[key], settings) as AxisOption), gridIndex: panel };
      });
    }
    // Taken before `#layOut` writes panel titles into `name`: a later layout could no longer tell
    // them from the author's own names.
    this.#ownNames = this.#axes(chartOptions)[1].map(({ name }) => name);
    this.#writeNames();
    // The places follow when the chart is drawn.
    chartOptions.grid = panels.map(() => ({ outerBoundsMode: 'none' }));
    // Links the category axes, so that pointing at a category in one panel points at it in all of
    // them.
    chartOptions.axisPointer = { link: [{ [this.isLevel ? 'yAxisIndex' : 'xAxisIndex']: 'all' }] };
  }

  /** Names in the length that the author allows, and values as their measure is written. */
  #writeNames(): void {
    const { chartOptions, dataHandler } = this;
    const [names, values] = this.isLevel ? (['yAxis', 'xAxis'] as const) : (['xAxis', 'yAxis'] as const);
    const config = this.#fields.dimensions.at(-1);
    for (const axis of listOf<AxisOption>(chartOptions[names])) {
      const { labelLength } = axis;
      // The negated test also skips a missing or unreadable length, since a comparison with NaN is
      // false.
      if (!(Number(labelLength) > 0)) continue;
      const formatter = (name: unknown) => setAxisLabelLen({ labelLength, value: String(name ?? ''), config });
      axis.axisLabel = { ...axis.axisLabel, formatter };
    }
    listOf<AxisOption>(chartOptions[values]).forEach((axis, panel) => {
      // A panel without a `measureIndex` shows all measures on one value axis, which then takes
      // the format of the first.
      const measure = dataHandler.bindMeasures[this.partitionData!.panels[panel]!.measureIndex ?? 0];
      const own = axis.axisLabel?.formatter;
      // The formatter already on the axis goes before the format of the measure.
      const formatter = own ?? (measure?.format && axisFormatter(this, measure, [values, panel]));
      axis.axisLabel = { ...axis.axisLabel, ...(formatter ? { formatter } : {}) };
    });
  }

  protected buildSeries(): SeriesOption[] {
    const { chartOptions, dataHandler, partitionData } = this;
    const template = sharedLook(listOf(chartOptions.series)[0]);
    return partitionData!.panels.flatMap(({ measureIndex, partitionValues }, panel) =>
      dataHandler.bindMeasures.flatMap((measure, position) => {
        // A panel with a `measureIndex` shows that measure alone, others show them all: two
        // partition panels with three measures give six series, three panels of one measure each
        // give three.
        if (measureIndex !== undefined && measureIndex !== position) return [];
        const values = getPartitionSourceValues(this, measure);
        const name = getColumnName(measure);
        // The indexes travel with the series, so that a bare `seriesIndex` from the library leads
        // back to panel and measure. A place without a row becomes null rather than being dropped,
        // or later values would move to the wrong category.
        return {
          ...template,
          ...this.mark,
          name,
          xAxisIndex: panel,
          yAxisIndex: panel,
          partitionPanelIndex: panel,
          partitionMeasureIndex: position,
          partitionMeasureName: name,
          partitionValues,
          data: partitionData!.rowsOf[panel]!.map((row) => (row === undefined ? null : (values[row] ?? null))),
        };
      }),
    );
  }

  override _transData(): void {
    // The parent goes first, as the tooltip is set only once the rows have been split.
    super._transData();
    if (this.partitionData) this.#setTooltip();
  }

  /** The values of the panel under the pointer. */
  #setTooltip(): void {
    const { chartConfig, chartOptions } = this;
    // With a template from the author, the tooltip stays as it is.
    if (templateOf(chartConfig.tooltip?.formatterContent)) return;
    const { t } = chartshow;
    const formatter = (hovered: PointEvent | PointEvent[]) => {
      const all = listOf<SeriesOption>(chartOptions.series);
      const points = listOf(hovered).filter(({ seriesIndex = -1 }) =>
        isPosition(all[seriesIndex]?.partitionMeasureIndex),
      );
      const panelOf = ({ seriesIndex = 0 }: PointEvent) => all[seriesIndex]!.partitionPanelIndex as number;
      // The panel under the pointer decides. Where there is none, the panel of the first point
      // stands in for it, and without any point the text is empty.
      const panel = this.#panelUnderPointer() ?? (points[0] && panelOf(points[0]));
      const own = points.filter((point) => panelOf(point) === panel);
      const [first] = own;
      if (!first || panel === undefined) return '';
      const { dimensionRows, panels } = this.partitionData!;
      // A field without a name gets the fallback word and its place counted from 1.
      const describe = (fields: readonly BoundField[], values: readonly unknown[], fallback: string) =>
        fields.map(
          (field, place) =>
            `${escapeHtml(getColumnName(field) || `${fallback} ${place + 1}`)}: ${escapeHtml(values[place])}`,
        );
      // The lines are joined as markup, so names and values are escaped, while `marker` is put in
      // as the markup that the library supplies.
      const lines = own
        .filter(({ value }) => !isEmpty(value))
        .map((point) => `${point.marker ?? ''}${escapeHtml(point.seriesName)}: ${escapeHtml(this.pointText(point))}`);
      return [
        ...describe(this.#fields.dimensions, dimensionRows[first.dataIndex] ?? [], t('weidu')),
        ...describe(this.#fields.partitions, panels[panel]!.partitionValues, t('fenqu')),
        ...lines,
      ].join('<br>');
    };
    chartOptions.tooltip = { ...chartOptions.tooltip, trigger: 'axis', formatter };
  }

  #panelUnderPointer(): number | undefined {
    const { drawing, partitionData } = this;
    const pointer = this.#pointer;
    if (!drawing || !pointer) return undefined;
    const found = partitionData?.panels.findIndex((_, gridIndex) => drawing.containPixel({ gridIndex }, pointer));
    // Between the panels `findIndex` gives -1. It becomes undefined, so that `??` in the tooltip
    // goes on to the first point.
    return found === undefined || found < 0 ? undefined : found;
  }

  /** The drawing library tells what is pointed at in all panels, not in which the pointer is. */
  #followPointer(): void {
    const { el } = this.controlEl;
    const follow = ({ clientX, clientY }: MouseEvent) => {
      const { left, top, width } = el.getBoundingClientRect();
      // On a scaled page the box is measured after scaling, `offsetWidth` before it. A box of 400
      // for an offset width of 800 gives 0.5, so a pointer 100 from the edge is at 200 in the
      // drawing. Without a usable width the scale is 1.
      const scale = width / el.offsetWidth || 1;
      this.#pointer = [(clientX - left) / scale, (clientY - top) / scale];
    };
    // The capture phase notes the position before listeners on inner elements hear of the move, so
    // a tooltip that they make finds the present one.
    const releases = [
      listen(el, 'mousemove', follow as never, { capture: true }),
      listen(el, 'mouseleave', () => {
        this.#pointer = null;
      }),
    ];
    this.#stopsFollowing = () => {
      for (const release of releases) release();
    };
  }

  override render(): void {
    if (!this.#stopsFollowing) this.#followPointer();
    // Has to come before the parent draws: until then the grids have no places.
    this.#layOut();
    super.render();
  }

  override resize(): void {
    const { drawing } = this;
    // Joined to text, since two arrays with the same numbers wouldn't be equal. An unchanged size
    // needs no new layout.
    const before = drawing && [drawing.getWidth(), drawing.getHeight()].join();
    super.resize();
    if (!drawing || before === [drawing.getWidth(), drawing.getHeight()].join()) return;
    // Before the rows are there, the axes lie in no panel.
    if (!this.partitionData?.panels.length) return;
    // The option then replaces the old one as a whole, so that titles or labels that the new
    // layout lacks don't stay behind.
    this.#layOut();
    // The marks stand where they are: nothing grows anew.
    drawing.setOption({ ...this.chartOptions, animation: false }, true);
  }

  override destroy(): void {
    this.#stopsFollowing?.();
    super.destroy();
  }

  /** Places the panels, their titles and the outer dimensions for the size that the chart has now. */
  #layOut(): void {
    const { chartOptions, partitionData } = this;
    if (!partitionData || partitionData.panels.length === 0) return;
    const { panels, categories, hierarchyLevels } = partitionData;
    const [names, values] = this.#axes(chartOptions);
    const legends = listOf<LegendOption>(chartOptions.legend).filter(({ show }) => show !== false);
    const measures = this.dataHandler.bindMeasures;
    const isSplit = this.#fields.partitions.length > 0;
    // Partition panels are titled by their label, others by the measure that they show.
    const titles = panels.map(({ partitionLabel, measureIndex }) =>
      isSplit ? partitionLabel : getColumnName(measures[measureIndex ?? 0]!),
    );
    const valueExtent = this.#valueExtent(values);
    // What the author says: an earlier layout has hidden the names of some panels.
    const settings = listOf<AxisOption>(this.chartConfig[this.isLevel ? 'xAxis' : 'yAxis']);
    // `showsNames` holds what counted before the first layout, which overwrites `axisLabel.show`.
    // Without it, names hidden in a small chart would stay hidden after it grows.
    const showsNames = names.map(({ showsNames: shows, axisLabel }) => (shows ?? axisLabel?.show) !== false);
    // The axis name has to clear the widest label: a gap of 30 beside labels of 48 becomes 48.
    const nameGaps = values.map(({ nameGap }) => Math.max(resolveAxisNameGap(nameGap), valueExtent));
    // A single value axis named by the author is enough to reserve `AXIS_NAME` beyond the widest
    // gap. Legend and sliders are taken off the edges, so that the panels keep clear of them: a
    // legend at the bottom with a slider takes 36 + 44 = 80.
    const places = placePanels({
      titles,
      isSplit,
      isLevel: this.isLevel,
      size: this.size,
      categories,
      axisLabel: { ...names[0]?.axisLabel, show: showsNames[0] },
      valueExtent: this.#ownNames.some(Boolean) ? Math.max(...nameGaps) + AXIS_NAME : valueExtent,
      levels: this.isLevel ? 0 : hierarchyLevels.length,
      top: legends.some((legend) => !isAtBottom(legend)) ? LEGEND : 12,
      bottom: (legends.some(isAtBottom) ? LEGEND : 4) + (this.dataZoom.length > 0 ? SLIDER : 0),
      right: this.dataZoom.length > 0 ? SLIDER : 16,
    });
    chartOptions.grid = places.grids;
    this.#spanSliders(places.grids);
    // The last name along a level axis may stick out of the drawing.
    const lastName = lengthOf(String(categories.at(-1) ?? '')) * LETTER;
    // With a boundary gap the last name has the band of its category and two letters more: 300 for
    // 10 categories gives 30 + 24 = 54, so a name of 60 is aligned to the right. Without a gap
    // there is no such room. The explicit null undoes a 'right' from an earlier layout.
    const alignLast = ({ boundaryGap }: AxisOption, panel: number) => {
      const { left, right = 0, width = this.size.width - Number(left) - Number(right) } = places.grids[panel]!;
      const room = boundaryGap ? Number(width) / categories.length + 2 * LETTER : 0;
      return lastName > room ? 'right' : null;
    };
    names.forEach((axis, panel) => {
      // Both the wish of the author and the layout have to allow the names of a panel; the ticks
      // go with them.
      const show = showsNames[panel]! && places.showsNames(panel);
      Object.assign(axis, {
        showsNames: showsNames[panel],
        axisLabel: { ...axis.axisLabel, show, ...(!this.isLevel && { alignMaxLabel: alignLast(axis, panel) }) },
        axisTick: { show },
      });
    });
    values.forEach((axis, panel) => {
      const { height = 0, width = 0 } = places.grids[panel]!;
      const length = Number(this.isLevel ? width : height);
      const own = this.isLevel ? '' : this.#ownNames[panel];
      const title = String(own || (places.hasAxisNames ? titles[panel] : '') || '');
      // A letter set below another takes about 14, so a height of 140 holds 10 of them.
      const lines = length / 14;
      // Of a long word, two letters below each other say nothing.
      const isTurned = title.length > lines && lengthOf(title) < title.length;
      // A turned title is shortened to the same number, while one that stands upright is left to
      // `verticalAxisName`.
      const name = isTurned ? shorten(title, lines) : verticalAxisName(title, lines);
      // Without a number from the author there is one step for every 28, kept between 1 and 5: 100
      // gives 3, 20 gives 1 and 300 gives 5. An empty name is left out with its position and gap.
      Object.assign(axis, {
        splitNumber:
          Number((settings[panel] ?? settings[0])?.splitNumber) || Math.max(1, Math.min(5, Math.floor(length / 28))),
        ...(name && {
          name,
          nameLocation: 'middle',
          nameRotate: isTurned ? 90 : 0,
          nameGap: nameGaps[panel],
        }),
      });
    });
    const { chartTextColor, textColorPrimary } = themeManager.tokens;
    const textStyle = { color: chartTextColor || textColorPrimary };
    const besides = buildPartitionPanelTitles({ panels, grids: places.grids, show: places.hasTitleColumn, textStyle });
    chartOptions.graphic = [...besides, ...places.titlesAbove(textStyle)];
    // Labels that an earlier layout added go first, or each resize would add another set. The new
    // ones are put behind the panels' series, whose indexes therefore stay the same.
    const series = listOf<SeriesOption>(chartOptions.series).filter((one) => !one.partitionHierarchySeries);
    const labels = places.hierarchies.map((place) => makeVerticalHierarchySeries({ hierarchyLevels, ...place }));
    chartOptions.series = hierarchyLevels.length > 0 && !this.isLevel ? [...series, ...labels] : series;
  }

  /** What the labels of the value axes take beside them, about. */
  #valueExtent(axes: readonly AxisOption[]): number {
    const series = listOf<SeriesOption>(this.chartOptions.series);
    // Estimates the labels from the lowest and the highest value of a panel, rounded to two
    // digits: 1234 is measured as '1,200' unless a formatter writes it. An axis with hidden labels
    // takes nothing.
    const widths = axes.map(({ axisLabel }, panel) => {
      if (axisLabel?.show === false) return 0;
      const own = series.filter(({ partitionPanelIndex }) => partitionPanelIndex === panel);
      const extent = extentOf(own.flatMap(({ data = [] }) => data));
      const { formatter } = axisLabel ?? {};
      const texts = Object.values(extent ?? {}).map((value) => {
        // The library labels round numbers.
        const label = Number(Number(value).toPrecision(2));
        return typeof formatter === 'function' ? String(formatter(label as never)) : label.toLocaleString('en-US');
      });
      // The 0 covers a panel without numbers, as `Math.max` of nothing is -Infinity.
      const letters = Math.max(0, ...texts.map((text) => lengthOf(text)));
      return letters * (Number(axisLabel?.fontSize) || 12) + 12;
    });
    return Math.max(0, ...widths);
  }

  /** A slider moves all panels, and is as long as they are together. */
  #spanSliders(grids: readonly PlainRecord[]): void {
    const { width } = this.size;
    // A grid gives either its width or its distance from the right edge: in a chart of 600, a
    // `right` of 16 ends at 584.
    const boxes = grids.map(({ left, top, right, width: own, height: tall }) => {
      const [x, y] = [Number(left), Number(top)];
      return { x, y, end: own === undefined ? width - Number(right) : x + Number(own), foot: y + Number(tall) };
    });
    const [x, y] = [Math.min(...boxes.map((box) => box.x)), Math.min(...boxes.map((box) => box.y))];
    for (const slider of this.dataZoom) {
      // A slider with an `xAxisIndex` lies along the panels and gets their joint width: from 40 to
      // 584 it is 544 long. Others get the joint height.
      if ('xAxisIndex' in slider)
        Object.assign(slider, { left: x, width: Math.max(...boxes.map(({ end }) => end)) - x });
      else Object.assign(slider, { top: y, height: Math.max(...boxes.map(({ foot }) => foot)) - y });
    }
  }

  /**
   * Gives the category axes first whatever the direction, so that callers needn't ask which way
   * the values run.
   */
  #axes({ xAxis, yAxis }: ChartOption): [names: AxisOption[], values: AxisOption[]] {
    const [across, up] = [listOf<AxisOption>(xAxis), listOf<AxisOption>(yAxis)];
    return this.isLevel ? [up, across] : [across, up];
  }
}
