/** What an assistant is told about a form's records: the form, what the user sees of them, and what he may do. */
import type { FormField } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { resolveWidgetName } from '../../render/schema/widgetName';
import type { RecordsTableAiContext } from '../table/aiContext';

export type Intent = 'fill' | 'audit';

const FIELD_LIMIT = 300;
const OPTION_LIMIT = 20;
const ROW_LIMIT = 20;
const ROW_FIELD_LIMIT = 30;
const TEXT_LIMIT = 300;
/**
 * Counted in characters of the finished JSON text, its indentation included.
 */
const CONTEXT_LIMIT = 60_000;
const LABEL_LIMIT = 80;
/**
 * From this depth on, objects and lists are outlined instead of followed, which also ends the
 * recursion on values that contain themselves.
 */
const DEEPEST = 2;

const POLICIES: Readonly<Record<Intent, string>> = {
  audit:
    'This conversation is only for smart audit. Do not create or write new form records. Use approve_form_data only when the user explicitly asks to execute approval or unapproval.',
  fill: 'This conversation is only for smart data entry. Do not execute approval or unapproval. Use submit_form_data only for creating new records after validating the mapped data.',
};

/**
 * A cut text has 301 characters, the last being the ellipsis that tells the model something is
 * missing.
 */
const shorten = (text: string): string => (text.length > TEXT_LIMIT ? `${text.slice(0, TEXT_LIMIT)}…` : text);

/** Marks that pages leave in rows. */
const isInternal = (key: string): boolean => key.startsWith('__');

/** As much of a value as a model needs to know what it is about. */
export function compactValue(value: unknown, depth = 0): unknown {
  if (value === undefined || value === null || typeof value === 'number' || typeof value === 'boolean') return value;
  if (typeof value === 'function') return undefined;
  if (typeof value === 'string') return shorten(value);
  if (Array.isArray(value)) {
    // The length stays known although the entries are gone; above this depth the first three
    // entries stand for the list.
    if (depth >= DEEPEST) return { type: 'array', length: value.length };
    return value.slice(0, 3).map((entry) => compactValue(entry, depth + 1));
  }
  if (!isRecord(value)) return String(value);
  if (depth >= DEEPEST) return { type: 'object', keys: Object.keys(value).slice(0, 8) };
  // Internal keys go before the cut to twelve, or they would use up places of real ones.
  const keys = Object.keys(value).filter((key) => !isInternal(key));
  return compactKeys(value, keys.slice(0, 12), depth + 1);
}

/**
 * Keeps the order of `keys`, not that of the record. The depth is handed on as it is, so the
 * caller must already have counted its own level.
 */
function compactKeys(record: Json, keys: readonly string[], depth: number): Json {
  const entries = keys
    .filter((key) => Object.hasOwn(record, key))
    .map((key) => [key, compactValue(record[key], depth)]);
  // Functions come back as undefined and disappear here together with values that were undefined
  // from the start; null stays.
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

/**
 * Brings options of different shapes to a label and a value: `{ name: 'A', id: 7 }` becomes `{
 * label: 'A', value: 7 }`. Options that aren't records become plain texts.
 */
export function compactOptions(options: readonly unknown[]): unknown[] {
  return options.slice(0, OPTION_LIMIT).map((option) => {
    if (option === undefined || option === null) return option;
    if (!isRecord(option)) return String(option).slice(0, LABEL_LIMIT);
    // Only null and undefined pass on to the next candidate, so an empty label or a 0 is kept.
    const label = option.label ?? option.name ?? option.title ?? option.value ?? '';
    return {
      label: String(label).slice(0, LABEL_LIMIT),
      value: compactValue(option.value ?? option.id ?? option.key),
    };
  });
}

interface FieldSummary {
  key: string;
  /**
   * Tells where a nested field sits, such as `items[].amount` for a column of a list, while `key`
   * is the bare `amount`.
   */
  path: string;
  title: unknown;
  type: string;
  widget?: string;
  required: boolean;
  options?: unknown[];
  /**
   * How many options were left out: 25 options give 20 in the list and 5 here.
   */
  options_truncated?: number;
}

/**
 * Walks the schema depth first, so a parent stands before its children in the flat list.
 */
export function extractFieldSummaries(schema: FormField | undefined): FieldSummary[] {
  const summaries: FieldSummary[] = [];
  const walk = (holder: FormField, prefix: string) => {
    // `required` may be something other than a list; then no field of this holder counts as
    // required.
    const needed: unknown[] = Array.isArray(holder.required) ? holder.required : [];
    for (const [key, field] of Object.entries(holder.properties ?? {})) {
      // The list is shared by all levels, so nested fields use up the limit too. The return leaves
      // one level, and the loops above stop at the same test.
      if (summaries.length >= FIELD_LIMIT) return;
      // A field left out here takes everything below it along.
      if (!isRecord(field) || field.hasReturnParams === false) continue;
      const path = prefix + key;
      const widget = resolveWidgetName(field);
      // The first list found wins, even an empty one, so `enum` counts only where the props hold
      // no list.
      const options = [field.props?.options, field.enum].find((list): list is unknown[] => Array.isArray(list)) ?? [];
      summaries.push({
        ...{ key, path, title: field.title || key, type: field.type || 'string' },
        ...(widget && { widget }),
        required: needed.includes(key),
        ...(options.length > 0 && { options: compactOptions(options) }),
        ...(options.length > OPTION_LIMIT && { options_truncated: options.length - OPTION_LIMIT }),
      });
      if (field.type === 'object' && field.properties) walk(field, `${path}.`);
      else if (field.type === 'array' && field.items?.properties) walk(field.items, `${path}[].`);
    }
  };
  if (schema) walk(schema, '');
  return summaries;
}

export function compactRows(
  rows: unknown,
  summaries: readonly Pick<FieldSummary, 'key'>[],
  rowLimit = ROW_LIMIT,
  fieldLimit = ROW_FIELD_LIMIT,
): unknown[] {
  if (!Array.isArray(rows)) return [];
  // The ids come first so that the cut can't lose them, and the set removes a field that is itself
  // called `id`. With the usual limit of 30, at least 28 places remain for fields.
  const preferred = [...new Set(['id', 'data_id', ...summaries.map(({ key }) => key)])].slice(0, fieldLimit);
  return rows.slice(0, rowLimit).map((row) => {
    if (!isRecord(row)) return compactValue(row);
    // One known key is enough to show the row by the schema. A row without any would come out
    // empty, so its own keys are taken instead.
    const isKnown = preferred.some((key) => Object.hasOwn(row, key));
    const own = () => Object.keys(row).filter((key) => !isInternal(key));
    return compactKeys(row, isKnown ? preferred : own().slice(0, fieldLimit), 0);
  });
}

const sizeOf = (context: Json): string => JSON.stringify(context, null, 2);

/**
 * Anything but a list passes unchanged, so a missing part stays missing.
 */
const firstOf = (list: unknown, most: number): unknown => (Array.isArray(list) ? list.slice(0, most) : list);

/** The first of ever shorter contexts that fits. */
export function stringifyWithinLimit(context: Json, limit = CONTEXT_LIMIT): string {
  const { fields, currentPageData, selectedRows } = context;
  // Keeps everything but the three long lists, which are cut from the original context and not
  // from an earlier attempt.
  const shorter = (most: number, page: number, selected: number) => ({
    ...context,
    fields: firstOf(fields, most),
    currentPageData: firstOf(currentPageData, page),
    selectedRows: firstOf(selectedRows, selected),
  });
  const { form_id, form_name, field_count, currentPageDataSummary } = context;
  // Gives up the rows themselves but keeps their summary and the selected keys, with at most 80
  // fields.
  const least = (): Json => ({
    ...{ form_id, form_name, fields: firstOf(fields, 80), field_count },
    pagination: context.pagination,
    searchState: context.searchState,
    filterState: context.filterState,
    sortState: context.sortState,
    permissions: context.permissions,
    aiSettings: compactValue(context.aiSettings),
    currentPageDataSummary,
    selectedRowKeys: context.selectedRowKeys,
  });
  // The attempts are functions so that a shorter context is built only after the one before it
  // proved too long.
  for (const attempt of [() => context, () => shorter(120, 3, 3), () => shorter(100, 0, 2), least]) {
    const text = sizeOf(attempt());
    if (text.length <= limit) return text;
  }
  // Reached when even the least is too long, for instance through very many selected keys. What
  // remains is which form it is, the counts and this note.
  const note = 'Context was shortened on the client to stay under the request limit.';
  return sizeOf({ form_id, form_name, field_count, currentPageDataSummary, note });
}

interface ContextRequest {
  formId?: Id;
  formName?: string;
  intent?: Intent;
  /** The name of the intent for people. */
  label: string;
  aiContext?: Partial<RecordsTableAiContext>;
}

export function buildFormDataAiContext({
  formId,
  formName,
  intent = 'fill',
  label,
  aiContext = {},
}: ContextRequest): string {
  const { schema, currentPageData, selectedRows, selectedRowKeys = [], pagination } = aiContext;
  const fields = extractFieldSummaries(schema);
  const rows = compactRows(currentPageData, fields);
  // A missing part becomes an empty object, so its key still appears in the JSON, which would drop
  // undefined.
  const compact = (value: unknown) => compactValue(value ?? {});
  // `field_count` counts the described fields, and the flag beside it is true from 300 on, even if
  // the form has exactly that many. Rights become plain booleans, so a missing one reads as false.
  return stringifyWithinLimit({
    operation_intent: intent,
    operation_label: label,
    operation_policy: POLICIES[intent] ?? POLICIES.fill,
    form_id: formId,
    form_name: formName,
    schema_title: schema?.title,
    fields,
    field_count: fields.length,
    field_count_truncated: fields.length >= FIELD_LIMIT,
    aiSettings: compact(aiContext.aiSettings),
    approvalSettings: compact(aiContext.approvalSettings),
    validationSettings: compact(aiContext.validationSettings),
    selectedRowKeys,
    selectedRows: compactRows(selectedRows, fields),
    currentPageData: rows,
    currentPageDataSummary: {
      included: rows.length,
      totalOnPage: currentPageData?.length ?? 0,
      total: pagination?.total,
    },
    pagination: compact(pagination),
    searchState: compact(aiContext.searchState),
    filterState: compact(aiContext.filterState),
    sortState: compact(aiContext.sortState),
    permissions: Object.fromEntries(
      (['canAdd', 'canEdit', 'canDelete', 'canImport', 'canExport', 'canApprove', 'canApproveSelected'] as const).map(
        (right) => [right, Boolean(aiContext[right])],
      ),
    ),
  });
}
