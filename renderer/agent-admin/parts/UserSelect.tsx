import { Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../services/agent/request';
import { usePeople } from '../../shell/ui/organisation/people';

export interface UserOption {
  value: Id;
  label: string;
  disabled?: boolean;
}

const NO_OPTIONS: UserOption[] = [];

/**
 * The choices with a stored user who is no longer among them: he stays to be seen, first in the list, but can't be chosen
 * again.
 */
export function withUnavailableExecutionUser(
  options: UserOption[] | undefined,
  value: Id | null | undefined,
  label: string | undefined,
  unavailable: string,
): UserOption[] {
  const known = options ?? NO_OPTIONS;
  const isUnset = value === undefined || value === null || value === '';
  if (isUnset || known.some((option) => String(option.value) === String(value))) return known;
  return [{ value, label: `${label || value} (${unavailable})`, disabled: true }, ...known];
}

export function useUserOptions(): { options: UserOption[] | undefined } {
  const { people } = usePeople();
  const options = useMemo(() => people?.map((user) => ({ value: user.id as Id, label: user.label })), [people]);
  return { options };
}

interface UserSelectProps {
  id?: string;
  value?: Id | null;
  onChange?(user: Id | undefined): void;
  /** The stored user's name, for one who has left. */
  name?: string;
  disabled?: boolean;
  placeholder?: string;
  allowClear?: boolean;
}

/** One user of the organisation. */
export function UserSelect({ value, name, ...select }: UserSelectProps) {
  const { t } = useTranslation('pages/agentAdmin');
  const { options } = useUserOptions();
  return (
    <Select
      {...select}
      showSearch={{ optionFilterProp: 'label' }}
      loading={!options}
      value={value ?? undefined}
      // Until the people are known, nobody is missing among them.
      options={options ? withUnavailableExecutionUser(options, value, name, t('unavailable')) : NO_OPTIONS}
      labelRender={options ? undefined : () => name ?? ''}
    />
  );
}
