/*
 * Collects a column name, two times and a unit for a step that adds their difference as a column.
 * Either time may be a field or the current time, which is stored as a marker in the same member
 * as a field name. Code that wants real fields therefore has to sort the marker out first.
 */
import { useTranslation } from 'react-i18next';
import { VISUAL_CURRENT_TIME_FIELD } from '../../../kernel/stepFormula';
import { Setting } from '../../parts/Setting';
import { ChoiceSetting, NameSetting, TimeOperandSelect } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

/**
 * This order is the order of the choices in the form.
 */
const UNITS = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <Setting label={t('laterTime')}>
        {(id) => (
          <TimeOperandSelect
            id={id}
            fields={fields}
            value={config.left_field}
            onChange={(left_field) => change({ left_field })}
          />
        )}
      </Setting>
      <Setting label={t('earlierTime')}>
        {(id) => (
          <TimeOperandSelect
            id={id}
            fields={fields}
            value={config.right_field}
            onChange={(right_field) => change({ right_field })}
          />
        )}
      </Setting>
      <ChoiceSetting
        label={t('unit')}
        value={(config.unit as (typeof UNITS)[number]) ?? 'day'}
        options={UNITS.map((value) => ({ value, label: t(`units.${value}`) }))}
        onChange={(unit) => change({ unit })}
      />
    </>
  );
}

/**
 * The current time is no column of the table, so its marker must not be reported as a field that
 * the step reads.
 */
const asField = (operand: unknown) => (operand === VISUAL_CURRENT_TIME_FIELD ? '' : textIn(operand));

/** The left time minus the right one. */
export const timeDiff: StepKind = {
  ...{ code: 'time_diff', labelKey: 'visualNodeTimeDiff', fallback: '时间差', menu: 'more', inDialog: true },
  // With the current time on the left, choosing a past date on the right gives the days gone by
  // since then.
  defaults: () => ({ name: '', left_field: VISUAL_CURRENT_TIME_FIELD, right_field: undefined, unit: 'day' }),
  reads: ({ left_field, right_field }) => [asField(left_field), asField(right_field)],
  yields: ({ name }) => [textIn(name)],
  // Tests the operands as stored: through asField the current time would turn empty and count as
  // missing. A name of spaces alone is refused.
  check: ({ name, left_field, right_field }) =>
    demands(
      [textIn(name).trim(), 'name_required', '请输入列名'],
      [left_field && right_field, 'time_required', '请选择两个时间'],
    ),
  Fields,
};
