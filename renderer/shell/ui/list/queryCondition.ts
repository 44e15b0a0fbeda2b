import type { SelectProps, TreeSelectProps } from 'antd';
import type { ReactNode } from 'react';

/** What every field of a filter bar gets. */
export interface FieldProps {
  id?: string;
  value?: unknown;
  onChange?(value: unknown): void;
  placeholder?: string;
  allowClear: boolean;
  style: { width: '100%' };
}

/** One field of a filter bar. */
export interface QueryCondition {
  /** The query parameter that the field fills. */
  key: string;
  label?: ReactNode;
  type?: 'input' | 'select' | 'treeSelect' | 'dateRange' | 'datePicker' | 'custom';
  /** A pair for "dateRange". */
  placeholder?: string | [string, string];
  width?: number;
  allowClear?: boolean;
  options?: SelectProps['options'] | TreeSelectProps['treeData'];
  showSearch?: boolean;
  loading?: boolean;
  optionFilterProp?: string;
  filterOption?: SelectProps['filterOption'];
  dropdownRender?: SelectProps['popupRender'];
  popupClassName?: string;
  dropdownStyle?: React.CSSProperties;
  dropdownMatchSelectWidth?: boolean | number;
  onFocus?: React.FocusEventHandler<HTMLElement>;
  treeData?: TreeSelectProps['treeData'];
  fieldNames?: TreeSelectProps['fieldNames'];
  treeLine?: boolean;
  treeCheckable?: boolean;
  multiple?: boolean;
  treeDefaultExpandAll?: boolean;
  maxTagCount?: number | 'responsive';
  treeNodeFilterProp?: string;
  treeNodeLabelProp?: string;
  treeExpandAction?: TreeSelectProps['treeExpandAction'];
  /** The two parameters of a "dateRange": from, to. */
  dateKey?: [from: string, to: string];
  /** How dates are written for the server. */
  dateFormat?: string;
  /** The picker of a "dateRange" asks for times too. Without it the range ends with the last moment of its last day. */
  showTime?: boolean;
  /** Draws a "custom" field. */
  render?(props: FieldProps): ReactNode;
}
