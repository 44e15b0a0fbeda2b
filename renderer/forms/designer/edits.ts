/**
 * Changes of a form. Each gives a new form that shares with the old one all that did not change: so twenty steps back
 * cost next to nothing, and only changed fields are drawn again.
 */
import type { FormField, FormSchema } from '../../contracts/form';
import { isRecord, type PlainRecord, safeEntries } from '../../kernel/records';
import {
  childEntries,
  type FieldPath,
  getFieldAtPath,
  getSiblingPosition,
  isWithin,
  ruleSourceOf,
  splitFieldPath,
} from './lookups';

export interface Placed {
  schema: FormSchema;
  path: FieldPath;
}

/** Puts a new field into a container, under a key that no other field of the form has. */
export function insertField(schema: FormSchema, container: FieldPath, index: number, field: FormField): Placed {
  const key = newKey(field, keysOf(schema));
  return place(schema, container, index, key, field);
}

/** Puts a field where it is the child at `index` afterwards. Rules anywhere that read it, or what is in it, follow. */
export function moveField(schema: FormSchema, path: FieldPath, container: FieldPath, index: number): Placed {
  const field = getFieldAtPath(schema, path);
  if (!field || isWithin(container, path)) return { schema, path };
  const source = ruleSourceOf(schema, path);
  const { id } = splitFieldPath(path);
  const without = removeField(schema, path);
  const taken = new Set(childEntries(containerAt(without, container)).map(([key]) => key));
  const key = taken.has(id) ? newKey(field, keysOf(schema)) : id;
  const moved = place(without, container, index, key, field);
  const target = ruleSourceOf(moved.schema, moved.path);
  return source === target ? moved : { ...moved, schema: followRenames(moved.schema, new Map([[source, target]])) };
}

/** A patched entry without a value is removed. */
export const patchField = (schema: FormSchema, path: FieldPath, patch: PlainRecord): FormSchema =>
  changeAt(schema, path, (field) => patched(field, patch));

export const patchForm = (schema: FormSchema, patch: PlainRecord): FormSchema => patched(schema, patch);

/** Puts a copy right behind the field. */
export function copyField(schema: FormSchema, path: FieldPath): Placed {
  const place = getSiblingPosition(schema, path);
  const field = getFieldAtPath(schema, path);
  if (!place || !field) return { schema, path };
  return insertCopy(schema, splitFieldPath(path).parentPath, place.index + 1, field, ruleSourceOf(schema, path));
}

/**
 * Puts a copy of a field into a container. It and the fields in it get new keys, and what its rules read inside the
 * original they read inside the copy. `source` is the original's name in rules.
 */
export function insertCopy(
  schema: FormSchema,
  container: FieldPath,
  index: number,
  original: FormField,
  source: string,
): Placed {
  const taken = keysOf(schema);
  const key = newKey(original, taken);
  const renames = new Map<string, string>();
  const rekey = (field: FormField, from: string, to: string): FormField => {
    renames.set(from, to);
    const list = field.type === 'array' ? '[].' : '.';
    const children = childEntries(field).map(([name, child]): [string, FormField] => {
      const childKey = newKey(child, taken);
      return [childKey, rekey(child, from + list + name, to + list + childKey)];
    });
    return children.length ? withChildren(field, children) : field;
  };
  const copy = rekey(original, source, '');
  const placed = place(schema, container, index, key, copy);
  const target = ruleSourceOf(placed.schema, placed.path);
  const inside = new Map([...renames].map(([from, to]) => [from, target + to]));
  return { ...placed, schema: changeAt(placed.schema, placed.path, (field) => rewire(field, renamer(inside))) };
}

export function removeField(schema: FormSchema, path: FieldPath): FormSchema {
  const { parentPath, id } = splitFieldPath(path);
  if (!getFieldAtPath(schema, path)) return schema;
  return changeAt(schema, parentPath, (container) =>
    withChildren(
      container,
      childEntries(container).filter(([key]) => key !== id),
    ),
  );
}

function place(schema: FormSchema, container: FieldPath, index: number, key: string, field: FormField): Placed {
  const next = changeAt(schema, container, (parent) => {
    // Only the columns of a table have a width in pixels.
    const isColumnWidth = typeof field.width === 'number' && parent.widget !== 'tableList';
    const placed = isColumnWidth ? patched(field, { width: undefined }) : field;
    return withChildren(parent, childEntries(parent).toSpliced(Math.max(0, index), 0, [key, placed]));
  });
  return { schema: next, path: [...container, key] };
}

const containerAt = (schema: FormSchema, path: FieldPath) => (path.length ? getFieldAtPath(schema, path) : schema);

/** Replaces the field at a path. Where there is none, nothing changes. */
function changeAt<Field extends FormField>(
  node: Field,
  path: FieldPath,
  change: (field: FormField) => FormField,
): Field {
  const [key, ...rest] = path;
  if (key === undefined) return change(node) as Field;
  for (const holder of [node, node.items]) {
    const child = holder?.properties && Object.hasOwn(holder.properties, key) && holder.properties[key];
    if (!child) continue;
    const next = changeAt(child, rest, change);
    if (next === child) return node;
    const properties = { ...holder.properties, [key]: next };
    return holder === node ? { ...node, properties } : { ...node, items: { ...node.items, properties } };
  }
  return node;
}

/** The order of the entries becomes the order of the fields, so a number that a field had for its place goes. */
function withChildren<Field extends FormField>(container: Field, children: [string, FormField][]): Field {
  const isNumbered = children.some(([, { order }]) => typeof order === 'number');
  const plain = isNumbered ? children.map(([key, { order, ...field }]): [string, FormField] => [key, field]) : children;
  let properties = Object.fromEntries(plain);
  // Records list keys such as "2024" first, whatever was asked for: only numbers keep the order then.
  if (Object.keys(properties).some((key, place) => key !== children[place]?.[0])) {
    properties = Object.fromEntries(plain.map(([key, field], order) => [key, { ...field, order }]));
  }
  if (container.type !== 'array') return { ...container, properties };
  return { ...container, items: { type: 'object', ...container.items, properties } };
}

function patched<Field extends FormField>(field: Field, patch: PlainRecord): Field {
  const changes = safeEntries(patch);
  const kept = Object.entries(field).filter(([key]) => !(Object.hasOwn(patch, key) && patch[key] === undefined));
  return {
    ...Object.fromEntries(kept),
    ...Object.fromEntries(changes.filter(([, value]) => value !== undefined)),
  } as Field;
}

function keysOf(schema: FormField): Set<string> {
  const keys = new Set<string>();
  const collect = (field: FormField) => {
    for (const [key, child] of childEntries(field)) {
      keys.add(key);
      collect(child);
    }
  };
  collect(schema);
  return keys;
}

const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';

/** The widget's name and five random characters; it is added to those that are taken. */
function newKey(field: FormField, taken: Set<string>): string {
  const name = String(field.widget || field.type || 'field').replace(/\W/g, '') || 'field';
  for (;;) {
    const random = crypto.getRandomValues(new Uint8Array(5));
    const key = name + Array.from(random, (value) => LETTERS[value % LETTERS.length]).join('');
    if (taken.has(key)) continue;
    taken.add(key);
    return key;
  }
}

type Rename = (source: string) => string;

/** Renames a path by the longest part of it that has another name now. */
function renamer(renames: ReadonlyMap<string, string>): Rename {
  return (source) => {
    for (
      let end = source.length;
      end > 0;
      end = Math.max(source.lastIndexOf('.', end - 1), source.lastIndexOf('[', end - 1))
    ) {
      const name = renames.get(source.slice(0, end));
      if (name !== undefined) return name + source.slice(end);
    }
    return source;
  };
}

const withoutRows = (source: string) => source.replaceAll('[]', '');

function followRenames(schema: FormSchema, renames: ReadonlyMap<string, string>): FormSchema {
  const next = rewire(schema, renamer(renames));
  const extensions = next['x-form-extensions'];
  const validation = extensions?.validation;
  if (!isRecord(validation) || !Array.isArray(validation.regularRules)) return next;
  const rename = renamer(new Map([...renames].map(([from, to]) => [withoutRows(from), withoutRows(to)])));
  const regularRules = sameOr(validation.regularRules, (rule) => renameAt(rule, 'field', rename));
  if (regularRules === validation.regularRules) return next;
  return { ...next, 'x-form-extensions': { ...extensions, validation: { ...validation, regularRules } } };
}

/** The field with what its rules, and those of the fields in it, read under the new names. */
function rewire<Field extends FormField>(field: Field, rename: Rename): Field {
  let next = field;
  const set = (key: string, value: unknown) => {
    if (value !== next[key]) next = { ...next, [key]: value };
  };
  if (Array.isArray(field.dependencies)) {
    set(
      'dependencies',
      sameOr(field.dependencies, (one) => (typeof one === 'string' ? rename(one) : one)),
    );
  }
  const { reactions } = field;
  if (reactions) {
    set(
      'reactions',
      Array.isArray(reactions) ? sameOr(reactions, (rule) => rewireRule(rule, rename)) : rewireRule(reactions, rename),
    );
  }
  const meta = field['x-meta-build'];
  if (isRecord(meta) && isRecord(meta.defaultValueBuild)) {
    const build = rewireBuild(meta.defaultValueBuild, rename);
    if (build !== meta.defaultValueBuild) set('x-meta-build', { ...meta, defaultValueBuild: build });
  }
  for (const holder of ['properties', 'items'] as const) {
    const properties = holder === 'items' ? field.items?.properties : field.properties;
    if (!isRecord(properties)) continue;
    const own = sameRecordOr(properties, (child) => (isRecord(child) ? rewire(child as FormField, rename) : child));
    if (own !== properties) set(holder, holder === 'items' ? { ...field.items, properties: own } : own);
  }
  for (const [key, value] of Object.entries(next)) {
    if (key !== 'properties' && key !== 'items') set(key, rewireTemplates(value, rename));
  }
  return next;
}

/** Expressions that were written by hand read the whole form: "{{ formData.trip.days > 3 }}". */
function rewireTemplates(value: unknown, rename: Rename): unknown {
  if (Array.isArray(value)) return sameOr(value, (entry) => rewireTemplates(entry, rename));
  if (isRecord(value)) return sameRecordOr(value, (entry) => rewireTemplates(entry, rename));
  if (typeof value !== 'string' || !/^\s*\{\{|^formData\./.test(value)) return value;
  return value.replace(/(?<![\p{L}\w$.])formData\.([\p{L}\w$]+(?:\.[\p{L}\w$]+)*)/gu, (text, path: string) => {
    const name = rename(path);
    return name.includes('[') ? text : `formData.${name}`; // one row of a list has no name there
  });
}

function rewireRule<Rule>(rule: Rule, rename: Rename): Rule {
  if (!isRecord(rule) || !Array.isArray(rule.dependencies)) return rule;
  const dependencies = sameOr(rule.dependencies, (one) => renameAt(one, 'source', rename));
  return dependencies === rule.dependencies ? rule : { ...rule, dependencies };
}

/** What the editors of the default value remember, so that they open with the right fields. */
function rewireBuild(build: PlainRecord, rename: Rename): PlainRecord {
  const reaction = rewireRule(build.reaction, rename);
  const quickRules = Array.isArray(build.quickRules)
    ? sameOr(build.quickRules, (rule) => {
        if (!isRecord(rule) || !Array.isArray(rule.conditions)) return rule;
        const conditions = sameOr(rule.conditions, (one) => renameAt(one, 'source', rename));
        return conditions === rule.conditions ? rule : { ...rule, conditions };
      })
    : build.quickRules;
  const kept = isRecord(build.kept) ? sameRecordOr(build.kept, (rule) => rewireRule(rule, rename)) : build.kept;
  if (reaction === build.reaction && quickRules === build.quickRules && kept === build.kept) return build;
  return {
    ...build,
    ...(reaction !== undefined && { reaction }),
    ...(quickRules !== undefined && { quickRules }),
    ...(kept !== undefined && { kept }),
  };
}

function renameAt(record: unknown, key: string, rename: Rename): unknown {
  if (!isRecord(record) || typeof record[key] !== 'string') return record;
  const name = rename(record[key]);
  return name === record[key] ? record : { ...record, [key]: name };
}

/** The record itself when no entry changes. */
function sameRecordOr(record: PlainRecord, change: (value: unknown) => unknown): PlainRecord {
  const changed = Object.entries(record).map(([key, value]) => [key, change(value)] as const);
  return changed.every(([key, value]) => value === record[key]) ? record : Object.fromEntries(changed);
}

/** The list itself when no entry changes. */
function sameOr<Entry>(list: readonly Entry[], change: (entry: Entry) => unknown): Entry[] {
  const next = list.map(change) as Entry[];
  return next.every((entry, place) => entry === list[place]) ? (list as Entry[]) : next;
}
