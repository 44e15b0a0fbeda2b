import { deepCopy, listOf } from '../../../kernel/records';
import type { LegendOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';

/**
 * Builds what a widget draws, always from its default option: settings, then data, then the steps that all types share.
 * Nothing of an earlier option is left to undo.
 */
export function buildOption(widget: LMChart): void {
  widget.chartOptions = deepCopy(widget.definitions.defaultOption);
  widget._transOption(widget.option.chartConfig);
  // Saved legends may name the series of other data.
  if (widget.hasRuntimeData) for (const legend of listOf<LegendOption>(widget.chartOptions.legend)) delete legend.data;
  widget._transData();
  widget._applyPostDataChartConfig();
}
