/** The fields of a form as its records show them: in columns, filters, sort rules, exports and imports. */
import type { FormField, FormRecord, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';
import { choiceRulesOf, everyChoice, withChoices } from '../../render/reactions/choices';
import type { OwnedRule } from '../../render/reactions/ruleIndex';
import { applyBindOnLoad, applyBindOnSubmit } from '../../render/schema/bind';
import { cleanFormValues } from '../../render/schema/clean';
import { flatSchemaOf } from '../../render/schema/flat';
import { optionsOf } from '../../render/schema/options';
import { orderedFields } from '../../render/schema/order';
import { type DataPath, flatKeyOf, readPath } from '../../render/schema/paths';
import { hasRuledChoices, kindOf, type ValueKind } from '../../render/values/kind';
import { getApprovalSettings } from '../../settings/records';

export interface RecordField extends ValueKind {
  /** The keys from the root joined by ".": filters and sort rules name a field so. Lists add no mark of their own. */
  path: string;
  title: string;
  /** The titles of the groups and lists around it, the outer first. */
  groups: readonly { key: string; title: string }[];
  /** Where its value stands: in the record, in a row of its sub-table, or in a row of the list inside that row. */
  inner: DataPath;
  /** The path of the list of rows that it is a column of. */
  subTable?: string;
  /** The list inside the rows of the sub-table, by its path there. */
  nestedList?: string;
  /** The system keeps it beside the form's values. */
  isSystem?: boolean;
  /** What can be chosen follows from other fields: `options` are those of all records. */
  choiceRules?: readonly OwnedRule[];
}

export const isRowTable = (field: FormField): field is FormField & { items: FormField } =>
  field.type === 'array' && isRecord(field.items?.properties);

/** A group of fields; some objects are the value of one field. */
export const isGroup = (field: FormField): boolean => isRecord(field.properties) && field.widgetType !== 'field';

/** Whether records hold a value for it. */
export const carriesValue = (field: FormField): boolean =>
  field.type !== 'void' && field.widget !== 'divider' && field.hasReturnParams !== false;

const known = new WeakMap<FormSchema, RecordField[]>();

/** In the order of the form, without what is hidden. */
export function fieldsOf(schema: FormSchema): RecordField[] {
  let fields = known.get(schema);
  if (!fields) {
    const flat = flatSchemaOf(schema);
    fields = collect(schema.properties, { prefix: '', groups: [], inner: [] }).map((field) => {
      const rules = hasRuledChoices(field.field) ? choiceRulesOf(flat, flatKeyOf(placeOf(field))) : [];
      return rules.length > 0 ? { ...field, choiceRules: rules, options: everyChoice(flat, rules) } : field;
    });
    known.set(schema, fields);
  }
  return fields;
}

/** Where its value stands in a record, by the numbers of the rows around it. */
export function placeOf({ subTable, nestedList, inner }: RecordField, rows: readonly number[] = []): DataPath {
  const around = [subTable, nestedList].flatMap((list, place) => (list ? [...list.split('.'), rows[place] ?? 0] : []));
  return [...around, ...inner];
}

/** The field as it is in one record: with the choices that there are in it. */
export function fieldIn(field: RecordField, values: Json, rows?: readonly number[]): RecordField {
  if (!field.choiceRules) return field;
  return { ...field, ...kindOf(withChoices(field.field, field.choiceRules, placeOf(field, rows), values)) };
}

interface Place extends Pick<RecordField, 'groups' | 'inner' | 'subTable' | 'nestedList'> {
  prefix: string;
}

function collect(properties: FormSchema['properties'] | undefined, place: Place): RecordField[] {
  const { prefix, groups, inner, subTable, nestedList } = place;
  return orderedFields(properties).flatMap(([key, field]): RecordField[] => {
    if (field.hidden === true || !carriesValue(field)) return [];
    const path = prefix + key;
    const title = plainTitle(field, key);
    const inside = { prefix: `${path}.`, groups: [...groups, { key: path, title }] };
    if (isRowTable(field)) {
      if (nestedList !== undefined) return []; // no table shows rows in rows in rows
      const list = [...inner, key].join('.');
      const lists = subTable === undefined ? { subTable: list } : { subTable, nestedList: list };
      return collect(field.items.properties, { ...inside, inner: [], ...lists });
    }
    if (isGroup(field)) return collect(field.properties, { ...place, ...inside, inner: [...inner, key] });
    const own = { ...kindOf(field), path, title, groups, inner: [...inner, key] };
    return [{ ...own, ...(subTable !== undefined && { subTable }), ...(nestedList !== undefined && { nestedList }) }];
  });
}

/** Titles may be templates or markup, which only a drawn form understands. */
const plainTitle = ({ title }: FormField, key: string): string =>
  (typeof title === 'string' && !title.startsWith('{{') && title.replace(/<[^>]*>/g, '').trim()) || key;

export const APPROVAL_STATES = { unaudited: '未审', auditing: '审核中', audited: '已审' } as const;

type SystemKey = 'creator' | 'create_time' | 'last_editor' | 'update_time' | 'approval_status_label';

/** What the system itself knows of each record; the approval only where the form uses it. */
export function systemFields(
  schema: FormSchema,
  text: (key: SystemKey | keyof typeof APPROVAL_STATES) => string,
): RecordField[] {
  const taken = new Set(Object.keys(schema.properties));
  const states: FormField = {
    ...{ type: 'string', widget: 'select', enum: Object.values(APPROVAL_STATES) },
    enumNames: (Object.keys(APPROVAL_STATES) as (keyof typeof APPROVAL_STATES)[]).map(text),
  };
  const time: FormField = { type: 'string', widget: 'date', format: 'dateTime' };
  const fields: (readonly [SystemKey, FormField])[] = [
    ['creator', { type: 'string', widget: 'input' }],
    ...(usesApproval(schema) ? ([['approval_status_label', states]] as const) : []),
    ['create_time', time],
    ['last_editor', { type: 'string', widget: 'input' }],
    ['update_time', time],
  ];
  return fields
    .filter(([path]) => !taken.has(path))
    .map(([path, field]) => ({
      ...{ path, title: text(path), groups: [], field, widget: String(field.widget), options: optionsOf(field) },
      ...{ dataType: field.widget === 'date' ? 'date' : 'text', inner: [path], isSystem: true },
    }));
}

export const usesApproval = (schema: FormSchema): boolean => getApprovalSettings(schema).mode === 'simple';

/** A record's values as the fields have them: what is stored elsewhere stands at its field. */
export const valuesOf = (record: FormRecord, schema: FormSchema): Json =>
  applyBindOnLoad(recordOf(record.data), flatSchemaOf(schema));

/** The values of a form as its records hold them. */
export const storedValues = (values: Json, schema: FormSchema): Json =>
  cleanFormValues(applyBindOnSubmit(values, flatSchemaOf(schema)));

/** The rows of a list in a record's values. */
export function rowsAt(values: unknown, list: string): unknown[] {
  const rows = readPath(values, list.split('.'));
  return Array.isArray(rows) ? rows : [];
}
