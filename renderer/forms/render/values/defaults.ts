/** What the fields of a new record or a new row start with. */
import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { deepCopy, isAbsent, isMissing, isRecord } from '../../../kernel/records';
import { evaluateTemplate, isTemplate } from '../reactions/templates';
import { fieldEntries } from '../schema/order';
import { type DataPath, isRowList, readPath, writePath } from '../schema/paths';
import { resolveCurrentDepartments, resolveCurrentUser, type UserSources } from './currentUser';
import { resolveDateMacro } from './dateMacros';
import { kindOf, storedFormatOf } from './kind';
import { asGiven, readWritten } from './storedValue';

/** As the designer's default-value setting writes it. */
interface DefaultValueBuild extends Json {
  mode?: 'custom' | 'quick' | 'formula' | 'linkage';
  text?: string;
  quickPreset?: string;
  preset?: string;
  formula?: string;
  linkage?: string;
  linkageConfig?: { source?: string };
  reaction?: unknown;
}

const buildOf = (field: FormField): DefaultValueBuild | undefined => {
  const meta = field['x-meta-build'];
  return isRecord(meta) && isRecord(meta.defaultValueBuild) ? meta.defaultValueBuild : undefined;
};

/**
 * A default is typed as text, and read as the form's import would read it. Choices may come later, and an author may name one
 * that isn't there yet; what is no number, day or answer at all is no default.
 */
function typedDefault(text: string, field: FormField): unknown {
  if (text === '' || isTemplate(text as unknown)) return text;
  const kind = kindOf(field);
  const read = readWritten(kind, text, {});
  if (!read) return text;
  if (!read.problem) return read.value;
  if (!['option', 'person', 'department'].includes(read.problem)) return undefined;
  return asGiven(kind, text);
}

/** Whether the field can begin with what its author has typed. */
export function isReadableDefault(field: FormField): boolean {
  const { mode, text = '' } = buildOf(field) ?? {};
  return mode !== 'custom' || startWith(field, text) !== undefined;
}

const startWith = (field: FormField, text: string): unknown =>
  resolveDateMacro(text, storedFormatOf(kindOf(field))) ?? typedDefault(text, field);

/** A field with the `value` that its default-value setting stands for. */
export function applyDefaultValueBuild(field: FormField, context: UserSources): FormField {
  const build = buildOf(field);
  if (!build) return field;
  const { mode, text = '', formula, linkage, reaction } = build;
  if (mode === 'custom') return { ...field, value: startWith(field, text) };
  if (mode === 'quick') {
    const preset = build.quickPreset || build.preset || text;
    if (preset === 'currentUser') return { ...field, value: resolveCurrentUser(field, context) };
    if (preset === 'currentDepartment') return { ...field, value: resolveCurrentDepartments(field, context) };
    return field;
  }
  if (reaction) return field; // the field's own rules compute it
  if (mode === 'formula') return { ...field, value: formula || field.value };
  const source = isRecord(build.linkageConfig) ? build.linkageConfig.source : undefined;
  if (mode === 'linkage') {
    return {
      ...field,
      value: (source && `{{ ${source.includes('[]') ? '' : 'formData.'}${source} }}`) || linkage || field.value,
    };
  }
  return field;
}

/** The value of a field's schema that is a template: it is written whenever its result changes. */
export function valueTemplateOf(field: FormField, context: UserSources): string | undefined {
  if (context.globalConfig.mustacheDisabled) return undefined;
  const { value } = applyDefaultValueBuild(field, context);
  return isTemplate(value) ? value : undefined;
}

function startOf(field: FormField, values: Json, path: DataPath, context: UserSources, isPlain: boolean): unknown {
  const { value, default: given, defaultValue } = applyDefaultValueBuild(field, context);
  const start = [value, given, defaultValue].find((one) => !isMissing(one));
  if (isPlain && isTemplate(start)) return undefined;
  const result = deepCopy(evaluateTemplate(start, values, path));
  return typeof result === 'number' && !Number.isFinite(result) ? undefined : result;
}

/** The values with a default in every field of this group or row that has none. Lists get their fewest rows. */
export const fillDefaults = (values: Json, group: FormField, path: DataPath, context: UserSources): Json =>
  // Templates come last, since they may read a field further down.
  [true, false].reduce((filled, isPlain) => fill(filled, group, path, context, isPlain), values);

function fill(values: Json, group: FormField, path: DataPath, context: UserSources, isPlain: boolean): Json {
  let filled = values;
  for (const [key, field] of fieldEntries(group.properties)) {
    const place = [...path, key];
    const isGroup =
      (field.type === 'object' || field.type === 'void') && field.properties && field.widgetType !== 'field';
    if (!isGroup && isAbsent(readPath(filled, place))) {
      const start = startOf(field, filled, place, context, isPlain);
      if (!isAbsent(start)) filled = writePath(filled, place, start);
    }
    if (isGroup) filled = fill(filled, field, place, context, isPlain);
    if (isRowList(field)) filled = fillRows(filled, field, place, context, isPlain);
  }
  return filled;
}

/** A list may want more: nobody fills in so many rows, and a mistyped number would hold the page up. */
const MOST_FIRST_ROWS = 100;

function fillRows(
  values: Json,
  list: FormField & { items: FormField },
  path: DataPath,
  context: UserSources,
  isPlain: boolean,
): Json {
  const present = readPath(values, path);
  const rows = Array.isArray(present) ? present : [];
  const count = Math.max(rows.length, Math.min(Number(list.min) || 0, MOST_FIRST_ROWS));
  let filled = values;
  for (let row = 0; row < count; row++) {
    if (!isRecord(rows[row])) filled = writePath(filled, [...path, row], {});
    filled = fill(filled, list.items, [...path, row], context, isPlain);
  }
  return filled;
}
