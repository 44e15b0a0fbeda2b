/*
 * Lets the user choose one value from a radio group or several from checkboxes, and registers both
 * with the same read-only view. Both lock when the field is disabled or read-only; the checkboxes
 * also hold the choice to `maxCount`.
 */
import { Checkbox, Radio } from 'antd';
import { listOf } from '../../../kernel/records';
import { registerWidget, type WidgetProps } from '../registry';
import { controlProps } from './controlProps';
import { ReadOnlyValue } from './ReadOnlyValue';

type Value = string | number | boolean;
type ChoiceProps<Chosen> = WidgetProps<Chosen> & { direction?: 'row' | 'column' };

function RadioWidget({ direction, readOnly, disabled, onChange, ...props }: ChoiceProps<Value>) {
  return (
    <Radio.Group
      {...controlProps('radio', props)}
      className={direction === 'column' ? 'fr-column' : undefined}
      disabled={disabled || readOnly}
      onChange={({ target }) => onChange?.(target.value)}
    />
  );
}

function CheckboxesWidget(props: ChoiceProps<Value[]>) {
  const { value, onChange, options, maxCount = 0, direction, readOnly, disabled, ...settings } = props;
  const chosen = Array.isArray(value) ? value : [];
  // A `maxCount` of 0 sets no limit. With 2 and two values chosen, the other options are disabled,
  // while the chosen ones stay live so that one can be given up.
  const isFull = maxCount > 0 && chosen.length >= maxCount;
  const shown = listOf(options).map((option) =>
    isFull && !chosen.includes(option.value as Value) ? { ...option, disabled: true } : option,
  );
  return (
    <Checkbox.Group
      {...controlProps('checkboxes', settings)}
      className={direction === 'column' ? 'fr-column' : undefined}
      options={shown as { value: Value; label: string }[]}
      disabled={disabled || readOnly}
      value={chosen}
      onChange={(next) => {
        // A stored list may already be over the limit: with `maxCount` 2 and four values, going
        // down to three must still pass.
        if (!maxCount || next.length <= maxCount || next.length < chosen.length) onChange?.(next);
      }}
    />
  );
}

registerWidget({ widget: 'radio', component: RadioWidget, readOnlyComponent: ReadOnlyValue });
registerWidget({ widget: 'checkboxes', component: CheckboxesWidget, readOnlyComponent: ReadOnlyValue });
