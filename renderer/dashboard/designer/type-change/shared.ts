import type { FieldCount, SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { ChartOptionV2, Extensions } from '../../../contracts/widget';
import { deepCopy, isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import { type KeyedGroup, paletteEntry, paletteGroups } from '../../palette';
import { newWidgetSettings } from '../../records/newWidget';
import { chartSettings } from '../../records/schema/store';
import { widgetTypes } from '../../runtime/types';

/** Turns a widget into one of another type that takes the same fields, with all that both types have. */

interface TypeFacts {
  /** Nothing for a type without fields: it has no data to go on with. */
  signature: string | null;
  isControl: boolean;
  paths: ReadonlySet<string>;
}

const facts = new Map<string, TypeFacts | null>();

/** The places of all settings of a type, as "legend.show". What stands below a control stands beside its value. */
const pathsOf = (blocks: readonly SchemaBlock[], around = ''): string[] =>
  blocks.flatMap(({ key, widget, children = [] }) => {
    const own = [around, key].filter(Boolean).join('.');
    return widget === undefined ? pathsOf(children, own) : [own, ...pathsOf(children, around)];
  });

const boundsOf = (field: string, count: FieldCount) => {
  const [min, max] = typeof count === 'number' ? [count, count] : count;
  return { field, required: min > 0, min, max: max < 0 ? null : max };
};

const most = (count: FieldCount): number => (typeof count === 'number' ? count : count[1]);

function readFacts(widget: LMChart): TypeFacts {
  const { indexCount, columnCount, isFilterChart } = widget.definitions;
  const takesFields = most(indexCount) !== 0 || most(columnCount) !== 0;
  const bounds = [boundsOf('dimensions', indexCount), boundsOf('measures', columnCount)];
  return {
    signature: takesFields ? JSON.stringify(bounds) : null,
    isControl: isFilterChart,
    paths: new Set(pathsOf(widget.getJsonConfig())),
  };
}

/** The widget itself knows its type. Nobody sees this one. */
function factsOf(type: string): TypeFacts | null {
  const known = facts.get(type);
  if (known !== undefined) return known;
  const widget = new ChartFactory(widgetTypes).createChart(type, document.createElement('div'));
  const found = widget && readFacts(widget);
  widget?.destroy();
  facts.set(type, found);
  return found;
}

export const getChartRequirementSignature = (type: string): string | null => factsOf(type)?.signature ?? null;

/** The groups of the palette with those types into which a widget can be turned, its own among them. */
export function getCompatibleChartTypes(type: string): KeyedGroup[] {
  const own = factsOf(type);
  if (!own?.signature) return [];
  const isMeant = (other: string) => {
    const { signature, isControl } = factsOf(other) ?? {};
    return signature === own.signature && isControl === own.isControl;
  };
  return paletteGroups()
    .map((group) => ({ ...group, childArr: group.childArr.filter((entry) => isMeant(entry.type)) }))
    .filter(({ childArr }) => childArr.length > 0);
}

const isShared = (path: string, shared: ReadonlySet<string>) => shared.has(path);
const holdsShared = (path: string, shared: ReadonlySet<string>) =>
  [...shared].some((one) => one.startsWith(`${path}.`));

/** What of a value stands at shared places. */
export function pickSharedObject(value: unknown, base: string, shared: ReadonlySet<string>): unknown {
  if (typeof value !== 'object' || value === null) return undefined;
  if (isShared(base, shared)) return value;
  if (Array.isArray(value)) {
    if (!holdsShared(base, shared)) return undefined;
    const picked = value.flatMap((entry) => pickSharedObject(entry, base, shared) ?? []);
    return picked.length > 0 ? picked : undefined;
  }
  const members = Object.entries(value).flatMap(([key, member]): [string, unknown][] => {
    const path = base ? `${base}.${key}` : key;
    if (isShared(path, shared)) return [[key, member]];
    const picked = holdsShared(path, shared) ? pickSharedObject(member, path, shared) : undefined;
    return picked === undefined ? [] : [[key, picked]];
  });
  return members.length > 0 ? Object.fromEntries(members) : undefined;
}

const nameOf = (type: string): string => paletteEntry(type)?.text ?? type;

/** The title of a widget that nobody has named follows its type. */
function withTitle(container: ChartOptionV2['container'], from: string, to: string): ChartOptionV2['container'] {
  if (!isRecord(container?.title)) return container;
  const rename = (text: unknown) => (text === nameOf(from) ? nameOf(to) : text);
  const { text, content } = container.title;
  return {
    ...container,
    title: {
      ...container.title,
      ...(text !== undefined && { text: rename(text) as string }),
      ...(content !== undefined && { content: rename(content) }),
    },
  };
}

/** The widget as one of another type: its data, title, events and refresh stay, and of its looks what both types have. */
export function buildSharedChartConfig(chart: ChartOptionV2, type: string): ChartOptionV2 {
  const { id, version, dimensions, measures, drilldown, interactions, autoRefresh, container, option } =
    deepCopy(chart);
  const [own, other] = [factsOf(chart.type)?.paths, factsOf(type)?.paths];
  const shared = new Set([...(own ?? [])].filter((path) => other?.has(path)));
  const picked = recordOf(pickSharedObject(chartSettings(chart), '', shared));
  const { extensions = {}, ...chartConfig } = picked as PlainRecord & { extensions?: Extensions };
  const dataConfig = option?.dataConfig;
  const hasBinding = isRecord(dataConfig) && Object.keys(dataConfig).length > 0;
  return {
    id,
    type,
    version: version ?? 2,
    dimensions: dimensions ?? [],
    measures: measures ?? [],
    ...(drilldown !== undefined && { drilldown }),
    interactions: interactions ?? {},
    ...(autoRefresh !== undefined && { autoRefresh }),
    container: withTitle(container ?? {}, chart.type, type),
    option: hasBinding ? { dataConfig } : {},
    chartConfig: chartConfig as ChartOptionV2['chartConfig'],
    extensions,
  };
}

/** The same with what a new widget of that type begins with. */
export const asType = (chart: ChartOptionV2, type: string): ChartOptionV2 =>
  mergeRecords(newWidgetSettings(type, nameOf(type)).chart as ChartOptionV2, buildSharedChartConfig(chart, type));
