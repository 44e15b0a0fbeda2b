/*
 * Turns the fixed choices of a schema into options and leaves display, search and values that are
 * no longer offered to `ChoiceSelect`.
 */
import { useMemo } from 'react';
import { propsOf } from '../../form/factory';
import type { FieldProps } from '../../form/types';
import { ChoiceSelect } from './ChoiceSelect';
import { readChoices } from './options';

export function SelectField({ value, onChange, schema, disabled }: FieldProps) {
  const options = useMemo(() => readChoices(schema.choices), [schema]);
  // A list type or any non-empty `mode` prop allows several values.
  const isMultiple = schema.type === 'list' || Boolean(propsOf(schema).mode);
  return <ChoiceSelect {...{ value, onChange, options, isMultiple, disabled }} label={schema.label} />;
}
