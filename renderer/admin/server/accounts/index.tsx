/*
 * Lists the server's accounts and lets them be added, edited, enabled, disabled, deleted or given
 * a new password. One form dialog serves adding, editing and the password: opening it first stores
 * the mode and the chosen account, and these decide the title, the fields and the branch that
 * `onOk` takes. An edit goes through `saveChanges`, which gets the known values, the entered ones
 * and a way to read the record again. Successful changes refresh the shared data layer.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import {
  addAccount,
  deleteAccount,
  disableAccount,
  getAccountList,
  resetAccountPassword,
  updateAccount,
} from '../../../services/admin_userManage';
import { listText } from '../../../shell/core/translations';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { getUserDisplayName } from '../../../shell/ui/userName';
import { inConsole } from '../frame/inConsole';
import { type AccountMode, type AccountValues, accountFields } from './fields';

/**
 * A row as the list request delivers it. Its `mobile` is called `phone` in the form, so the two
 * are mapped both when the dialog is filled and when it is sent.
 */
export interface Account {
  id: Id;
  username: string;
  realname?: string;
  email?: string;
  mobile?: string;
  orgs?: { id: Id; name: string }[];
  is_active: boolean;
}

type EditedAccount = Pick<Account, 'username' | 'realname' | 'email' | 'mobile'>;

/**
 * Gives known and freshly read records the same shape: an account with just the username 'li'
 * becomes that name with '' for realname, email and mobile, so an absent field and an empty one
 * compare as equal.
 */
const editedPart = ({ username, realname = '', email = '', mobile = '' }: Account): EditedAccount => ({
  ...{ username, realname, email, mobile },
});

/** Names in which another one is contained. */
const MOST_ALIKE = 1000;

/** As the server has it now, under the name that was known or the one that it may have got since. */
async function readAccount(known: Account, name: string): Promise<Account | undefined> {
  // The Set saves the second request when the name wasn't changed. If 'li' has become 'wang' on
  // the server in the meantime, the search for 'li' may miss the account and the one for 'wang'
  // finds it.
  for (const search of new Set([known.username, name])) {
    const { results } = await getAccountList<{ results: Account[] }>({ p: 1, count: MOST_ALIKE, search });
    // The search goes by text and can return several accounts, so the id decides which one is
    // meant.
    const found = results.find(({ id }) => id === known.id);
    if (found) return found;
  }
  return undefined;
}

/** The form has a phone in place of the mobile, and a second password to compare. */
type SentName = 'mobile' | 'orgs' | Exclude<keyof AccountValues, 'phone' | 'password_confirm'>;

const ADMINISTERED_USER_COLUMNS_STORAGE_KEY = 'administered-user-manage-visible-columns-v1';
/**
 * These are the keys of `accountColumns`; a column added there has to be named here too to belong
 * to the default ones.
 */
const DEFAULT_VISIBLE_COLUMN_KEYS = ['username', 'realname', 'email', 'mobile', 'orgs', 'is_active'];
const TITLES = { add: 'account.add', edit: 'account.edit', changePassword: 'account.reset' } as const;

/** The accounts of the server, whichever organisations they belong to. */
function AdministeredUserManage() {
  const { t } = useTranslation(['pages/administeredManage', 'components/tip', 'common']);
  const message = useMessage();
  const { dataLayer } = useTableData<Account>({ request: getAccountList<{ results: Account[]; count: number }> });
  const { refresh } = dataLayer;
  // Mode and account are one state, so a render never combines the mode of one opening with the
  // account of another.
  const [{ mode, account }, setEditing] = useState<{ mode: AccountMode; account?: Account }>({ mode: 'add' });

  const dialog = useBasicModal({
    async onOk({ username, realname, password, phone = '', email }: AccountValues) {
      if (mode === 'add') {
        const own = { username: username.trim(), realname, mobile: phone, email, password };
        // `satisfies` stops the compilation when a name in SentName is absent from the request,
        // for instance after a field was added to AccountValues.
        await addAccount({ ...own, orgs: [] } satisfies Record<SentName, unknown>);
        message.success(t('common:tianjiachenggong'));
      } else if (account && mode === 'changePassword') {
        await resetAccountPassword({ username: account.username, password }, account.id);
        message.success(t('components/tip:chongzhichengggong'));
      } else if (account) {
        const { id } = account;
        // An emptied email or name is left out of the value, while an emptied phone is sent as ''.
        // With email '' and phone '123' the result holds the username, `mobile: '123'` and, if
        // filled in, the realname.
        const value = { username, mobile: phone, ...(email && { email }), ...(realname && { realname }) };
        const isSaved = await saveChanges<Partial<EditedAccount>, Account>({
          record: `account ${id}`,
          known: editedPart(account),
          value,
          // Passes the entered username as well, so the record can be found even if the new name
          // is already stored.
          read: () => readAccount(account, username),
          partsOf: editedPart,
          write: (changes) => updateAccount(id, changes),
          nameOf: {
            username: t('columns.yonghuming'),
            realname: t('columns.xingming'),
            email: t('columns.youxiang'),
            mobile: t('columns.shouji'),
          },
        });
        // Returns before the success message and the refresh, and tells the dialog that nothing
        // was saved.
        if (!isSaved) return false;
        message.success(t('common:baocunchenggong'));
      }
      // Reached after each kind of save; a request that throws skips it.
      void refresh();
      return true;
    },
  });
  const { show } = dialog;

  const actions = useMemo<TableAction<Account>[]>(() => {
    // Takes the mode first and returns the click handler for a row, so edit and password reset
    // differ in one argument.
    const open = (next: AccountMode) => (chosen: Account) => {
      setEditing({ mode: next, account: chosen });
      show();
    };
    return [
      { key: 'edit', label: t('common:bianji'), onClick: open('edit') },
      { key: 'changePassword', label: t('account.reset'), onClick: open('changePassword') },
      {
        key: 'enable',
        label: t('common:qiyong'),
        // The opposite of the condition on 'disable', so a row offers one of the two and not both.
        hidden: ({ is_active }) => is_active,
        async onClick({ id }) {
          // The same service call works in both directions, and `is_active` says which. Enabling
          // happens at once, without a confirmation.
          await disableAccount(id, { is_active: true });
          void refresh();
        },
      },
      {
        key: 'disable',
        label: t('common:jinyong'),
        hidden: ({ is_active }) => !is_active,
        onClick: (chosen) =>
          showConfirm({
            title: t('account.disableTitle'),
            content: t('account.disableText', { name: getUserDisplayName(chosen) }),
            type: 'error',
            async onOk() {
              // Awaited before the refresh, as otherwise the list could be read while the account
              // still has its old state.
              await disableAccount(chosen.id, { is_active: false });
              void refresh();
            },
          }),
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        onClick: (chosen) =>
          showDeleteConfirm({
            itemName: getUserDisplayName(chosen),
            async onOk() {
              await deleteAccount(chosen.id);
              message.success(t('common:shanchuchenggong'));
              void refresh();
            },
          }),
      },
    ];
  }, [t, message, refresh]);

  // The state filter uses the strings 'true' and 'false', which also complete the text keys
  // `account.active_true` and `account.active_false`.
  const list = useModernListPage({
    columns: useMemo(() => accountColumns(t), [t]),
    queryConditions: useMemo(
      () => [
        { key: 'search', label: t('columns.yonghu'), placeholder: t('searchUser') },
        {
          key: 'is_active',
          label: t('account.state'),
          type: 'select' as const,
          width: 180,
          options: ['true', 'false'].map((value) => ({ value, label: t(`account.active_${value}`) })),
        },
      ],
      [t],
    ),
    defaultVisibleKeys: DEFAULT_VISIBLE_COLUMN_KEYS,
    storageKey: ADMINISTERED_USER_COLUMNS_STORAGE_KEY,
    lockedKeys: ['username'],
    actionColumnWidth: 190,
    dataLayer,
  });
  return (
    <ModernListLayout
      title={t('account.title')}
      actions={
        <Button
          type="primary"
          icon={<PlusOutlined />}
          onClick={() => {
            // Leaving out `account` clears the one chosen before; `formData` is then undefined,
            // and no old values reach the form for a new account.
            setEditing({ mode: 'add' });
            show();
          }}
        >
          {t('account.add')}
        </Button>
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <FormModal<AccountValues>
        title={t(TITLES[mode])}
        fields={useMemo(() => accountFields(t, mode, account), [t, mode, account])}
        formData={account && { ...pick(account), phone: account.mobile }}
        {...dialog.modalProps}
      />
    </ModernListLayout>
  );
}

/**
 * Takes the fields whose names are the same in record and form; the phone is added where this is
 * called.
 */
const pick = ({ username, realname, email }: Account) => ({ username, realname, email });

const accountColumns = (t: Say<['pages/administeredManage', 'components/tip', 'common']>): DynamicColumn<Account>[] => [
  { key: 'username', title: t('columns.yonghuming'), dataIndex: 'username', width: 140 },
  { key: 'realname', title: t('columns.xingming'), dataIndex: 'realname', width: 110 },
  { key: 'email', title: t('columns.youxiang'), dataIndex: 'email', width: 200 },
  { key: 'mobile', title: t('columns.shouji'), dataIndex: 'mobile', width: 130 },
  {
    key: 'orgs',
    title: t('account.organisations'),
    dataIndex: 'orgs',
    width: 180,
    render: (_value, { orgs = [] }) => listText(orgs.map(({ name }) => name)) || '-',
  },
  {
    key: 'is_active',
    title: t('account.state'),
    dataIndex: 'is_active',
    width: 90,
    // `Boolean` makes sure the key ends in 'true' or 'false', even if the value is absent.
    render: (isActive) => (
      <StatusDot type={isActive ? 'success' : undefined}>{t(`account.active_${Boolean(isActive)}`)}</StatusDot>
    ),
  },
];
export default memo(inConsole(AdministeredUserManage));
