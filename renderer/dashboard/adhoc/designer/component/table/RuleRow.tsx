/*
 * Draws one rule as a line of controls and reports each edit as a partial change, keeping no state
 * of its own. The tested field decides the rest of the line: which comparisons are offered,
 * whether a value is needed, and whether that value is entered as a number, a text or a date.
 * `RuleValue` makes this last choice.
 */
import { DeleteOutlined } from '@ant-design/icons';
import { Button, Input, Select } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { FieldType } from '../../../../../contracts/widget';
import type { ShelfField } from '../../../../../contracts/workspace';
import { DateControl } from '../../../../../shell/ui/form/DateControl';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import { keyOf, nameOf, typeOf } from '../../../query/fields';
import { conditionNeedsValue, dynamicDates, getCompareOptions, type TableRule } from './rules';

interface RuleRowProps {
  rule: TableRule;
  /** What can be tested; with one field there is nothing to choose. */
  fields: readonly ShelfField[];
  /** How it is joined with the rule above it. */
  hasLogic?: boolean;
  /**
   * Gets only what was edited; the owner of the list merges it into the rule.
   */
  onChange(changes: Partial<TableRule>): void;
  /**
   * Without it the line has no button for removal.
   */
  onRemove?(): void;
  /** What the rule does. */
  children?: ReactNode;
}

/** One rule in a line: what is tested, and what a cell gets then. */
export function RuleRow({ rule, fields, hasLogic, onChange, onRemove, children }: RuleRowProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  // A rule whose field is no longer among `fields` is shown with the first one. The rule itself
  // keeps its old key until a field is chosen.
  const field = fields.find((own) => keyOf(own) === rule.fieldKey) ?? fields[0];
  if (!field) return null;
  return (
    <div className="yqt-adhoc-rule">
      {hasLogic && (
        <Select
          size="small"
          aria-label={t('table.logic')}
          value={rule.logic}
          options={[1, 2].map((value) => ({ value, label: t(`table.logics.${value}`) }))}
          onChange={(logic) => onChange({ logic })}
        />
      )}
      {fields.length > 1 && (
        <Select
          size="small"
          className="is-wide"
          aria-label={t('table.field')}
          value={keyOf(field)}
          options={fields.map((own) => ({ value: keyOf(own), label: nameOf(own) }))}
          onChange={(fieldKey) => onChange({ fieldKey })}
        />
      )}
      <Select
        size="small"
        aria-label={t('table.comparison')}
        value={rule.type}
        options={getCompareOptions(field)}
        onChange={(type) => onChange({ type })}
      />
      {conditionNeedsValue(field, rule.type) && <RuleValue {...{ rule, field, onChange }} />}
      {children}
      {onRemove && (
        <Button
          type="text"
          size="small"
          icon={<DeleteOutlined />}
          aria-label={t('table.removeRule')}
          onClick={onRemove}
        />
      )}
    </div>
  );
}

/**
 * Picks the input by the type of the field. Emptied inputs store an empty string, not null or
 * undefined.
 */
function RuleValue({ rule, field, onChange }: Pick<RuleRowProps, 'rule' | 'onChange'> & { field: ShelfField }) {
  const { t } = useTranslation('pages/adHocDesigner');
  const { value, dateMode } = rule;
  const own = { size: 'small', className: 'is-wide', 'aria-label': t('table.value') } as const;
  const type = typeOf(field);
  if (type === FieldType.number) {
    // The empty string is tested first because `Number('')` is 0 and would show as a real value.
    // So "12.5" gives 12.5, while "" and "abc" give an empty input.
    const number = value === '' || !Number.isFinite(Number(value)) ? null : Number(value);
    return <NumberInput {...own} value={number} onChange={(next) => onChange({ value: next ?? '' })} />;
  }
  // Types other than number and date are compared as text.
  if (type !== FieldType.date) {
    return <Input {...own} value={String(value ?? '')} onChange={({ target }) => onChange({ value: target.value })} />;
  }
  // Changing the mode also replaces the value, as a picked day is no entry of the dynamic list,
  // nor the other way round. Mode 2 starts with the first dynamic date, mode 1 with an empty
  // value.
  return (
    <>
      <Select
        size="small"
        aria-label={t('table.dateMode')}
        value={dateMode}
        options={([1, 2] as const).map((mode) => ({ value: mode, label: t(`table.dateModes.${mode}`) }))}
        onChange={(mode) => onChange({ dateMode: mode, value: mode === 2 ? dynamicDates()[0]?.value : '' })}
      />
      {dateMode === 2 ? (
        <Select
          {...own}
          value={value}
          options={dynamicDates()}
          onChange={(next: unknown) => onChange({ value: next })}
        />
      ) : (
        <DateControl kind="datePicker" {...own} value={value} onChange={(next) => onChange({ value: next ?? '' })} />
      )}
    </>
  );
}
