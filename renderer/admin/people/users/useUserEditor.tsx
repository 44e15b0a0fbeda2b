import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  createUser,
  getPermissionOptions,
  getRoleList,
  type Role,
  setYqtType,
  updateUser,
} from '../../../services/organisation';
import { loadOnce } from '../../../shell/core/loadOnce';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { normalizeListResponse } from '../../../shell/ui/organisation/departments';
import {
  ANALYSIS_USER,
  buildUserPayload,
  changePasswordFromRecord,
  prefillFromRecord,
  type UserRecord,
  type UserValues,
} from '../userRequest';
import { authorisationFields, passwordField, type UserChoices, userFields } from './fields';

const MOST_ROLES = 1000;
export const readRoles = async () => normalizeListResponse<Role>(await getRoleList({ p: 1, count: MOST_ROLES }));

interface Editing {
  mode: 'add' | 'edit' | 'changePassword' | 'authorize';
  user?: UserRecord;
  values: UserValues;
  choices: UserChoices;
}

const NOTHING: UserChoices = { roles: [], scope: [] };
const TITLES = {
  add: 'dialog.add',
  edit: 'dialog.edit',
  changePassword: 'pages/changePassword:chongzhimima',
  authorize: 'auth.grantAction',
} as const;

/** The dialog in which a user is added, edited, authorised or gets a new password. */
export function useUserEditor(refresh: () => Promise<void>) {
  const { t } = useTranslation([
    'pages/userManagement',
    'pages/userAuthorize',
    'pages/changePassword',
    'components/tip',
    'common',
  ]);
  const message = useMessage();
  const [editing, setEditing] = useState<Editing>({ mode: 'add', values: {}, choices: NOTHING });
  const loadScope = useMemo(() => loadOnce(async () => normalizeListResponse<Role>(await getPermissionOptions())), []);

  async function authorise({ id }: UserRecord, { authType, yqt_permissions = [] }: UserValues): Promise<void> {
    const yqt_type = Number(authType);
    try {
      await setYqtType({ ids: [id], yqt_type, ...(yqt_type === ANALYSIS_USER && { yqt_permissions }) });
    } catch (error) {
      message.error(t('pages/userAuthorize:grantFailed'));
      throw error;
    }
    message.success(t('pages/userAuthorize:grantSuccess'));
  }

  const dialog = useBasicModal({
    async onOk(values: UserValues) {
      const { mode, user } = editing;
      if (mode === 'add') {
        await createUser(buildUserPayload({ ...values, username: values.username?.trim() }));
        message.success(t('components/tip:chuangjianchengcong'));
      } else if (user && mode === 'authorize') {
        await authorise(user, values);
      } else if (user) {
        const isReset = mode === 'changePassword';
        await updateUser(user.id, isReset ? { password: values.password } : buildUserPayload(values, user));
        message.success(t('components/tip:bianjichengggong'));
      }
      void refresh();
    },
  });

  const { show } = dialog;
  const operations = useMemo(() => {
    const open = (next: Editing) => {
      setEditing(next);
      show();
    };
    const readChoices = async (): Promise<UserChoices> => {
      const [roles, scope] = await Promise.all([readRoles(), loadScope()]);
      return { roles, scope };
    };
    return {
      async add() {
        const choices = await readChoices();
        const yqt_permissions = choices.scope.map(({ id }) => id);
        open({ mode: 'add', values: { authType: ANALYSIS_USER, yqt_permissions }, choices });
      },
      async edit(user: UserRecord) {
        const choices = await readChoices();
        const scope = choices.scope.map(({ id }) => id);
        open({ mode: 'edit', user, values: prefillFromRecord(user, scope), choices });
      },
      resetPassword(user: UserRecord) {
        open({ mode: 'changePassword', user, values: changePasswordFromRecord(user), choices: NOTHING });
      },
      async authorise(user: UserRecord) {
        const { yqt_type, yqt_permissions = [] } = user;
        const values = { authType: yqt_type === 0 ? 0 : ANALYSIS_USER, yqt_permissions };
        open({ mode: 'authorize', user, values, choices: { roles: [], scope: await loadScope() } });
      },
    };
  }, [loadScope]);

  const { mode, user, values, choices } = editing;
  const fields = useMemo(() => {
    if (mode === 'authorize') return authorisationFields(t, choices);
    if (mode !== 'changePassword') return userFields(t, choices, user);
    return [{ name: 'username', label: t('form.username'), extraProps: { disabled: true } }, passwordField(t)];
  }, [t, mode, user, choices]);
  return {
    ...operations,
    dialog: <FormModal<UserValues> title={t(TITLES[mode])} fields={fields} formData={values} {...dialog.modalProps} />,
  };
}
