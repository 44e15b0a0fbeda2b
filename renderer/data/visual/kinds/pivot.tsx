/*
 * Lets a user choose which values of one field become columns, and describes that step to the rest
 * of the editor. The form never changes config in place: an edit goes out through onChange as a
 * new object. The kind object works from that same config, to tell which fields the step needs,
 * which columns it adds and whether it is complete.
 */
import { Button, Select } from 'antd';
import { useContext } from 'react';
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { Setting } from '../../parts/Setting';
import { AggregationSetting, FieldSetting } from './controls';
import { demands, type StepFieldsProps, StepInputContext, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const { valuesOf, request } = useContext(StepInputContext);
  const change = (part: object) => onChange({ ...config, ...part });
  // Writes both lists in one change because they are read apart: check looks at values, yields at
  // output_names. Taking "A" and "B" makes the new columns "A" and "B".
  const setValues = (values: string[]) => change({ values, output_names: values });
  // These depend on the chosen column field, so choosing another one empties both lists. Opening
  // the list calls request; tags mode also accepts typed values.
  const known = valuesOf(textIn(config.column_field));
  return (
    <>
      <FieldSetting
        label={t('rowFields')}
        multiple
        fields={fields}
        value={config.row_fields}
        onChange={(row_fields) => change({ row_fields })}
      />
      <FieldSetting
        label={t('columnField')}
        fields={fields}
        value={config.column_field}
        onChange={(column_field) => change({ column_field, values: [], output_names: [] })}
      />
      <Setting label={t('pivotValues')} note={t('pivotValuesHint')}>
        {(id) => (
          <>
            <Select
              id={id}
              mode="tags"
              value={keysIn(config.values)}
              options={known.map((value) => ({ value, label: value }))}
              onOpenChange={(isOpen) => isOpen && request()}
              onChange={setValues}
            />
            {known.length > 0 && (
              <Button size="small" onClick={() => setValues(known)}>
                {t('takeAllValues')}
              </Button>
            )}
          </>
        )}
      </Setting>
      <FieldSetting
        label={t('valueField')}
        fields={fields}
        value={config.value_field}
        onChange={(value_field) => change({ value_field })}
      />
      <AggregationSetting value={config.function} onChange={(code) => change({ function: code })} />
    </>
  );
}

/** One column for each chosen value of a field. */
export const pivot: StepKind = {
  ...{ code: 'pivot', labelKey: 'visualNodePivot', fallback: '行转列', menu: 'more', inDialog: false },
  // Neither single field is set, so a new step fails check until both are chosen.
  defaults: () => ({ row_fields: [], function: 'sum', values: [], output_names: [] }),
  reads: ({ row_fields, column_field, value_field }) => [
    ...keysIn(row_fields),
    textIn(column_field),
    textIn(value_field),
  ],
  yields: ({ output_names }) => keysIn(output_names),
  // A length of 0 is falsy, so an empty choice of values counts as unmet.
  check: ({ column_field, value_field, values }) =>
    demands(
      [column_field && value_field, 'field_required', '请选择列字段和数值字段'],
      [keysIn(values).length, 'values_required', '请选择要转为列的值'],
    ),
  Fields,
};
