/*
 * Gives the chart one tooltip formatter built from the visual encodings. applyDetailTooltip either
 * switches the tooltip off, leaves it as it is, or installs a formatter that gathers a row of
 * values for each hovered mark and has formatTemplate write it. The edits to the chart and its
 * series go through change.
 */
import type { EncodedField } from '../../../../contracts/widget';
import { isBright, LmColor } from '../../../../kernel/colour/LmColor';
import { cleanTooltip } from '../../../../kernel/html/cleanTooltip';
import { listOf } from '../../../../kernel/records';
import type { PointEvent, TooltipOption } from '../../../../platform/drawing';
import { escapeHtml } from '../../base/html';
import { change } from './changes';
import { distinctFields, measureKey } from './fields';
import { type EncodedPoint, type EncodingJob, nameWithoutRow, seriesOf } from './points';
import { formatTemplate } from './templates';

/** What each hovered point says, in the order in which an analyst reads it. */
export function applyDetailTooltip(job: EncodingJob): void {
  const { chartOptions, dimensions, encodings } = job;
  const { tooltip, detail, color, size } = encodings;
  if (tooltip.show === false) {
    change(chartOptions, chartOptions, { tooltip: { ...chartOptions.tooltip, show: false } });
    return;
  }
  // Colour and size fields alone don't count: without a template, detail or tooltip fields, the
  // chart keeps the tooltip it has.
  if (!tooltip.template && detail.fields.length + tooltip.fields.length === 0) return;
  // Cleaned before any values go in; formatTemplate escapes each value itself as it fills the
  // markup.
  const template = cleanTooltip(tooltip.template);
  const formatter = (hovered: PointEvent | PointEvent[]) =>
    listOf(hovered)
      .map((mark) => {
        const name = nameWithoutRow(mark);
        if (name !== undefined) return escapeHtml(name);
        const point = mark.data as EncodedPoint | null;
        const measure = point?.__visualEncodingMeasureField as EncodedField | undefined;
        const fields = distinctFields([
          ...dimensions,
          ...detail.fields,
          ...(measure ? [measure] : []),
          ...color.fields,
          ...size.fields,
          ...tooltip.fields,
        ]);
        // A copy, since the measure written below must not change the row kept on the point.
        const row = { ...point?.__visualEncodingRow };
        // What is drawn may be another sum than those of the bound fields, or a share.
        const value = point?.__visualEncodingMeasureValue;
        if (measure && value !== undefined) row[measureKey(measure)] = value;
        return formatTemplate(template, row, fields, true);
      })
      .filter(Boolean)
      .join('<br/>');
  // A shared tooltip follows the axis whatever the trigger says; the formatter then gets a list of
  // marks, hence listOf above.
  const trigger = tooltip.shared ? 'axis' : tooltip.trigger || 'item';
  change(chartOptions, chartOptions, {
    tooltip: { ...chartOptions.tooltip, ...groundOf(tooltip.background), show: true, trigger, formatter },
  });
  // What a series says by itself would hide it.
  for (const series of seriesOf(job)) {
    const own = series.tooltip as TooltipOption | undefined;
    if (own?.formatter) change(chartOptions, series, { tooltip: { ...own, formatter } });
  }
}

/** White is what the settings start with; the theme's ground is meant then. */
function groundOf(background: string): TooltipOption {
  if (!background || background.toLowerCase() === '#ffffff') return {};
  const color = isBright(new LmColor(background)) ? '#1f2430' : '#ffffff';
  return { backgroundColor: background, textStyle: { color } };
}
