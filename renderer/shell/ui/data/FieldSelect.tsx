/*
 * Turns a list of sheet columns into a searchable antd dropdown. What it stores is `o_name`, while
 * the user sees and searches `name`. Both single and multiple choice run through the one
 * component, and `mode` decides which shape an empty value takes.
 */
import { Select, type SelectProps } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { fieldIcon } from './icons';
import './data.css';

interface FieldSelectProps
  extends Pick<
    SelectProps,
    | 'id'
    | 'mode'
    | 'disabled'
    | 'allowClear'
    | 'className'
    | 'style'
    | 'status'
    | 'placeholder'
    | 'aria-label'
    | 'onOpenChange'
  > {
  fields: readonly Pick<DatasheetColumn, 'o_name' | 'name' | 'data_type'>[];
  /** The `o_name` of a field, or a list of them with `mode` "multiple". */
  value?: string | string[];
  /**
   * `never` lets a handler for a string and a handler for a list both fit here, as either
   * parameter type accepts it.
   */
  onChange?(value: never): void;
}

/** A field of a data sheet, or several. */
export function FieldSelect({ fields, value, placeholder, allowClear = true, ...select }: FieldSelectProps) {
  const { t } = useTranslation('components/data');
  const options = useMemo(
    () =>
      fields.map(({ o_name, name, data_type }) => ({
        value: o_name,
        title: name,
        label: (
          <span className="yqt-data-option">
            {fieldIcon(data_type)}
            {name}
          </span>
        ),
      })),
    [fields],
  );
  // With `mode` a missing value becomes an empty list; without it an empty string becomes
  // undefined, so that the placeholder shows instead of a blank choice.
  return (
    <Select
      {...select}
      allowClear={allowClear}
      showSearch={{ optionFilterProp: 'title' }}
      placeholder={placeholder ?? t('chooseField')}
      options={options}
      value={(select.mode ? (value ?? []) : value || undefined) as never}
    />
  );
}
