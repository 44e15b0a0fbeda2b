/*
 * Defines the step that adds an aggregated value of a field as a new column, worked out per group.
 * Its form edits the config, from which the other members tell the columns used, the column added
 * and what is missing.
 */
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { AggregationSetting, FieldSetting, NameSetting } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <FieldSetting
        label={t('groupFields')}
        multiple
        fields={fields}
        value={config.group_fields}
        onChange={(group_fields) => change({ group_fields })}
      />
      <FieldSetting
        label={t('aggregatedField')}
        fields={fields}
        value={config.field}
        onChange={(field) => change({ field })}
      />
      <AggregationSetting value={config.function} onChange={(code) => change({ function: code })} />
    </>
  );
}

/** The total of a row's group, on each row. */
export const aggregateColumn: StepKind = {
  ...{
    code: 'aggregate_column',
    labelKey: 'visualNodeAggregate',
    fallback: '新增汇总列',
    menu: 'common',
    inDialog: true,
  },
  defaults: () => ({ name: '', group_fields: [], field: undefined, function: 'sum' }),
  // Grouping by city and totalling price gives city and price, so a change to either column
  // affects this step.
  reads: ({ group_fields, field }) => [...keysIn(group_fields), textIn(field)],
  yields: ({ name }) => [textIn(name)],
  // A name of spaces is refused. The group fields are not demanded, so an empty grouping passes.
  check: ({ name, field }) =>
    demands([textIn(name).trim(), 'name_required', '请输入列名'], [field, 'field_required', '请选择汇总字段']),
  Fields,
};
