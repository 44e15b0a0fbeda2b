/*
 * Makes a wide table: rows equal in their row fields merge into one, and each chosen value of the
 * index field gets a column for each value field. `check` refuses a configuration that `run` could
 * not fill, and both take their columns from `newColumns`, so the keys checked are the keys
 * written. During a run one `ValueField` for each value field settles what happens when several
 * rows meet in a cell. It counts what it had to leave out, and `run` reads these counts as
 * diagnostics after the last row.
 */
import type { DatasheetColumn, Diagnostic } from '../../contracts/data';
import { FieldType } from '../../contracts/widget';
import { add, amountOf, tidy } from '../numbers';
import { isMissing } from '../records';
import { error, fieldNamed, keysIn, missingKeys, type ProcessKind, type Row, textOf, warning } from './records';

/** Turns the values of one field into columns. Rows that agree in the row fields become one. */
export const expandColumns: ProcessKind = {
  code: 'expand_columns',
  labelKey: 'processingExpandColumns',
  fallback: '行列转换',
  defaults: () => ({ indexField: undefined, rowFields: [], rowValues: [], valueFields: [] }),
  // Returns the first problem alone. Lost fields must be reported before names are compared,
  // because `newColumns` silently skips a field it cannot find.
  check(config, fields) {
    const { indexField } = config;
    const [rowFields, valueFields] = [keysIn(config.rowFields), keysIn(config.valueFields)];
    if (!indexField) return [error('index_required', '请选择要转为列的字段')];
    const lost = missingKeys(fields, [String(indexField), ...rowFields, ...valueFields]);
    if (lost.length) return [error('field_missing', `字段不存在：${lost.join('、')}`, { fields: lost })];
    if (!keysIn(config.rowValues).length) return [error('values_required', '请选择要转为列的值')];
    if (!valueFields.length) return [error('value_fields_required', '请选择数值字段')];
    const names = [...rowFields, ...newColumns(config, fields).map(({ o_name }) => o_name)];
    // Finds the second use of a name. With one value field, a row field "A" and a chosen value "A"
    // both want the key "A", and one would overwrite the other in the result row.
    const taken = names.find((name, place) => names.indexOf(name) < place);
    return taken ? [error('duplicate_column', `列名重复：${taken}`, { field: taken, name: taken })] : [];
  },
  run(rows, fields, config) {
    const rowFields = keysIn(config.rowFields);
    const valueFields = keysIn(config.valueFields);
    const columns = newColumns(config, fields);
    const wanted = new Set(keysIn(config.rowValues));
    const results = new Map<string, Row>();
    const cells = valueFields.map((key) => new ValueField(fieldNamed(fields, key), key));
    for (const row of rows) {
      // JSON keeps the parts apart: ["a","bc"] and ["ab","c"] are two groups, and so are 1 and
      // "1". Undefined and null fall together. Without row fields the key is "[]" throughout, and
      // all rows become one.
      const group = JSON.stringify(rowFields.map((key) => row[key] ?? null));
      let result = results.get(group);
      if (!result) {
        result = Object.fromEntries(rowFields.map((key) => [key, row[key]]));
        // Every new column starts as null, so a result row has all its keys even where no source
        // row fills them.
        for (const { o_name } of columns) result[o_name] = null;
        results.set(group, result);
      }
      const value = textOf(row[String(config.indexField)]);
      // Skipped only after the group has its row: a group with none of the chosen values still
      // appears, with empty cells.
      if (!wanted.has(value)) continue;
      for (const cell of cells) {
        const key = columnKey(value, cell.key, valueFields);
        result[key] = cell.meet(result[key], row[cell.key]);
      }
    }
    const kept = rowFields.flatMap((key) => fieldNamed(fields, key) ?? []);
    const diagnostics = cells.flatMap((cell) => cell.problem);
    return { data: [...results.values()], fields: [...kept, ...columns], diagnostics };
  },
};

/**
 * The value "2024" with the fields "sales" and "cost" gives "2024_sales" and "2024_cost"; with
 * "sales" alone it is "2024". `run` and `newColumns` must build keys alike, or cells would land
 * under keys that no column shows.
 */
const columnKey = (value: string, field: string, all: readonly string[]) =>
  all.length > 1 ? `${value}_${field}` : value;

/**
 * Columns stand value by value, and within a value in the order of the value fields.
 */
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

/** A field whose values come into the new columns, and how many of them found no place there. */
class ValueField {
  readonly #name: string;
  readonly #isNumber: boolean;
  #left = 0;

  constructor(
    field: DatasheetColumn | undefined,
    readonly key: string,
  ) {
    this.#name = field?.name ?? key;
    this.#isNumber = field?.data_type === FieldType.number;
  }

  /** Numbers in the same place add up. Of texts, which may be codes, the first one stays. What is missing counts nowhere. */
  meet(there: unknown, given: unknown): unknown {
    // In a number field, what yields no amount counts as missing from here on, but as left out if
    // something was given.
    const next = this.#isNumber ? amountOf(given) : given;
    if (isMissing(next)) {
      if (!isMissing(given)) this.#left++;
      return there ?? null;
    }
    if (isMissing(there)) return next;
    if (typeof there === 'number' && typeof next === 'number') return tidy(add(there, next));
    // Equal values lose nothing and are not counted: "A", "A", "B" keeps "A" and counts one.
    if (next !== there) this.#left++;
    return there;
  }

  get problem(): Diagnostic[] {
    const [count, name] = [this.#left, this.#name];
    if (count === 0) return [];
    return this.#isNumber
      ? [warning('no_numbers', `${name}：${count} 个值不是数字，未计入合计`, { field: this.key, count, name })]
      : [
          warning('texts_met', `${name}：${count} 个值与同一位置的值不同，只保留第一个`, {
            field: this.key,
            count,
            name,
          }),
        ];
  }
}
