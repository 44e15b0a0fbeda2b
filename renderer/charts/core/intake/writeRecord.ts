import type { BoundField, ChartOptionV2 } from '../../contracts';
import type { LMChart } from '../LMChart';
import { isAdHoc } from './adHoc';

/** A widget as it is saved. The record shares its parts with the widget. */
export function writeRecord(widget: LMChart): ChartOptionV2 {
  const { definitions, extensions, visualEncodings, displayMode, option } = widget;
  return {
    version: 2,
    id: widget.id,
    type: definitions.type,
    dimensions: widget.dimensions,
    measures: definitions.noDefaultAgg ? widget.measures.map(withoutDefault) : widget.measures,
    chartConfig: widget.chartConfig,
    container: widget.container,
    appearance: widget.appearance,
    interactions: widget.interactions,
    autoRefresh: widget.autoRefresh,
    extensions,
    drilldown: widget.drilldown,
    showRealData: widget.showRealData,
    option: { dataConfig: option.dataConfig, ...(option.config !== undefined && { config: option.config }) },
    ...(displayMode && { displayMode }),
    ...(isAdHoc(extensions) && visualEncodings?.version === 1 && { visualEncodings }),
  };
}

/** A sum that nobody chose is no sum for types that show raw values. */
function withoutDefault(measure: BoundField): BoundField {
  const { usage, aggregate, aggregateConfigured } = measure;
  const isDrawn = !usage || usage === 'bindAxis';
  const isDefault = aggregate === undefined || aggregate === null || aggregate === 'sum';
  return isDrawn && isDefault && !aggregateConfigured ? { ...measure, aggregate: 'none' } : measure;
}
