/*
 * Draws one measure as bars in the order of the data, and over them a line with the share reached
 * so far. `buildSeries` works out the shares and keeps them in `percentagesSumArr`, where the
 * tooltip reads them when the reader points at a bar. The line has one point more than there are
 * bars, its start before the first bar, so `rowOf`, the labels and the tooltip treat point 0
 * apart.
 */
import { listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { getColumnName } from '../../core/base/texts';
import { CartesianChart, type Limit } from '../../core/CartesianChart';
import { compilePareto } from '../../core/options/encodings/compilers/pareto';
import { chartSplice } from '../../core/options/labels';
import { placesOfMembers } from '../../core/options/nameColours';
import {
  _normalizeSeriesColorItems,
  _resolveSeriesColorValue,
  findMarkColours,
} from '../../core/options/seriesColours';
import { labelTemplateOf, plainTemplate, templateOf, templateValues } from '../../core/options/templates';
import { resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { labelOfSetting } from '../shared/olderLabels';
import { setShareAxis } from '../shared/shares';
import { colouredBars, linePoints, paretoOption, runningShares } from './option';
import { paretoSchema } from './schema';

/**
 * Used where the theme brings no palette.
 */
const PALETTE = ['#538fe2'];

/** One measure as bars that touch, in the order of the data, and what share of the total has been reached so far. */
export class Pareto extends CartesianChart {
  /** By category. */
  percentagesSumArr: number[] = [];

  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      labelPlace: 'first',
      seriesShow: 0,
      encoding: { compile: compilePareto },
      defaultOption: paretoOption(themeManager.tokens),
      jsonConfig: paretoSchema,
    });
  }

  /** A point of the line stands at the right edge of its bar. */
  override rowOf({ seriesIndex, dataIndex }: Mark): number | undefined {
    if (seriesIndex !== 1) return dataIndex;
    // Point 3 belongs to row 2; point 0 is the start of the line and has no row.
    return dataIndex > 0 ? dataIndex - 1 : undefined;
  }

  override pointText({ value }: PointEvent): unknown {
    const [measure] = this.dataHandler.bindMeasures;
    return measure && this.dataHandler.formatValue(measure, value);
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    // The second value axis is the one for shares; the first keeps the measure.
    setShareAxis(listOf<AxisOption>(this.chartOptions.yAxis)[1]);
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    const { chartOptions, dataHandler, extensions } = this;
    const [measure] = dataHandler.bindMeasures;
    const [bars, line] = listOf<SeriesOption>(chartOptions.series);
    if (!measure) return [];
    // The shares are worked out from the limited values, so the line covers the same bars that are
    // drawn.
    const values = limit(dataHandler.getDataByColumn(measure.uuid));
    const { total, percentages } = runningShares(values);
    this.percentagesSumArr = percentages;
    const [categories, edges] = listOf<AxisOption>(chartOptions.xAxis);
    const names = categories?.data ?? [];
    // The added first entry makes room for the start of the line: two bars have three edges.
    if (edges) edges.data = ['0', ...names];
    // Bars of 6, 3 and 1 end this axis at 10, so the first bar is as high as the line at 60%. A
    // maximum that is already set stays. With a negative value, a minimum of 0 is lifted instead.
    const [left] = listOf<AxisOption>(chartOptions.yAxis);
    // Both axes begin at 0 and end where the bars add up to. Values below zero need room, and others may exceed the total.
    if (left && values.some((value) => Number(value) < 0)) left.min = left.min === 0 ? undefined : left.min;
    else if (left && total > 0) left.max ??= total;

    const palette = themeManager.tokens.colorPalette ?? PALETTE;
    // Places go by name, so a bar keeps its colour when a filter moves it.
    const places = placesOfMembers(this, names.map(String));
    // The colours in `seriesColors` come before those in `barStyle`.
    const chosen = findMarkColours(
      _normalizeSeriesColorItems(extensions.seriesColors ?? extensions.barStyle?.newColor),
      names,
      places,
    );
    const colourAt = (bar: number) => {
      // A name without a place falls back on its position among the bars.
      const place = places.get(String(names[bar])) ?? bar;
      // A chosen colour comes first. The palette starts again at its end: with 8 colours, place 9
      // takes the one at index 1.
      return _resolveSeriesColorValue(chosen[bar], place) ?? palette[place % palette.length];
    };
    return [
      {
        ...bars,
        name: getColumnName(measure),
        data: colouredBars(values, colourAt),
        label: { ...bars?.label, ...labelOfSetting(this.#oldLabel) },
      },
      { ...line, ...this.#lineLook, data: linePoints(percentages, Boolean(categories?.isOrigin)) },
    ];
  }

  /**
   * The base class goes first, because the label of the line and the texts below are set on the
   * series it leaves.
   */
  override _transData(): void {
    super._transData();
    const [, line] = listOf<SeriesOption>(this.chartOptions.series);
    // No label at the start of the line, nor where it has reached 100; between them, 62.5 reads
    // 62.5%.
    if (line?.label) {
      const formatter = ({ dataIndex, value }: PointEvent) =>
        dataIndex === 0 || Number(value) >= 100 ? '' : `${value}%`;
      line.label = { ...line.label, formatter };
    }
    const template = labelTemplateOf(this.#oldLabel.labelFormatter);
    if (template) {
      const text = plainTemplate(template);
      chartSplice(templateValues(text, this.dataHandler), text, this);
    }
    this.#setTooltip();
  }

  /** Older records keep the labels of the bars by themselves. */
  get #oldLabel(): PlainRecord {
    const { bar_lbl } = this.extensions;
    return recordOf(bar_lbl);
  }

  /**
   * Without a colour of its own the line is resolved as automatic. If that gives none, no colour
   * is set, and the line keeps its default look.
   */
  get #lineLook(): SeriesOption {
    const { lineStyle } = this.extensions;
    const { smooth, color } = recordOf(lineStyle);
    const { mode, tokens } = themeManager;
    const colour = resolveColor(color ?? { mode: 'auto' }, mode, tokens.textColorSecondary);
    return { smooth: Boolean(smooth), ...(colour && { lineStyle: { color: colour }, itemStyle: { color: colour } }) };
  }

  #setTooltip(): void {
    const { chartConfig, chartOptions, dataHandler } = this;
    // A template by the author takes the place of this tooltip.
    if (templateOf(chartConfig.tooltip?.formatterContent)) return;
    const formatter = (hovered: PointEvent | PointEvent[]) => {
      // What is hovered may be one mark or a list; in a list the bar comes first, as in
      // `buildSeries`.
      const [bar, point] = listOf(hovered);
      const dimension = dataHandler.renderIndexs.at(-1);
      if (!bar || !dimension) return '';
      const name = escapeHtml(bar.name);
      const head = `${escapeHtml(getColumnName(dimension))}<br>${bar.marker ?? ''}${name}：`;
      // Shares are kept by category, so the index of the bar fits without a shift: for bars 6, 3
      // and 1, the second finds 90.
      const share = this.percentagesSumArr[bar.dataIndex];
      // The second line is left out at the start of the line, or when there is no point or share.
      const reached = point && point.dataIndex !== 0 && share !== undefined;
      return `${head}${escapeHtml(this.pointText(bar))}${reached ? `<br>${point.marker ?? ''}${name}：${share}%` : ''}`;
    };
    chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
  }
}
