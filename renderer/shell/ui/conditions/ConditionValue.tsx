/*
 * Chooses the input for a condition's value and passes on what is entered. The order of the
 * branches matters: an attribute comes before the data type, because the value is then the
 * attribute's key, even on a number or date column. The inputs give values of different shapes,
 * which `valuesOf` evens out when they are read back.
 */
import { Input, Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConditionParam } from '../../../contracts/grants';
import { FieldType } from '../../../contracts/widget';
import { DateControl } from '../form/DateControl';
import { NumberInput } from '../form/NumberInput';
import { ATTRIBUTE, valuesOf } from './rule';
import type { UserAttribute } from './userAttributes';

export interface ColumnValues {
  values: readonly string[];
  isLoading: boolean;
  /** Asks the host for the values. */
  request(): void;
}

interface ConditionValueProps {
  condition: ConditionParam;
  onChange(value: unknown): void;
  /** With these a text can be one of several. */
  columnValues?: ColumnValues;
  attributes?: readonly UserAttribute[];
  status?: 'error';
}

/** What a condition compares with, entered as its column and its kind ask for. */
export function ConditionValue({ condition, onChange, columnValues, attributes = [], status }: ConditionValueProps) {
  const { t } = useTranslation('components/conditions');
  const { data_type, value, value_type } = condition;
  // Stands before the branches because React needs the same hooks at every render, while a
  // condition can move from one branch to another.
  const options = useMemo(
    () => columnValues?.values.map((text) => ({ value: text, label: text })),
    [columnValues?.values],
  );
  const common = { status, className: 'yqt-condition-value', 'aria-label': t('value') };
  if (value_type === ATTRIBUTE) {
    return (
      <Select
        {...common}
        placeholder={t('chooseAttribute')}
        options={attributes.map(({ key, title }) => ({ value: key, label: title ?? t(`attributes.${key}`) }))}
        value={valuesOf(value)[0]}
        onChange={onChange}
      />
    );
  }
  if (data_type === FieldType.date) {
    return <DateControl kind="datePicker" {...common} value={valuesOf(value)[0]} onChange={onChange} />;
  }
  if (data_type === FieldType.number) {
    // `valuesOf` drops blank text first, which `Number` would turn into 0. A stored '3' is shown
    // as 3, and no value as an empty input.
    const number = valuesOf(value)[0];
    return <NumberInput {...common} value={number === undefined ? null : Number(number)} onChange={onChange} />;
  }
  // A stored list appears here as one text, ['y', 'z'] as "y,z", and typing replaces it with a
  // single string.
  if (!columnValues) {
    return (
      <Input
        {...common}
        placeholder={t('enterValue')}
        value={valuesOf(value).join()}
        onChange={({ target }) => onChange(target.value)}
      />
    );
  }
  // The author can pick values or type new ones. The host is asked each time the list opens, even
  // when values are already there.
  return (
    <Select<string[]>
      {...common}
      mode="tags"
      placeholder={t('chooseOrEnter')}
      maxTagCount="responsive"
      loading={columnValues.isLoading}
      options={options}
      value={valuesOf(value).map(String)}
      onOpenChange={(isOpen) => isOpen && columnValues.request()}
      onChange={onChange}
    />
  );
}
