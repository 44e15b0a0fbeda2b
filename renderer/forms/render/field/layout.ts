/*
 * Turns the width settings of a form and its fields into columns of antd's grid: how much of a
 * line a field fills, and how that room is split between label and control. Each function works
 * from its arguments alone, and a field's own settings come before those of the form.
 */
import type { ColProps } from 'antd';
import type { FormField } from '../../../contracts/form';
import { isAbsent } from '../../../kernel/records';
import type { FormLayout } from '../context';

const COLUMNS = 24;
const WIDTHS: Readonly<Record<string, number>> = { '100%': 24, '75%': 16, '50%': 12, '33.3%': 8, '25%': 6 };

/** How many of the 24 columns of the form a field fills. */
export function getFieldSpan(column: number | undefined, { width, cellSpan, span }: FormField): number {
  // No `column`, or 0, means the whole line. With 3 columns a field gets 24 / 3 = 8, and a
  // `cellSpan` of 2 makes that 16. A `span` replaces whatever was worked out before it.
  let result = COLUMNS / (column || 1);
  if (typeof width === 'string') {
    if (Object.hasOwn(WIDTHS, width)) result = WIDTHS[width]!;
    else if (width < '50%') result = 8;
  }
  if (cellSpan) result *= Number(cellSpan);
  if (span) result = Number(span);
  return Math.min(result, COLUMNS);
}

const toColumn = (setting: unknown): ColProps =>
  typeof setting === 'number' ? { span: setting } : (setting as ColProps);

/** The room of a label and of its control; the later setting wins. */
export function computeLabelFieldCols(
  field: FormField,
  {
    column,
    displayType,
    labelWidth,
    labelCol,
    fieldCol,
  }: Pick<FormLayout, 'column' | 'displayType'> & Partial<FormLayout>,
): { labelCol: ColProps; fieldCol: ColProps } {
  const isBeside = displayType !== 'column';
  let label: unknown = { span: column > 2 ? 7 : column === 2 ? 6 : 5 };
  let control: unknown = { span: column > 2 ? 16 : column === 2 ? 14 : 9 };
  if (!isBeside) [label, control] = [{}, {}];
  if (labelCol && isBeside) label = labelCol;
  if (fieldCol) control = fieldCol;
  // A label width overrides the form's `labelCol` and `fieldCol`, so it has to come after them:
  // 120 gives the label "120px" and the control the rest.
  if (!isAbsent(labelWidth) && isBeside) [label, control] = [{ flex: `${labelWidth}px` }, { flex: 'auto' }];
  if (field.cellSpan) control = {};
  if (!isAbsent(field.labelCol)) label = field.labelCol;
  if (!isAbsent(field.fieldCol)) control = field.fieldCol;
  return { labelCol: toColumn(label), fieldCol: toColumn(control) };
}

/** The room of a list and of the label beside it. */
export function getListColumns(field: FormField, layout: FormLayout): { labelCol: ColProps; wrapperCol: ColProps } {
  const labelWidth = field.labelWidth ?? layout.labelWidth;
  // Here a `labelCol` wins over the label width, the other way round than for a single field.
  const label =
    field.labelCol ?? layout.labelCol ?? (!isAbsent(labelWidth) ? { flex: `${labelWidth}px` } : { span: 5 });
  return { labelCol: toColumn(label), wrapperCol: toColumn(field.fieldCol ?? layout.fieldCol ?? { flex: 1 }) };
}
