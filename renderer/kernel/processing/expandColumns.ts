import type { DatasheetColumn } from '../../contracts/data';
import { add, tidy } from '../numbers';
import { isMissing } from '../records';
import { error, fieldNamed, keysIn, missingKeys, type ProcessKind, type Row, textOf } from './records';
import { convertValue } from './values';

/** Turns the values of one field into columns. Rows that agree in the row fields become one. */
export const expandColumns: ProcessKind = {
  code: 'expand_columns',
  labelKey: 'processingExpandColumns',
  fallback: '行列转换',
  defaults: () => ({ indexField: undefined, rowFields: [], rowValues: [], valueFields: [] }),
  check(config, fields) {
    const { indexField } = config;
    const [rowFields, valueFields] = [keysIn(config.rowFields), keysIn(config.valueFields)];
    if (!indexField) return [error('index_required', '请选择要转为列的字段')];
    const lost = missingKeys(fields, [String(indexField), ...rowFields, ...valueFields]);
    if (lost.length) return [error('field_missing', `字段不存在：${lost.join('、')}`, { fields: lost })];
    if (!keysIn(config.rowValues).length) return [error('values_required', '请选择要转为列的值')];
    if (!valueFields.length) return [error('value_fields_required', '请选择数值字段')];
    const taken = newColumns(config, fields).find(({ o_name }) => rowFields.includes(o_name));
    return taken
      ? [error('duplicate_column', `列名重复：${taken.o_name}`, { field: taken.o_name, name: taken.o_name })]
      : [];
  },
  run(rows, fields, config) {
    const rowFields = keysIn(config.rowFields);
    const valueFields = keysIn(config.valueFields);
    const columns = newColumns(config, fields);
    const wanted = new Set(keysIn(config.rowValues));
    const results = new Map<string, Row>();
    for (const row of rows) {
      const group = JSON.stringify(rowFields.map((key) => row[key] ?? null));
      let result = results.get(group);
      if (!result) {
        result = Object.fromEntries(rowFields.map((key) => [key, row[key]]));
        for (const { o_name } of columns) result[o_name] = null;
        results.set(group, result);
      }
      const value = textOf(row[String(config.indexField)]);
      if (!wanted.has(value)) continue;
      for (const field of valueFields) {
        const key = columnKey(value, field, valueFields);
        result[key] = meet(result[key], amountIn(row[field], fieldNamed(fields, field)));
      }
    }
    const kept = rowFields.flatMap((key) => fieldNamed(fields, key) ?? []);
    return { data: [...results.values()], fields: [...kept, ...columns], diagnostics: [] };
  },
};

const columnKey = (value: string, field: string, all: readonly string[]) =>
  all.length > 1 ? `${value}_${field}` : value;

function newColumns(config: Row, fields: readonly DatasheetColumn[]): DatasheetColumn[] {
  const valueFields = keysIn(config.valueFields);
  const shown = valueFields.flatMap((key) => fieldNamed(fields, key)?.name ?? []);
  return keysIn(config.rowValues).flatMap((value) =>
    valueFields.flatMap((key) => {
      const field = fieldNamed(fields, key);
      if (!field) return [];
      const o_name = columnKey(value, key, valueFields);
      // Two fields may have one name for their readers, and never one key.
      const label = shown.indexOf(field.name) === shown.lastIndexOf(field.name) ? field.name : key;
      const name = valueFields.length > 1 ? `${value}_${label}` : value;
      const { data_type, axis_type } = field;
      return [{ o_name, name, data_type, axis_type, produce_type: 1, valid: true }];
    }),
  );
}

/** Databases give exact numbers as texts: in a field of numbers "12.50" is one. */
function amountIn(value: unknown, field?: DatasheetColumn): unknown {
  const converted = field?.data_type === 2 ? convertValue(value, 2) : { value };
  return 'value' in converted ? converted.value : value;
}

/** Numbers in the same place add up; of anything else the first stays. What is missing counts nowhere. */
function meet(there: unknown, next: unknown): unknown {
  if (isMissing(next)) return there ?? null;
  if (isMissing(there)) return next;
  return typeof there === 'number' && typeof next === 'number' ? tidy(add(there, next)) : there;
}
