import { Form, type FormInstance } from 'antd';
import { i18n } from '../../core/translations';
import { collectDependencyFields, evaluateDependency } from './dependencies';
import { FieldControl } from './FieldControl';
import { fieldKey, type StyledField } from './fields';
import './form.css';

export interface FieldLayout {
  layout?: 'horizontal' | 'vertical';
  itemMarginBottom?: number;
  labelWidth?: number | string;
  labelAlign?: 'left' | 'right';
}

interface StyledDynamicFormProps extends FieldLayout {
  form: FormInstance;
  fields: StyledField[];
}

/** The fields of a form, written as a list. The page puts its own form element around them. */
export function StyledDynamicForm({ form, fields, ...layout }: StyledDynamicFormProps) {
  return fields.map((field) => <ConditionalField key={fieldKey(field)} field={field} form={form} layout={layout} />);
}

interface FieldProps {
  field: StyledField;
  form: FormInstance;
  layout: FieldLayout;
}

/** Leaves a field out while its dependency doesn't hold; its value stays in the form. */
export function ConditionalField(props: FieldProps) {
  const { dependency } = props.field;
  if (!dependency) return <FieldItem {...props} />;
  return (
    <Form.Item noStyle dependencies={collectDependencyFields({ dependency })}>
      {({ getFieldsValue }) => evaluateDependency(dependency, getFieldsValue(true)) && <FieldItem {...props} />}
    </Form.Item>
  );
}

function FieldItem({ field, form, layout }: FieldProps) {
  const { name, label, type, options, rules, dependencies, validateTrigger, tooltip, colon, itemStyle } = field;
  const { itemMarginBottom = 16, labelAlign = 'right' } = layout;
  const labelWidth = field.labelWidth ?? layout.labelWidth;
  const direction = field.layout ?? layout.layout ?? 'horizontal';
  return (
    <Form.Item
      {...{ name, dependencies, validateTrigger, tooltip, colon }}
      rules={type === 'inputNumber' ? [...(rules ?? []), isNumber] : rules}
      initialValue={type === 'segmented' ? firstChoice(options) : undefined}
      labelAlign={labelAlign === 'left' ? 'start' : 'end'}
      className="yqt-field"
      label={label ?? undefined}
      layout={direction}
      labelCol={direction === 'horizontal' && labelWidth ? { flex: `0 0 ${cssWidth(labelWidth)}` } : undefined}
      valuePropName={type === 'switch' ? 'checked' : 'value'}
      style={{ marginBottom: itemMarginBottom, ...itemStyle }}
    >
      <FieldControl {...(type !== 'custom' && field.extraProps)} field={field} form={form} />
    </Form.Item>
  );
}

/** For fields with a `NumberInput`, whose value is NaN while it shows something else. */
export const isNumber = {
  async validator(_rule: unknown, value: unknown): Promise<void> {
    if (Number.isNaN(value)) throw new Error(i18n.t('common:notNumber'));
  },
};

/** This control always shows a choice as taken, so the form holds it from the start. */
function firstChoice([first]: unknown[] = []): unknown {
  return typeof first === 'object' && first !== null && 'value' in first ? first.value : first;
}

const cssWidth = (width: number | string) => (typeof width === 'number' ? `${width}px` : width);
