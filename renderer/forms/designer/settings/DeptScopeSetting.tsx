import { Radio } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';

interface DeptScope {
  mode: 'all' | 'custom';
  /** They count for "custom" only, and stay while the author tries another mode. */
  departments?: Id[];
}

interface DeptScopeSettingProps {
  value?: DeptScope;
  onChange(value: DeptScope): void;
}

/** Among which departments, or the people of which ones, a field lets its readers choose. */
export function DeptScopeSetting({ value = { mode: 'all' }, onChange }: DeptScopeSettingProps) {
  const { t } = useTranslation('components/formWidgets');
  return (
    <>
      <Radio.Group
        block
        optionType="button"
        buttonStyle="solid"
        value={value.mode}
        options={[
          { value: 'all', label: t('deptScope_opt_all') },
          { value: 'custom', label: t('deptScope_opt_custom') },
        ]}
        onChange={({ target }) => onChange({ ...value, mode: target.value })}
      />
      {value.mode === 'custom' && (
        <OrganisationPicker
          kind="department"
          multiple
          style={{ width: '100%', marginTop: 8 }}
          value={value.departments}
          onChange={(departments) => onChange({ ...value, departments: listOf(departments) })}
        />
      )}
    </>
  );
}
