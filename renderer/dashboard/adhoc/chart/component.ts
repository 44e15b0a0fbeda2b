/*
 * Leads a component page to its widget in two steps: its query is bound to the data sets first,
 * and the chart options are then built from that binding, so both results describe the same
 * fields.
 */
import type { ChartOptionV2 } from '../../../contracts/widget';
import type { AdHocChartBinding, AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { bindingOfPage } from '../query/binding';
import { buildAdHocChartConfig } from './buildAdHocChartConfig';

export type ComponentPage = Extract<AdHocPage, { pageKind: 'component' }>;

/** The widget of a component page, and what it asks for. */
export function widgetOfPage(
  { id, name, config }: ComponentPage,
  dataSets: readonly AdHocDataSet[],
): { binding: AdHocChartBinding; widget: ChartOptionV2 } {
  const { chartType, chartProperties, componentStyle } = config;
  const binding = bindingOfPage(config, dataSets);
  // Settings are kept per chart type; those of the other types stay in the page and do not reach
  // the widget.
  const widget = buildAdHocChartConfig({
    ...{ pageId: id, pageName: name, chartType, binding, componentStyle },
    chartProperties: chartProperties?.[chartType],
  });
  return { binding, widget };
}
