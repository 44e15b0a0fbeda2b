import type { ComponentType } from 'react';
import { RadioField } from '../fields/choice/RadioField';
import { SelectField } from '../fields/choice/SelectField';
import { CheckBoxField, SwitchField } from '../fields/choice/SwitchField';
import { InputField } from '../fields/InputField';
import type { FieldName } from './factory';
import type { FieldProps } from './types';

/** `never` stands for the value that each field has for itself. */
type Field = ComponentType<FieldProps<never>>;

/** The controls of all forms that the server describes. */
export const Fields: Partial<Record<FieldName, Field>> = {
  InputField,
  TextField: InputField,
  SelectField,
  RadioField,
  SwitchField,
  CheckBoxField,
};

export const getFieldComp = (name: string): Field | undefined =>
  Object.hasOwn(Fields, name) ? Fields[name as FieldName] : undefined;

/** These show the field's label themselves. */
export const hasOwnLabel = (name: string) => name === 'CheckBoxField';
