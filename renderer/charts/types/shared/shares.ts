import { listOf } from '../../../kernel/records';
import type { AxisOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { SHARE_LABEL } from '../../core/options/adHocFormatters';
import type { OptionTarget } from '../../core/options/target';
import { templateOf } from '../../core/options/templates';

/** Of charts that draw each measure as its share of a total, in percent. */

/** The axis of shares ends at 100 %. The panel leaves the range and the format of an axis to the chart. */
export function setShareAxis(axes: AxisOption | AxisOption[] | undefined): void {
  for (const axis of listOf<AxisOption>(axes)) {
    axis.max ??= 100;
    axis.axisLabel = { formatter: SHARE_LABEL, ...axis.axisLabel };
  }
}

const isNumber = (value: unknown) => value !== null && value !== '' && Number.isFinite(Number(value));

/**
 * The numbers at each category as shares of their total; of a total of 0 all have none. Other values stay. Where rises
 * and falls meet, a share is one of all their lengths: of 50 and -40, the total of 10 would make it 500 %.
 */
export function sharesOf(series: readonly SeriesOption[]): SeriesOption[] {
  const rises: number[] = [];
  const falls: number[] = [];
  for (const { data = [] } of series) {
    data.forEach((value, place) => {
      const own = isNumber(value) ? Number(value) : 0;
      const sums = own < 0 ? falls : rises;
      sums[place] = (sums[place] ?? 0) + own;
    });
  }
  const shareOf = (value: unknown, place: number) => {
    if (!isNumber(value)) return value;
    const [rise, fall] = [rises[place] ?? 0, falls[place] ?? 0];
    const total = rise > 0 ? rise - fall : fall;
    return total ? (Number(value) / total) * 100 : 0;
  };
  return series.map((one) => ({ ...one, data: one.data?.map(shareOf) }));
}

/** A share behind its value: "(33.33%)", "(40%)"; nothing where it isn't known. */
export function shareText(share: unknown): string {
  if (!isNumber(share)) return '';
  const percent = Number(share);
  return `(${Number.isInteger(percent) ? percent : percent.toFixed(2)}%)`;
}

/** The measure of a point as it is shown; nothing where its row has no value. */
export function shownMeasure({ seriesIndex = 0, ...point }: PointEvent, target: OptionTarget): string | undefined {
  const { dataHandler } = target;
  const { bindMeasures } = dataHandler;
  // Of a single measure, each series shows a part.
  const measure = bindMeasures.length === 1 ? bindMeasures[0] : bindMeasures[seriesIndex];
  const row = target.rowOf({ seriesIndex, ...point });
  const value = measure && row !== undefined ? dataHandler.getDataByColumn(measure.uuid)[row] : undefined;
  const isMissing = value === undefined || value === null || value === '';
  return isMissing ? undefined : String(dataHandler.formatValue(measure!, value));
}

/** Lists the values with their shares, unless the author wrote a text. */
export function setShareTooltip(target: OptionTarget): void {
  const { chartConfig, chartOptions } = target;
  if (templateOf(chartConfig.tooltip?.formatterContent)) return;
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const points = listOf(hovered);
    const lines = points.flatMap((point) => {
      const shown = shownMeasure(point, target);
      const text = `${escapeHtml(point.seriesName)}: ${escapeHtml(shown)}${shareText(point.value)}`;
      // What stands for several rows has only a share.
      return shown === undefined && !Number(point.value) ? [] : [`${point.marker ?? ''}${text}<br>`];
    });
    return `${escapeHtml(points[0]?.name)}<br>${lines.join('')}`;
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
