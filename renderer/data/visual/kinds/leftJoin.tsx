/*
 * Defines the step that joins the incoming rows with another sheet. The form loads that sheet by
 * its stored id, and its fields then feed both the pairs to match and the choice of fields to take
 * over. Fields of the two sides are kept apart: left ones come from the incoming rows, right ones
 * and the taken ones from the other sheet.
 */
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { ChoiceSetting, FieldSetting, OtherSheetSetting, useOtherSheet } from './controls';
import { type FieldPair, FieldPairs } from './FieldPairs';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const other = useOtherSheet(config.sheet);
  const change = (part: object) => onChange({ ...config, ...part });
  // Choosing another sheet also resets the pairs and the taken fields, because they name fields of
  // the former sheet. The kind of join is kept, and any kind but "inner" is shown as "left".
  return (
    <>
      <OtherSheetSetting
        value={config.sheet}
        name={other.name}
        onChange={(sheet) => change({ sheet, conditions: [{}], select_fields: [] })}
      />
      <ChoiceSetting
        label={t('joinKind')}
        value={config.kind === 'inner' ? 'inner' : 'left'}
        options={(['left', 'inner'] as const).map((value) => ({ value, label: t(`joinKinds.${value}`) }))}
        onChange={(kind) => change({ kind })}
      />
      <FieldPairs
        label={t('matches')}
        pairs={config.conditions}
        {...{ fields, others: other.fields }}
        onChange={(conditions) => change({ conditions })}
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

/** All rows of another sheet that match, beside those of this one. */
export const leftJoin: StepKind = {
  ...{ code: 'left_join', labelKey: 'visualNodeLeftJoin', fallback: '左右合并', menu: 'join', inDialog: false },
  // The list starts with one empty pair, so that the form has a row to fill in.
  defaults: () => ({ sheet: undefined, kind: 'left', conditions: [{}], select_fields: [] }),
  // Only the left side counts as read. The right keys belong to the other sheet and need not exist
  // among the incoming fields.
  reads: ({ conditions }) => recordsIn<FieldPair>(conditions).map(({ left_field }) => textIn(left_field)),
  yields: ({ select_fields }) => keysIn(select_fields),
  check: ({ sheet, conditions, select_fields }) => {
    const pairs = recordsIn<FieldPair>(conditions);
    // The length is tested too, since "every" is true for an empty list and a join without pairs
    // would pass.
    const areWhole = pairs.length > 0 && pairs.every(({ left_field, right_field }) => left_field && right_field);
    return demands(
      [sheet, 'sheet_required', '请选择其他数据表'],
      [areWhole, 'match_required', '请选择匹配字段'],
      [keysIn(select_fields).length, 'fields_required', '请选择要添加的字段'],
    );
  },
  Fields,
};
