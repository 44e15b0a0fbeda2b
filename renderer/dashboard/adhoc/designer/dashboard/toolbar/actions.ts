import type { ComponentProps } from 'react';
import type { LMChart } from '../../../../../charts/core/LMChart';
import type { DashboardConfig } from '../../../../../contracts/dashboard';
import type { BoundField, ChartOptionV2 } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import type { TitleDialog } from '../../../../../documents';
import { isRecord, recordOf, recordsIn } from '../../../../../kernel/records';
import type { EditedLink } from '../../../../../portal';
import { relationsOfToolbar, targetOfJump, targetsOf, withToolbarLinkage } from '../../../dashboards/linkage';
import {
  buildFilterScope,
  buildFilterTargets,
  dataSetIdOfWidget,
  isFilterWidget,
  readScope,
  widgetName,
  withScope,
} from '../../../filters/targets';
import { sourceFieldOfWidget } from '../../../filters/widget';
import type { Board } from '../Board';

type TitleFieldOption = NonNullable<ComponentProps<typeof TitleDialog>['fields']>[number];

/** What the tools of a selection know of its widgets, and what they make of the page. */

export const isTitleShown = ({ container }: ChartOptionV2): boolean => container?.title?.show === true;
/** Tables and texts show nothing more to whoever points at them. */
export const hasHover = ({ dashboard }: Board, id: string): boolean =>
  (dashboard.charts[id] as LMChart | undefined)?.getJsonConfig().some(({ key }) => key === 'tooltip') ?? false;
export const isHoverShown = ({ chartConfig }: ChartOptionV2): boolean =>
  recordOf(chartConfig.tooltip).showContent !== false;

/** What readers choose with a click in a chart: each level to which they can drill. */
const chosenFieldsOf = ({ dimensions }: ChartOptionV2): string[] => [
  ...new Set(
    (recordsIn(dimensions) as unknown as BoundField[])
      .flatMap((field) => (field.drill?.length ? field.drill : [field]))
      .map(({ name }) => name),
  ),
];

/** The fields whose values a click can take along: those, and what is shown of them. */
export function linkFieldsOf(chart: ChartOptionV2): { name: string; value: string }[] {
  const values = (recordsIn(chart.measures) as unknown as BoundField[]).filter(({ usage }) => usage !== 'tooltip');
  const names = new Set([...chosenFieldsOf(chart), ...values.map(({ name }) => name)]);
  return Array.from(names, (name) => ({ name, value: name }));
}

/** What the title of a widget can name: the choices of readers in all others. */
export const titleFieldsFor = ({ charts }: DashboardConfig, chart: ChartOptionV2): TitleFieldOption[] =>
  charts.flatMap((own) => {
    const source = isFilterWidget(own) ? sourceFieldOfWidget(own) : undefined;
    const names = source ? [source.field] : own.extensions.adHocSource && own !== chart ? chosenFieldsOf(own) : [];
    return names.map((field) => ({
      field,
      label: source?.name ?? field,
      sourceChartId: String(own.id),
      sourceLabel: widgetName(own),
    }));
  });

/** Where a click leads, with all that it can take along. */
export const editedJump = (config: DashboardConfig, chart: ChartOptionV2): EditedLink => ({
  ...targetOfJump(config, chart),
  columnsList: linkFieldsOf(chart),
  filterChartData: config.charts
    .filter(isFilterWidget)
    .map((control) => ({ name: widgetName(control), value: String(control.id) })),
});

interface Linking {
  /** The widgets that can follow this one. */
  options: ChartOptionV2[];
  targets: string[];
  store(targets: readonly string[]): DashboardConfig;
}

/** Who follows a widget, and who could. A control drives widgets by its scope, a chart those that its clicks reach. */
export function linkageOf(config: DashboardConfig, chart: ChartOptionV2, dataSets: readonly AdHocDataSet[]): Linking {
  const id = String(chart.id);
  if (!isFilterWidget(chart)) {
    const options = config.charts.filter(
      (own) => own !== chart && !isFilterWidget(own) && dataSetIdOfWidget(own) !== '',
    );
    const targets = relationsOfToolbar(config, id).flatMap(targetsOf);
    return { options, targets, store: (next) => withToolbarLinkage(config, id, next) };
  }
  const rows = buildFilterTargets({
    ...{ config, dataSets, filterId: id },
    source: sourceFieldOfWidget(chart),
    scope: readScope(chart),
  }).filter(({ targetValue }) => targetValue !== '');
  const byId = new Map(config.charts.map((own) => [String(own.id), own]));
  return {
    options: rows.flatMap((row) => byId.get(row.id) ?? []),
    targets: rows.flatMap((row) => (row.isuse ? [row.id] : [])),
    store(next) {
      const driven = buildFilterScope(rows.map((row) => ({ ...row, isuse: next.includes(row.id) })));
      const others = readScope(chart).filter((entry) => !rows.some((row) => row.id === String(entry.id)));
      const charts = config.charts.map((own) => (own === chart ? withScope(chart, [...driven, ...others]) : own));
      return withToolbarLinkage({ ...config, charts }, id, next);
    },
  };
}

/** The controls that could drive a widget and don't, as they were set up before it came. */
export const filtersWithout = (config: DashboardConfig, id: string, dataSets: readonly AdHocDataSet[]) =>
  config.charts.filter(isFilterWidget).filter((control) => {
    const { options, targets } = linkageOf(config, control, dataSets);
    return !targets.includes(id) && options.some((own) => String(own.id) === id);
  });

/** Shows or hides what readers see when they point at the widgets. */
export const withHover = (config: DashboardConfig, ids: readonly string[], showContent: boolean): DashboardConfig => ({
  ...config,
  charts: config.charts.map((chart) => {
    if (!ids.includes(String(chart.id))) return chart;
    const { tooltip } = chart.chartConfig;
    return {
      ...chart,
      chartConfig: { ...chart.chartConfig, tooltip: { ...(isRecord(tooltip) && tooltip), showContent } },
    } as ChartOptionV2;
  }),
});
