import type { FieldCount, SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { ChartOptionV2, Extensions } from '../../../contracts/widget';
import { deepCopy, isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import { type KeyedGroup, paletteEntry, paletteGroups } from '../../palette';
import { newWidgetSettings } from '../../records/newWidget';
import { chartSettings } from '../../records/schema/store';
import { isControlType, widgetTypes } from '../../runtime/types';

/** Turns a widget into one of another type that takes the same fields, with all that both types have. */

/** The places of all settings of a type, as "legend.show". What stands below a control stands beside its value. */
const pathsOf = (blocks: readonly SchemaBlock[], around = ''): string[] =>
  blocks.flatMap(({ key, widget, children = [] }) => {
    const own = [around, key].filter(Boolean).join('.');
    return widget === undefined ? pathsOf(children, own) : [own, ...pathsOf(children, around)];
  });

/** Asks a widget of that type, which nobody sees. */
function ask<Answer>(type: string, question: (widget: LMChart) => Answer): Answer | null {
  const widget = new ChartFactory(widgetTypes).createChart(type, document.createElement('div'));
  try {
    return widget && question(widget);
  } finally {
    widget?.destroy();
  }
}

const groupOf = (type: string) => widgetTypes.find((one) => one.type === type)?.group;

type Bounds = [min: number, max: number];
const boundsIn = (count: FieldCount): Bounds => (typeof count === 'number' ? [count, count] : count);

const read = new Map<string, [Bounds, Bounds] | null>();

/** How many dimensions and measures a type takes. Charts are in the catalogue, tables and controls tell it themselves. */
function fieldsOf(type: string): [Bounds, Bounds] | null {
  const needs = ChartFactory.getMetaByType(type)?.dataRequirements;
  if (needs) {
    return [
      [needs.minDimensions, needs.maxDimensions],
      [needs.minMeasures, needs.maxMeasures],
    ];
  }
  if (groupOf(type) !== 'tables' && !isControlType(type)) return null;
  if (!read.has(type)) {
    read.set(
      type,
      ask(type, ({ definitions }) => [boundsIn(definitions.indexCount), boundsIn(definitions.columnCount)]),
    );
  }
  return read.get(type)!;
}

const settingsOf = (type: string) => ask(type, (widget) => pathsOf(widget.getJsonConfig())) ?? [];

/** Says what fields a type needs. Nothing for one without any: it has no data to go on with. */
export function getChartRequirementSignature(type: string): string | null {
  const fields = fieldsOf(type);
  if (!fields?.some(([, max]) => max !== 0)) return null;
  const names = ['dimensions', 'measures'];
  return JSON.stringify(
    fields.map(([min, max], place) => ({ field: names[place], required: min > 0, min, max: max < 0 ? null : max })),
  );
}

/** The groups of the palette with those types into which a widget can be turned, its own among them. */
export function getCompatibleChartTypes(type: string): KeyedGroup[] {
  const signature = getChartRequirementSignature(type);
  if (!signature) return [];
  const isMeant = (other: string) =>
    isControlType(other) === isControlType(type) && getChartRequirementSignature(other) === signature;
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
  const other = new Set(settingsOf(type));
  const shared = new Set(settingsOf(chart.type).filter((path) => other.has(path)));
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
