/*
 * Defines the step that keeps the rows which meet its conditions. The form leaves all the work to
 * the shared condition editor and merges its partial changes into the config; the check uses the
 * editor's own rule for what is incomplete.
 */
import { useTranslation } from 'react-i18next';
import { Setting } from '../../parts/Setting';
import { Conditions, conditionFields, isOpenCondition, type StepCondition } from './controls';
import { demands, recordsIn, type StepFieldsProps, type StepKind } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  return (
    <Setting label={t('conditions')}>
      <Conditions
        logic={config.logic}
        conditions={config.conditions}
        fields={fields}
        onChange={(part) => onChange({ ...config, ...part })}
      />
    </Setting>
  );
}

export const filter: StepKind = {
  ...{ code: 'filter', labelKey: 'visualNodeFilter', fallback: '过滤', menu: 'common', inDialog: false },
  // The one condition has no field, so the form starts with a row to fill in and the check fails
  // until that is done.
  defaults: () => ({ logic: 'and', conditions: [{ operator: 1 }] }),
  reads: ({ conditions }) => recordsIn<StepCondition>(conditions).flatMap(conditionFields),
  yields: () => [],
  check({ conditions }, fields) {
    const rows = recordsIn<StepCondition>(conditions);
    // An empty list fails as well as an incomplete row: with no rows the length is 0, which counts
    // as not met.
    return demands([
      rows.length && !rows.some((row) => isOpenCondition(row, fields)),
      'condition_required',
      '请完善条件',
    ]);
  },
  Fields,
};
