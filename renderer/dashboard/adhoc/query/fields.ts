import type { Condition } from '../../../contracts/condition';
import type { DatasheetColumn } from '../../../contracts/data';
import { FieldType, type Id } from '../../../contracts/widget';
import type { AdHocDataSet, ShelfField } from '../../../contracts/workspace';
import { isGiven, type PlainRecord } from '../../../kernel/records';

/*
 * A field has many names: that of its column in the data set, that under which the data set shows it, an id, what its
 * author calls it here. Which of them says what is decided in this file alone.
 */

/** A field as it is dragged or stored, of any age. */
export type AnyField = Partial<ShelfField> & {
  key?: string;
  columnId?: string;
  column_id?: string;
  uuid?: string;
  data_set_id?: Id;
  dataType?: FieldType;
  type?: FieldType;
  axisType?: number;
};

/** A field of a query that was found in its data set. */
export interface BoundShelfField extends ShelfField {
  /** That of the shelf field. */
  key: string;
  /** What the server calls its column. */
  columnId: string;
  dataSetId: string;
}

const firstOf = (...names: unknown[]): string => String(names.find(isGiven) ?? '');

/** By this shelves, drill paths and channels tell fields apart. */
export const keyOf = ({ key, field, o_name, name, id }: AnyField): string => firstOf(key, field, o_name, name, id);

export const columnIdOf = ({ columnId, column_id, o_name, field, name }: AnyField): string =>
  firstOf(columnId, column_id, o_name, field, name);

export const isSameField = (one: AnyField, other: AnyField): boolean => keyOf(one) === keyOf(other);

/** What authors read: their own name for it, else that of the data set. */
export const nameOf = (field: AnyField): string =>
  firstOf(field.format?.newName?.trim(), field.name, field.field, field.o_name, field.id);

/** 1 date, 2 number, 3 text. */
export function typeOf({ data_type, dataType, type }: AnyField): FieldType {
  const code = Number([data_type, dataType, type].find(isGiven));
  return code === FieldType.date || code === FieldType.number ? code : FieldType.text;
}

/** Whether its data set calls it a measure. */
export const isMeasureColumn = ({ axis_type, axisType }: AnyField): boolean => Number(axis_type ?? axisType) === 2;

/** The usage of a measure that divides the rows, as dimensions do. */
export const GROUPS = 'groupBy';

/** Whether a bound field holds one value for each group, and doesn't make the groups. */
export const isAggregated = ({ encodingRole, role, usage }: ShelfField): boolean =>
  encodingRole ? encodingRole === 'measure' : role === 'value' && usage !== GROUPS;

const namesOf = ({ field, o_name, name, id, columnId, uuid }: AnyField): string[] =>
  [field, o_name, name, id, columnId, uuid].filter(isGiven).map(String);

/** The column of a name. What the server calls it counts before what people do: names may have changed places. */
export function findColumn(field: AnyField, columns: readonly DatasheetColumn[]): DatasheetColumn | undefined {
  const names = namesOf(field);
  return (
    columns.find(({ o_name }) => o_name === columnIdOf(field)) ??
    columns.find((column) => namesOf(column).some((name) => names.includes(name)))
  );
}

/** The field that a stored condition of a rule tests, also under a name that it had before. */
export function findRuleField<Field extends ShelfField>(
  condition: Condition,
  fields: readonly Field[],
): Field | undefined {
  const { field, uuid, name } = condition as PlainRecord;
  const names = [field, condition.column, uuid, name, condition.showName].filter(isGiven).map(String);
  return names
    .map((own) => fields.find((one) => [keyOf(one), one.field, one.name, one.format?.newName].includes(own)))
    .find(Boolean);
}

export const dataSetOf = (id: unknown, dataSets: readonly AdHocDataSet[]): AdHocDataSet | undefined =>
  dataSets.find((dataSet) => String(dataSet.id) === String(id));

/** The data set that a field names; empty when it names none. */
export const dataSetIdOf = ({ dataSetId, data_set_id }: AnyField): string => firstOf(dataSetId, data_set_id);
