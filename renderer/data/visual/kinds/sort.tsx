/*
 * Edits an ordered list of sorting rules and describes the step that holds them. Rows of the form
 * are read from config.rules, and a change to them goes out as a new config with the other members
 * kept. The same list then gives the fields that the step reads and decides whether it is
 * complete.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { RowList, Setting } from '../../parts/Setting';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

interface Rule {
  field?: string;
  /**
   * May be missing in a rule; the form then shows "asc" without writing it.
   */
  direction?: 'asc' | 'desc';
}

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  return (
    <Setting label={t('sorting')}>
      <RowList<Rule>
        rows={recordsIn<Rule>(config.rules)}
        newRow={() => ({ direction: 'asc' })}
        addText={t('addSorting')}
        onChange={(rules) => onChange({ ...config, rules })}
      >
        {(rule, change) => (
          <>
            <FieldSelect
              aria-label={t('field')}
              fields={fields}
              value={rule.field}
              onChange={(field: string) => change({ field })}
            />
            <Select
              aria-label={t('direction')}
              value={rule.direction ?? 'asc'}
              options={(['asc', 'desc'] as const).map((value) => ({ value, label: t(`directions.${value}`) }))}
              onChange={(direction) => change({ direction })}
            />
          </>
        )}
      </RowList>
    </Setting>
  );
}

/** Empty values come last, in both directions. */
export const sort: StepKind = {
  ...{ code: 'sort', labelKey: 'visualNodeSort', fallback: '排序', menu: 'common', inDialog: false },
  // Starts with one rule that has no field, so the form opens with a row to fill in.
  defaults: () => ({ rules: [{ direction: 'asc' }] }),
  reads: ({ rules }) => recordsIn<Rule>(rules).map(({ field }) => textIn(field)),
  // Sorting adds no columns.
  yields: () => [],
  check({ rules }) {
    const list = recordsIn<Rule>(rules);
    // The length is tested first because every() is true for an empty list. One rule without a
    // field is enough to fail.
    return demands([list.length && list.every(({ field }) => field), 'field_required', '请选择排序字段']);
  },
  Fields,
};
