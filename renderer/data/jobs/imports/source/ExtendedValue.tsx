/*
 * Renders the control for an extended column's value and hands each change to onChange as a
 * string. The column's data_style picks the control: 3 gives a date picker, 2 a list of values
 * loaded from another table, and anything else, a missing setting included, a text box. The list
 * comes from readValues, which treats the user table apart from other tables.
 */
import { Input, Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { EtlColumn } from '../../../../contracts/jobs';
import type { Id } from '../../../../contracts/widget';
import { getColumnsValue } from '../../../../services/datasheet';
import { DateControl } from '../../../../shell/ui/form/DateControl';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { readPeople } from '../../../../shell/ui/organisation/people';

export const USER_TABLE = 'sys_user';

interface ExtendedValueProps {
  column: Pick<EtlColumn, 'o_name' | 'setting'>;
  id?: string;
  value?: string;
  onChange?(value: string): void;
}

/** The value that an extended column puts into every row: typed, chosen, or a date. */
export function ExtendedValue({ column: { setting }, value, onChange, id }: ExtendedValueProps) {
  const { t } = useTranslation('pages/dataGovernance');
  if (setting?.data_style === 3) {
    // An absent day becomes ''; String alone would turn it into the text 'null' or 'undefined'.
    return <DateControl id={id} kind="datePicker" value={value} onChange={(day) => onChange?.(String(day ?? ''))} />;
  }
  if (setting?.data_style === 2) return <ChosenValue id={id} setting={setting} value={value} onChange={onChange} />;
  return (
    <Input
      id={id}
      value={value}
      placeholder={setting?.promptBox ?? t('dataGovernance.shoudongshuru')}
      onChange={({ target }) => onChange?.(target.value)}
    />
  );
}

interface ChosenValueProps extends Omit<ExtendedValueProps, 'column'> {
  setting: NonNullable<EtlColumn['setting']>;
}

/** One of the values that a field of another table holds. */
function ChosenValue({ setting, value, onChange, id }: ChosenValueProps) {
  const { associated_datatable: table, associated_data: field } = setting;
  // The key stays undefined until both table and field are set, and the two assertions in the
  // loader rely on that.
  const values = useLoaded(table && field ? `${table} ${field}` : undefined, () => readValues(table!, field!));
  return (
    <Select
      id={id}
      allowClear
      showSearch
      loading={values.loading}
      placeholder={setting.promptBox}
      value={value || undefined}
      options={values.value?.map((one) => ({ value: one, label: one }))}
      onChange={(next) => onChange?.(next ?? '')}
    />
  );
}

async function readValues(table: Id, field: string): Promise<string[]> {
  if (table !== USER_TABLE) return (await getColumnsValue(table, field)).map(String);
  const users = await readPeople();
  // For real_name alone, a user who lacks it counts with name instead.
  const texts = users.map((user) => user[field] ?? (field === 'real_name' ? user.name : undefined));
  // Falsy entries are dropped first. String runs before the Set, so 7 and '7' end as one option.
  return [...new Set(texts.filter(Boolean).map(String))];
}
