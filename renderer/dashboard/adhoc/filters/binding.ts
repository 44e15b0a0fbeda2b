import type { BoundField, DataBinding, FieldFormat, FieldType, SavedField } from '../../../contracts/widget';
import type { AdHocDataSet } from '../../../contracts/workspace';
import { cellAggType } from '../../../kernel/aggregation';
import { isRecord } from '../../../kernel/records';
import { type AnyField, columnIdOf, dataSetIdOf, dataSetOf, findColumn, nameOf, typeOf } from '../query/fields';
import { filterTypeOf } from './types';

/** The field of a data set by which a control filters. */
export interface SourceField {
  /** What the server calls its column: that stays when people call it something else. */
  field: string;
  name: string;
  dataSetId: string;
  data_type: FieldType;
  format?: FieldFormat;
}

export const sourceFieldOf = (column: AnyField, dataSetId: unknown): SourceField => ({
  field: columnIdOf(column),
  name: nameOf(column),
  dataSetId: String(dataSetId ?? ''),
  data_type: typeOf(column),
  ...(isRecord(column.format) && { format: column.format }),
});

/** A stored field of any age; nothing for one without a name. */
export function readSourceField(stored: unknown): SourceField | undefined {
  const field = isRecord(stored) ? (stored as AnyField) : {};
  return columnIdOf(field) ? sourceFieldOf(field, dataSetIdOf(field)) : undefined;
}

/** Names a field in lists of several data sets. */
export const sourceKeyOf = ({ dataSetId, field }: Pick<SourceField, 'dataSetId' | 'field'>): string =>
  `${dataSetId}::${field}`;

export function findSourceField(dataSets: readonly AdHocDataSet[], key: string): SourceField | undefined {
  const end = key.indexOf('::');
  const dataSet = dataSetOf(key.slice(0, end), dataSets);
  const column = dataSet?.fields.find((one) => columnIdOf(one) === key.slice(end + 2));
  return column && sourceFieldOf(column, dataSet!.id);
}

/** The same field as its data set has it now. One that is gone stays as it was stored. */
export function currentField(source: SourceField, dataSets: readonly AdHocDataSet[]): SourceField {
  const column = findColumn(source, dataSetOf(source.dataSetId, dataSets)?.fields ?? []);
  return column
    ? { ...sourceFieldOf(column, source.dataSetId), ...(source.format && { format: source.format }) }
    : source;
}

export interface FilterBinding {
  dimensions: SavedField[];
  measures: SavedField[];
  /** The same for clients that read the older form. */
  dataConfig: DataBinding;
}

/** How a control reads its field: the values to choose from, their smallest and largest, or nothing at all. */
export function buildFilterBinding(type: string, source: SourceField | undefined): FilterBinding {
  const { binds } = filterTypeOf(type);
  const { dataSetId: _, ...field } = source ?? ({} as SourceField);
  const own: BoundField = { ...field, uuid: field.field, type: field.data_type, usage: 'bindAxis' };
  const measureOf = (aggregate: 'head' | 'sum'): BoundField => ({
    ...own,
    // Beside the dimension it needs a name of its own.
    uuid: binds === 'both' ? `${own.uuid}::value` : own.uuid,
    aggregate,
    aggregateConfigured: true,
  });
  const dimensions = source && (binds === 'dimension' || binds === 'both') ? [own] : [];
  const measures =
    source && binds === 'measure' ? [measureOf('sum')] : source && binds === 'both' ? [measureOf('head')] : [];
  const older = (bound: BoundField): BoundField => ({ ...bound, sort: 0, format: bound.format ?? {} });
  const coded = (bound: BoundField): BoundField => ({
    ...older(bound),
    aggregate: cellAggType.NameToNum[bound.aggregate as 'head'],
  });
  return { dimensions, measures, dataConfig: { indexs: dimensions.map(older), columns: measures.map(coded) } };
}
