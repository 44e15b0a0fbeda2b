import type { FormInstance, FormItemProps } from 'antd';
import type { CSSProperties, ReactNode } from 'react';
import type { Dependency } from './dependencies';

export type FieldType =
  | 'input'
  | 'textarea'
  | 'inputNumber'
  | 'select'
  | 'tree-select'
  | 'radio'
  | 'checkbox'
  | 'datePicker'
  | 'timePicker'
  | 'switch'
  | 'segmented'
  | 'custom';

/** One field of a form that is written as a list. */
export interface StyledField extends Pick<FormItemProps, 'rules' | 'dependencies' | 'validateTrigger' | 'tooltip'> {
  name?: string | (string | number)[];
  /** Null shows none. */
  label?: ReactNode;
  type?: FieldType;
  placeholder?: string;
  options?: unknown[];
  /** How a date or time is written in the form's values, "YYYY-MM-DD" or "HH:mm:ss" when absent. */
  dateFormat?: string;
  colon?: boolean;
  /** Passed to the control. For "custom" without `customRender`, `component` is what shows. */
  extraProps?: Record<string, unknown>;
  customRender?(field: StyledField, form: FormInstance): ReactNode;
  /** A unit or another text after the control; "outside" puts it beside the box. */
  addonAfter?: ReactNode;
  addonPlacement?: 'inside' | 'outside';
  componentWidth?: number | string;
  layout?: 'horizontal' | 'vertical';
  labelWidth?: number | string;
  itemStyle?: CSSProperties;
  /** Shows the field only while other fields have certain values. */
  dependency?: Dependency;
}

export const fieldKey = ({ name, label }: StyledField): string =>
  (Array.isArray(name) ? name.join('.') : name) ?? String(label);
