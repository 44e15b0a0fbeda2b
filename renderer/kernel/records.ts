/** A plain record: not a list, not an object of a class. */
export type PlainRecord = Record<string, unknown>;

export function isRecord(value: unknown): value is PlainRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Keys that would reach beyond the record itself. Records come from servers and files. */
const UNSAFE_KEYS = new Set(['__proto__', 'constructor', 'prototype']);

export const safeEntries = (record: object): [string, unknown][] =>
  Object.entries(record).filter(([key]) => !UNSAFE_KEYS.has(key));

/** The entries of a table of our own, with its names as the compiler knows them. */
export const entriesOf = <Table extends object>(table: Table) =>
  Object.entries(table) as { [Name in keyof Table]-?: [Name, Table[Name]] }[keyof Table][];

/** Copies records and lists at any depth. Functions, dates and objects of classes are shared. */
export function deepCopy<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(deepCopy) as Value;
  if (!isRecord(value)) return value;
  return Object.fromEntries(safeEntries(value).map(([key, entry]) => [key, deepCopy(entry)])) as Value;
}

/**
 * Lays settings over others: records are merged at any depth, lists and single values replace. What has no value
 * changes nothing. Neither argument is changed.
 */
export function mergeRecords<Base>(base: Base, over: unknown): Base {
  if (over === undefined) return deepCopy(base);
  if (!isRecord(over)) return deepCopy(over) as Base;
  const merged: PlainRecord = isRecord(base) ? deepCopy(base) : {};
  for (const [key, value] of safeEntries(over)) {
    if (value !== undefined) merged[key] = mergeRecords(merged[key], value);
  }
  return merged as Base;
}

/** Records of the drawing library and of older settings hold one entry or a list of them. */
export function listOf<Entry>(value: Entry | readonly Entry[] | null | undefined): Entry[] {
  if (value === null || value === undefined) return [];
  return Array.isArray(value) ? [...value] : [value as Entry];
}

/** Servers write null for a field that was never set; here it is absent, so that its default holds. */
export const withoutNulls = <Entry extends object>(record: Entry): Entry =>
  Object.fromEntries(safeEntries(record).filter(([, value]) => value !== null)) as Entry;

/** What authors and users have entered: there null may be a value. */
const ENTERED = new Set(['setting', 'config', 'content', 'option', 'params', 'value', 'output', 'input']);

/** `withoutNulls` for all records in an answer, at any depth. Lists keep their entries. */
export function completed<Answer>(answer: Answer): Answer {
  if (Array.isArray(answer)) return answer.map(completed) as Answer;
  if (!isRecord(answer)) return answer;
  const members = safeEntries(withoutNulls(answer));
  return Object.fromEntries(
    members.map(([name, member]) => [name, ENTERED.has(name) ? member : completed(member)]),
  ) as Answer;
}

/** The members of a record but for some: of a saved one, what nobody here knows of it. */
export const omitKeys = (record: object, keys: readonly string[]): PlainRecord =>
  Object.fromEntries(safeEntries(record).filter(([key]) => !keys.includes(key)));

/** What should be a record; an empty one in place of anything else. */
export const recordOf = (value: unknown): PlainRecord => (isRecord(value) ? value : {});

/** The records in what should be a list of them. */
export const recordsIn = (value: unknown): PlainRecord[] => (Array.isArray(value) ? value.filter(isRecord) : []);

/** Servers send whole lists bare or in one of two wrappings. */
export function normalizeListResponse<Entry>(answer: unknown): Entry[] {
  if (Array.isArray(answer)) return answer;
  if (!isRecord(answer)) return [];
  return ([answer.results, answer.data].find(Array.isArray) as Entry[] | undefined) ?? [];
}

/** What a record itself has under a name that people choose: a column may be called "constructor", too. */
export const ownValue = <Value>(record: Readonly<Record<string, Value>>, name: string | number): Value | undefined =>
  Object.hasOwn(record, name) ? record[name] : undefined;

/** Null or nothing at all; an empty text is a value. */
export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined;

/** Nothing was entered or stored: an empty text says no more than null. */
export const isMissing = (value: unknown) => value === undefined || value === null || value === '';
export const isGiven = (value: unknown): boolean => !isMissing(value);
