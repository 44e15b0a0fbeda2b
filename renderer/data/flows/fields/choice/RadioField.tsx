/*
 * Offers the fixed choices of a schema as radio buttons and reports the value of the picked one in
 * the form in which the schema offers it.
 */
import { Radio } from 'antd';
import { useMemo } from 'react';
import { propsOf } from '../../form/factory';
import type { FieldProps } from '../../form/types';
import { readChoices } from './options';

export function RadioField({ value, onChange, schema, disabled }: FieldProps) {
  const options = useMemo(() => readChoices(schema.choices), [schema]);
  // Compared as text, so a stored "1" selects the option 1. Without a match no button is selected.
  const chosen = options.find((option) => String(option.value) === String(value ?? ''));
  return (
    <Radio.Group
      className={propsOf(schema).direction === 'vertical' ? 'yqt-flow-upright' : ''}
      value={chosen?.value}
      disabled={disabled}
      options={options}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
