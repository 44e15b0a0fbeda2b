import { Checkbox, Input, InputNumber, Select, Switch } from 'antd';
import type { ChangeEvent } from 'react';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';

const textOf = ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => target.value;

function TextWidget({ onChange, ...props }: WidgetProps<string>) {
  return (
    <Input allowClear={!props.readOnly} {...controlProps(props)} onChange={(event) => onChange?.(textOf(event))} />
  );
}

function TextAreaWidget({ onChange, ...props }: WidgetProps<string>) {
  return (
    <Input.TextArea
      autoSize={{ minRows: 3, maxRows: 12 }}
      {...controlProps(props)}
      onChange={(event) => onChange?.(textOf(event))}
    />
  );
}

function NumberWidget(props: WidgetProps<number>) {
  return <InputNumber {...controlProps(props)} />;
}

function SwitchWidget({ value, readOnly, disabled, ...props }: WidgetProps<boolean>) {
  return <Switch {...controlProps(props)} checked={value === true} disabled={disabled || readOnly} />;
}

function CheckboxWidget({ value, readOnly, disabled, onChange, ...props }: WidgetProps<boolean>) {
  return (
    <Checkbox
      {...controlProps(props)}
      checked={value === true}
      disabled={disabled || readOnly}
      onChange={({ target }) => onChange?.(target.checked)}
    />
  );
}

function SelectWidget({ readOnly, disabled, ...props }: WidgetProps) {
  return (
    <Select
      allowClear
      showSearch={{ optionFilterProp: 'label' }}
      {...controlProps(props)}
      disabled={disabled || readOnly}
    />
  );
}

const MultiSelectWidget = (props: WidgetProps) => <SelectWidget {...props} {...{ mode: 'multiple' }} />;

registerWidget({ widget: 'input', component: TextWidget });
registerWidget({ widget: 'textArea', component: TextAreaWidget });
for (const widget of ['inputNumber', 'number']) registerWidget({ widget, component: NumberWidget });
registerWidget({ widget: 'switch', component: SwitchWidget });
registerWidget({ widget: 'checkbox', component: CheckboxWidget });
registerWidget({ widget: 'select', component: SelectWidget });
registerWidget({ widget: 'multiSelect', component: MultiSelectWidget });
