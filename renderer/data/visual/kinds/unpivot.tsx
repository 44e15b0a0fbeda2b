/*
 * Gathers the fields to keep, the fields to turn into rows and the names of the two columns that
 * take their place. Both name inputs are built from one list of config members, so they share
 * their handling. The kind object reads both field lists as input and announces the two names as
 * new columns.
 */
import { Input } from 'antd';
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { Setting } from '../../parts/Setting';
import { FieldSetting } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  // Merges a part into a copy of config. The name inputs pass a computed key, so one handler
  // serves attribute_name and value_name.
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <FieldSetting
        label={t('keptFields')}
        multiple
        fields={fields}
        value={config.id_fields}
        onChange={(id_fields) => change({ id_fields })}
      />
      <FieldSetting
        label={t('turnedFields')}
        multiple
        fields={fields}
        value={config.value_fields}
        onChange={(value_fields) => change({ value_fields })}
      />
      {(['attribute_name', 'value_name'] as const).map((member) => (
        <Setting key={member} label={t(`unpivot.${member}`)}>
          {(id) => (
            <Input
              id={id}
              value={textIn(config[member])}
              onChange={({ target }) => change({ [member]: target.value })}
            />
          )}
        </Setting>
      ))}
    </>
  );
}

/** One row for each of several columns: its name in one column, its value in another. */
export const unpivot: StepKind = {
  ...{ code: 'unpivot', labelKey: 'visualNodeUnpivot', fallback: '列转行', menu: 'more', inDialog: false },
  // Both names are filled in beforehand, so a new step lacks nothing but the fields to turn.
  defaults: () => ({ id_fields: [], value_fields: [], attribute_name: '名称', value_name: '数值' }),
  reads: ({ id_fields, value_fields }) => [...keysIn(id_fields), ...keysIn(value_fields)],
  // A name that has been cleared is dropped rather than announced as a column without a name.
  yields: ({ attribute_name, value_name }) => [textIn(attribute_name), textIn(value_name)].filter(Boolean),
  // Kept fields may stay empty. Both names must hold more than spaces.
  check: ({ value_fields, attribute_name, value_name }) =>
    demands(
      [keysIn(value_fields).length, 'fields_required', '请选择要转为行的字段'],
      [textIn(attribute_name).trim() && textIn(value_name).trim(), 'name_required', '请输入列名'],
    ),
  Fields,
};
