import type { ComponentPageConfig, ComponentQuery, ShelfField } from '../../../../../contracts/workspace';
import {
  type Channel,
  getChartEncodingCapability,
  getEncodingFieldRole,
  getVisualEncodingFields,
  isEncodingFieldAccepted,
  normalizeVisualEncodings,
  setVisualEncodingFields,
} from '../../../encodings/capabilities';
import type { ShelfKey } from '../../../query/aggregations';
import { type AnyField, dataSetIdOf, isSameField, keyOf } from '../../../query/fields';
import {
  asNewDimension,
  asPartitionShelfField,
  asValueShelfField,
  fitQuery,
  normalizeShelfField,
} from '../../../query/shelves';

/*
 * What dropping, moving and removing make of a component's query. Each rule gives the same configuration when nothing has
 * changed, and else a new one that shares what it left alone.
 */

type Config = ComponentPageConfig;
export type Placement = 'before' | 'after';
export interface ShelfPlace {
  queryKey: ShelfKey;
  index: number;
}
export type Updater = (field: ShelfField) => ShelfField;

/** The query as the chart type sees it. Whoever changes it writes all of it back. */
export const viewOf = ({ query, chartType }: Config): ComponentQuery => {
  const encodings = normalizeVisualEncodings(query.encodings);
  return fitQuery({ ...query, encodings }, chartType);
};

const withQuery = (config: Config, change: Partial<ComponentQuery>): Config => ({
  ...config,
  query: { ...viewOf(config), ...change },
});

/** Chips move between rows, columns and measures. A filter chooses rows, and nothing else becomes one by being moved. */
export const canMoveShelfField = (from: ShelfKey, to: ShelfKey): boolean =>
  from === to || (from !== 'filters' && to !== 'filters');

/** The same list when the item stays where it is. */
export function reorderShelfItems<Item>(
  items: Item[],
  source: number,
  target: number,
  placement: Placement = 'before',
): Item[] {
  const isPlace = (place: number, last: number) => Number.isInteger(place) && place >= 0 && place <= last;
  if (!Array.isArray(items) || !isPlace(source, items.length - 1) || !isPlace(target, items.length)) return items;
  const behind = placement === 'after' && target < items.length ? 1 : 0;
  const place = Math.min(target + behind - (source < target + behind ? 1 : 0), items.length - 1);
  return place === source ? items : items.toSpliced(source, 1).toSpliced(place, 0, items[source]!);
}

/** Where fields are put among others, some of which go because they are put there anew. */
function insert(shelf: readonly ShelfField[], place: number, fields: readonly ShelfField[]): ShelfField[] {
  const isNew = (field: ShelfField) => !fields.some((own) => isSameField(own, field));
  return [...shelf.slice(0, place).filter(isNew), ...fields, ...shelf.slice(place).filter(isNew)];
}

const divides = (queryKey: ShelfKey): boolean => queryKey === 'rows' || queryKey === 'columns';

/** A field as it comes on a shelf on which it hasn't been. */
function comingTo(queryKey: ShelfKey, field: AnyField, chartType: string): ShelfField | undefined {
  const own = normalizeShelfField(field, queryKey, chartType);
  return own && divides(queryKey) ? asNewDimension(own) : own;
}

/** Fields of the data panel land where they are dropped. One that stands on the shelf already moves there. */
export function dropFields(config: Config, { queryKey, index }: ShelfPlace, dropped: readonly AnyField[]): Config {
  const query = viewOf(config);
  const shelf = query[queryKey];
  const fields = dropped.flatMap((field) => {
    const known = shelf.find((own) => isSameField(own, field));
    return known ?? comingTo(queryKey, field, config.chartType) ?? [];
  });
  const distinct = fields.filter((field, place) => fields.findIndex((own) => isSameField(own, field)) === place);
  return distinct.length > 0 ? withQuery(config, { [queryKey]: insert(shelf, index, distinct) }) : config;
}

/** What a chip becomes on another shelf. The order of its values is none of their sums. */
function movedTo(queryKey: ShelfKey, field: ShelfField, from: ShelfKey, chartType: string): ShelfField | undefined {
  if (divides(from) === divides(queryKey)) return normalizeShelfField(field, queryKey, chartType);
  const { sort: _, ...others } = field;
  return comingTo(queryKey, others, chartType);
}

export function moveChip(config: Config, source: ShelfPlace, target: ShelfPlace, placement: Placement): Config {
  const query = viewOf(config);
  const from = query[source.queryKey];
  const moved = from[source.index];
  if (!moved || !canMoveShelfField(source.queryKey, target.queryKey)) return config;
  if (source.queryKey === target.queryKey) {
    const next = reorderShelfItems(from, source.index, target.index, placement);
    return next === from ? config : withQuery(config, { [source.queryKey]: next });
  }
  const field = movedTo(target.queryKey, moved, source.queryKey, config.chartType);
  if (!field) return config;
  const others = query[target.queryKey].filter((own) => !isSameField(own, field));
  const place = Math.min(target.index + (placement === 'after' ? 1 : 0), others.length);
  return withQuery(config, {
    [source.queryKey]: from.toSpliced(source.index, 1),
    [target.queryKey]: others.toSpliced(place, 0, field),
  });
}

export function removeShelfField(config: Config, { queryKey, index }: ShelfPlace): Config {
  const { [queryKey]: shelf, drilldown } = viewOf(config);
  const field = shelf[index];
  if (!field) return config;
  const { [keyOf(field)]: _path, ...others } = drilldown;
  return withQuery(config, {
    [queryKey]: shelf.toSpliced(index, 1),
    ...(queryKey === 'rows' && { drilldown: others }),
  });
}

export function updateShelfField(config: Config, { queryKey, index }: ShelfPlace, update: Updater): Config {
  const shelf = viewOf(config)[queryKey];
  const field = shelf[index];
  return field ? withQuery(config, { [queryKey]: shelf.with(index, update(field)) }) : config;
}

/**
 * Sorts by a field, or no longer. Measures order the innermost dimension: an order of its own would hide theirs, and ends.
 */
export function sortShelfField(config: Config, place: ShelfPlace, sort: ShelfField['sort']): Config {
  const sorted = updateShelfField(config, place, ({ sort: _, ...field }) => (sort ? { ...field, sort } : field));
  const { rows, columns, measures } = viewOf(sorted);
  const isMeasure = place.queryKey === 'measures' && measures[place.index]?.role !== 'partition';
  if (!sort || !isMeasure) return sorted;
  const queryKey = columns.length > 0 ? 'columns' : 'rows';
  const innermost = { queryKey, index: (queryKey === 'columns' ? columns : rows).length - 1 } as const;
  return updateShelfField(sorted, innermost, ({ sort: _, ...field }) => field);
}

/** A measure that divides the values stands first, and alone: one small chart for each of its values. */
export function setMeasureRole(config: Config, index: number, role: 'partition' | 'value'): Config {
  const { measures, encodings } = viewOf(config);
  const measure = measures[index];
  if (!measure) return config;
  if (role === 'value')
    return withQuery(config, { measures: measures.with(index, asValueShelfField(measure, config.chartType)) });
  const others = measures.filter((field, place) => place !== index && field.role !== 'partition');
  const detail = getVisualEncodingFields(encodings, 'detail').filter((field) => !isSameField(field, measure));
  return withQuery(config, {
    measures: [asNewDimension(asPartitionShelfField(measure)), ...others],
    encodings: setVisualEncodingFields(encodings, 'detail', detail),
  });
}

// Levels below a field of the rows.

export const getQueryDrillPath = ({ drilldown }: ComponentQuery, root: AnyField): ShelfField[] => {
  const path = drilldown[keyOf(root)];
  return Array.isArray(path) ? path : [];
};

/** Adds levels. Those of another data set are left out, which the answer tells. */
export function dropDrillLevels(config: Config, root: ShelfField, dropped: readonly AnyField[]) {
  const query = viewOf(config);
  const first = normalizeShelfField(root, 'rows', config.chartType);
  const known = first ? getQueryDrillPath(query, first) : [];
  const path = first ? [first, ...known.slice(1)] : [];
  let hasStrangers = false;
  for (const field of first ? dropped : []) {
    const level = comingTo('rows', field, config.chartType);
    if (!level || path.some((own) => isSameField(own, level))) continue;
    const [own, other] = [dataSetIdOf(first!), dataSetIdOf(level)];
    if (own && other && own !== other) hasStrangers = true;
    else path.push(level);
  }
  const isLonger = path.length > Math.max(1, known.length);
  const next = isLonger ? withQuery(config, { drilldown: { ...query.drilldown, [keyOf(first!)]: path } }) : config;
  return { config: next, hasStrangers };
}

/** The first level and the field of the rows stay the same record. */
export function updateDrillLevel(config: Config, rootKey: string, index: number, update: Updater): Config {
  const query = viewOf(config);
  const path = getQueryDrillPath(query, { key: rootKey });
  const level = path[index];
  if (!level) return config;
  const next = update(level);
  const rows = index === 0 ? query.rows.map((field) => (keyOf(field) === rootKey ? next : field)) : query.rows;
  return withQuery(config, { rows, drilldown: { ...query.drilldown, [rootKey]: path.with(index, next) } });
}

export function removeDrillLevel(config: Config, rootKey: string, index: number): Config {
  const { drilldown } = viewOf(config);
  const path = getQueryDrillPath({ drilldown } as ComponentQuery, { key: rootKey }).toSpliced(index, 1);
  const { [rootKey]: _path, ...others } = drilldown;
  return withQuery(config, { drilldown: path.length > 1 ? { ...others, [rootKey]: path } : others });
}

// Channels.

export function normalizeEncodingField(field: AnyField, channel: Channel, chartType = ''): ShelfField | undefined {
  const role = getEncodingFieldRole(field, channel);
  const own = comingTo(role === 'measure' ? 'measures' : 'rows', field, chartType);
  return own && { ...own, encodingRole: role, usage: channel };
}

const withChannel = (config: Config, channel: Channel, fields: ShelfField[]): Config =>
  withQuery(config, { encodings: setVisualEncodingFields(viewOf(config).encodings, channel, fields) });

/** A channel of one field takes the new one in place of the old. */
export function dropOnChannel(config: Config, channel: Channel, dropped: readonly AnyField[]): Config {
  const { chartType } = config;
  const { enabled, max } = getChartEncodingCapability(chartType, channel);
  const accepted = dropped
    .filter((field) => enabled && isEncodingFieldAccepted(chartType, channel, field))
    .flatMap((field) => normalizeEncodingField(field, channel, chartType) ?? []);
  if (accepted.length === 0) return config;
  const known = max === 1 ? [] : getVisualEncodingFields(viewOf(config).encodings, channel);
  const fields = [...known];
  for (const field of accepted) if (!fields.some((own) => isSameField(own, field))) fields.push(field);
  return fields.length > known.length ? withChannel(config, channel, fields.slice(0, max)) : config;
}

export const removeEncodingField = (config: Config, channel: Channel, index: number): Config =>
  withChannel(config, channel, getVisualEncodingFields(viewOf(config).encodings, channel).toSpliced(index, 1));

export function updateEncodingField(config: Config, channel: Channel, index: number, update: Updater): Config {
  const fields = getVisualEncodingFields(viewOf(config).encodings, channel);
  const field = fields[index];
  return field ? withChannel(config, channel, fields.with(index, update(field))) : config;
}
