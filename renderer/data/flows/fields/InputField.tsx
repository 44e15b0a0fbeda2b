/*
 * Shows one form field as an antd input and passes what is typed on as a plain string. A stored
 * object appears as its JSON text, and undefined appears as an empty box.
 */
import { Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { propsOf } from '../form/factory';
import type { FieldProps } from '../form/types';

/** A plain text, in which nothing is a reference. */
export function InputField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const { placeholder, password } = propsOf(schema);
  // Either the `password` prop or the schema type is enough to mask what is typed.
  const Control = password || schema.type === 'password' ? Input.Password : Input;
  return (
    <Control
      aria-label={schema.label}
      autoComplete="off"
      value={typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')}
      disabled={disabled}
      placeholder={String(placeholder ?? t('enter'))}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
