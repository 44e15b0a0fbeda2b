import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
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
    return valuesOf(children, isRecord(usual) ? usual : isRecord(item.default) ? item.default : {});
  }
  const value = usual === undefined || usual === '' ? (item.default ?? '') : usual;
  return value === '' && isCondition(item) ? [[[...EMPTY_CONDITION]]] : value;
}

/** Fields whose value is made of their children's values, by the children's keys. */
export const hasFormInside = (schema: FieldSchema): boolean =>
  Boolean(schema.children?.length) && getFieldType(schema) !== 'DataTableField';

/** Members without a field stay as they are. */
function valuesOf(fields: FieldSchema[] | undefined, params: Json): Json {
  const own = (fields ?? []).filter(({ type }) => type !== 'label');
  return Object.fromEntries([
    ...Object.entries(params),
    ...own.map((item) => [item.key, setFormValue({ item, params })] as const),
  ]);
}

/** What a form starts from. Equal inputs give equal results. */
export function getFormFatory({ fields = [], params = {} }: { fields?: FieldSchema[]; params?: Json }) {
  return {
    form: valuesOf(fields, params),
    fieldNames: Object.fromEntries(fields.map(({ key, label }) => [key, label || key])) as Record<string, string>,
  };
}

/**
 * Whether a field is shown: a schema can hide it for good (`widget.props.hidden`), or until other fields of its level
 * hold certain values (`widget.props.show_when`, by their keys). What is hidden keeps its value.
 */
export function isShown(schema: FieldSchema, siblings: unknown): boolean {
  const { hidden, show_when: conditions } = propsOf(schema);
  if (hidden) return false;
  if (!isRecord(conditions)) return true;
  const values = isRecord(siblings) ? siblings : {};
  return Object.entries(conditions).every(([key, wanted]) =>
    Array.isArray(wanted)
      ? wanted.includes(values[key])
      : isEmpty(wanted)
        ? isEmpty(values[key])
        : values[key] === wanted,
  );
}
