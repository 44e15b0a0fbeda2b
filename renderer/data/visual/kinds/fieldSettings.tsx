/*
 * Defines the step that renames, retypes, reorders and drops fields. Its config is a list with one
 * entry for each field, whose order is the order of the columns. The form doesn't draw the stored
 * list as it is but first matches it with the fields that arrive now, since steps before this one
 * may have changed them. The step object, on the other hand, works on the stored list alone.
 */
import { Checkbox, Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import type { FieldType } from '../../../contracts/widget';
import { SortableRows } from '../../../shell/ui/list/SortableRows';
import { Setting } from '../../parts/Setting';
import { useDataTypes } from './controls';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

/** A field after the step: its place is that in the list. */
interface FieldChange {
  /**
   * The key with which the field arrives. It ties the entry to its field and stays the same when
   * the user renames it, while o_name is the key after the step.
   */
  field?: string;
  o_name?: string;
  name?: string;
  data_type?: FieldType;
  /**
   * Only false drops the field; an entry without this flag is kept.
   */
  valid?: boolean;
}

/**
 * Key before and key after the step start out equal, so the entry changes nothing until it is
 * edited.
 */
const unchanged = ({ o_name, name, data_type }: DatasheetColumn): FieldChange => ({
  ...{ field: o_name, o_name, name, data_type, valid: true },
});

/** What the settings say of the fields that reach the step; new ones are kept at the end. */
const settingsFor = (fields: readonly DatasheetColumn[], stored: unknown): FieldChange[] => {
  // Entries whose field no longer arrives are left out here; the others keep their stored order.
  const known = recordsIn<FieldChange>(stored).filter(({ field }) => fields.some(({ o_name }) => o_name === field));
  // With the fields a, b, c and stored entries for c, a, x the result is c, a, b: x is gone and b
  // comes last, unchanged.
  return [...known, ...fields.filter(({ o_name }) => !known.some(({ field }) => field === o_name)).map(unchanged)];
};

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const types = useDataTypes();
  // Worked out at each render and not stored by itself. The first edit writes the whole matched
  // list to the config.
  const rows = settingsFor(fields, config.fields);
  const change = (next: FieldChange[]) => onChange({ ...config, fields: next });
  return (
    <Setting label={t('fields')} note={t('fieldSettingsHint')}>
      <SortableRows
        rows={rows}
        keyOf={({ field }) => textIn(field)}
        nameOf={({ name }) => textIn(name)}
        onChange={change}
      >
        {(row, place) => {
          // Puts a changed copy of the row in its place in a new array, so neither the old list
          // nor the old row is altered.
          const changeRow = (part: FieldChange) => change(rows.with(place, { ...row, ...part }));
          return (
            <>
              <Checkbox
                aria-label={t('keepField', { name: row.name })}
                checked={row.valid !== false}
                onChange={({ target }) => changeRow({ valid: target.checked })}
              />
              <Input
                aria-label={t('nameOf', { name: row.field })}
                disabled={row.valid === false}
                value={row.name}
                // Whoever renames a field names its key too, so that joins and formulas can tell it from others.
                onChange={({ target }) => changeRow({ name: target.value, o_name: target.value || row.field })}
              />
              <Select<FieldType>
                aria-label={t('typeOf', { name: row.field })}
                disabled={row.valid === false}
                options={types}
                value={row.data_type}
                onChange={(data_type) => changeRow({ data_type })}
              />
            </>
          );
        }}
      </SortableRows>
    </Setting>
  );
}

/** Names, types and order of the fields, and which of them stay. */
export const fieldSettings: StepKind = {
  ...{
    code: 'field_settings',
    labelKey: 'visualNodeFieldSettings',
    fallback: '字段设置',
    menu: 'common',
    inDialog: false,
  },
  defaults: (fields) => ({ fields: fields.map(unchanged) }),
  // Gives the keys before the step, not the new names, and includes the fields that are switched
  // off.
  reads: ({ fields }) => recordsIn<FieldChange>(fields).map(({ field }) => textIn(field)),
  // Gives the keys after the step. An entry without a new key goes by the one it arrived with.
  yields: ({ fields }) =>
    recordsIn<FieldChange>(fields)
      .filter(({ valid }) => valid !== false)
      .map(({ o_name, field }) => o_name || textIn(field)),
  check({ fields }) {
    // Uses the step's own yields, so the names tested are the very ones handed on. Dropped fields
    // can't clash: two kept fields both named "total" give two keys but a set of one, which is
    // reported, while switching one of them off settles it.
    const kept = fieldSettings.yields({ fields });
    return demands(
      [kept.length, 'fields_required', '请至少保留一个字段'],
      [new Set(kept).size === kept.length, 'duplicate_name', '字段名称重复'],
    );
  },
  Fields,
};
