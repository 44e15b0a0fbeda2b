/** What must be mended in a form before it can be saved. */

import type { FormField, FormSchema, ReactionRule } from '../../contracts/form';
import { isRecord, listOf, recordOf } from '../../kernel/records';
import { type FieldValidator, widgetDefinition } from '../render/registry';
import { isReadableDefault } from '../render/values/defaults';
import { childEntries, type FieldPath, titleOf } from './lookups';
import { collectFieldOptions } from './rules/fields';

export type FieldError = Pick<FieldValidator, 'key' | 'message' | 'settingName'>;

export interface FieldValidationFailure {
  path: FieldPath;
  fieldId: string;
  widget: string;
  errors: FieldError[];
}

const isFilledList = (value: unknown) => Array.isArray(value) && value.length > 0;

export const optionsRequiredValidator: FieldValidator = {
  key: 'options_required',
  message: '请至少配置一个选项',
  settingName: '__optionSourceConfig',
  validate({ enum: values, props }) {
    const { options, optionSourceConfig } = recordOf(props);
    const source = recordOf(optionSourceConfig);
    if (source.sourceType === 'form') return Boolean(source.relatedFormId && source.relatedFormFieldId);
    if (source.sourceType === 'datasheet') return Boolean(source.relatedDataSheetId && source.relatedDataSheetFieldId);
    return isFilledList(values) || isFilledList(options);
  },
};

const needsLinked = (member: string, key: string, message: string): FieldValidator => ({
  key,
  message,
  settingName: 'props.linkedForm',
  validate: ({ props }) => isRecord(props?.linkedForm) && Boolean(props.linkedForm[member]),
});

const withOptions = [optionsRequiredValidator];
const OWN_VALIDATORS: Readonly<Record<string, FieldValidator[]>> = {
  select: withOptions,
  multiSelect: withOptions,
  checkboxes: withOptions,
  radio: withOptions,
  linkedFormPicker: [
    needsLinked('formId', 'linkedForm_formId_required', '请选择关联表单'),
    needsLinked('displayField', 'linkedForm_displayField_required', '请配置主显示字段'),
  ],
};

const readableDefault: FieldValidator = {
  key: 'default_unreadable',
  message: '这个字段不能以此为默认值',
  settingName: 'defaultValue',
  validate: (field) => isReadableDefault(field),
};

const validatorsOf = (widget: string): FieldValidator[] => [
  readableDefault,
  ...((Object.hasOwn(OWN_VALIDATORS, widget) && OWN_VALIDATORS[widget]) || []),
  ...(widgetDefinition(widget)?.validators ?? []),
];

const known = new WeakMap<FormField, FieldError[]>();

/** The errors of one field; the same list as long as the field is the same. */
export function fieldErrors(field: FormField, key: string): FieldError[] {
  let errors = known.get(field);
  if (!errors) {
    errors = validatorsOf(String(field.widget ?? ''))
      .filter((validator) => !validator.validate(field, key))
      .map(({ key: rule, message, settingName }) => ({ key: rule, message, settingName }));
    known.set(field, errors);
  }
  return errors;
}

/** All fields that fail, a group before what is in it. */
export function validateSchemaFields(schema: FormSchema): FieldValidationFailure[] {
  const failures: FieldValidationFailure[] = [];
  const check = (container: FormField, path: FieldPath) => {
    for (const [key, field] of childEntries(container)) {
      const own = [...path, key];
      const errors = fieldErrors(field, key);
      if (errors.length) failures.push({ path: own, fieldId: key, widget: String(field.widget ?? ''), errors });
      check(field, own);
    }
  };
  check(schema, []);
  return failures;
}

/**
 * The titles of fields that now stand in another group or list. Records keep each value at the place of its field, so those
 * that are there already would show nothing at the new one.
 */
export function movedFields(saved: FormSchema, next: FormSchema): string[] {
  const present = new Set(collectFieldOptions(next).map(({ value }) => value));
  const keyOf = (source: string) => source.slice(source.lastIndexOf('.') + 1);
  const keys = new Set([...present].map(keyOf));
  const moved = collectFieldOptions(saved).filter(({ value }) => !present.has(value) && keys.has(keyOf(value)));
  const isInside = (source: string) =>
    moved.some(({ value }) => source.startsWith(`${value}.`) || source.startsWith(`${value}[]`));
  return moved.filter(({ value }) => !isInside(value)).map(({ label, value }) => label.replace(` (${value})`, ''));
}

/**
 * The titles of fields whose rules would compute nothing more: they read a field that the saved form or one of the author's
 * steps had, and that is gone. Rules that were saved like that before aren't named again.
 */
export function brokenRules(saved: FormSchema, steps: readonly FormSchema[], next: FormSchema): string[] {
  const sourcesIn = (schema: FormSchema) => collectFieldOptions(schema).map(({ value }) => value);
  const known = [saved, ...steps].flatMap(sourcesIn);
  const brokenIn = (schema: FormSchema): string[] => {
    const present = new Set(sourcesIn(schema));
    const removed = new Set(known.filter((source) => !present.has(source)));
    // Editors leave the names of fields behind that a rule no longer uses.
    const isBroken = ({ dependencies, ...rule }: ReactionRule) =>
      listOf(dependencies).some(({ source, name }) => removed.has(source) && JSON.stringify(rule).includes(name));
    const collect = (container: FormField): string[] =>
      childEntries(container).flatMap(([key, field]) => [
        ...(listOf(field.reactions).some(isBroken) ? [titleOf(field, key)] : []),
        ...collect(field),
      ]);
    return removed.size ? collect(schema) : [];
  };
  const before = brokenIn(saved);
  return brokenIn(next).filter((title) => !before.includes(title));
}
