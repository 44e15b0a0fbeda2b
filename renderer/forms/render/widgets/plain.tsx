/*
 * Registers the widgets for single values, from text inputs to transfer lists, each a thin layer
 * over a control. A widget's props pass through controlProps, which keeps the settings allowed for
 * that control along with functions. What stands before those settings is a default that they may
 * replace; what stands after them is fixed. Some entries also say how a value reads as text
 * outside a form.
 */
import { LeftOutlined, RightOutlined } from '@ant-design/icons';
import { Button, Cascader, Checkbox, Input, Select, Switch, Transfer, TreeSelect, type TreeSelectProps } from 'antd';
import type { ChangeEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { roundTo } from '../../../kernel/numbers';
import { listOf } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import { labelOf, plainDisplay } from '../displayValue';
import { type DisplayNames, registerWidget, type WidgetProps } from '../registry';
import { type FieldOption, optionsOf } from '../schema/options';
import { controlProps } from './controlProps';
import { fixedText } from './fixedTexts';
import { ReadOnlyValue } from './ReadOnlyValue';

const textOf = ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => target.value;

/**
 * Takes onChange out and gives it the text, where the control would hand over its event.
 */
function TextWidget({ onChange, ...props }: WidgetProps<string>) {
  return <Input {...controlProps('input', props)} onChange={(event) => onChange?.(textOf(event))} />;
}

/**
 * The height grows from 3 to 12 lines unless the settings bring their own autoSize.
 */
function TextAreaWidget({ onChange, ...props }: WidgetProps<string>) {
  return (
    <Input.TextArea
      autoSize={{ minRows: 3, maxRows: 12 }}
      {...controlProps('textArea', props)}
      onChange={(event) => onChange?.(textOf(event))}
    />
  );
}

/**
 * Here onChange stays among the props and reaches the input by way of controlProps, which lets
 * functions through.
 */
const NumberWidget = (props: WidgetProps<number>) => (
  <NumberInput {...controlProps('number', props)} keepsOutside tellsUnread />
);

/**
 * The control has no read-only state, so readOnly disables it. Anything but true, also 1 or
 * "true", shows as off.
 */
function SwitchWidget({ value, readOnly, disabled, ...props }: WidgetProps<boolean>) {
  return <Switch {...controlProps('switch', props)} checked={value === true} disabled={disabled || readOnly} />;
}

/**
 * Like the switch, but its event is turned into a plain boolean for the form.
 */
function CheckboxWidget({ value, readOnly, disabled, onChange, ...props }: WidgetProps<boolean>) {
  return (
    <Checkbox
      {...controlProps('checkbox', props)}
      checked={value === true}
      disabled={disabled || readOnly}
      onChange={({ target }) => onChange?.(target.checked)}
    />
  );
}

/** Finds options by what they are called, also where that is markup. */
const search = {
  // Compares without regard to case, and with the label's text rather than the label itself, which
  // may be an element.
  filterOption: (text: string, option?: FieldOption) =>
    labelOf(option ? [option] : [], option?.value)
      .toLowerCase()
      .includes(text.toLowerCase()),
};

/**
 * Clearing and searching are defaults that the settings may turn off; a read-only field is
 * disabled whatever they say.
 */
function SelectWidget({ readOnly, disabled, ...props }: WidgetProps) {
  return <Select allowClear showSearch={search} {...controlProps('select', props)} disabled={disabled || readOnly} />;
}

/**
 * The mode comes after the props, so it stays "multiple" even if they name another.
 */
const MultiSelectWidget = (props: WidgetProps) => <SelectWidget {...props} {...{ mode: 'multiple' }} />;

/**
 * The options are taken out of the props and become the tree's data, unless the settings have a
 * treeData of their own.
 */
function TreeSelectWidget({ readOnly, disabled, options, ...props }: WidgetProps) {
  const treeData = options as TreeSelectProps['treeData'];
  return (
    <TreeSelect
      allowClear
      showSearch={{ treeNodeFilterProp: 'label' }}
      treeData={treeData}
      fieldNames={{ label: 'label', value: 'value', children: 'children' }}
      {...controlProps('treeSelect', props)}
      disabled={disabled || readOnly}
    />
  );
}

function CascaderWidget({ readOnly, disabled, ...props }: WidgetProps) {
  return <Cascader showSearch {...controlProps('cascader', props)} disabled={disabled || readOnly} />;
}

function TransferWidget({ value, options, readOnly, disabled, ...props }: WidgetProps<(string | number)[]>) {
  // The library's lists know entries by a text.
  const byKey = new Map(listOf(options).map((option) => [String(option.value), option]));
  // This onChange is dropped from the settings, as the one set below must turn keys back into
  // values first. With the options 1 and 2, the list works with "1" and "2", and the form gets the
  // numbers again. Values of options must therefore differ as text too: 1 and "1" would share one
  // entry.
  const { onChange, ...settings } = controlProps('transfer', props);
  const { t } = useTranslation('components/formWidgets');
  const button = { type: 'primary', size: 'small' } as const;
  return (
    <Transfer
      showSearch
      actions={[
        <Button key="choose" {...button} icon={<RightOutlined />} aria-label={t('transfer_choose')} />,
        <Button key="return" {...button} icon={<LeftOutlined />} aria-label={t('transfer_return')} />,
      ]}
      {...settings}
      disabled={disabled || readOnly}
      dataSource={[...byKey].map(([key, { label, disabled: isOff }]) => ({
        key,
        title: label as string,
        disabled: isOff,
      }))}
      render={({ title }) => title}
      targetKeys={listOf(value).map(String)}
      onChange={(keys) => props.onChange?.(keys.map((key) => byKey.get(String(key))?.value as string))}
    />
  );
}

/**
 * Goes by truthiness, so null, 0 and an empty text read as no.
 */
const yesOrNo = (value: unknown, _field: unknown, { locale }: DisplayNames) =>
  plainDisplay(fixedText(value ? 'print_yes' : 'print_no', locale));

/** With as many decimals as its field has. */
function displayNumber(value: unknown, field: FormField) {
  const precision = field.props?.precision;
  // Without a numeric precision, or for a value that is no number, the text comes from the field's
  // options. Otherwise the decimals are filled up: with a precision of 2, 5 reads "5.00".
  if (typeof value !== 'number' || typeof precision !== 'number') return plainDisplay(labelOf(optionsOf(field), value));
  return plainDisplay(roundTo(value, precision).toFixed(precision));
}

const readOnlyComponent = ReadOnlyValue;
registerWidget({ widget: 'input', component: TextWidget, readOnlyComponent });
registerWidget({ widget: 'textArea', component: TextAreaWidget, readOnlyComponent });
for (const widget of ['inputNumber', 'number']) {
  registerWidget({ widget, component: NumberWidget, readOnlyComponent, display: displayNumber });
}
// Switch and checkbox have no component of their own for reading; they handle readOnly themselves
// by being disabled.
registerWidget({ widget: 'switch', component: SwitchWidget, display: yesOrNo });
registerWidget({ widget: 'checkbox', component: CheckboxWidget, display: yesOrNo });
registerWidget({ widget: 'select', component: SelectWidget, readOnlyComponent });
registerWidget({ widget: 'multiSelect', component: MultiSelectWidget, readOnlyComponent });
registerWidget({ widget: 'treeSelect', component: TreeSelectWidget, readOnlyComponent });
registerWidget({
  widget: 'cascader',
  component: CascaderWidget,
  readOnlyComponent,
  // A path of choices reads as its labels in order, such as "Fruit / Apple"; a value that is no
  // array is shown as it is.
  display: (value, field) =>
    plainDisplay(Array.isArray(value) ? value.map((one) => labelOf(optionsOf(field), one)).join(' / ') : String(value)),
});
registerWidget({ widget: 'transfer', component: TransferWidget, readOnlyComponent });
