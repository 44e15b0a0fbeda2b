/*
 * Shows one organisation's figures and a searchable table of its people, with actions to grant or
 * withdraw the administrator right and to remove a person. People are loaded by organisation and
 * trimmed search text together, so a change of either asks for a new list. The search text belongs
 * to the parent, which gets it through onSearch and passes it back as a prop. Each action asks for
 * confirmation first, then writes, then reloads both the people here and whatever the parent
 * shows.
 */
import { EditOutlined } from '@ant-design/icons';
import { Button, Input } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { normalizeListResponse } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import { orgUserList, removeUsers, type ServerOrganisation, setAdmin } from '../../../services/admin_orgList';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { getUserDisplayName } from '../../../shell/ui/userName';
import { ANALYSIS_USER, type UserRecord } from '../../people/userRequest';

/**
 * The parent owns the search text and the organisation record; this panel owns the loaded people.
 */
interface OrganizationDetailProps {
  organisation: ServerOrganisation;
  search: string;
  onSearch(search: string): void;
  onEdit(): Promise<void>;
  /** Somebody has got or lost a right there. */
  onChanged(): Promise<void>;
}

/**
 * The flag may be missing, which counts as not being an administrator.
 */
type OrgUser = UserRecord & { is_admin?: boolean };
/**
 * One shared empty array: a literal in its place would be a new value on each render before the
 * people are there, and would look like changed data to the hooks and the table.
 */
const NOBODY: OrgUser[] = [];

/** One organisation: its quota, and the people in it. */
export function OrganizationDetail({ organisation, search, onSearch, onEdit, onChanged }: OrganizationDetailProps) {
  const { t } = useTranslation(['pages/administeredManage', 'common']);
  const message = useMessage();
  // Requests name the organisation by its id, or by its code where it has none, the same rule as
  // keyOf but without turning the value into a string.
  const orgId = organisation.id ?? organisation.code;
  const wanted = search.trim();
  // Of quick choices the newest counts, and nobody's people stand under another organisation meanwhile.
  const loaded = useLoaded(`${orgId} ${wanted}`, async () =>
    normalizeListResponse<OrgUser>(await orgUserList({ search: wanted }, orgId)),
  );
  const { value: users = NOBODY, hasFailed, loading, reload } = loaded;
  const { dataLayer } = useLocalTableData<OrgUser>(users);
  const [isOpening, edit] = useSingleRun(() => onEdit().catch(() => {})); // the user has been told

  const actions = useMemo<TableAction<OrgUser>[]>(() => {
    // Runs after a successful write. The parent has to reload too, because its list shows the
    // administrators of each organisation and its edit dialog works on the same records.
    const changed = async () => {
      message.success(t('common:caozuochenggong'));
      await Promise.all([reload(), onChanged()]);
    };
    // Serves both directions: is_admin is the state wanted, and picks the question as well as the
    // value sent.
    const askFor = (user: OrgUser, is_admin: boolean) =>
      showConfirm({
        title: t(is_admin ? 'messages.sheweiguanliyuanqueren' : 'messages.quxiaoguanliyuanqueren', {
          name: getUserDisplayName(user),
        }),
        // The order matters: if the request rejects, changed is not reached, so neither the
        // success message nor the reloads happen.
        async onOk() {
          await setAdmin({ ids: [user.id], is_admin }, orgId);
          await changed();
        },
      });
    return [
      {
        key: 'admin',
        label: t('actions.sheweiguanliyuan'),
        // This condition and the one of the next action are opposites, so a row offers exactly one
        // of the two.
        hidden: ({ is_admin }) => Boolean(is_admin),
        onClick: (user) => askFor(user, true),
      },
      {
        key: 'noAdmin',
        label: t('actions.quxiaoguanliyuan'),
        hidden: ({ is_admin }) => !is_admin,
        onClick: (user) => askFor(user, false),
      },
      {
        key: 'remove',
        label: t('actions.yichu'),
        danger: true,
        onClick: (user) =>
          showDeleteConfirm({
            itemName: t('columns.yonghu'),
            title: t('actions.removeUser'),
            content: t('messages.confirmRemoveUser', { name: getUserDisplayName(user) }),
            async onOk() {
              await removeUsers(orgId, { ids: [user.id] });
              await changed();
            },
          }),
      },
    ];
  }, [t, message, reload, onChanged, orgId]);

  const { dataSource, pagination, handlePageChange, handleTableChange } = dataLayer;
  // Pairs of label and value for the definition list below; the label also serves as the React
  // key, so two figures must not share one.
  const figures = [
    [t('columns.zuzhibianma'), organisation.code],
    [t('columns.quanyi'), organisation.bi_user_limit],
    [t('columns.fenxiyonghu'), users.filter(({ yqt_type }) => yqt_type === ANALYSIS_USER).length],
    [t('tabs.zuzhiguanliyuan'), users.filter(({ is_admin }) => is_admin).length],
  ];
  return (
    <div className="yqt-org-panel">
      <header>
        <h2>{organisation.name}</h2>
        <Button icon={<EditOutlined />} loading={isOpening} onClick={() => void edit()}>
          {t('common:bianji')}
        </Button>
      </header>
      <dl>
        {figures.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <Input.Search allowClear defaultValue={search} placeholder={t('searchUser')} onSearch={onSearch} />
      <DynamicTable<OrgUser>
        columns={useMemo(() => userColumns(t), [t])}
        dataSource={loading && !users.length ? NOBODY : dataSource}
        loading={loading || dataLayer.loading}
        onRetry={hasFailed ? reload : undefined}
        actions={actions}
        actionColumnWidth={190}
        pagination={{ ...pagination, onChange: handlePageChange }}
        onChange={handleTableChange}
      />
    </div>
  );
}

const userColumns = (t: Say<['pages/administeredManage', 'common']>): DynamicColumn<OrgUser>[] => [
  { key: 'username', title: t('columns.yonghuming'), dataIndex: 'username', width: 130, sorter: true },
  {
    key: 'realname',
    title: t('columns.xingming'),
    dataIndex: 'realname',
    width: 150,
    sorter: true,
    // The tag stands beside the real name, which makes administrators recognisable without a
    // column of their own.
    render: (name, { is_admin }) => (
      <>
        {name as string} {is_admin && <StatusTag type="info">{t('administrator')}</StatusTag>}
      </>
    ),
  },
  { key: 'mobile', title: t('columns.shouji'), dataIndex: 'mobile', width: 130 },
  { key: 'email', title: t('columns.youxiang'), dataIndex: 'email', width: 200 },
];
