/*
 * Draws one row for each rule of a field and turns what is done there into patches. Whether a rule
 * is on isn't stored apart: it follows from the value at `schemaPath`. The switch takes its patch
 * from `ruleOn` or `ruleOff`, the value control goes through `change`, and the message is written
 * straight to `messagePath`. The result is seen once the caller hands in the changed field.
 */
import { Input, Select, Switch } from 'antd';
import type { FormField } from '../../../contracts/form';
import { isGiven, type PlainRecord } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import type { DesignerText } from '../texts';
import { type RuleSettingItem, readSetting, ruleOff, ruleOn, settingPatch } from './fieldSettings';

interface RuleSettingsListProps {
  items: readonly RuleSettingItem[];
  field: FormField;
  text: DesignerText;
  /** `isTyping` for what comes letter by letter. */
  onPatch(patch: PlainRecord, isTyping?: boolean): void;
}

/** The rules of a field: each with its switch, its value and the message that it gives. */
export function RuleSettingsList({ items, field, text, onPatch }: RuleSettingsListProps) {
  return items.map((item) => {
    const { key, label, control, controlProps, placeholder, options, schemaPath, messagePath, messagePlaceholder } =
      item;
    const value = schemaPath ? readSetting(field, schemaPath) : undefined;
    // 0 and an empty text count as on. `ruleOn` starts numbers at 0 and texts at '', so a plain
    // truthiness test would show such a rule as off right after it was switched on.
    const isOn = value !== undefined && value !== null && value !== false;
    const name = text(label);
    // A rule with `onValueChange` makes the whole patch itself; one with neither that nor a
    // `schemaPath` changes nothing. A cleared number arrives as undefined, so by the usual way its
    // key goes and the switch falls back to off, while an emptied text stays '' and on.
    const change = (next: unknown, isTyping = false) => {
      if (item.onValueChange) onPatch(item.onValueChange(field, next), isTyping);
      else if (schemaPath) onPatch(settingPatch(field, schemaPath, next), isTyping);
    };
    const message = messagePath ? readSetting(field, messagePath) : undefined;
    const hint = typeof messagePlaceholder === 'function' ? messagePlaceholder(field) : messagePlaceholder;
    // Spread before `controlProps`, so an item can override these. The value controls stay visible
    // but disabled while the rule is off.
    const common = { disabled: !isOn, placeholder: placeholder && text(placeholder), 'aria-label': name };
    return (
      <div key={key} className="sb-rule" data-setting={schemaPath}>
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is in it */}
        <label>
          <span>{name}</span>
          <Switch
            size="small"
            checked={isOn}
            onChange={(next) => onPatch(next ? ruleOn(item, field) : ruleOff(item, field))}
          />
        </label>
        {control === 'number' && (
          <NumberInput
            {...common}
            {...controlProps}
            style={{ width: '100%' }}
            value={typeof value === 'number' ? value : null}
            onChange={(next) => change(next ?? undefined, true)}
          />
        )}
        {control === 'select' && options && (
          <Select
            {...common}
            {...controlProps}
            style={{ width: '100%' }}
            value={isGiven(value) ? String(value) : undefined}
            options={options.map((option) => ({ ...option, label: text(option.label) }))}
            onChange={(next) => change(next)}
          />
        )}
        {control !== 'none' && control !== 'number' && !(control === 'select' && options) && (
          <Input
            {...common}
            {...controlProps}
            value={isGiven(value) ? String(value) : ''}
            onChange={({ target }) => change(target.value, true)}
          />
        )}
        {messagePath && isOn && (
          <Input
            value={typeof message === 'string' ? message : ''}
            placeholder={hint && text(hint)}
            aria-label={hint && text(hint)}
            onChange={({ target }) => onPatch(settingPatch(field, messagePath, target.value || undefined), true)}
          />
        )}
      </div>
    );
  });
}
