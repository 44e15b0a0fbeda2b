/*
 * Shows yes-or-no values as a switch or a checkbox, and a set of choices as a group of checkboxes.
 * Stored values may be booleans, numbers or text, but the single controls report booleans.
 */
import { Checkbox, Switch } from 'antd';
import { useMemo } from 'react';
import type { FieldProps } from '../../form/types';
import { readChoices } from './options';

/**
 * Anything else counts as off, including "True" and 2.
 */
const isOn = (value: unknown) => value === true || value === 1 || value === 'true' || value === '1';

export function SwitchField({ value, onChange, schema, disabled }: FieldProps) {
  return <Switch aria-label={schema.label} checked={isOn(value)} disabled={disabled} onChange={onChange} />;
}

/** One box, or one for each choice. */
export function CheckBoxField({ value, onChange, schema, disabled }: FieldProps) {
  const options = useMemo(() => readChoices(schema.choices), [schema]);
  // With choices the value is a list, and a stored value that is not a list shows no box as
  // checked. Without choices a single box carries the label.
  if (options.length) {
    return (
      <Checkbox.Group
        value={Array.isArray(value) ? value : []}
        options={options}
        disabled={disabled}
        onChange={onChange}
      />
    );
  }
  return (
    <Checkbox checked={isOn(value)} disabled={disabled} onChange={({ target }) => onChange(target.checked)}>
      {schema.label || schema.key}
    </Checkbox>
  );
}
