/*
 * Picks the control for one setting by its `widget` and passes changes on as patches of the field.
 * Simple controls get the value read here and write it through `set`. The larger editors get the
 * field and `onPatch` instead and make their own patches, as they may change more than one key. A
 * widget name that no case knows ends in a plain text input.
 */
import { Input, Select, Switch } from 'antd';
import type { ReactNode } from 'react';
import type { FormField } from '../../../contracts/form';
import type { PlainRecord } from '../../../kernel/records';
import { NumberInput } from '../../../shell/ui/form/NumberInput';
import type { WidgetSetting } from '../../render/registry';
import { OptionSetting } from '../options/OptionSetting';
import { OptionTreeSetting } from '../options/OptionTreeSetting';
import { DefaultValueBuilder } from '../rules/DefaultValueBuilder';
import type { FieldOption } from '../rules/fields';
import type { DesignerText } from '../texts';
import { DeptScopeSetting } from './DeptScopeSetting';
import { type RuleSettingItem, readSetting, settingPatch } from './fieldSettings';
import { LinkedFormSetting } from './LinkedFormSetting';
import { RuleSettingsList } from './RuleSettingsList';

export interface SettingControlProps {
  setting: WidgetSetting;
  field: FormField;
  /** All other fields of the form. */
  fieldOptions: readonly FieldOption[];
  text: DesignerText;
  onPatch(patch: PlainRecord, isTyping?: boolean): void;
}

/** The control of one setting, by the name that its entry gives. */
export function SettingControl({ setting, field, fieldOptions, text, onPatch }: SettingControlProps): ReactNode {
  const { name, widget, label = name, placeholder, items, options, min, max, mode, allowClear } = setting;
  // The default is only shown, not written. A stored false still wins over a default of true,
  // because `??` gives way to null and undefined alone; a switch that starts on can thus be turned
  // off.
  const value = readSetting(field, name) ?? setting.default;
  // The switches and selects below call this through a function of one argument: antd hands their
  // `onChange` a second one, which would otherwise be taken for `isTyping`.
  const set = (next: unknown, isTyping = false) => onPatch(settingPatch(field, name, next), isTyping);
  const own = { field, onPatch };
  const common = { 'aria-label': text(label), placeholder: placeholder ? text(String(placeholder)) : undefined };
  switch (widget) {
    case 'rules':
      return <RuleSettingsList {...own} items={items as RuleSettingItem[]} text={text} />;
    case 'defaultValue':
      return <DefaultValueBuilder {...own} fieldOptions={fieldOptions} />;
    case 'options':
      return <OptionSetting {...own} />;
    case 'optionTree':
      return <OptionTreeSetting {...own} />;
    case 'linkedFormSetting':
      return <LinkedFormSetting {...own} />;
    case 'deptScope':
      return <DeptScopeSetting value={value as never} onChange={set} />;
    case 'switch':
      return <Switch size="small" aria-label={text(label)} checked={value === true} onChange={(next) => set(next)} />;
    // The value is a list then, and else a single one.
    case 'several':
      // The type travels in the same patch as the switch, so the two change together: for
      // `props.multiple` switched on, the patch is `props` with multiple true, and type 'array'.
      return (
        <Switch
          size="small"
          aria-label={text(label)}
          checked={value === true}
          onChange={(next) => onPatch({ ...settingPatch(field, name, next), type: next ? 'array' : 'string' })}
        />
      );
    case 'number':
      // Clearing the input gives null, which becomes undefined so that the key is removed instead
      // of null being stored. Input is marked as typing, for the digits come one by one.
      return (
        <NumberInput
          {...common}
          {...({ min, max } as object)}
          style={{ width: '100%' }}
          value={typeof value === 'number' ? value : null}
          onChange={(next) => set(next ?? undefined, true)}
        />
      );
    case 'select':
      return (
        <Select
          {...common}
          {...({ mode, allowClear } as object)}
          value={value}
          options={(options as string[]).map((one) => ({ value: one, label: text(`choice.${one}`, one) }))}
          onChange={(next) => set(next)}
        />
      );
    default:
      // An emptied text removes the key too, after which the setting's default, if it has one,
      // shows again. A stored value that is neither text nor number shows as empty.
      return (
        <Input
          {...common}
          value={typeof value === 'string' || typeof value === 'number' ? String(value) : ''}
          onChange={({ target }) => set(target.value || undefined, true)}
        />
      );
  }
}
