/*
 * Lists the accounts of a step's application and stores the chosen one in the step. useAccounts
 * supplies the list, its loading state and the dialog for adding and editing, while the session
 * does the saving. A choice goes to the server first, and onSaved hears of it once a saved step
 * has come back.
 */
import { EditOutlined, PlusOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Empty, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import type { IntegrationApp } from '../../../shell/core/applications';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { type Account, sameId } from '../accounts/accountForm';
import { useAccounts } from '../accounts/useAccounts';
import { useFlowSession } from '../designer/useFlow';

interface AccountTabProps {
  step: FlowStep;
  app: IntegrationApp;
  /**
   * Gets the step as the session returned it, or the given one when its account was picked again.
   */
  onSaved(step: FlowStep): void;
}

/** Chooses the account with which a step logs in to its application. */
export function AccountTab({ step, app, onSaved }: AccountTabProps) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const list = useAccounts({ key: step.api, label: app.label, auth_type: app.authentication?.auth_type });
  // The id of the account being saved, which also places the spinner; undefined while nothing is
  // under way.
  const [saving, setSaving] = useState<Account['id']>();

  async function choose({ id }: Account) {
    // One save at a time: further clicks do nothing until the running one has ended.
    if (saving !== undefined) return;
    // Picking the account the step already has needs no request and simply moves on.
    if (sameId(id, step.auth_id)) return onSaved(step);
    setSaving(id);
    // The spread keeps the other members of meta, and `step` after it replaces the one that was
    // there.
    const saved = await session.save(step, { auth: id, meta: { ...step.meta, step: 3 } });
    setSaving(undefined);
    // Without a saved step the tab stays open, and another account can be picked.
    if (saved) onSaved(saved);
  }

  return (
    <div className="yqt-flow-choice yqt-plain-buttons">
      <header>
        {t('accounts.of', { name: app.label })}
        <span />
        <Button
          type="text"
          icon={<ReloadOutlined />}
          loading={list.loading}
          aria-label={t('common:shuaxin')}
          onClick={() => void list.reload()}
        />
        <Button icon={<PlusOutlined />} onClick={list.add}>
          {t('accounts.add')}
        </Button>
      </header>
      {!list.accounts && !list.hasFailed && <Spin className="yqt-flow-wait" />}
      {list.hasFailed && <LoadFailed title={t('common:table.loadFailed')} onRetry={list.reload} />}
      {list.accounts?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('accounts.none')} />}
      <ul>
        {list.accounts?.map((account) => (
          <li key={account.id}>
            <button type="button" aria-pressed={sameId(account.id, step.auth_id)} onClick={() => void choose(account)}>
              <span>{account.label ?? account.id}</span>
              {!account.valid && <StatusTag type="warning">{t('accounts.refused')}</StatusTag>}
              {saving === account.id && <Spin size="small" />}
            </button>
            <Button
              type="text"
              icon={<EditOutlined />}
              aria-label={t('accounts.edit', { name: account.label })}
              onClick={() => list.edit(account)}
            />
          </li>
        ))}
      </ul>
      {list.dialog}
    </div>
  );
}
