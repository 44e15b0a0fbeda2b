import { metaOf } from '../../../charts/types/catalogue';
import { FieldType } from '../../../contracts/widget';
import type { ComponentQuery, ShelfField } from '../../../contracts/workspace';
import { CROSS_TABLE, DETAIL_TABLE, getDefaultAggregate, readAggregation, type ShelfKey } from './aggregations';
import { type AnyField, keyOf, nameOf, typeOf } from './fields';

/** The types that can be drawn as one small chart for each value of a field. */
const SPLIT_CATEGORIES: readonly string[] = ['bar', 'line', 'point'];
export const canPartition = (chartType: string): boolean =>
  SPLIT_CATEGORIES.includes(metaOf(chartType)?.category ?? '');

export const isPartitionShelfField = ({ role }: AnyField, chartType: string): boolean =>
  role === 'partition' && canPartition(chartType);

/** Divides the values, and so is no longer aggregated. */
export function asPartitionShelfField({ aggregate: _, ...field }: ShelfField): ShelfField {
  return { ...field, role: 'partition', usage: 'bindAxis' };
}

export const asValueShelfField = (field: ShelfField, chartType: string): ShelfField =>
  normalizeShelfField({ ...field, role: 'value' }, 'measures', chartType)!;

const isKnown = ({ aggregate }: AnyField) => readAggregation(aggregate) !== undefined;

/** A field as it stands on that shelf; nothing for one without a name. */
export function normalizeShelfField(
  given: AnyField | string | null | undefined,
  shelf: ShelfKey | (string & {}),
  chartType = '',
): ShelfField | undefined {
  const source: AnyField = typeof given === 'string' ? { field: given, name: given } : (given ?? {});
  const key = keyOf(source);
  if (!key) return undefined;
  const { format, ...named } = source;
  const field: ShelfField = { ...source, field: key, name: nameOf(named) };
  if (format && !format.newName) field.format = format;
  const withAggregate = (): ShelfField => ({
    ...field,
    aggregate: isKnown(field) ? field.aggregate : getDefaultAggregate(field, shelf, chartType),
  });
  if (shelf === 'filters') return withAggregate();
  if (shelf === 'measures') {
    if (isPartitionShelfField(field, chartType)) return asPartitionShelfField(field);
    const role = field.role === 'partition' ? 'value' : (field.role ?? 'value');
    return { ...withAggregate(), role, usage: field.usage ?? 'bindAxis' };
  }
  if (shelf !== 'rows' && shelf !== 'columns') return field;
  const usage = field.usage ?? 'bindAxis';
  return chartType === CROSS_TABLE ? { ...field, usage, axis: shelf === 'columns' ? 2 : 1 } : { ...field, usage };
}

/**
 * A field that divides the values from now on. Dates begin by day and in order of time: a data set has them to the minute, in the order
 * of its rows. What their author has set stays.
 */
export function asNewDimension(field: ShelfField): ShelfField {
  if (typeOf(field) !== FieldType.date) return field;
  const { sort = 'asc', format } = field;
  const hasPeriod = format?.date || format?.dateFormat;
  return { ...field, sort, format: hasPeriod ? format : { ...format, date: 'yyyy-MM-dd' } };
}

const withoutRepeats = (
  fields: readonly (ShelfField | undefined)[],
  taken: readonly ShelfField[] = [],
): ShelfField[] => {
  const keys = new Set(taken.map(keyOf));
  return fields.filter((field): field is ShelfField => {
    if (!field || keys.has(keyOf(field))) return false;
    keys.add(keyOf(field));
    return true;
  });
};

/**
 * The query as a chart type sees it. Cross tables tell rows and columns apart by their axis, and a detail table has all fields
 * in one list. Each edit writes this form back.
 */
export function fitQuery(query: ComponentQuery, chartType: string): ComponentQuery {
  const { rows, columns, measures } = query;
  if (chartType === CROSS_TABLE) {
    const isAcross = ({ axis }: ShelfField) => Number(axis) === 2;
    const down = rows.filter((field) => !isAcross(field)).map((field) => normalizeShelfField(field, 'rows', chartType));
    const across = [...rows.filter(isAcross), ...columns].map((field) =>
      normalizeShelfField(field, 'columns', chartType),
    );
    const fitted = withoutRepeats(down);
    return { ...query, rows: fitted, columns: withoutRepeats(across, fitted) };
  }
  if (chartType === DETAIL_TABLE && rows.length > 0) {
    const listed = [...rows, ...measures].map((field) => {
      const own = normalizeShelfField(field, 'measures', chartType);
      return own && (own.aggregateConfigured ? own : { ...own, aggregate: 'none' });
    });
    return { ...query, rows: [], measures: withoutRepeats(listed), drilldown: {} };
  }
  return query;
}
