/*
 * Shows the organisation's data and quota, and lets those with the right rename it in place. The
 * loaded record is what the page displays; editingName holds the draft and also decides whether
 * the name or its input is rendered. A successful rename updates three places in turn: the loaded
 * record, the login in the running window and the stored login.
 */
import { CheckOutlined, CloseOutlined, EditOutlined } from '@ant-design/icons';
import { Button, Input, Progress } from 'antd';
import { memo, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { editOrgName, getOrgList } from '../../../services/organisation';
import { auth, setLoginOrg, storeLogin } from '../../../shell/core/auth';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { saveName } from '../../../shell/ui/saving/saveName';
import './organisation.css';

/** Whatever shows the organisation's name reads it from the store. */
function showNewName(name: string): void {
  // Without a user or a list of organisations there is no login to rename, so nothing is written.
  const { user, orgs, token } = auth.get();
  if (!user || !orgs) return;
  // The name is held under several fields of the user, and all of them change together so that no
  // reader sees the old one. The nested org is only copied when the user has one.
  const renamed = { ...user, org_name: name, orgName: name, ...(user.org && { org: { ...user.org, name } }) };
  // The organisation list is renamed by id. The other entries and the token are passed on as they
  // were.
  setLoginOrg({
    user: renamed,
    orgs: orgs.map((org) => (org.id === user.org?.id ? { ...org, name } : org)),
    token,
  });
  storeLogin({ user: renamed }); // for windows that open later
}

/** The organisation and its quota. Administrators change its name in place. */
function MyOrganization() {
  const { t } = useTranslation(['pages/organization', 'common']);
  const message = useMessage();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_org.f_org_edit);
  const { value: orgData, hasFailed, reload, update } = useLoaded('organisation', getOrgList);
  // Undefined means not editing. An emptied input is '' and still counts as editing, which is why
  // the markup compares with undefined instead of testing for truth.
  const [editingName, setEditingName] = useState<string>();

  // Enter and the confirm button both call this, and wrapping it in useSingleRun gives them one
  // shared saving state.
  const [isSaving, handleSaveOrgName] = useSingleRun(async () => {
    const name = editingName?.trim() ?? '';
    // A blank or unchanged name closes the input without a request. With 'Acme' stored, typing '
    // Acme ' ends here because the comparison uses the trimmed text.
    if (!name || name === orgData?.name) return setEditingName(undefined);
    try {
      const isSaved = await saveName({
        ...{ before: orgData?.name ?? '', name },
        // Reads the name from the server again instead of using orgData, which may be older than
        // the stored one.
        read: async () => (await getOrgList()).name,
        write: () => editOrgName({ name }),
      });
      // Both this exit and the failure below leave editingName alone, so the input stays open with
      // what was typed.
      if (!isSaved) return;
    } catch {
      return void message.error(t('modifyfail'));
    }
    // Done only after the save, so that neither the page nor the login shows a name that was not
    // stored.
    update((shown) => ({ ...shown, name }));
    showNewName(name);
    setEditingName(undefined);
    message.success(t('modifysuccess'));
  });

  // Has to stay below the hooks, which must run in the same order on every render, and above the
  // destructuring, which needs a record.
  if (!orgData) {
    return (
      <PageContainer title={t('title')}>{hasFailed ? <LoadFailed onRetry={reload} /> : <LoadingPage />}</PageContainer>
    );
  }
  // Missing quota numbers count as 0. With 30 used of 40 the bar stands at 75; a limit of 0 gives
  // a full bar and avoids dividing by zero. The bar turns to 'exception' only above the limit, so
  // 40 of 40 is still 'normal'.
  const { name, code, user_count, bi_user_count = 0, bi_user_limit = 0, create_time } = orgData;
  return (
    <PageContainer title={t('title')}>
      <dl className="yqt-organisation-info">
        <Row label={t('name')}>
          {editingName === undefined ? (
            <>
              {name}
              {canEdit && (
                <Button
                  type="text"
                  icon={<EditOutlined />}
                  aria-label={t('edit')}
                  title={t('edit')}
                  onClick={() => setEditingName(name)}
                />
              )}
            </>
          ) : (
            <>
              <HeldFields isHeld={isSaving}>
                <Input
                  autoFocus
                  maxLength={50}
                  aria-label={t('name')}
                  value={editingName}
                  onChange={({ target }) => setEditingName(target.value)}
                  onPressEnter={() => void handleSaveOrgName()}
                  onKeyDown={({ key }) => key === 'Escape' && setEditingName(undefined)}
                />
              </HeldFields>
              <Button
                type="text"
                loading={isSaving}
                icon={<CheckOutlined />}
                aria-label={t('common:queding')}
                onClick={() => void handleSaveOrgName()}
              />
              <Button
                type="text"
                icon={<CloseOutlined />}
                aria-label={t('common:quxiao')}
                onClick={() => setEditingName(undefined)}
              />
            </>
          )}
        </Row>
        <Row label={t('code')}>{code}</Row>
        <Row label={t('people')}>{user_count}</Row>
        <Row label={t('quota')}>
          {t('quotaValue', { used: bi_user_count, limit: bi_user_limit })}
          <Progress
            size="small"
            showInfo={false}
            percent={bi_user_limit ? (bi_user_count / bi_user_limit) * 100 : 100}
            status={bi_user_count > bi_user_limit ? 'exception' : 'normal'}
          />
        </Row>
        <Row label={t('created')}>{formatTime(create_time)}</Row>
      </dl>
    </PageContainer>
  );
}

/**
 * The dash stands in for null and undefined only, so a count of 0 is still shown as 0.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd>{children ?? '-'}</dd>
  </div>
);
export default memo(MyOrganization);
