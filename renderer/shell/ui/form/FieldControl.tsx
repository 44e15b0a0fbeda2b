/*
 * Turns the description of a form field into the control that the user sees, and passes on to it
 * what the form hands in. `FieldControl` settles the special cases first, such as custom content,
 * a unit outside the box, passwords and dates, and looks up the rest in `controls`. Text inputs
 * are trimmed when they are left or Enter is pressed, and custom content is cloned so that it
 * reports to the form as well.
 */
import {
  Checkbox,
  type FormInstance,
  Input,
  type InputNumberProps,
  type InputProps,
  Radio,
  Segmented,
  Select,
  Switch,
  TreeSelect,
} from 'antd';
import { type ComponentProps, type ComponentType, cloneElement, isValidElement, type ReactNode } from 'react';
import { DateControl } from './DateControl';
import type { FieldType, StyledField } from './fields';
import { NumberInput } from './NumberInput';

interface HandedIn {
  onChange?(...args: unknown[]): void;
}

interface FieldControlProps extends HandedIn {
  field: StyledField;
  form: FormInstance;
}

type Control = ComponentType<Record<string, unknown>>;

/**
 * Made once for the module, since a component created while drawing would be a new type each time
 * and lose its state. `tellsUnread` stands after the spread, so no field can switch it off.
 */
const FormNumber = (props: ComponentProps<typeof NumberInput<number | string>>) => (
  <NumberInput {...props} tellsUnread />
);

// Each has properties of its own; the field brings those that it wants.
const controls = {
  input: Input,
  textarea: Input.TextArea,
  inputNumber: FormNumber,
  select: Select,
  'tree-select': TreeSelect,
  radio: Radio.Group,
  checkbox: Checkbox.Group,
  switch: Switch,
  segmented: Segmented,
} as unknown as Record<Exclude<FieldType, 'custom' | 'datePicker' | 'timePicker'>, Control>;

const NARROW = new Set<FieldType>(['radio', 'checkbox', 'switch', 'segmented']);

/** The control of a field. Whatever it is handed, such as the form's value and change handler, goes to the control. */
export function FieldControl({ field, form, ...handedIn }: FieldControlProps) {
  const { type = 'input', placeholder, options, addonAfter, componentWidth } = field;
  if (type === 'custom') return customControl(field, form, handedIn);
  // A width given by the field wins. Otherwise the narrow kinds keep their natural width and the
  // others fill the row.
  const width = componentWidth ?? (NARROW.has(type) ? undefined : '100%');
  // `handedIn` comes last, so a `style` in it replaces the whole object, the width included.
  const properties = { placeholder, style: { width }, ...handedIn };
  if (addonAfter && field.addonPlacement === 'outside') {
    const Outside = type === 'inputNumber' ? NumberInputWithUnit : InputWithOutsideAddon;
    return <Outside {...properties} addon={addonAfter} />;
  }
  if (type === 'tree-select') return <TreeSelect {...properties} treeData={options as never} />;
  // Comes before the trimmed input, so blanks at the ends of a password are kept.
  if (type === 'input' && field.extraProps?.type === 'password') return <Input.Password {...properties} />;
  if (type === 'datePicker' || type === 'timePicker') {
    return <DateControl {...properties} kind={type} dateFormat={field.dateFormat} />;
  }
  if (type === 'input') return <TrimmedInput {...properties} suffix={addonAfter} />;
  // Of the kinds that are left, only `inputNumber` starts with "input", so the suffix below is for
  // it alone.
  const Component = controls[type];
  return (
    <Component
      {...properties}
      {...(options && { options })}
      {...(type.startsWith('input') && { suffix: addonAfter })}
    />
  );
}

/** Addresses, names and codes are often pasted with a blank around them, which nobody sees and no server knows. */
function TrimmedInput({ onChange, onBlur, onPressEnter, ...input }: Omit<InputProps, 'onChange'> & HandedIn) {
  const trim = (text: string) => {
    const trimmed = text.trim();
    // " a " becomes "a". A text of blanks only stays as it is, and one that needs no trimming
    // causes no second change.
    if (trimmed && trimmed !== text) onChange?.(trimmed);
  };
  return (
    <Input
      {...input}
      onChange={onChange}
      onBlur={(event) => {
        // Trimmed first, so the form already holds the short text when the field's own handler
        // runs.
        trim(event.target.value);
        onBlur?.(event);
      }}
      onPressEnter={(event) => {
        // Enter may also submit the form, which happens after this handler and so finds the
        // trimmed text.
        trim(event.currentTarget.value);
        onPressEnter?.(event);
      }}
    />
  );
}

/** What a page draws itself takes part in the form too. */
function customControl(field: StyledField, form: FormInstance, { onChange, ...handedIn }: HandedIn): ReactNode {
  const control = field.customRender?.(field, form) ?? (field.extraProps?.component as ReactNode);
  // Text, null or a list can't be cloned with new properties, so it is drawn as it is and takes no
  // part in the form.
  if (!onChange || !isValidElement<HandedIn>(control)) return control;
  const change = (...args: unknown[]) => {
    // The form hears of the change first, then the handler that the page gave its control.
    onChange(...args);
    control.props.onChange?.(...args);
  };
  // The form's `value` replaces one that the control brought along.
  return cloneElement(control, { ...handedIn, onChange: change });
}

export function InputWithOutsideAddon({ addon, ...input }: InputProps & { addon: ReactNode }) {
  return (
    <span className="yqt-field-addon">
      <Input {...input} />
      <span>{addon}</span>
    </span>
  );
}

export function NumberInputWithUnit({ addon, ...input }: InputNumberProps<number | string> & { addon: ReactNode }) {
  return (
    <span className="yqt-field-addon">
      <FormNumber {...input} />
      <span>{addon}</span>
    </span>
  );
}
