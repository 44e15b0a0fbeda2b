/*
 * Builds the actions offered for a user row and carries out the two that need no form: changing
 * the administrator rank and deleting. Editing, resetting a password and authorising go to the
 * functions of useUserEditor, which open its dialog. The rank and delete actions first ask for
 * confirmation, then call the service, report success and reload the list through refresh. Which
 * actions a row gets depends on its type, on isAdmin and on whether its username is the viewer's
 * own.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { deleteUser, setUserAdmin } from '../../../services/organisation';
import { selectUser } from '../../../shell/core/auth';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useAppStore } from '../../../shell/core/store';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useUserAdminStatus } from '../../../shell/ui/hooks/useUserAdminStatus';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { getUserDisplayName } from '../../../shell/ui/userName';
import type { UserRow } from '../userRequest';
import type { useUserEditor } from './useUserEditor';

const ADMINISTRATOR = 0;
const ORDINARY = 1;
const { f_user_edit, f_user_reset_pwd, f_user_dc_type, f_user_del } = PERMISSIONS.m_user;

/**
 * The dialog is a new element on every render, whereas the functions kept here stay the same and
 * can serve as dependencies of the memo below.
 */
type Editor = Omit<ReturnType<typeof useUserEditor>, 'dialog'>;

/** What can be done with one user. */
export function useUserActions(editor: Editor, refresh: () => Promise<void>): TableAction<UserRow>[] {
  const { t } = useTranslation(['pages/userManagement', 'pages/changePassword', 'components/tip', 'common']);
  const message = useMessage();
  const ownName = useAppStore(selectUser)?.username;
  const { isAdmin } = useUserAdminStatus();
  const { edit, resetPassword, authorise } = editor;

  return useMemo(() => {
    function handleSetUserAdmin(user: UserRow, is_admin: boolean): void {
      const action = t(is_admin ? 'setAdmin' : 'cancelAdmin');
      showConfirm({
        title: action,
        content: t('confirmSetAdmin', { action, name: getUserDisplayName(user) }),
        okText: action,
        type: is_admin ? 'warning' : 'error',
        async onOk() {
          // The catch ends onOk normally after the error message, so a failed request gives no
          // success message and no reload, and showConfirm sees no rejection.
          try {
            await setUserAdmin({ ids: [user.id], is_admin });
          } catch {
            return void message.error(t('components/tip:bianjishibai'));
          }
          message.success(t('components/tip:bianjichengggong'));
          void refresh();
        },
      });
    }
    function handleDelete(user: UserRow): void {
      showDeleteConfirm({
        itemName: t('yonghu'),
        title: t('removeConfirmTitle'),
        content: t('removeConfirmContent', { name: getUserDisplayName(user) }),
        async onOk() {
          // Nothing is caught here: if deleteUser rejects, the message and the reload are skipped
          // and the rejection passes to showDeleteConfirm.
          await deleteUser(user.id);
          message.success(t('removeSuccess'));
          void refresh();
        },
      });
    }
    // Anything but 1 counts as administrator here, whereas cancelAdmin asks for exactly 0. A row
    // of type 2 would show adminTag and lose the password, authorize and delete actions, yet get
    // neither SetAdmin nor cancelAdmin.
    const isAdministrator = ({ type }: UserRow) => type !== ORDINARY;
    // Keeps administrators from changing their own rank.
    const canChange = ({ username }: UserRow) => isAdmin && username !== ownName;
    return [
      { key: 'edit', label: t('common:bianji'), permission: f_user_edit, onClick: edit },
      { key: 'adminTag', label: t('guanliyuan'), disabled: true, hidden: (user) => !isAdministrator(user) },
      {
        key: 'SetAdmin',
        label: t('sheweiguanliyuan'),
        hidden: (user) => user.type !== ORDINARY || !canChange(user),
        onClick: (user) => handleSetUserAdmin(user, true),
      },
      {
        key: 'cancelAdmin',
        label: t('quxiaoguanliyuan'),
        hidden: (user) => user.type !== ADMINISTRATOR || !canChange(user),
        onClick: (user) => handleSetUserAdmin(user, false),
      },
      {
        key: 'changePassword',
        label: t('pages/changePassword:chongzhimima'),
        permission: f_user_reset_pwd,
        hidden: isAdministrator,
        onClick: resetPassword,
      },
      {
        key: 'authorize',
        label: t('auth.grantAction'),
        permission: f_user_dc_type,
        hidden: isAdministrator,
        onClick: authorise,
      },
      {
        key: 'delete',
        label: t('removeAction'),
        danger: true,
        permission: f_user_del,
        hidden: isAdministrator,
        onClick: handleDelete,
      },
    ];
  }, [t, message, refresh, ownName, isAdmin, edit, resetPassword, authorise]);
}
