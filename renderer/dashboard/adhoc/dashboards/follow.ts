import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2, ContainerSettings } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { isGiven, isRecord, mergeRecords, type PlainRecord } from '../../../kernel/records';
import { type ComponentPage, widgetOfPage } from '../chart/component';

/** The widgets of a dashboard follow the components that they show. */

interface Built {
  name: string;
  dataSets: readonly AdHocDataSet[];
  error: string;
  widget: ChartOptionV2;
}

const built = new WeakMap<ComponentPage['config'], Built>();

/** The widget of a component, made once for all dashboards that show it. */
function widgetOf(page: ComponentPage, dataSets: readonly AdHocDataSet[]): Built {
  const known = built.get(page.config);
  if (known && known.name === page.name && known.dataSets === dataSets) return known;
  const { binding, widget } = widgetOfPage(page, dataSets);
  const next = { name: page.name, dataSets, error: binding.error, widget };
  built.set(page.config, next);
  return next;
}

type Title = NonNullable<ContainerSettings['title']>;

/**
 * Whether the dashboard's author has named the widget: then it keeps its title. Where that isn't noted, it was called as its
 * component until somebody gave it another name.
 */
function hasOwnTitle({ container, extensions }: ChartOptionV2): boolean {
  const { autoSyncSourceName: isSynced, text, content }: Title = container?.title ?? {};
  const { pageName } = extensions?.adHocSource ?? {};
  if (typeof isSynced === 'boolean') return !isSynced;
  const shown = [text, content].find(isGiven);
  return isGiven(shown) && isGiven(pageName) && String(shown).trim() !== String(pageName).trim();
}

const titleOf = (page: ComponentPage): string => String(page.name ?? '').trim();

/** A component on a dashboard. The id is that of its page until it gets its own. */
export function placedWidget(page: ComponentPage, dataSets: readonly AdHocDataSet[]): ChartOptionV2 {
  const { widget } = widgetOf(page, dataSets);
  return withSourceTitle(widget, titleOf(page));
}

const withSourceTitle = (widget: ChartOptionV2, text: string): ChartOptionV2 => ({
  ...widget,
  container: { ...widget.container, title: { ...widget.container.title, text, autoSyncSourceName: true } },
});

/** The columns of a component's table as wide as they were dragged on its dashboard, whatever its page has. */
export const withColumns = (basic: PlainRecord) => ({
  chartConfig: { basic },
  extensions: { adHocSource: { columns: basic } },
});

/** What authors set on the dashboard, and not on the page of the component. */
function refreshed(before: ChartOptionV2, widget: ChartOptionV2, page: ComponentPage): ChartOptionV2 {
  const { title, titleStyle } = before.container ?? {};
  const isOwn = hasOwnTitle(before);
  const named = withSourceTitle(widget, titleOf(page));
  const { showContent } = isRecord(before.chartConfig.tooltip) ? before.chartConfig.tooltip : {};
  const own = isOwn
    ? { ...title, autoSyncSourceName: false }
    : title && 'show' in title
      ? { show: title.show }
      : undefined;
  const { dashboardPlacement, adHocSource } = before.extensions;
  const settings = {
    ...(showContent !== undefined && { tooltip: { showContent } }),
    ...(adHocSource?.columns && { basic: adHocSource.columns }),
  };
  return {
    ...named,
    id: before.id,
    interactions: before.interactions ?? named.interactions,
    ...('autoRefresh' in before && { autoRefresh: before.autoRefresh }),
    ...(before.appearance && { appearance: before.appearance }),
    ...(Object.keys(settings).length > 0 && { chartConfig: mergeRecords(named.chartConfig, settings) }),
    container: {
      ...named.container,
      title: { ...named.container.title, ...own },
      ...(isOwn && titleStyle && { titleStyle }),
    },
    extensions: {
      ...(dashboardPlacement !== undefined && { dashboardPlacement }),
      adHocSource: { ...adHocSource, ...named.extensions.adHocSource },
    },
  };
}

/** While a component can't be asked, only its name is followed. */
function renamed(before: ChartOptionV2, page: ComponentPage): ChartOptionV2 {
  const { adHocSource = {} } = before.extensions;
  const pageName = titleOf(page);
  if (!pageName || adHocSource.pageName === pageName) return before;
  const { title } = before.container ?? {};
  const container = hasOwnTitle(before)
    ? { ...before.container, title: { ...title, autoSyncSourceName: false } }
    : { ...before.container, title: { ...title, text: pageName, ...(title?.richText ? { richText: '' } : {}) } };
  return { ...before, container, extensions: { ...before.extensions, adHocSource: { ...adHocSource, pageName } } };
}

/** What each widget was made from the last time: nothing has to be compared while that is the same. */
const inStep = new WeakMap<ChartOptionV2, ChartOptionV2>();

function followComponent(before: ChartOptionV2, page: ComponentPage, dataSets: readonly AdHocDataSet[] | null) {
  const source = dataSets && widgetOf(page, dataSets);
  if (!source || source.error) return renamed(before, page);
  if (inStep.get(before) === source.widget) return before;
  const next = refreshed(before, source.widget, page);
  const result = JSON.stringify(next) === JSON.stringify(before) ? before : next;
  inStep.set(result, source.widget);
  return result;
}

/** The dashboard with all its components as their pages have them now. The same record when nothing has changed. */
export function followComponents(
  config: DashboardConfig,
  pages: ReadonlyMap<string, AdHocPage>,
  dataSets: readonly AdHocDataSet[] | null,
): DashboardConfig {
  let hasChanged = false;
  const charts = config.charts.map((chart) => {
    const page = pages.get(String(chart.extensions?.adHocSource?.pageId ?? ''));
    const next = page?.pageKind === 'component' ? followComponent(chart, page, dataSets) : chart;
    hasChanged ||= next !== chart;
    return next;
  });
  return hasChanged ? { ...config, charts } : config;
}
