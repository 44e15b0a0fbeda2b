/*
 * Shows the user administration page and joins its parts: the list with filters and columns, the
 * row actions, the button for a new user and the editor's dialog. Rows come from getUserList
 * through request into the data layer, which the list page and the table share. One refresh
 * function goes to both the editor and the actions, so a change made through either reloads the
 * same list.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { memo, useCallback, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { getUserList } from '../../../services/organisation';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { renewPeople } from '../../../shell/ui/organisation/people';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { dealTableData, type UserRecord, type UserRow } from '../userRequest';
import { useUserActions } from './actions';
import { userColumns } from './columns';
import { userFilters } from './filters';
import { readRoles, useUserEditor } from './useUserEditor';

/** The organisation's users: who they are, what they may do, and their passwords. The address can name what to look for. */
function UserManagement() {
  const { t } = useTranslation(['pages/userManagement', 'common']);
  const { hasFeature } = useFeaturePermission();
  const request = useCallback(
    async (query: Parameters<typeof getUserList>[0]) => {
      const { results, total, count } = await getUserList(query);
      // Total wins even when it is 0, because ?? gives way only to null or undefined; without a
      // total, a count of 37 becomes the total.
      return { results: dealTableData(results as UserRecord[], t), total: total ?? count };
    },
    [t],
  );
  const [address] = useSearchParams();
  // Search parameters become the initial values by name. If a name occurs twice,
  // Object.fromEntries keeps the last: role=1&role=2 gives { role: '2' }.
  const { dataLayer } = useTableData<UserRow>({ request, initialValues: Object.fromEntries(address) });
  const { value: roles } = useLoaded('roles', readRoles);
  // Calls renewPeople as well, since the department pickers work with organisation data beside
  // this list.
  const refresh = useCallback(() => {
    renewPeople();
    return dataLayer.refresh();
  }, [dataLayer.refresh]);
  const editor = useUserEditor(refresh);
  const actions = useUserActions(editor, refresh);
  // A failed load of the choices rejects add() before any dialog opens; the catch keeps that from
  // surfacing as an unhandled rejection.
  const [isOpening, add] = useSingleRun(() => editor.add().catch(() => {})); // the user has been told
  const list = useModernListPage({
    columns: useMemo(() => userColumns(t), [t]),
    queryConditions: useMemo(() => userFilters(t, roles), [t, roles]),
    storageKey: 'settings-users-visible-columns-v1',
    lockedKeys: ['username'],
    actionColumnWidth: 166,
    dataLayer,
  });
  return (
    <ModernListLayout
      title={t('title')}
      actions={
        hasFeature(PERMISSIONS.m_user.f_user_add) && (
          <Button type="primary" icon={<PlusOutlined />} loading={isOpening} onClick={() => void add()}>
            {t('dialog.add')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      {editor.dialog}
    </ModernListLayout>
  );
}

/**
 * The provider stands outside UserManagement so that its filters and the editor's dialog all
 * render within it.
 */
const Page = () => (
  <SharedDataProvider>
    <UserManagement />
  </SharedDataProvider>
);
export default memo(Page);
