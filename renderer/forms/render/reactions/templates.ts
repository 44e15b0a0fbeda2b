/** Templates: texts of a field such as "{{ formData.kind === 'other' }}", which stand for a value. */
import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { deepCopy, isRecord, recordOf } from '../../../kernel/records';
import { compileExpression, type Names } from '../../../kernel/script/compile';
import { fieldEntries } from '../schema/order';
import { type DataPath, isRowList, isRowNumber, readPath, writePath } from '../schema/paths';
import { functionLibrary } from './functions';

const TEMPLATE = /^\s*\{\s*\{([\s\S]*)\}\s*\}\s*$/;

export const isTemplate = (value: unknown): value is string =>
  typeof value === 'string' && value.includes('{') && TEMPLATE.test(value);

/** A chain of names with at least one "[]", as in "order.items[].price". */
const ROW_REFERENCE =
  /(?<![\p{L}\p{N}_$.\])])[\p{L}_$][\p{L}\p{N}_$]*(?:\.[\p{L}_$][\p{L}\p{N}_$]*)*\[\](?:\[\]|\.[\p{L}_$][\p{L}\p{N}_$]*)*/gu;

/** What an expression says of "its" row, in names that hold for every row: `$row1` is the record of the outermost one. */
function nameRows(expression: string, path: DataPath): string {
  if (!expression.includes('[]')) return expression;
  return expression.replace(ROW_REFERENCE, (reference) => {
    const steps = reference.match(/[^.[\]]+|\[\]/g) ?? [];
    let place = path.indexOf(steps[0]!);
    let known = 0; // how many steps of the reference lead to a row of the path
    let rows = 0;
    for (const [index, step] of steps.entries()) {
      const own = path[place];
      if (place < 0 || own === undefined || (step === '[]' ? !isRowNumber(own) : own !== step)) break;
      if (step === '[]') {
        known = index + 1;
        rows = path.slice(0, place + 1).filter(isRowNumber).length;
      }
      place++;
    }
    if (known === 0) return reference;
    const rest = steps.slice(known).map((step) => (step === '[]' ? '[]' : `.${step}`));
    return `$row${rows}${rest.join('')}`;
  });
}

const expressions = new Map<string, string>();

function expressionOf(template: string, path: DataPath): string {
  const key = template.includes('[]')
    ? `${path.map((step) => (isRowNumber(step) ? '' : step)).join('.')}\n${template}`
    : template;
  let expression = expressions.get(key);
  if (expression === undefined) {
    expression = nameRows(TEMPLATE.exec(template)?.[1]?.trim() ?? template, path);
    if (expressions.size > 5000) expressions.clear();
    expressions.set(key, expression);
  }
  return expression;
}

/** The records of the rows around a place, outer first. */
export const rowsAround = (values: Json, path: DataPath): unknown[] =>
  path.flatMap((step, place) => (isRowNumber(step) ? [readPath(values, path.slice(0, place + 1))] : []));

/** What a template stands for at a place of the form; null when it can't be computed. Other values are themselves. */
export function evaluateTemplate(
  template: unknown,
  values: Json,
  path: DataPath = [],
  scope: Names = {},
  compile = compileExpression,
): unknown {
  if (!isTemplate(template)) return template;
  const rows = rowsAround(values, path);
  const names: Record<string, unknown> = {
    $fn: functionLibrary,
    ...scope,
    formData: values,
    rootValue: rows.at(-1) ?? {},
  };
  for (const [place, row] of rows.entries()) names[`$row${place + 1}`] = row;
  try {
    return compile(expressionOf(template, path))(names);
  } catch {
    return null;
  }
}

export interface TemplateSlot {
  path: DataPath;
  text: string;
}

const slots = new WeakMap<FormField, TemplateSlot[]>();

/** Of the fields inside a group, these take care themselves; values are written by the form, not drawn. */
const NOT_DRAWN = [
  'reactions',
  'properties',
  'items',
  'value',
  'default',
  'defaultValue',
  'x-meta-build',
  'x-form-extensions',
];

export function templatesOf(field: FormField): TemplateSlot[] {
  let found = slots.get(field);
  if (!found) {
    found = Object.entries(field).flatMap(([key, value]) =>
      NOT_DRAWN.includes(key) ? [] : findTemplates(value, [key]),
    );
    slots.set(field, found);
  }
  return found;
}

function findTemplates(value: unknown, path: DataPath): TemplateSlot[] {
  if (isTemplate(value)) return [{ path, text: value }];
  if (Array.isArray(value)) return value.flatMap((entry, place) => findTemplates(entry, [...path, place]));
  if (!isRecord(value) || value.mustacheParse === false) return [];
  return Object.entries(value).flatMap(([key, entry]) => findTemplates(entry, [...path, key]));
}

export const evaluateSlots = (found: readonly TemplateSlot[], values: Json, path: DataPath): unknown[] =>
  found.map(({ text }) => evaluateTemplate(text, values, path));

export const fillSlots = (field: FormField, found: readonly TemplateSlot[], results: readonly unknown[]): FormField =>
  found.reduce((filled, slot, place) => writePath(filled, slot.path, results[place]), field);

/** A field with the values of its templates in their place. */
export function resolveSchemaTemplates(field: FormField, values: Json, path: DataPath = []): FormField {
  const found = templatesOf(field);
  return found.length === 0 ? field : fillSlots(field, found, evaluateSlots(found, values, path));
}

/** Values completed by the defaults of the schema, as templates see them: a list without rows has one of defaults. */
export function fillSchemaDefaults(schema: FormField, value: unknown): unknown {
  if (schema.type === 'object') {
    const record: Json = recordOf(value);
    const missing = fieldEntries(schema.properties).flatMap(([key, field]) => {
      const filled = fillSchemaDefaults(field, record[key]);
      return filled === record[key] ? [] : [[key, filled] as const];
    });
    return missing.length === 0 && record === value ? record : { ...record, ...Object.fromEntries(missing) };
  }
  if (value !== undefined && value !== null) return value;
  const start = schema.value ?? schema.default;
  if (start !== undefined && !isTemplate(start)) return deepCopy(start);
  return isRowList(schema) ? [fillSchemaDefaults(schema.items, undefined)] : value;
}

const completed = new WeakMap<Json, Json>();

/** Once for each state of the form's values. */
export function completeValues(schema: FormField, values: Json): Json {
  let full = completed.get(values);
  if (!full) {
    full = fillSchemaDefaults(schema, values) as Json;
    completed.set(values, full);
  }
  return full;
}
