/*
 * Gives a tooltip a formatter that writes the category's name and a line for each point with a
 * value. The measure is looked up at each hover, and the first one formats the values of all
 * points.
 */
import { listOf } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { OptionTarget } from '../../core/options/target';
import { templateOf } from '../../core/options/templates';

/**
 * Zero is a value and keeps its line; "-" counts as none.
 */
const isEmpty = (value: unknown) => value === null || value === undefined || value === '' || value === '-';

/** Lists the members that have a value at a category, those of a stack from its top, unless the author wrote a text. */
export function setGroupTooltip(target: OptionTarget, { fromTop = false } = {}): void {
  const { chartConfig, chartOptions, dataHandler } = target;
  if (templateOf(chartConfig.tooltip?.formatterContent)) return;
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const [measure] = dataHandler.bindMeasures;
    // A single point becomes a list too. `filter` makes a new array, so reversing it leaves the
    // one passed in unchanged.
    const points = listOf(hovered).filter(({ value }) => !isEmpty(value));
    if (fromTop) points.reverse();
    const lines = points.map(({ marker = '', seriesName, value }) => {
      const shown = measure ? dataHandler.formatValue(measure, value) : value;
      return `${marker}${escapeHtml(seriesName)} ${escapeHtml(shown)}<br>`;
    });
    return points.length > 0 ? `${escapeHtml(points.at(-1)!.name)}<br>${lines.join('')}` : '';
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
