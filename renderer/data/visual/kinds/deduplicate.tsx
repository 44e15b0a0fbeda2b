/*
 * Defines the step that removes rows which repeat others in chosen fields. Its form is a single
 * choice of several fields, and the same list of keys serves as what the step reads and as what
 * the check demands.
 */
import { useTranslation } from 'react-i18next';
import { keysIn } from '../../../kernel/processing/records';
import { FieldSetting } from './controls';
import { demands, type StepFieldsProps, type StepKind } from './kind';

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  return (
    <FieldSetting
      label={t('sameFields')}
      multiple
      fields={fields}
      value={config.fields}
      onChange={(keys) => onChange({ ...config, fields: keys })}
    />
  );
}

/** Of several rows that agree in these fields the first stays. */
export const deduplicate: StepKind = {
  ...{ code: 'deduplicate', labelKey: 'visualNodeDeduplicate', fallback: '删除重复行', menu: 'more', inDialog: false },
  // Starts without a field, so the check fails until the user chooses one.
  defaults: () => ({ fields: [] }),
  reads: ({ fields }) => keysIn(fields),
  // No column is added or named.
  yields: () => [],
  check: ({ fields }) => demands([keysIn(fields).length, 'fields_required', '请选择判断重复的字段']),
  Fields,
};
