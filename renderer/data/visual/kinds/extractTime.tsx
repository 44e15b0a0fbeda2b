/*
 * Defines the step that takes one part of a time, such as the month, into a new column. The form
 * edits the name, the source field and the part in one config, from which the step object tells
 * what is read, added and missing.
 */
import { useTranslation } from 'react-i18next';
import { FieldType } from '../../../contracts/widget';
import { ChoiceSetting, FieldSetting, NameSetting } from './controls';
import { demands, type StepFieldsProps, type StepKind, textIn } from './kind';

/**
 * The order is that of the choices. Each entry is both the stored code and the last part of its
 * text key under "timeParts".
 */
const PARTS = ['year', 'quarter', 'month', 'week', 'day', 'hour'] as const;

function Fields({ config, fields, onChange }: StepFieldsProps) {
  const { t } = useTranslation('pages/visualTable');
  const change = (part: object) => onChange({ ...config, ...part });
  return (
    <>
      <NameSetting value={config.name} onChange={(name) => change({ name })} />
      <FieldSetting
        label={t('timeField')}
        fields={fields}
        value={config.field}
        onChange={(field) => change({ field })}
      />
      <ChoiceSetting
        label={t('timePart')}
        value={(config.part as (typeof PARTS)[number]) ?? 'month'}
        options={PARTS.map((value) => ({ value, label: t(`timeParts.${value}`) }))}
        onChange={(part) => change({ part })}
      />
    </>
  );
}

export const extractTime: StepKind = {
  ...{ code: 'extract_time', labelKey: 'visualNodeExtractTime', fallback: '获取时间', menu: 'more', inDialog: true },
  // The first date field is chosen in advance. If there is none the field stays undefined, and the
  // check asks for it once the name is given.
  defaults: (fields) => ({
    name: '',
    field: fields.find(({ data_type }) => data_type === FieldType.date)?.o_name,
    part: 'month',
  }),
  reads: ({ field }) => [textIn(field)],
  yields: ({ name }) => [textIn(name)],
  // The part isn't tested: the defaults set it, and the form shows "month" where it is missing.
  check: ({ name, field }) =>
    demands([textIn(name).trim(), 'name_required', '请输入列名'], [field, 'time_required', '请选择时间字段']),
  Fields,
};
