/*
 * Draws the control that fits the type of a filter condition, with its value held by the
 * surrounding form. The form hands in `id`, `value` and `onChange`; they are joined with the
 * settings that the kinds share, and the helpers below translate the condition into the props of
 * each antd control. What a helper returns is spread after the shared props and wins over them.
 */
import { DatePicker, Input, Select, type SelectProps, TreeSelect, type TreeSelectProps } from 'antd';
import { readTyped, useTypedEnds } from '../form/typedDates';
import { KEPT_OUT } from '../form/useChosenDate';
import type { FieldProps, QueryCondition } from './queryCondition';

interface FormFieldProps {
  condition: QueryCondition;
  /** Handed in by the form. */
  id?: string;
  value?: unknown;
  onChange?(value: unknown): void;
}

/** The control of one filter field. */
export function FormField({ condition, id, value, onChange }: FormFieldProps) {
  const { type, placeholder, allowClear = true } = condition;
  // A range has two placeholders, the other controls one: of a pair, they show the first.
  const text = Array.isArray(placeholder) ? placeholder[0] : placeholder;
  const common: FieldProps = { id, value, onChange, placeholder: text, allowClear, style: { width: '100%' } };
  switch (type) {
    case 'select':
      return <Select {...(common as SelectProps)} {...selectProps(condition)} />;
    case 'treeSelect':
      return <TreeSelect {...(common as TreeSelectProps)} {...treeSelectProps(condition)} />;
    case 'dateRange':
      return <PeriodField {...common} placeholder={undefined} condition={condition} />;
    case 'datePicker':
      return <DatePicker {...(common as object)} />;
    case 'custom':
      // A custom control has to pass on `value` and `onChange` itself, or the form doesn't learn
      // what was chosen. Without `render` the field stays empty.
      return condition.render?.(common) ?? null;
    // A condition without a type lands here as well. The input gives its text to the form, not the
    // event.
    default:
      return (
        <Input {...common} value={value as string | undefined} onChange={(event) => onChange?.(event.target.value)} />
      );
  }
}

function PeriodField({
  condition: { placeholder, showTime },
  ...common
}: FieldProps & Pick<FormFieldProps, 'condition'>) {
  // One pattern serves reading and writing, so that a text the field has written can be read back
  // by it.
  const pattern = showTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD';
  const components = useTypedEnds({
    read: (text) => readTyped(text, pattern),
    write: (date) => date.format(pattern),
  });
  return (
    <DatePicker.RangePicker
      {...(common as object)}
      allowClear={common.allowClear && KEPT_OUT}
      components={components}
      showTime={showTime}
      allowEmpty={[true, true]} // "since" and "until" alone are ranges too, and the Tab key can leave the field
      placeholder={Array.isArray(placeholder) ? placeholder : undefined}
    />
  );
}

/**
 * Shared by both selects, whose popups take the same settings. The condition's flat names become
 * the nested `classNames` and `styles` here.
 */
function popupProps(condition: QueryCondition) {
  const { dropdownRender, popupClassName, dropdownStyle, dropdownMatchSelectWidth, onFocus, loading } = condition;
  return {
    popupRender: dropdownRender,
    popupMatchSelectWidth: dropdownMatchSelectWidth,
    classNames: { popup: { root: popupClassName } },
    styles: { popup: { root: dropdownStyle } },
    onFocus,
    loading,
  };
}

/**
 * `filterOption` is passed on only when it is set, since `false` has a meaning of its own: it
 * turns off filtering in the control. `showSearch: false` drops the search settings altogether.
 */
function selectProps(condition: QueryCondition): SelectProps {
  const { options, showSearch = true, optionFilterProp = 'label', filterOption } = condition;
  return {
    ...popupProps(condition),
    options: options as SelectProps['options'],
    showSearch: showSearch && { optionFilterProp, ...(filterOption !== undefined && { filterOption }) },
  };
}

/**
 * A tree may come as `treeData` or, failing that, as `options`; an empty `treeData` array still
 * counts as given.
 */
function treeSelectProps(condition: QueryCondition): TreeSelectProps {
  const { treeData, options, showSearch = true, treeNodeFilterProp = 'title', ...rest } = condition;
  const { fieldNames, treeLine, treeCheckable, multiple, treeDefaultExpandAll, maxTagCount } = rest;
  return {
    ...popupProps(condition),
    treeData: treeData ?? (options as TreeSelectProps['treeData']),
    showSearch: showSearch && { treeNodeFilterProp },
    ...{ fieldNames, treeLine, treeCheckable, multiple, treeDefaultExpandAll, maxTagCount },
    treeNodeLabelProp: rest.treeNodeLabelProp,
    treeExpandAction: rest.treeExpandAction,
  };
}
