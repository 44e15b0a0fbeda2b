/** The steps that choose, order and convert fields. */
import type { DatasheetColumn } from '../../contracts/data';
import { FieldType, type Json } from '../../contracts/widget';
import { amountOf } from '../numbers';
import { recordOf } from '../records';
import { ofType } from '../sheetFields';
import { error, fieldNamed, keysIn, missingKeys, type ProcessKind, type Row, warning } from './records';
import { convertValue } from './values';

/**
 * The default names every field in the order of the sheet, so a new step changes nothing until it
 * is edited.
 */
const allFields = (fields: readonly DatasheetColumn[]) => ({ fields: fields.map(({ o_name }) => o_name) });

/**
 * Builds new rows with just these keys, in this order; the rows that came in stay untouched.
 */
const pick = (rows: readonly Row[], fields: readonly DatasheetColumn[]): Row[] =>
  rows.map((row) => Object.fromEntries(fields.map(({ o_name }) => [o_name, row[o_name]])));

/**
 * The order is that of the keys, not of the sheet. Repeated and unknown keys drop out: "b", "x",
 * "b", "a" gives b and a where the sheet has no x.
 */
const namedFields = (fields: readonly DatasheetColumn[], keys: readonly string[]): DatasheetColumn[] =>
  [...new Set(keys)].flatMap((key) => fieldNamed(fields, key) ?? []);

/** A field that the sheet has lost is left out; the rest goes on. */
const lostFields = (fields: readonly DatasheetColumn[], keys: readonly string[]) => {
  // A warning and not an error, because `executePipeline` stops at errors.
  const lost = missingKeys(fields, keys);
  return lost.length ? [warning('field_missing', `字段不存在：${lost.join('、')}`, { fields: lost })] : [];
};

export const selectFields: ProcessKind = {
  code: 'select_fields',
  labelKey: 'processingSelectFields',
  fallback: '选择字段',
  defaults: allFields,
  // One field that still exists is enough here; `run` then warns of the others.
  check: (config, fields) =>
    namedFields(fields, keysIn(config.fields)).length ? [] : [error('fields_required', '请至少选择一个字段')],
  run(rows, fields, config) {
    const keys = keysIn(config.fields);
    const chosen = namedFields(fields, keys);
    return { data: pick(rows, chosen), fields: chosen, diagnostics: lostFields(fields, keys) };
  },
};

export const orderFields: ProcessKind = {
  code: 'order_fields',
  labelKey: 'processingOrderFields',
  fallback: '字段设置',
  defaults: allFields,
  check: () => [],
  run(rows, fields, config) {
    const first = namedFields(fields, keysIn(config.fields));
    // Fields that the configuration does not name follow in their old order, so none is lost: a,
    // b, c with "c" configured becomes c, a, b.
    const ordered = [...first, ...fields.filter((field) => !first.includes(field))];
    return { data: pick(rows, ordered), fields: ordered, diagnostics: [] };
  },
};

/**
 * Types chosen for single fields. `castTypeOf` looks here first, then at the shared `dataType`,
 * and takes text when neither is set.
 */
const typesIn = (config: Json): Json => recordOf(config.castTypes);

/** The type to which a field is converted. */
export const castTypeOf = (config: Json, key: string): number =>
  Number(typesIn(config)[key] ?? config.dataType ?? FieldType.text);

/** Years, day numbers of workbooks and seconds are no milliseconds: as these they all lie in 1970. */
const isFirstYear = (given: unknown, time: unknown): boolean =>
  amountOf(given) !== undefined && typeof time === 'number' && new Date(time).getUTCFullYear() === 1970;

export const castFields: ProcessKind = {
  code: 'cast_fields',
  labelKey: 'processingCastFields',
  fallback: '类型转换',
  defaults: () => ({ fields: [], dataType: FieldType.text, castTypes: {} }),
  // Asks only whether keys are given. Keys that the sheet has lost pass, and `run` warns of them.
  check: (config) => (keysIn(config.fields).length ? [] : [error('cast_required', '请选择要转换的字段')]),
  run(rows, fields, config) {
    const keys = keysIn(config.fields);
    // One record for each field gathers its counts over all rows. `message` holds the reason of
    // the last failure, so the warning names one reason even where several occurred.
    const cast = namedFields(fields, keys).map(({ o_name, name }) => ({
      ...{ key: o_name, name, type: castTypeOf(config, o_name), failures: 0, message: '', doubtful: 0 },
    }));
    const data = rows.map((row) => {
      // A copy, since the pipeline remembers the incoming rows as the input of this step and the
      // result of the one before.
      const changed = { ...row };
      for (const field of cast) {
        const converted = convertValue(row[field.key], field.type);
        // Tests for the key and not for its content, so a conversion that yields null is still no
        // failure.
        if ('value' in converted) {
          changed[field.key] = converted.value;
          // Compares with the value before conversion. A doubtful date stays in the data and only
          // leads to a warning.
          if (field.type === FieldType.date && isFirstYear(row[field.key], converted.value)) field.doubtful += 1;
        } else {
          changed[field.key] = null;
          field.failures += 1;
          field.message = converted.message;
        }
      }
      return changed;
    });
    const typed = fields.map((field) => {
      const found = cast.find(({ key }) => key === field.o_name);
      if (!found) return field;
      // Values cast to type 4 are converted as such, but their column is described as a number
      // column.
      const data_type = (found.type === 4 ? FieldType.number : found.type) as FieldType;
      return data_type === field.data_type ? field : { ...field, ...ofType(data_type) };
    });
    const failed = cast
      .filter(({ failures }) => failures)
      .map(({ key, name, failures, message }) =>
        warning('cast_failed', `${name}：${failures} 个值${message}，已置空`, {
          ...{ field: key, count: failures, name, reason: message },
        }),
      );
    const doubtful = cast
      .filter((field) => field.doubtful)
      .map(({ key, name, doubtful: count }) =>
        warning('cast_1970', `${name}：${count} 个值成为 1970 年的日期，请检查`, { field: key, count, name }),
      );
    return { data, fields: typed, diagnostics: [...lostFields(fields, keys), ...failed, ...doubtful] };
  },
};
