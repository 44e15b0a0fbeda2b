import { FieldType, type Json } from '../../../contracts/widget';
import { isRawValueChartType, SINGLE_VALUES } from '../../../dashboard/adhoc/query/aggregations';
import { isGiven, recordOf } from '../../../kernel/records';
import type { FieldRef } from '../types';

/** A column of a data source, as authors choose it. */
export interface FieldOption {
  field: string;
  name: string;
  data_type?: unknown;
  type?: unknown;
  axis_type?: unknown;
  default_aggregate?: unknown;
}

/** The columns that a source has, in whatever place its record keeps them. */
export function getSheetFields(detail: Json): FieldOption[] {
  const { processing_columns, columns, fields } = detail;
  const [setting, data] = [recordOf(detail.setting), recordOf(detail.data)];
  const places = [processing_columns, columns, fields, setting.columns, setting.fields, data.columns, data.fields];
  const found = places.find(Array.isArray) ?? [];
  return found.map(normalizeField).filter((option) => option !== undefined);
}

/** Nothing for a column that can't be used. */
export function normalizeField(column: unknown): FieldOption | undefined {
  const { field, o_name, name, id, title, label, valid, data_type, type, axis_type, ...own } = recordOf(column);
  const key = [field, o_name, name, id].find(isGiven);
  if (valid === false || key === undefined) return undefined;
  const shown = [name, title, label, o_name, id].find(isGiven) ?? key;
  const default_aggregate = own.aggregate ?? own.default_aggregate;
  return { field: String(key), name: String(shown), data_type, type, axis_type, default_aggregate };
}

const namedField = (field: string, options: readonly FieldOption[]): FieldRef => ({
  field,
  name: options.find((one) => one.field === field)?.name ?? field,
});

/** A chosen field as charts group by it, and as filters offer it: days, and no moments. */
export function dimensionOf(field: string, options: readonly FieldOption[]): FieldRef {
  const isDate = Number(options.find((one) => one.field === field)?.data_type) === FieldType.date;
  return { ...namedField(field, options), ...(isDate && { format: { dateFormat: 'yyyy-MM-dd' } }) };
}

/** Whether a type shows rows as they are, or how their values are spread: a total would be a single one. */
export const showsRows = (type: string): boolean => isRawValueChartType(type) || SINGLE_VALUES.includes(type);

/** A chosen field with its usual aggregation in charts of a type. */
export function measureOf(field: string, options: readonly FieldOption[], type: string): FieldRef {
  const { default_aggregate, data_type } = options.find((one) => one.field === field) ?? {};
  const isCounted = isGiven(data_type) && Number(data_type) !== FieldType.number;
  const usual = isGiven(default_aggregate) ? (default_aggregate as string | number) : isCounted ? 'count' : undefined;
  const aggregate = showsRows(type) ? 'none' : usual;
  return { ...namedField(field, options), ...(aggregate !== undefined && { aggregate }) };
}
