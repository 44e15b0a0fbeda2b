/** What must be mended in a form before it can be saved. */
import type { FormField, FormSchema } from '../../contracts/form';
import { isRecord } from '../../kernel/records';
import { type FieldValidator, widgetDefinition } from '../render/registry';
import { childEntries, type FieldPath } from './lookups';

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
    const { options, optionSourceConfig } = isRecord(props) ? props : {};
    const source = isRecord(optionSourceConfig) ? optionSourceConfig : {};
    if (source.sourceType === 'form') return Boolean(source.relatedFormId && source.relatedFormFieldId);
    if (source.sourceType === 'datasheet') return Boolean(source.relatedDataSheetId && source.relatedDataSheetFieldId);
    return isFilledList(values) || isFilledList(options);
  },
};

const WITH_OPTIONS = new Set(['select', 'multiSelect', 'checkboxes', 'radio']);

const validatorsOf = (widget: string): FieldValidator[] => [
  ...(WITH_OPTIONS.has(widget) ? [optionsRequiredValidator] : []),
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
