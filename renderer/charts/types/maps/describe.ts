import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import { customTooltipOWO } from '../../core/options/labels';
import type { OptionTarget } from '../../core/options/target';

/** What the tooltip of a mark says of its row: the text that the author wrote, else each measure with its value. */
export function describeRow({ chartConfig, dataHandler }: OptionTarget, row: number): string {
  const { success, content } = customTooltipOWO.getContent(chartConfig.tooltip?.formatterContent);
  const values = dataHandler.bindMeasures.map((column) => {
    return { column, data: dataHandler.getFormatDataByColumn(column.uuid)[row] ?? '-' };
  });
  if (success) {
    return values.reduce((text, value) => customTooltipOWO.contentrReplace({ ...value, content: text }), content);
  }
  return values.map(({ column, data }) => `${escapeHtml(getColumnName(column))}:${escapeHtml(data)}<br/>`).join('');
}
