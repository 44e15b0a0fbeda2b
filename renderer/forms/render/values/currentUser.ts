/** Who fills the form in, from what the page hands over or has stored. */
import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { isRecord, listOf } from '../../../kernel/records';
import { storage } from '../../../shell/core/storage';

export interface UserSources {
  globalProps: Json;
  globalConfig: Json;
}

/**
 * The order of the keys is the order in which they are tried.
 */
const CONFIG_KEYS = ['userProfile', 'currentUserProfile', 'currentUser', 'user'];
const STORED_KEYS = ['userProfile', 'currentUser', 'user', 'last_user'];
const DEPARTMENT_KEYS = [
  'departments',
  'department',
  'depts',
  'dept',
  'dept_id',
  'department_id',
  'deptId',
  'departmentId',
];

/**
 * What the page hands over comes before its configuration, and that before what is stored; both
 * resolvers take the first source that yields something.
 */
const sourcesOf = ({ globalProps, globalConfig }: UserSources): unknown[] => [
  ...[...CONFIG_KEYS, 'loginUser'].map((key) => globalProps[key]),
  ...CONFIG_KEYS.map((key) => globalConfig[key]),
  ...STORED_KEYS.map((key) => storage.getJSON(key)),
];

/**
 * A source may be a record or the JSON text of one. Broken JSON, or a text such as "7" that holds
 * no record, counts as no source instead of throwing.
 */
function asRecord(source: unknown): Json | undefined {
  if (isRecord(source)) return source;
  if (typeof source !== 'string') return undefined;
  try {
    const read: unknown = JSON.parse(source);
    return isRecord(read) ? read : undefined;
  } catch {
    return undefined;
  }
}

/** Ids are compared as texts in all records of forms. */
function idFrom(entry: unknown, keys: readonly string[]): string | undefined {
  // The first key that is neither null nor undefined decides, so later keys are not tried after an
  // empty text.
  const id = isRecord(entry)
    ? keys.map((key) => entry[key]).find((value) => value !== undefined && value !== null)
    : entry;
  // The check goes by type and not by truthiness, so the number 0 becomes "0".
  return (typeof id === 'string' && id !== '') || typeof id === 'number' ? String(id) : undefined;
}

const isMultiple = ({ props }: FormField): boolean => isRecord(props) && props.multiple === true;

export function resolveCurrentUser(field: FormField, context: UserSources): string | string[] | undefined {
  const id = sourcesOf(context)
    .map((source) => idFrom(asRecord(source), ['id', 'user_id', 'userId', 'uid']))
    .find((one) => one !== undefined);
  return isMultiple(field) ? listOf(id) : id;
}

/** The departments of a user, each once. */
export function collectDepartmentIds(source: unknown): string[] {
  const user = asRecord(source);
  const entries = DEPARTMENT_KEYS.flatMap((key) => listOf(user?.[key]));
  // Entries may be records or bare ids: [{ id: 3 }, "3", 4] under `departments` gives "3" and "4".
  // Entries without an id drop out.
  return [...new Set(entries.flatMap((entry) => idFrom(entry, ['id', 'dept_id', 'department_id', 'value']) ?? []))];
}

export function resolveCurrentDepartments(field: FormField, context: UserSources): string | string[] | undefined {
  // Departments of different sources are never mixed, and they may come from another source than
  // the user's id.
  const ids = sourcesOf(context)
    .map(collectDepartmentIds)
    .find((found) => found.length > 0);
  // Without any department a field for several starts with an empty list and a single one with
  // undefined; of more than one, a single field takes the first.
  return isMultiple(field) ? (ids ?? []) : ids?.[0];
}
