import { listOf, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { escapeHtml } from '../../core/base/html';
import { LibraryChart } from '../../core/LibraryChart';
import { customTooltipOWO } from '../../core/options/labels';
import { mergeChartOption } from '../../core/options/merge';
import { processExtensions } from '../../core/options/processExtensions';
import { setCustomTooltip } from '../../core/options/tooltip';

/** What a mark shows. Of one that holds others the library has the sum, and `joined` what all their rows come to. */
export function valuesOf({ value, data }: PointEvent): unknown[] {
  const { joined = value } = recordOf(data);
  return listOf(joined);
}

/** One series whose marks are no points on axes: nodes, words, days. */
export abstract class MarkChart extends LibraryChart {
  /** The settings that the type reads itself, by their keys. */
  protected get ownSettings(): readonly string[] {
    return [];
  }

  /** Puts the data into the only series. */
  protected abstract fill(series: SeriesOption): void;

  /** What the tooltip says of a mark, as markup. */
  protected abstract describe(point: PointEvent): string;

  /** The dimensions of each row, then its measures. */
  protected get rows(): readonly (readonly unknown[])[] {
    return this.dataHandler.df?.$data ?? [];
  }

  /** The same with the dimensions as they are shown. */
  protected get namedRows(): unknown[][] {
    const { bindMeasures, formatDf } = this.dataHandler;
    return this.rows.map((row, place) => {
      const count = row.length - bindMeasures.length;
      return row.map((value, column) => (column < count ? (formatDf?.$data[place]?.[column] ?? value) : value));
    });
  }

  /** The first measure's value as it is shown. */
  protected shownValue(value: unknown): string {
    const [measure] = this.dataHandler.bindMeasures;
    return String((measure ? this.dataHandler.formatValue(measure, value) : value) ?? '-');
  }

  _transOption(chartConfig: ChartConfig): void {
    mergeChartOption(this.ownSettings, chartConfig, this.chartOptions);
    processExtensions(chartConfig, this.chartOptions);
  }

  _transData(): void {
    const { chartConfig, chartOptions } = this;
    const [series = {}] = listOf<SeriesOption>(chartOptions.series);
    chartOptions.series = [series];
    this.fill(series);
    const { success, content } = customTooltipOWO.getContent(chartConfig.tooltip?.formatterContent);
    if (success) setCustomTooltip({ that: this });
    const ofRow = chartOptions.tooltip?.formatter as ((point: PointEvent) => string) | undefined;
    const formatter = (point: PointEvent) => {
      if (!success) return this.describe(point);
      return ofRow && this.rowOf(point) !== undefined ? ofRow(point) : this.#describeSum(point, content);
    };
    chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
  }

  /** The author's text for a mark that stands for several rows: it knows its own value alone. */
  #describeSum(point: PointEvent, content: string): string {
    const [column] = this.dataHandler.bindMeasures;
    const [value, ...others] = valuesOf(point);
    if (!column || value === undefined || others.length > 0) return this.describe(point);
    const text = customTooltipOWO.contentrReplace({ column, data: this.shownValue(value), content });
    return `<p>${escapeHtml(point.name)}</p>${text}`;
  }
}
