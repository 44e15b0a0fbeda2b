/*
 * Offers the accounts of one application in a searchable select with a button to add another.
 * useAccounts supplies the list, the action of the button and the dialog, which is rendered here.
 * The chosen id lives with the caller, who gets undefined when the choice is cleared.
 */
import { Button, Select, Space } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { AccountApp } from './accountForm';
import { useAccounts } from './useAccounts';

interface AccountSelectProps {
  app: AccountApp;
  value?: Id;
  onChange?(id: Id | undefined): void;
}

/** Chooses an account of an application, or makes one. */
export function AccountSelect({ app, value, onChange }: AccountSelectProps) {
  const { t } = useTranslation('pages/flows');
  const { accounts, loading, add, dialog } = useAccounts(app);
  return (
    <Space.Compact block>
      <Select
        allowClear
        showSearch={{ optionFilterProp: 'label' }}
        aria-label={app.label}
        placeholder={t('accounts.choose')}
        loading={loading}
        value={value}
        options={accounts?.map(({ id, label }) => ({ value: id, label }))}
        onChange={onChange}
      />
      <Button onClick={add}>{t('accounts.add')}</Button>
      {dialog}
    </Space.Compact>
  );
}
