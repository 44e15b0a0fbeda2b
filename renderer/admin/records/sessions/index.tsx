/*
 * Lists login sessions with filters and lets a permitted user end one after confirming.
 * `useTableData` fetches the rows, and `useModernListPage` joins them with the columns and filters
 * into the props of layout and table. Revoking refreshes that same data layer, and a new data
 * source in turn makes the statistics band read its online counts again.
 */
import { Tag } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import { type AuthSession, type ClientKind, getAuthSessions, revokeAuthSession } from '../../../services/authSessions';
import { logout } from '../../../shell/core/auth';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import { StatusDot, StatusTag } from '../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { SessionStatistics } from './SessionStatistics';

/**
 * The Record type demands a colour for each ClientKind, which keeps the list of kinds derived from
 * it complete. A new kind also needs its `kinds.` text.
 */
const CLIENT_COLORS: Record<ClientKind, string> = { web: 'blue', client: 'green', mobile: 'gold' };
const KINDS = Object.keys(CLIENT_COLORS) as ClientKind[];

/** The logins that hold, and the end of one of them. */
function AuthSessions() {
  const { t } = useTranslation('pages/authSessions');
  const message = useMessage();
  const { dataLayer } = useTableData<AuthSession>({ request: getAuthSessions });
  const { refresh } = dataLayer;
  // Id of the session whose end is under way, or undefined. It is a dependency of the actions, so
  // they are rebuilt and that row's button is disabled meanwhile.
  const [revoking, setRevoking] = useState<Id>();

  const actions = useMemo<TableAction<AuthSession>[]>(() => {
    async function revoke({ id, is_current }: AuthSession): Promise<void> {
      setRevoking(id);
      try {
        await revokeAuthSession(id);
        // After ending one's own session there is no list left to refresh, so logout replaces the
        // message and the reload. The `await` holds `finally` back until logout has settled.
        if (is_current) return await logout();
        message.success(t('authSessions.revokeSuccess'));
        void refresh();
      } finally {
        // Runs after a failure too, so the row can be tried again. Nothing is caught here: the
        // error travels on through the promise that `onOk` returns.
        setRevoking(undefined);
      }
    }
    return [
      {
        key: 'revoke',
        label: t('authSessions.revoke'),
        danger: true,
        permission: PERMISSIONS.m_session.f_session_end,
        disabled: ({ id }) => id === revoking,
        onClick: (session) =>
          showConfirm({
            title: t('authSessions.revokeTitle'),
            content: t(session.is_current ? 'authSessions.revokeOwn' : 'authSessions.revokeConfirm', {
              name: session.realname || session.username,
            }),
            okText: t('authSessions.revoke'),
            cancelText: t('authSessions.cancel'),
            type: 'error',
            onOk: () => revoke(session),
          }),
      },
    ];
  }, [t, message, refresh, revoking]);

  // The memos keep columns and filters the same objects until `t` changes. The locked key has to
  // match a column key in `sessionColumns`.
  const list = useModernListPage({
    columns: useMemo(() => sessionColumns(t), [t]),
    queryConditions: useMemo(() => sessionFilters(t), [t]),
    storageKey: 'settings-sessions-visible-columns-v1',
    lockedKeys: ['realname'],
    actionColumnWidth: 90,
    dataLayer,
  });
  return (
    <ModernListLayout title={t('title')} {...list.layoutProps}>
      <div className="yqt-sessions">
        <SessionStatistics subject={dataLayer.dataSource} />
        <DynamicTable {...list.tableProps} actions={actions} />
      </div>
    </ModernListLayout>
  );
}
export default memo(AuthSessions);

const timeText = (time: unknown) => formatTime(time as string) || '-';

/**
 * Defined below the component that uses it, which works because it is read only at render, after
 * the module has been evaluated.
 */
const sessionColumns = (t: Say<'pages/authSessions'>): DynamicColumn<AuthSession>[] => [
  {
    key: 'realname',
    title: t('person'),
    dataIndex: 'realname',
    width: 180,
    // An empty name falls back to the username, as it does in the confirmation text.
    render: (name, { username, is_current }) => (
      <>
        {(name as string) || username} {is_current && <StatusTag type="info">{t('own')}</StatusTag>}
      </>
    ),
  },
  {
    key: 'client_type',
    title: t('kind'),
    dataIndex: 'client_type',
    width: 90,
    // A kind outside KINDS is still shown: 'tablet' would give an uncoloured tag with the raw
    // text, with no lookup of a translation that doesn't exist.
    render: (kind) => {
      const known = KINDS.find((one) => one === kind);
      return <Tag color={known && CLIENT_COLORS[known]}>{known ? t(`kinds.${known}`) : (kind as string)}</Tag>;
    },
  },
  { key: 'ip', title: t('address'), dataIndex: 'ip', width: 115 },
  { key: 'device', title: t('device'), dataIndex: 'device', width: 170 },
  {
    key: 'login_time',
    title: t('login'),
    dataIndex: 'login_time',
    width: 155,
    render: (time) => timeText(time),
  },
  {
    key: 'last_activity',
    title: t('lastActivity'),
    dataIndex: 'last_activity',
    width: 165,
    render: (time, { is_online }) => <StatusDot type={is_online ? 'success' : undefined}>{timeText(time)}</StatusDot>,
  },
];

/**
 * The kind options come from KINDS as well, so a kind that gets a colour also becomes a filter
 * choice.
 */
const sessionFilters = (t: Say<'pages/authSessions'>): QueryCondition[] => [
  { key: 'search', label: t('person'), placeholder: t('personHint') },
  {
    key: 'client_type',
    label: t('kind'),
    type: 'select',
    width: 190,
    options: KINDS.map((value) => ({ value, label: t(`kinds.${value}`) })),
  },
  {
    key: 'status',
    label: t('state'),
    type: 'select',
    width: 170,
    options: (['online', 'idle'] as const).map((value) => ({ value, label: t(`states.${value}`) })),
  },
];
