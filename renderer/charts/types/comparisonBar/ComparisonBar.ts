/*
 * Draws two measures as horizontal bars in two panels that share their categories. _transOption()
 * gives the base class one pair of axes per side, then places the panels, names the value axes and
 * shortens the category names. _transData() styles the series after the base class has worked on
 * them.
 */
import { listOf, recordOf } from '../../../kernel/records';
import type { AxisOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { getColumnName } from '../../core/base/texts';
import { setAxisLabelLen } from '../../core/options/axes';
import { shorten } from '../../core/options/categoryLabels';
import { isAtBottom } from '../../core/options/legend';
import { themeManager } from '../../core/theme/ThemeManager';
import { MirroredChart } from '../shared/MirroredChart';
import { applyComparisonStyle, axesOfSides, comparisonOption, resolveComparisonLayout } from './option';
import { comparisonSchema } from './schema';

/** What the entries of a legend take, in pixels. */
const LEGEND = 34;
/** Of the width, what the names may take. */
const NAMES = 0.2;

/** Two measures in panels side by side, that grow away from each other. */
export class ComparisonBar extends MirroredChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      categoryAxis: 'yAxis',
      defaultOption: comparisonOption(themeManager.tokens),
      jsonConfig: comparisonSchema,
    });
  }

  get axisSettings() {
    return axesOfSides(this.chartConfig);
  }

  /**
   * A position that is missing counts as outside, which agrees with applyComparisonStyle(), where
   * it becomes 'left'.
   */
  protected override get hasLabelsOutside(): boolean {
    const { seriesLabels } = this.extensions;
    return Boolean(seriesLabels?.show) && !['inside', 'center'].includes(String(seriesLabels?.position));
  }

  /**
   * A saved grid is left out before the base class sees the config, because the panels are placed
   * by extensions.layout alone.
   */
  override _transOption({ grid: _, ...chartConfig }: ChartConfig): void {
    super._transOption({ ...chartConfig, ...axesOfSides(chartConfig) });
    const { chartOptions, dataHandler, extensions } = this;
    const layout = recordOf(extensions.layout);
    const isOverLegend = listOf<LegendOption>(chartOptions.legend).some(
      (legend) => legend.show !== false && isAtBottom(legend),
    );
    // A legend at the bottom needs its room only while the author has set no bottom margin. The 34
    // pixels then replace the default of 14% in both panels, and a margin of 0 counts as set.
    const own = isOverLegend && (layout.bottomMargin ?? '') === '' ? { bottom: LEGEND } : {};
    chartOptions.grid = Object.values(resolveComparisonLayout(layout)).map((grid) => ({ ...grid, ...own }));
    listOf<AxisOption>(chartOptions.xAxis).forEach((axis, side) => {
      const measure = dataHandler.bindMeasures[side];
      // A name that is already there wins over the name of the measure.
      axis.name ||= measure ? getColumnName(measure) : '';
    });
    const categories = listOf<AxisOption>(chartOptions.yAxis);
    // A size such as "16px" gives 16, and one that is missing or unreadable gives the text size of
    // the theme.
    const size = Number.parseFloat(String(categories[0]?.axisLabel?.fontSize)) || themeManager.tokens.chartTextSize;
    const formatter = (name: unknown) => {
      const labelLength = categories[0]?.labelLength;
      const text = setAxisLabelLen({ labelLength, value: String(name ?? ''), config: dataHandler.renderIndexs.at(-1) });
      // The width is read whenever a label is formatted, so a resize counts. At 600 pixels and a
      // font size of 12 the limit is 600 * 0.2 / 12 = 10, and it doesn't fall below 3.
      return shorten(text, Math.max(3, (this.size.width * NAMES) / size));
    };
    for (const axis of categories) axis.axisLabel = { ...axis.axisLabel, formatter };
  }

  override _transData(): void {
    super._transData();
    applyComparisonStyle(listOf<SeriesOption>(this.chartOptions.series), this.chartConfig);
  }
}
