/*
 * Draws two measures as bars that grow away from a column of names in the middle. The settings are
 * first spread over three pairs of axes, then the base class applies them, and only then are the
 * panels placed and the middle labels written, since both steps work on the finished chartOptions.
 * Bar styling comes separately, after the base class has built the series.
 */
import { isRecord, listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { setAxisLabelLen } from '../../core/options/axes';
import { shorten } from '../../core/options/categoryLabels';
import { compileBidirectional } from '../../core/options/encodings/compilers/bidirectional';
import { flattenTextStyle } from '../../core/options/merge';
import { resolveAdaptiveColors } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { MirroredChart } from '../shared/MirroredChart';
import { migrateBidirectionalExtensions } from '../shared/migrations';
import { oldLabelOf } from '../shared/olderLabels';
import { applyBidirectionalLayout, applyBidirectionalSeriesStyle, bidirectionalOption, roomForNames } from './option';
import { bidirectionalSchema } from './schema';

/** Two measures to both sides of the names. */
export class Bidirectional extends MirroredChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      categoryAxis: 'yAxis',
      encoding: { compile: compileBidirectional },
      defaultOption: bidirectionalOption(themeManager.tokens),
      jsonConfig: bidirectionalSchema,
    });
  }

  override _upgrade(chartConfig: ChartConfig): void {
    // The migration gets the extensions object itself, so one has to exist even for a chart saved
    // without it.
    chartConfig.extensions ??= {};
    migrateBidirectionalExtensions(chartConfig.extensions, chartConfig);
  }

  protected override get hasLabelsOutside(): boolean {
    const { labelStyle, seriesLabels } = this.extensions;
    // Settings in labelStyle win over the older seriesLabels, and a missing position counts as
    // left, which is outside.
    const { show, position = 'left' } = { ...oldLabelOf(seriesLabels), ...labelStyle };
    return Boolean(show) && !String(position).startsWith('inside');
  }

  get #style(): PlainRecord {
    const { chartStyle } = this.extensions;
    return recordOf(chartStyle);
  }

  /** The settings of the value axis hold for both sides, those of the category axis for the names in the middle. */
  get axisSettings() {
    const { xAxis, yAxis } = this.chartConfig;
    const [values = {}] = listOf<AxisOption>(xAxis);
    // The names take the settings of the second y axis if there is one, else of the first.
    // Rotation and text style are added only when set, so that absent ones do not blank out what
    // the axis has.
    const names = listOf<AxisOption>(yAxis);
    const { rotate, textStyle } = recordOf(this.extensions.yAxisLabel);
    const own = { ...(rotate !== undefined && { rotate }), ...(isRecord(textStyle) && { textStyle }) };
    return {
      xAxis: [values, {}, values],
      yAxis: [{}, mergeRecords(names[1] ?? names[0] ?? {}, { axisLabel: own }), {}],
    };
  }

  /**
   * The grid of the config is dropped here because the panels get their places from chartStyle.
   */
  override _transOption({ grid: _, ...chartConfig }: ChartConfig): void {
    super._transOption({ ...chartConfig, ...this.axisSettings });
    const { chartOptions } = this;
    applyBidirectionalLayout(chartOptions, this.#style);
    const { inverse } = isRecord(this.#style.yAxis) ? this.#style.yAxis : {};
    for (const axis of listOf<AxisOption>(chartOptions.yAxis)) {
      axis.splitLine = { show: false };
      // The default option has inverse on, which puts the first name at the top. Switching the
      // setting on therefore turns the axis flag off, and an unset one leaves the default.
      if (inverse !== undefined) axis.inverse = !inverse;
    }
    this.#writeNames();
  }

  #writeNames(): void {
    const { chartOptions, dataHandler, extensions } = this;
    const axis = listOf<AxisOption>(chartOptions.yAxis)[1]!;
    const { labelLength } = recordOf(extensions.yAxisLabel);
    const label = flattenTextStyle(axis.axisLabel ?? {});
    const size = Number.parseFloat(String(label.fontSize)) || themeManager.tokens.chartTextSize;
    // Room is counted in characters of the label's font size, less one. At a width of 800 with
    // default panels, 30 percent or 240 pixels remain, and a size of 12 gives 20 - 1 = 19. As a
    // function it follows the current width whenever a label is formatted.
    const room = () => (this.size.width * roomForNames(this.#style)) / 100 / size - 1;
    const formatter = (name: unknown) => {
      const config = dataHandler.renderIndexs[0];
      // labelLength is applied first, then the room; the floor of 1 covers panels that leave no
      // space between them.
      return shorten(setAxisLabelLen({ labelLength, value: String(name ?? ''), config }), Math.max(1, room()));
    };
    axis.axisLabel = { ...label, align: 'center', margin: 0, formatter };
    resolveAdaptiveColors(axis);
  }

  protected override buildSeries(limit: Parameters<MirroredChart['nameCategories']>[0]): SeriesOption[] {
    const series = super.buildSeries(limit);
    applyBidirectionalSeriesStyle(series, this.extensions);
    return series;
  }
}
