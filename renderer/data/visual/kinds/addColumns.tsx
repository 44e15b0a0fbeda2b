/*
 * Defines the step that takes columns from another sheet, matched by one field on each side. The
 * form writes to the config, and reads, yields and check derive from that config what the step
 * needs, adds and still lacks.
 */
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { FieldSetting, OtherSheetSetting, useOtherSheet } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const other = useOtherSheet(config.sheet);
  // Lays the changed part over the config and passes on the whole. A new sheet also clears
  // right_field and select_fields, which name columns of the old one, while left_field stays.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <OtherSheetSetting
        value={config.sheet}
        name={other.name}
        onChange={(sheet) => change({ sheet, right_field: undefined, select_fields: [] })}
      />
      <FieldSetting
        label={t('ownMatch')}
        fields={fields}
        value={config.left_field}
        onChange={(left_field) => change({ left_field })}
      />
      <FieldSetting
        label={t('otherMatch')}
        fields={other.fields}
        value={config.right_field}
        onChange={(right_field) => change({ right_field })}
      />
      <FieldSetting
        label={t('takenFields')}
        multiple
        fields={other.fields}
        value={config.select_fields}
        onChange={(select_fields) => change({ select_fields })}
      />
    </>
  );
}

/** Columns of the first row of another sheet that matches; the number of rows stays. */
export const addColumns: StepKind = {
  ...{ code: 'add_columns', labelKey: 'visualNodeAddColumns', fallback: '其他表添加列', menu: 'join', inDialog: false },
  defaults: () => ({ sheet: undefined, left_field: undefined, right_field: undefined, select_fields: [] }),
  // The match field and the taken columns of the other sheet are left out, as they would be looked
  // for in this table and found missing.
  reads: ({ left_field }) => [textIn(left_field)],
  yields: ({ select_fields }) => keysIn(select_fields),
  // Both sides of the match are needed: left_field alone still gives match_required.
  check: ({ sheet, left_field, right_field, select_fields }) =>
    demands(
      [sheet, 'sheet_required', '请选择其他数据表'],
      [left_field && right_field, 'match_required', '请选择匹配字段'],
      [keysIn(select_fields).length, 'fields_required', '请选择要添加的字段'],
    ),
  Fields,
};
