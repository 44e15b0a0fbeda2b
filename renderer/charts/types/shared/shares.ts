import { listOf } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { OptionTarget } from '../../core/options/target';
import { templateOf } from '../../core/options/templates';

/** Of charts that draw each measure as its share of a total, in percent. */

/** A share behind its value: "(33.33%)", "(40%)". */
export function shareText(share: unknown): string {
  const percent = Number(share) || 0;
  return `(${Number.isInteger(percent) ? percent : percent.toFixed(2)}%)`;
}

/** The measure of a point as it is shown; nothing where its row has no value. */
export function shownMeasure({ seriesIndex = 0, ...point }: PointEvent, target: OptionTarget): string | undefined {
  const { dataHandler } = target;
  const measure = dataHandler.bindMeasures[seriesIndex];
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
      return shown === undefined ? [] : [`${point.marker ?? ''}${text}<br>`];
    });
    return `${escapeHtml(points[0]?.name)}<br>${lines.join('')}`;
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
