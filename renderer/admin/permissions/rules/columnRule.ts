/** Which columns of a data sheet somebody sees, and which of them masked. */
import type { ColumnEntry } from '../../../contracts/grants';
import type { FieldType, Id } from '../../../contracts/widget';
import { type Join, joinLists } from '../../../kernel/join';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';

export interface SheetField {
  /** The column's name in its source; a reader may see another one. */
  o_name: string;
  name: string;
  data_type: FieldType;
  id?: Id;
  field_name?: string;
}

export interface ColumnChoice {
  shown: ReadonlySet<string>;
  /** Masking rules by column. */
  masks: ReadonlyMap<string, Id>;
}

const SOURCE_NAMES = ['o_name', 'oName'];
const OTHER_NAMES = ['field_id', 'fieldId', 'id', 'field_name', 'fieldName', 'name'];
const textOf = (value: unknown) => String(value ?? '').trim();

/**
 * The column that a stored entry means, whichever name it uses. One that is gone keeps its own name. One column may show
 * under the name that another has in the source, so that shown names come last, and never in place of a source name.
 */
export function resolveColumnPermissionKey(entry: unknown, fields: readonly SheetField[]): string {
  const named = (keys: readonly string[]) => keys.map((key) => textOf((entry as PlainRecord)[key])).filter(Boolean);
  const [sources, others] = isRecord(entry) ? [named(SOURCE_NAMES), named(OTHER_NAMES)] : [[], [textOf(entry)]];
  const names = [...sources, ...others].filter(Boolean);
  const find = (nameOf: (field: SheetField) => unknown, among = names) =>
    fields.find((field) => among.includes(textOf(nameOf(field)) || '-'));
  const field =
    find(({ o_name }) => o_name, sources.length > 0 ? sources : names) ??
    find(({ id }) => id) ??
    find(({ field_name }) => field_name) ??
    (sources.length > 0 ? undefined : find(({ name }) => name));
  return field?.o_name ?? names[0] ?? '';
}

/** Whether a rule names columns, but none that the sheet has: then nobody can tell what its author meant. */
export const isLostRule = (rule: readonly ColumnEntry[] | null, fields: readonly SheetField[]): boolean =>
  rule !== null &&
  rule.length > 0 &&
  fields.length > 0 &&
  !rule.some((entry) => fields.some(({ o_name }) => o_name === resolveColumnPermissionKey(entry, fields)));

export function readColumnRule(rule: readonly ColumnEntry[] | null, fields: readonly SheetField[]): ColumnChoice {
  if (!rule) return { shown: new Set(fields.map(({ o_name }) => o_name)), masks: new Map() };
  const entries = rule.map((entry) => ({ key: resolveColumnPermissionKey(entry, fields), mask: entry.masking_rule }));
  return {
    shown: new Set(entries.map(({ key }) => key).filter(Boolean)),
    masks: new Map(entries.flatMap(({ key, mask }) => (key && mask !== null ? [[key, mask]] : []))),
  };
}

/** Null when every column shows as it is. */
export function toColumnRule(fields: readonly SheetField[], { shown, masks }: ColumnChoice): ColumnEntry[] | null {
  const entries = fields
    .filter(({ o_name }) => shown.has(o_name))
    .map(({ o_name }) => ({ o_name, masking_rule: masks.get(o_name) ?? null }));
  const isOpen = entries.length === fields.length && entries.every(({ masking_rule }) => masking_rule === null);
  return isOpen ? null : entries;
}

/** Two people who hide or mask different columns of one sheet: "all columns" is a rule with each of them. */
export const joinColumnRules =
  (fields: readonly SheetField[]): Join<ColumnEntry[] | null> =>
  (...versions) => {
    const all = fields.map(({ o_name }) => ({ o_name, masking_rule: null as Id | null }));
    const listOf = (rule: ColumnEntry[] | null) =>
      rule?.map((entry) => ({
        o_name: resolveColumnPermissionKey(entry, fields),
        masking_rule: entry.masking_rule,
      })) ?? all;
    const [before, own, theirs] = versions.map((rule) => listOf(rule ?? null)) as [typeof all, typeof all, typeof all];
    const nameOf = (key: string) => fields.find(({ o_name }) => o_name === key)?.name ?? key;
    const join = joinLists<(typeof all)[number]>({
      keyOf: ({ o_name }) => o_name,
      nameOf: ({ o_name }) => nameOf(o_name),
    });
    return join(before, own, theirs);
  };

/** The values of a column as the server lists them, each once. */
export function normalizeColumnOptionValues(answer: unknown): string[] {
  const record: PlainRecord = recordOf(answer);
  const wrapped = ['data', 'results', 'list', 'rows', 'values', 'items'].map((key) => record[key]).find(Array.isArray);
  const list: unknown[] = Array.isArray(answer) ? answer : (wrapped ?? []);
  return [...new Set(list.map(textOf).filter(Boolean))];
}

export function normalizeMaskingRuleOptions(answer: unknown): { value: Id; label: string }[] {
  const record: PlainRecord = recordOf(answer);
  const wrapped = ['results', 'data', 'list'].map((key) => record[key]).find(Array.isArray);
  const list: unknown[] = Array.isArray(answer) ? answer : (wrapped ?? []);
  return list.filter(isRecord).flatMap(({ id, name }) => {
    const label = textOf(name);
    return textOf(id) && label ? [{ value: id as Id, label }] : [];
  });
}
