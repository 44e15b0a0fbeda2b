/*
 * Defines the step that groups rows and computes totals for each group. The config holds the keys
 * of the group fields and a list of totals, each with a source field, a function and an optional
 * name. One function names the totals, both for the hint in the form and for the keys handed on,
 * so what the user sees in an empty name box is the key the step reports.
 */
import { Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import type { Aggregation } from '../../../kernel/stepFormula';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { RowList, Setting } from '../../parts/Setting';
import { FieldSetting, useAggregations } from './controls';
import { demands, recordsIn, type StepFieldsProps, type StepKind, textIn } from './kind';

/**
 * One total of the list. Each part may be missing in stored settings: the function then counts as
 * "sum" and the name is made up from the other two.
 */
interface Total {
  field?: string;
  function?: Aggregation;
  name?: string;
}

/**
 * { function: 'sum', field: 'amount', name: '' } is named "sum_amount"; a name given by the user
 * wins. The form passes a blank name on purpose, to show as a hint what the total would be called
 * without one. The function is renamed on the way in, as "function" can't be the name of a
 * variable.
 */
const nameOf = ({ field, function: code, name }: Total): string => name || `${code || 'sum'}_${field ?? ''}`;

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const aggregations = useAggregations();
  // Merges one change over the whole config, so that editing the totals keeps the group fields and
  // the other way round.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <FieldSetting
        label={t('groupFields')}
        multiple
        fields={fields}
        value={config.group_fields}
        onChange={(group_fields) => change({ group_fields })}
      />
      <Setting label={t('totals')}>
        <RowList<Total>
          rows={recordsIn<Total>(config.aggregations)}
          newRow={() => ({ function: 'sum', name: '' })}
          addText={t('addTotal')}
          onChange={(totals) => change({ aggregations: totals })}
        >
          {(total, changeTotal) => (
            <div className="yqt-visual-total">
              <FieldSelect
                aria-label={t('field')}
                fields={fields}
                value={total.field}
                onChange={(field: string) => changeTotal({ field })}
              />
              <Select<Aggregation>
                aria-label={t('aggregation')}
                options={aggregations}
                value={total.function || 'sum'}
                onChange={(code) => changeTotal({ function: code })}
              />
              <Input
                aria-label={t('columnName')}
                placeholder={total.field ? nameOf({ ...total, name: '' }) : t('columnName')}
                value={total.name}
                onChange={({ target }) => changeTotal({ name: target.value })}
              />
            </div>
          )}
        </RowList>
      </Setting>
    </>
  );
}

/** One row for each group, with its totals. */
export const groupBy: StepKind = {
  ...{ code: 'group_by', labelKey: 'visualNodeGroupBy', fallback: '分组汇总', menu: 'common', inDialog: false },
  // One total is there from the start, without a field. It has to be filled in or removed before
  // the check passes, even if group fields are chosen.
  defaults: () => ({ group_fields: [], aggregations: [{ function: 'sum', name: '' }] }),
  // Both the group fields and the sources of the totals are needed from the incoming rows.
  reads: ({ group_fields, aggregations }) => [
    ...keysIn(group_fields),
    ...recordsIn<Total>(aggregations).map(({ field }) => textIn(field)),
  ],
  // Lists the names of the totals only; the group fields keep their keys and are not new.
  yields: ({ aggregations }) => recordsIn<Total>(aggregations).map(nameOf),
  // Group fields alone will do, and so will totals alone, but each total in the list needs its
  // field. The second demand holds for an empty list, so a step with just group fields passes.
  check({ group_fields, aggregations }) {
    const totals = recordsIn<Total>(aggregations);
    return demands(
      [keysIn(group_fields).length || totals.length, 'group_required', '请选择分组字段或汇总字段'],
      [totals.every(({ field }) => field), 'field_required', '请选择汇总字段'],
    );
  },
  Fields,
};
