/*
 * Runs the one dialog behind adding, editing, authorising and resetting a password. An operation
 * loads the choices it needs, stores mode, user, initial values and choices in the editing state,
 * and shows the dialog; the fields and title follow from that state. On confirmation onOk picks
 * the service call by mode. Edits and authorisations go through saveParts, which compares with the
 * server's present record, while adding and password resets are sent directly. After a successful
 * save the caller's refresh runs.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { joinRecords, joinValues } from '../../../kernel/join';
import { normalizeListResponse } from '../../../kernel/records';
import {
  createUser,
  getPermissionOptions,
  getRoleList,
  getUserList,
  type Role,
  setYqtType,
  updateUser,
} from '../../../services/organisation';
import { loadOnce } from '../../../shell/core/loadOnce';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import {
  ANALYSIS_USER,
  buildUserPayload,
  changePasswordFromRecord,
  type EditedParts,
  editedParts,
  prefillFromRecord,
  type UserRecord,
  type UserValues,
} from '../userRequest';
import { authorisationFields, passwordField, type UserChoices, userFields } from './fields';

const MOST_ROLES = 1000;
/** Names in which another one is contained. */
const MOST_ALIKE = 1000;
/**
 * Reads a single page, so at most 1000 roles are requested.
 */
export const readRoles = async () => normalizeListResponse<Role>(await getRoleList({ p: 1, count: MOST_ROLES }));

/** As the server has them now; the list may be hours old. */
async function readUser({ id, username }: UserRecord): Promise<UserRecord | undefined> {
  const { results } = await getUserList({ p: 1, count: MOST_ALIKE, search: username });
  return results.find((one) => String(one.id) === String(id)) as UserRecord | undefined;
}

/**
 * What the dialog was opened with. The user is absent only in add mode, and values are the initial
 * ones, not what is being typed.
 */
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
  // Opening the dialog and saving share this loader, which is created once per mounted hook.
  const loadScope = useMemo(() => loadOnce(async () => normalizeListResponse<Role>(await getPermissionOptions())), []);

  /** Sends what was changed in the dialog. Gives false when a colleague's change of the same shall stay. */
  async function saveParts(
    user: UserRecord,
    values: UserValues,
    write: (changes: Partial<EditedParts>) => Promise<unknown>,
  ): Promise<boolean> {
    const scope = (await loadScope()).map(({ id }) => id);
    // The known record, the edited values and the server's record all pass through the same
    // conversion, so a difference in form alone doesn't count as a change.
    const formOf = (record: UserRecord) => prefillFromRecord(record, scope);
    const partsOf = (record: UserRecord) => editedParts(formOf(record));
    const saved = await saveChanges<EditedParts, UserRecord>({
      record: `user ${user.id}`,
      known: partsOf(user),
      value: editedParts({ ...formOf(user), ...values }),
      read: () => readUser(user),
      partsOf,
      write,
      join: {
        departments: joinValues,
        roles: joinValues,
        access: joinRecords<EditedParts['access']>({ members: { yqt_permissions: joinValues } }),
      },
      nameOf: {
        realname: t('form.realname'),
        mobile: t('form.mobile'),
        email: t('form.email'),
        departments: t('form.departments'),
        roles: t('form.roles'),
        access: t('auth.grantAs'),
      },
    });
    return saved !== undefined;
  }

  const dialog = useBasicModal({
    async onOk(values: UserValues) {
      const { mode, user } = editing;
      if (mode === 'add') {
        // The form rule rejects a blank username but lets outer spaces through, so ' ann ' is sent
        // as 'ann'.
        await createUser(buildUserPayload({ ...values, username: values.username?.trim() }));
        message.success(t('components/tip:chuangjianchengcong'));
      } else if (user && mode === 'authorize') {
        const save = saveParts(user, values, ({ access }) => setYqtType({ ids: [user.id], ...access! }));
        // Reports the failure and throws it on, so that neither the success message nor the
        // refresh follows.
        const isSaved = await save.catch((error) => {
          message.error(t('pages/userAuthorize:grantFailed'));
          throw error;
        });
        if (!isSaved) return false;
        message.success(t('pages/userAuthorize:grantSuccess'));
      } else if (user && mode === 'edit') {
        // Access is flattened into the other changes. When it hasn't changed it is undefined, and
        // spreading that adds nothing.
        const isSaved = await saveParts(user, values, ({ access, ...changes }) =>
          updateUser(user.id, { ...changes, ...access }),
        );
        if (!isSaved) return false;
        message.success(t('components/tip:bianjichengggong'));
      } else if (user) {
        // Only the password goes out; the username in that form is just for display.
        await updateUser(user.id, { password: values.password });
        message.success(t('components/tip:bianjichengggong'));
      }
      void refresh();
      return true;
    },
  });

  const { show } = dialog;
  // The memo keeps these functions the same between renders, which useUserActions relies on for
  // its own memo.
  const operations = useMemo(() => {
    const open = (next: Editing) => {
      setEditing(next);
      show();
    };
    const readChoices = async (): Promise<UserChoices> => {
      // Both load at once, and if either fails no dialog opens.
      const [roles, scope] = await Promise.all([readRoles(), loadScope()]);
      return { roles, scope };
    };
    return {
      async add() {
        const choices = await readChoices();
        // A new user starts with the full scope ticked: parts with ids 1 and 2 give [1, 2].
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
        // Only a yqt_type of exactly 0 preselects no authorisation; a missing one leads to
        // ANALYSIS_USER.
        const values = { authType: yqt_type === 0 ? 0 : ANALYSIS_USER, yqt_permissions };
        open({ mode: 'authorize', user, values, choices: { roles: [], scope: await loadScope() } });
      },
    };
  }, [loadScope]);

  const { mode, user, values, choices } = editing;
  const fields = useMemo((): SettingsField<UserValues>[] => {
    if (mode === 'authorize') return authorisationFields(t, choices);
    // Covers add and edit: without a user, userFields builds the form for a new one.
    if (mode !== 'changePassword') return userFields(t, choices, user);
    return [{ name: 'username', label: t('form.username'), extraProps: { disabled: true } }, passwordField(t)];
  }, [t, mode, user, choices]);
  return {
    ...operations,
    dialog: <FormModal<UserValues> title={t(TITLES[mode])} fields={fields} formData={values} {...dialog.modalProps} />,
  };
}
