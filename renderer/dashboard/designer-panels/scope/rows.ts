import type { DashboardConfig, DataSource, FilterScopeEntry, LayoutItem } from '../../../contracts/dashboard';
import { BI_TAB_CONTAINER_TYPE } from '../../../contracts/dashboard';
import type { DatasheetColumn, SheetParam } from '../../../contracts/data';
import { type ChartOptionV2, type DataBinding, FieldType } from '../../../contracts/widget';
import { recordOf, recordsIn } from '../../../kernel/records';
import { layersOf } from '../../canvas/edits/layers';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { paletteEntry } from '../../palette';
import { sourceOf, unlistedSource } from '../../records/widget';
import { labelsOf } from '../../runtime/containers/oldTabs/labels';
import { normalizeBiTabConfig } from '../../runtime/containers/tabs/config';
import { OLD_TABS } from '../../runtime/layout/rules';
import { t } from '../toolkit';

/*
 * Which widgets a filter control drives, and through what of their datasets. Each function gives new rows and leaves the
 * others as they are.
 */

export const FIELD = 1;
export const PARAMETER = 2;

/** What a filter can go through: a field or a parameter of the widget's dataset. */
export interface Target {
  name: string;
  data_type: FieldType;
}

export type Targets = Readonly<Record<typeof FIELD | typeof PARAMETER, readonly Target[]>>;

export interface ScopeRow {
  entry: FilterScopeEntry;
  source: DataSource;
  /** None while nobody knows what the dataset has: the entry stays as it is then. */
  targets?: Targets;
  isLost?: boolean;
  /** What the control compares; nothing for one that suits every field. */
  compares?: FieldType;
}

interface Listed {
  id: string;
  name: string;
  /** Behind the name: the tab in which the widget lies. */
  random: string;
  binding: DataBinding | null | undefined;
}

const inTab = (title: string | undefined): string => (title === undefined ? '' : t('yeqiannei', { title }));

function nameOf({ type, container, chartConfig }: Partial<ChartOptionV2>, layer = ''): string {
  const { titleContent } = recordOf(recordOf(chartConfig).chartTitle);
  // Layers without a name of their own are called as their type is saved.
  const own = container?.title?.text || titleContent || (layer === type ? '' : layer);
  return String(own || paletteEntry(type ?? '')?.text || type);
}

/** Older tabs keep their widgets in their own record. */
function inOlderTabs({ option, chartConfig }: ChartOptionV2): Listed[] {
  const titles = new Map(labelsOf(chartConfig.tabConfig).map(({ type, title }) => [type, title]));
  return (recordsIn(recordOf(option?.config).childs) as (Partial<ChartOptionV2> & { label?: string })[]).map(
    (child) => ({
      id: String(child.id),
      name: nameOf(child),
      random: inTab(titles.get(child.label ?? '') ?? ''),
      binding: child.option?.dataConfig,
    }),
  );
}

/** The tab in which a widget lies, also deep within. */
function tabOf(id: string, charts: ReadonlyMap<string, ChartOptionV2>, items: Readonly<Record<string, LayoutItem>>) {
  const passed = new Set<string>();
  for (let place = items[id]; place?.parentId !== undefined; place = items[String(place.parentId)]) {
    const parent = String(place.parentId);
    if (passed.has(parent)) return undefined;
    passed.add(parent);
    const container = charts.get(parent);
    if (container?.type !== BI_TAB_CONTAINER_TYPE) continue;
    const { items: tabs } = normalizeBiTabConfig(recordOf(container.chartConfig).biTabConfig);
    return tabs.find((tab) => tab.id === place!.slotId)?.title;
  }
  return undefined;
}

/** All widgets of a page but one, in the order of the layers. */
function listWidgets(page: DashboardConfig, own: string | undefined): Listed[] {
  const charts = new Map(page.charts.map((chart) => [String(chart.id), chart]));
  return [...walkLayers(layersOf(page), MAX_LAYERS)].flatMap(({ node }) => {
    const chart = charts.get(String(node.id));
    if (!chart || node.id === own) return [];
    if (chart.type === OLD_TABS) return inOlderTabs(chart);
    const random = inTab(tabOf(String(node.id), charts, page.layout.items));
    return [{ id: chart.id, name: nameOf(chart, node.name), random, binding: chart.option?.dataConfig }];
  });
}

interface Scoped {
  page?: DashboardConfig;
  sources: readonly DataSource[];
  /** The control itself. */
  own?: string;
  scope: readonly FilterScopeEntry[];
}

/** A row for each widget with a dataset. One that is driven by a field and by a parameter has two. */
export function scopeRows({ page, sources, own, scope }: Scoped): ScopeRow[] {
  if (!page) return [];
  return listWidgets(page, own).flatMap(({ id, name, random, binding }): ScopeRow[] => {
    // Widgets whose sheet the dashboard no longer lists go on showing its rows, and have to be filtered as before.
    const source = sourceOf(binding ?? undefined, sources) ?? unlistedSource(binding);
    if (!source) return [];
    const stored = scope.filter((entry) => String(entry.id) === id);
    const fresh: FilterScopeEntry = { id, filed: '', type: FIELD, data_type: FieldType.text, isuse: false };
    return (stored.length > 0 ? stored : [fresh]).map((entry) => ({ entry: { ...entry, name, random }, source }));
  });
}

const typeIn = (value: unknown): FieldType =>
  Object.values(FieldType).find((type) => type === Number(value)) ?? FieldType.text;

export const targetsOf = (columns: readonly DatasheetColumn[], params: readonly SheetParam[]): Targets => ({
  [FIELD]: columns.map(({ name, data_type }) => ({ name, data_type: typeIn(data_type) })),
  [PARAMETER]: params.map(({ name, ...param }) => ({ name, data_type: typeIn(recordOf(param).data_type) })),
});

export const offeredTo = ({ entry, targets }: ScopeRow): readonly Target[] =>
  targets?.[Number(entry.type) === PARAMETER ? PARAMETER : FIELD] ?? [];

/** What the entry goes through; nothing where the dataset has lost it. */
export const targetOf = (row: ScopeRow): Target | undefined =>
  offeredTo(row).find(({ name }) => name === row.entry.filed);

/** Whether any choice would empty the widget: no date is a text. Parameters take what they are given. */
export function isUnsuited(row: ScopeRow): boolean {
  const target = targetOf(row);
  const isField = Number(row.entry.type) !== PARAMETER;
  return isField && target !== undefined && row.compares !== undefined && target.data_type !== row.compares;
}

/** Only what has a target can be driven: without one, the widget would be filtered by a column without a name. */
export const canBeUsed = ({ entry, targets }: ScopeRow): boolean => targets !== undefined && entry.filed !== '';

export function withTarget(row: ScopeRow, filed: string): ScopeRow {
  const data_type = offeredTo(row).find(({ name }) => name === filed)?.data_type ?? FieldType.text;
  const isuse = row.entry.isuse && filed !== '';
  return { ...row, entry: { ...row.entry, filed, data_type, isuse } };
}

/** Another way to link; the first target that it offers is chosen. */
export function withType(row: ScopeRow, type: typeof FIELD | typeof PARAMETER): ScopeRow {
  const next = { ...row, entry: { ...row.entry, type } };
  return withTarget(next, offeredTo(next)[0]?.name ?? '');
}

/**
 * The dataset has come. A stored target stays, also one that it doesn't have; one that never was is no reason to filter, and
 * begins with the field of the control itself: by another one, whoever just ticks the widget would empty it.
 */
export function withTargets(row: ScopeRow, targets: Targets, own?: string): ScopeRow {
  const next: ScopeRow = { ...row, targets, isLost: false };
  if (row.entry.filed !== '') return next;
  const offered = offeredTo(next);
  const suited = offered.filter(({ data_type }) => data_type === row.compares);
  const [first] = [...offered.filter(({ name }) => name === own), ...suited, ...offered];
  return withUse(withTarget(next, first?.name ?? ''), false);
}

export const withUse = (row: ScopeRow, isuse: boolean): ScopeRow =>
  canBeUsed(row) ? { ...row, entry: { ...row.entry, isuse } } : row;

/** Links by the field of this name where the widget has it. Whether it is driven stays. */
export const withMatch = (row: ScopeRow, name: string): ScopeRow =>
  offeredTo(row).some((target) => target.name === name) ? withTarget(row, name) : row;
