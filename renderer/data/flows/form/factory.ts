import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';
import { isEmpty } from './values';

/** The names by which schemas and older records ask for a field. */
export const FIELD_NAMES = [
  'InputField',
  'DictField',
  'TextField',
  'SelectField',
  'RadioField',
  'DynamicField',
  'ListField',
  'TreeFormField',
  'TreeListField',
  'TreeField',
  'DateField',
  'MonacoEditorField',
  'CodeEditorField',
  'SelectType',
  'CheckBoxField',
  'ConditionField',
  'WriteConfigurationField',
  'MappingField',
  'OcrField',
  'ConditionModalField',
  'SwitchField',
  'TranslationField',
  'ExcelFiled',
  'FileFiled',
  'DataTableField',
  'FormulaFiled',
  'FilterFiled',
  'JsonPathSwitchField',
  'RuleField',
  'CustomFieldList',
] as const;
export type FieldName = (typeof FIELD_NAMES)[number];

const BY_TYPE: Readonly<Record<string, FieldName>> = {
  group: 'DynamicField',
  dynamic: 'DynamicField',
  rule: 'WriteConfigurationField',
  translation: 'TranslationField',
  ocr: 'OcrField',
  data_table: 'DataTableField',
  filter: 'FilterFiled',
  formula: 'FormulaFiled',
  mapping: 'MappingField',
  condition: 'ConditionField',
  condition_modal: 'ConditionModalField',
  dict: 'DictField',
  pairs: 'ListField',
  file: 'FileFiled',
  excel: 'ExcelFiled',
  code: 'MonacoEditorField',
  json: 'JsonPathSwitchField',
  bool: 'SwitchField',
  checkbox: 'CheckBoxField',
  date: 'DateField',
  datetime: 'DateField',
  date_range: 'DateField',
  rule_table: 'RuleField',
  custom_fields: 'CustomFieldList',
};

const isFieldName = (name: string | undefined): name is FieldName => FIELD_NAMES.includes(name as FieldName);

/** Settings that the schema gives its control; never null. */
export const propsOf = ({ widget }: FieldSchema): Json => widget?.props ?? {};

export const allowsReferences = (schema: FieldSchema) => propsOf(schema).allow_reference !== false;

/** Which control a field gets; "label" is a row of text. `isInside` tells that another such field holds it. */
export function getFieldType(schema: FieldSchema, isInside = false): FieldName | 'label' {
  const { type, widget, children, choices, dynamic_choices } = schema;
  if (isFieldName(widget?.type)) return widget.type;
  const named = [widget?.type, type].find((word) => word === 'label' || (word && Object.hasOwn(BY_TYPE, word)));
  if (named === 'label') return 'label';
  if (named === 'json' && !allowsReferences(schema)) return 'MonacoEditorField';
  if (named) return BY_TYPE[named]!;
  if (children?.length) {
    if (type === 'list') return 'TreeListField';
    return isInside ? 'TreeField' : 'TreeFormField';
  }
  if (dynamic_choices) return 'SelectType';
  if (type === 'radio' || widget?.type === 'radio') return 'RadioField';
  if (choices) return 'SelectField';
  return allowsReferences(schema) ? 'TextField' : 'InputField';
}

/** Whether the value of such a field can come from an earlier step as a whole. */
export const isReferable = (schema: FieldSchema, type: string) =>
  type === 'SelectField' || type === 'SelectType' || (type === 'DateField' && schema.type !== 'date_range');

const isCondition = (schema: FieldSchema) => ['ConditionField', 'ConditionModalField'].includes(getFieldType(schema));

export const EMPTY_CONDITION = ['', 'text_equal', ''] as const;

/** What a field holds when the form opens: the saved value, else the schema's default, else an empty one of its kind. */
export function setFormValue({ item, params }: { item: FieldSchema; params: Json }): unknown {
  const { key, type, children } = item;
  const saved = Object.hasOwn(params, key) ? params[key] : undefined;
  const usual = saved ?? undefined;
  if (hasFormInside(item)) {
    if (type === 'list') {
      const list = Array.isArray(usual) ? usual : Array.isArray(item.default) ? item.default : [];
      return list.map((element) => (isRecord(element) ? valuesOf(children, element) : element));
    }
    const held = isRecord(usual) ? usual : recordOf(item.default);
    return valuesOf(childFields(item, held), held);
  }
  const value = usual === undefined || usual === '' ? (item.default ?? '') : usual;
  return value === '' && isCondition(item) ? [[[...EMPTY_CONDITION]]] : value;
}

/** Fields whose value is made of their children's values, by the children's keys. */
export const hasFormInside = (schema: FieldSchema): boolean =>
  Boolean(schema.children?.length) && getFieldType(schema) !== 'DataTableField';

/** "group" of "group12", for a part that may stand there several times. */
export const groupStem = (key: string): string | undefined => /^(.*?)\d+$/.exec(key)?.[1];

/**
 * The fields inside a field, for the value that it has. Of numbered groups the value tells how many there are: those
 * that the schema doesn't describe are like the first that it does.
 */
export function childFields(field: FieldSchema, value: unknown): FieldSchema[] {
  const children = field.children ?? [];
  if (getFieldType(field) !== 'DynamicField' || !isRecord(value)) return children;
  const stemOf = (key: string) => (isRecord(value[key]) ? groupStem(key) : undefined);
  const present = Object.keys(value).filter((key) => stemOf(key) !== undefined);
  return children.flatMap((child) => {
    const stem = child.children?.length ? groupStem(child.key) : undefined;
    const alike = present.filter((key) => stemOf(key) === stem);
    if (stem === undefined || alike.length === 0) return [child];
    const described = children.filter(({ key }) => groupStem(key) === stem);
    if (described[0] !== child) return [];
    return alike.map((key) => described.find((entry) => entry.key === key) ?? { ...child, key });
  });
}

/** The value with one more group, under the next free number. */
export function addGroup(value: unknown, like: FieldSchema): Json {
  const groups: Json = recordOf(value);
  const keys = Object.keys(groups);
  const stem = groupStem(like.key) ?? like.key;
  let number = keys.length + 1;
  while (Object.hasOwn(groups, stem + number)) number += 1;
  const added = { [stem + number]: getFormFatory({ fields: like.children }).form };
  return keys.length
    ? { ...groups, ...added }
    : { [like.key]: getFormFatory({ fields: like.children }).form, ...added };
}

/** Members without a field stay as they are. */
function valuesOf(fields: FieldSchema[] | undefined, params: Json): Json {
  const own = (fields ?? []).filter(({ type }) => type !== 'label');
  return Object.fromEntries([
    ...Object.entries(params),
    ...own.map((item) => [item.key, setFormValue({ item, params })] as const),
  ]);
}

/** What a form starts from. Equal inputs give equal results. @public */
export function getFormFatory({ fields = [], params }: { fields?: FieldSchema[]; params?: Json | null }) {
  return {
    form: valuesOf(fields, params ?? {}),
    fieldNames: Object.fromEntries(fields.map(({ key, label }) => [key, label || key])) as Record<string, string>,
  };
}

/**
 * Whether a field is shown: a schema can hide it for good (`widget.props.hidden`), or until other fields of its level
 * hold certain values (`widget.props.show_when`, by their keys). What is hidden keeps its value.
 */
export function isShown(schema: FieldSchema, siblings: unknown): boolean {
  const { hidden, show, show_when: conditions } = propsOf(schema);
  if (hidden || (show === false && !schema.children?.length)) return false;
  if (!isRecord(conditions)) return true;
  const values = recordOf(siblings);
  return Object.entries(conditions).every(([key, wanted]) =>
    Array.isArray(wanted)
      ? wanted.includes(values[key])
      : isEmpty(wanted)
        ? isEmpty(values[key])
        : values[key] === wanted,
  );
}
