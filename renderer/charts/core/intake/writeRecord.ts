import type { BoundField, ChartOptionV2, DataBinding } from '../../contracts';
import type { ChartDefinition } from '../definition/ChartDefinition';
import { isAdHoc } from './adHoc';

/** The sections of a widget, as far as they are saved. */
interface SavedSections extends Omit<ChartOptionV2, 'version' | 'type' | 'dimensions' | 'measures' | 'option'> {
  readonly definitions: ChartDefinition;
  readonly dimensions: BoundField[];
  readonly measures: BoundField[];
  readonly option: { dataConfig: DataBinding; config?: unknown };
}

/** A widget as it is saved. The record shares its parts with the widget. */
export function writeRecord(widget: SavedSections): ChartOptionV2 {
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
