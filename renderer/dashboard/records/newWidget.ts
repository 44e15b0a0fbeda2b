import { chartshow } from '../../charts/core/base/chartshow';
import {
  defaultContainerConfig,
  defaultDynamicConfig,
  defaultEventConfig,
  defaultFilterEventConfig,
} from '../../charts/core/definition/defaults';
import type { LMChart } from '../../charts/core/LMChart';
import { ChartFactory } from '../../charts/types/ChartFactory';
import type { ChartConfig, ChartOptionV2, ContainerSettings, Extensions } from '../../contracts/widget';
import { deepCopy, mergeRecords, ownValue } from '../../kernel/records';
import { isLayoutContainerType, OLD_TABS } from '../runtime/layout/rules';
import { widgetTypes } from '../runtime/types';
import { removeAppearanceFieldsFromContainer } from './appearance';
import { storeSettings } from './schema/store';

export interface NewWidget {
  chart: Omit<ChartOptionV2, 'id'>;
  /** In pixels. */
  width: number;
  height: number;
}

/** What stands for itself, or has its text inside. */
const NO_TITLE_TYPES = [
  'Label',
  'DataTime',
  'Clock',
  'ImageData',
  'Richtext',
  'WebPage',
  'Navigation',
  'SearchButton',
  'ResetButton',
];

/** The height that a field needs below its title. */
const TITLED_FIELD = 56;

/** Series that nobody has named yet go by their places. */
const BARS_AND_LINE: Extensions = {
  seriesMix: {
    colums_label: [
      { name: '度量一', type: 'bar' },
      { name: '度量二', type: 'line' },
    ],
  },
};
const BEGINNINGS: Readonly<Record<string, Extensions>> = { StackLineBar: BARS_AND_LINE, YStackLineBar: BARS_AND_LINE };

/** What a new widget has set already, so that it stays what its sample shows. Saved ones without it look as they always did. */
export const beginningOf = (type: string): Extensions => deepCopy(ownValue(BEGINNINGS, type)) ?? {};

/** What a widget of that type begins with: its record, and its size on the page. */
export function newWidgetSettings(type: string, title: string): NewWidget {
  const made = usualWidgetSettings(type, title);
  return { ...made, chart: mergeRecords(made.chart, { extensions: beginningOf(type) }) };
}

/** The same with nothing but the defaults of its settings. */
export function usualWidgetSettings(type: string, title: string): NewWidget {
  // The widget itself knows its settings. Nobody sees this one.
  const widget = new ChartFactory(widgetTypes).createChart(type, document.createElement('div'));
  if (!widget) throw new Error(`No widget of the type "${type}"`);
  try {
    const { id: _id, chartConfig, ...chart } = settingsOf(widget, type);
    // Themes decide how fields look, as they do for frames.
    const { filterStyle: _ofTheme, ...settings } = chartConfig;
    const container = containerOf(chart, title);
    const { width, height, isFilterChart } = widget.definitions;
    const least = isFilterChart && container.title?.show ? TITLED_FIELD : 0;
    return {
      chart: { ...chart, chartConfig: type === OLD_TABS ? withFirstTab(settings) : settings, container },
      width: Number.parseFloat(width),
      height: Math.max(Number.parseFloat(height), least),
    };
  } finally {
    widget.destroy();
  }
}

/** Without a tab there would be no place for a widget. */
const withFirstTab = (settings: ChartConfig): ChartConfig => ({
  ...settings,
  tabConfig: { content: [{ type: '1', title: chartshow.t('yeqianxuhao', { number: 1 }) }] },
});

/** The defaults of all that authors can set of it. */
function settingsOf(widget: LMChart, type: string): ChartOptionV2 {
  const { useDynamicTag, useEventTag, isFilterChart } = widget.definitions;
  const eventConfig = isFilterChart ? defaultFilterEventConfig : defaultEventConfig;
  let chart: ChartOptionV2 = {
    version: 2,
    id: '',
    type,
    dimensions: [],
    measures: [],
    chartConfig: {},
    container: {},
    interactions: {},
    extensions: {},
    ...(type === OLD_TABS && { option: { config: { childs: [], layout: {} } } }),
  };
  chart = storeSettings(chart, 'chart', widget.getJsonConfig());
  chart = storeSettings(chart, 'container', widget.getJsonContainerConfig() ?? defaultContainerConfig());
  if (useDynamicTag) chart = storeSettings(chart, 'dynamic', widget.getJsonDynamicConfig() ?? defaultDynamicConfig());
  return useEventTag ? storeSettings(chart, 'event', widget.getJsonEventConfig() ?? eventConfig()) : chart;
}

/** Without what themes decide, which it would hold fast. */
function containerOf({ container, type }: Pick<ChartOptionV2, 'container' | 'type'>, text: string): ContainerSettings {
  const own = removeAppearanceFieldsFromContainer(container);
  const show = !NO_TITLE_TYPES.includes(type) && !isLayoutContainerType(type);
  return { ...own, title: { ...own.title, show, text: own.title?.text || text } };
}
