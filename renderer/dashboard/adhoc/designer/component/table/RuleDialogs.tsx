/*
 * Edits the rules and settings of table cells in dialogs that work on a draft. Each dialog copies
 * `opened` into its state once, changes only that copy, and hands it to `onSave` when confirmed;
 * cancelling calls `onClose` and the draft is lost with the dialog. Both show their conditions
 * through `Rules`, which keeps no state: each change goes up as a whole new list and comes back
 * down as a prop.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Select, Switch } from 'antd';
import { type ReactNode, useId, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ShelfField } from '../../../../../contracts/workspace';
import { BasicModal } from '../../../../../shell/ui/dialog/BasicModal';
import { ColourPicker } from '../../../../../shell/ui/form/ColourPicker';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import { keyOf, nameOf } from '../../../query/fields';
import { RuleRow } from './RuleRow';
import { type ColourEditor, changeRule, createRule, type ProgressEditor, type TableRule } from './rules';

interface DialogProps<Editor> {
  /**
   * Read only when the dialog mounts. To show another editor, the dialog has to be mounted anew.
   */
  opened: Editor;
  /** The fields of the table that rules can test. */
  fields: readonly ShelfField[];
  /**
   * Gets the whole draft. Closing is left to the caller, as the dialog doesn't call `onClose`
   * after saving.
   */
  onSave(editor: Editor): void;
  onClose(): void;
}

/** Colours that cells take where rules on one field hold. */
export function ColourDialog({ opened, onSave, onClose }: Omit<DialogProps<ColourEditor>, 'fields'>) {
  const { t } = useTranslation('pages/adHocDesigner');
  const [editor, setEditor] = useState(opened);
  const { field, backgroundColor, fontColor, rules } = editor;
  // Lays changes over the draft of this render. A background of `null` means none, and the picker
  // can report it in two ways, by a cleared colour or by `onClear`; both write the same `null`.
  const edit = (changes: Partial<ColourEditor>) => setEditor({ ...editor, ...changes });
  return (
    <BasicModal
      open
      title={t('table.colourOf', { name: nameOf(field) })}
      width={620}
      onOk={() => onSave(editor)}
      onCancel={onClose}
    >
      <div className="yqt-adhoc-settings">
        <Setting label={t('table.background')}>
          <ColourPicker
            size="small"
            allowClear
            value={backgroundColor}
            onChangeComplete={(colour) => edit({ backgroundColor: colour.cleared ? null : colour.toHexString() })}
            onClear={() => edit({ backgroundColor: null })}
          />
        </Setting>
        <Setting label={t('table.font')}>
          <ColourPicker
            size="small"
            value={fontColor}
            onChangeComplete={(colour) => edit({ fontColor: colour.toHexString() })}
          />
        </Setting>
      </div>
      <Rules
        {...{ rules, fields: [field], hasLogic: true }}
        onChange={(next) => edit({ rules: next })}
        createNext={() => createRule(field)}
      />
    </BasicModal>
  );
}

/**
 * Each entry is a key of the configuration and also the end of a translation key, so a new one
 * needs both.
 */
const BOUNDS = ['min', 'max'] as const;
const SIGNS = ['positiveValue', 'negativeValue'] as const;
/**
 * Stored as `baseline.type`. Only `fixed` brings up a number input; the other two leave the stored
 * number untouched.
 */
const BASELINES = ['auto', 'zero', 'fixed'] as const;

/** Bars in the cells of numbers. */
export function ProgressDialog({ opened, fields, onSave, onClose }: DialogProps<ProgressEditor>) {
  const { t } = useTranslation('pages/adHocDesigner');
  const [editor, setEditor] = useState(opened);
  const { title, config, rules } = editor;
  // Replaces whole entries of `config`, one level deep. Callers therefore spread the old entry
  // first, or changing the type of `min` would lose its value.
  const set = (changes: Partial<ProgressEditor['config']>) =>
    setEditor({ ...editor, config: { ...config, ...changes } });
  // Shows 0 for a value that is missing or no number, and stores 0 when the input is emptied: "12"
  // shows as 12, "abc" as 0. What is shown isn't written back until somebody edits it.
  const number = (key: 'min' | 'max' | 'baseline') => (
    <NumberInput
      size="small"
      aria-label={t(`table.${key}`)}
      value={Number(config[key].value) || 0}
      onChange={(value) => set({ [key]: { ...config[key], value: value ?? 0 } })}
    />
  );
  // A bound of type 2 has a number of its own, and a type other than 2 shows as choice 1. Going
  // from 2 to 1 and back brings the same number again, since only the type changes. A new rule
  // tests the field of the first rule, or the first field if there are no rules or that field is
  // gone, so `fields` must not be empty.
  return (
    <BasicModal
      open
      title={t('table.progressOf', { name: title || t('table.all') })}
      width={680}
      onOk={() => onSave(editor)}
      onCancel={onClose}
    >
      <div className="yqt-adhoc-settings">
        {BOUNDS.map((key) => (
          <Setting key={key} label={t(`table.${key}`)}>
            <Select
              size="small"
              aria-label={t(`table.${key}`)}
              value={config[key].type === 2 ? 2 : 1}
              options={[1, 2].map((value) => ({ value, label: t(`table.bounds.${value}`) }))}
              onChange={(type) => set({ [key]: { ...config[key], type } })}
            />
            {config[key].type === 2 && number(key)}
          </Setting>
        ))}
        <Setting label={t('table.baseline')}>
          <Select
            size="small"
            aria-label={t('table.baseline')}
            value={config.baseline.type}
            options={BASELINES.map((value) => ({ value, label: t(`table.baselines.${value}`) }))}
            onChange={(type) => set({ baseline: { ...config.baseline, type } })}
          />
          {config.baseline.type === 'fixed' && number('baseline')}
        </Setting>
        <Setting label={t('table.showValue')}>
          <Switch
            size="small"
            aria-label={t('table.showValue')}
            checked={config.showValue}
            onChange={(showValue) => set({ showValue })}
          />
        </Setting>
        {SIGNS.map((key) => (
          <Setting key={key} label={t(`table.${key}`)}>
            <ColourPicker
              size="small"
              value={String(config[key].color ?? '')}
              onChangeComplete={(colour) => set({ [key]: { ...config[key], color: colour.toHexString() } })}
            />
          </Setting>
        ))}
      </div>
      <Rules
        {...{ rules, fields }}
        onChange={(next) => setEditor({ ...editor, rules: next })}
        createNext={() => createRule(fields.find((own) => keyOf(own) === rules[0]?.fieldKey) ?? fields[0]!)}
        extra={(rule, change) => (
          <ColourPicker
            size="small"
            value={rule.color}
            onChangeComplete={(colour) => change({ color: colour.toHexString() })}
          />
        )}
      />
    </BasicModal>
  );
}

/**
 * Names a group of controls by its visible label. The generated id differs for each instance, so
 * several settings on one page don't take each other's labels.
 */
function Setting({ label, children }: { label: string; children: ReactNode }) {
  const id = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a line of a grid with one or two controls
    <div role="group" aria-labelledby={id}>
      <span id={id}>{label}</span>
      <span>{children}</span>
    </div>
  );
}

interface RulesProps {
  rules: readonly TableRule[];
  fields: readonly ShelfField[];
  /**
   * Whether rules can be joined by a choice of logic. The progress and shape rules leave it out.
   */
  hasLogic?: boolean;
  /**
   * Gets the complete list after a change, a removal or an addition, never a single rule.
   */
  onChange(rules: TableRule[]): void;
  /**
   * Makes the rule that the button appends. Its `id` must differ from those in the list, because
   * rows are keyed by it.
   */
  createNext(): TableRule;
  /** What a rule does, at the end of its line. */
  extra?(rule: TableRule, change: (changes: Partial<TableRule>) => void): ReactNode;
}

/** Rules under each other, and a button for one more. */
export function Rules({ rules, fields, hasLogic = false, onChange, createNext, extra }: RulesProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  return (
    <div className="yqt-adhoc-rules">
      {rules.map((rule, place) => {
        // Both the row and the `extra` controls change a rule through this, so `changeRule` sees
        // each edit together with the fields. `with` copies the list and leaves the caller's array
        // as it was.
        const change = (changes: Partial<TableRule>) => onChange(rules.with(place, changeRule(rule, changes, fields)));
        // Keyed by id rather than place, so removing a rule doesn't hand its inputs to the next
        // one. The first rule has none above it to be joined with: of three rules, the second and
        // third show the logic.
        return (
          <RuleRow
            key={rule.id}
            {...{ rule, fields, hasLogic: hasLogic && place > 0 }}
            onChange={change}
            onRemove={() => onChange(rules.toSpliced(place, 1))}
          >
            {extra?.(rule, change)}
          </RuleRow>
        );
      })}
      <Button type="dashed" size="small" icon={<PlusOutlined />} onClick={() => onChange([...rules, createNext()])}>
        {t('table.addRule')}
      </Button>
    </div>
  );
}
