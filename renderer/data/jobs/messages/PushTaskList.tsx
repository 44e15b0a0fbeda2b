/*
 * Lists messages and lets people run, switch, delete, edit and create them. useTableData reads the
 * rows, useJobList wraps that layer for started jobs, and useModernListPage turns the result into
 * props for layout and table. Row and batch controls draw on the same operations from
 * useOperations, which take an array of rows even for a single one. The component serves as a page
 * or as part of one: embedded, it has no title or log button and keeps its query out of the
 * address.
 */
import {
  CheckCircleOutlined,
  DeleteOutlined,
  HistoryOutlined,
  PauseCircleOutlined,
  SendOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation, useNavigate } from 'react-router';
import type { PushTaskRecord } from '../../../contracts/jobs';
import { batchStatus, getPushTaskList } from '../../../services/pushTask';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { getTaskPermKeys } from '../../../shell/core/permissions';
import type { Query } from '../../../shell/core/service';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { jobColumns, messageStateDot } from '../parts/jobColumns';
import { withoutEmpty } from '../parts/query';
import { useJobList } from '../useJobList';
import { CHANNELS, ChannelIcon, getPushTypeName, isKnownChannel } from './channels';
import { NewMessage } from './NewMessage';
import { useOperations } from './useOperations';
import './messages.css';

interface PushTaskListProps {
  /** A part of another page, which may handle what leads elsewhere. */
  embedded?: boolean;
  /** Puts the button for a new message beside the list's tools. */
  showCreateInTableToolbar?: boolean;
  /** Only the messages of one channel. */
  type?: number;
  /**
   * Where onCreateTask, onEditTask or onViewLogs is given, the caller is told and this list
   * doesn't navigate.
   */
  onCreateTask?(type: number): void;
  onEditTask?(task: PushTaskRecord): void;
  /** With it a message has details too. */
  onViewDetail?(task: PushTaskRecord): void;
  onViewLogs?(task: PushTaskRecord): void;
  /** Another value reads the list again. */
  externalRefreshToken?: unknown;
}

const RIGHTS = getTaskPermKeys();
const LOG_MODULES: Record<number, string> = { 1: 'email', 3: 'wechat', 4: 'dingding', 5: 'feishu' };

/** Where the log of a list stands, by the address of the list. */
export function getLogBasePath(path: string, type?: number): string {
  // Comes first, so it wins even if the address also ends as tested below:
  // `/dataspace/subscription/tasks` gives `/dataspace/subscription/logs`.
  if (path.includes('/dataspace/subscription/')) return '/dataspace/subscription/logs';
  // Only the last part is exchanged: `/a/pushtask` gives `/a/pushlog`.
  if (path.endsWith('/pushtask')) return path.replace(/pushtask$/, 'pushlog');
  // Elsewhere the channel decides: type 1 gives `/dataCollaboration/email/pushlog`. No type counts
  // as 3, and a type without an entry falls back to the same module as 3.
  return `/dataCollaboration/${LOG_MODULES[type ?? 3] ?? 'wechat'}/pushlog`;
}

const request = (query: Query) => getPushTaskList(withoutEmpty(query));

/** The messages that carry the values of data sheets to people. */
export function PushTaskList(props: PushTaskListProps) {
  const { embedded, type, onCreateTask, onEditTask, onViewDetail, onViewLogs, externalRefreshToken } = props;
  const { t } = useTranslation(['pages/datapush', 'pages/dataGovernance', 'common', 'components/task']);
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const { hasFeature } = useFeaturePermission();
  // Only an undefined `type` leaves the channel open. The memo keeps the parameters one object
  // until `type` changes.
  const { dataLayer: read } = useTableData<PushTaskRecord>({
    request,
    fixedParams: useMemo(() => (type === undefined ? {} : { type }), [type]),
    isInAddress: !embedded,
  });
  // The table gets this wrapped layer, whereas reloads use `refresh` of the inner one. The 2 in
  // startsAs is one of the two statuses for which a row's run action is disabled.
  const { dataLayer, start } = useJobList(read, {
    read: (ids) => batchStatus({ ids }),
    first: 2000,
    startsAs: 2,
    // A count of 2 takes the first key, a count of 1 the second.
    endText: (count) => t(`components/task:${count > 1 ? 'renwuquanbuzhixingjieshu' : 'renwuzhixingjieshu'}`),
  });
  const { refresh } = read;

  // Begins with the token of the first render, so mounting causes no extra read.
  const seen = useRef(externalRefreshToken);
  useEffect(() => {
    // The effect also runs when `refresh` changes, and this line stops it then. Tokens are
    // compared by identity, so an object made anew on each render would read the list every time.
    if (seen.current === externalRefreshToken) return;
    seen.current = externalRefreshToken;
    void refresh();
  }, [externalRefreshToken, refresh]);

  const { run, toggle, remove } = useOperations({ start, refresh });

  const columns = useMemo((): DynamicColumn<PushTaskRecord>[] => {
    // Without the right to enable, onToggle is undefined, so the columns get no way to switch a
    // message.
    const common = jobColumns<PushTaskRecord>({
      t,
      onToggle: hasFeature(RIGHTS.enable) ? (task, activate) => toggle([task], activate) : undefined,
    });
    // The array sets the order of the columns. The status column keeps its shared settings and
    // replaces only the rendering with the dot for messages.
    return [
      common.name,
      {
        key: 'type',
        title: t('tuisongleixing'),
        dataIndex: 'type',
        width: 120,
        sorter: true,
        // A channel that isKnownChannel rejects gets a dash in place of a name.
        render: (channel) => (
          <span className="yqt-push-channel">
            <ChannelIcon type={channel} size={14} />
            {isKnownChannel(channel) ? getPushTypeName(channel, t) : '-'}
          </span>
        ),
      },
      common.schedule,
      common.result,
      { ...common.status, render: (status) => messageStateDot(status, t) },
      common.activate,
      common.lastRun,
      { key: 'user', title: t('chuangjianren'), dataIndex: 'user', width: 100 },
      common.runs,
    ];
  }, [t, toggle, hasFeature]);

  const logPath = getLogBasePath(pathname, type);
  const actions = useMemo<TableAction<PushTaskRecord>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: RIGHTS.edit,
        onClick: (task) =>
          onEditTask ? onEditTask(task) : navigate(`/push-task-detail?type=${task.type}&id=${task.id}`),
      },
      ...(onViewDetail
        ? [{ key: 'detail', label: t('common:chakan'), permission: RIGHTS.detail, onClick: onViewDetail }]
        : []),
      {
        key: 'run',
        label: t('components/task:shoudongzhixing'),
        permission: RIGHTS.run,
        disabled: ({ status }) => status === 1 || status === 2,
        onClick: (task) => run([task]),
      },
      {
        key: 'log',
        label: t('tuisongrizhi'),
        permission: RIGHTS.log,
        onClick(task) {
          if (onViewLogs) return onViewLogs(task);
          // Task 12 of type 1 gives `task=12&task_type=1`. A missing or zero type spreads nothing,
          // so task_type is left out instead of being sent as `undefined`.
          const query = new URLSearchParams({
            task: String(task.id),
            ...(task.type && { task_type: String(task.type) }),
          });
          return navigate(`${logPath}?${query}`);
        },
      },
    ],
    [t, navigate, run, logPath, onEditTask, onViewDetail, onViewLogs],
  );

  const batchActions: BatchAction<PushTaskRecord>[] = [
    {
      key: 'run',
      label: t('components/task:shoudongzhixing'),
      icon: <SendOutlined />,
      permission: RIGHTS.run,
      onClick: ({ selectedRows }) => run(selectedRows),
    },
    {
      key: 'enable',
      label: t('common:qiyong'),
      icon: <CheckCircleOutlined />,
      permission: RIGHTS.enable,
      onClick: ({ selectedRows }) => toggle(selectedRows, true),
    },
    {
      key: 'disable',
      label: t('common:jinyong'),
      icon: <PauseCircleOutlined />,
      permission: RIGHTS.enable,
      onClick: ({ selectedRows }) => toggle(selectedRows, false),
    },
    {
      key: 'delete',
      label: t('common:shanchu'),
      icon: <DeleteOutlined />,
      danger: true,
      permission: RIGHTS.del,
      // Hands clearSelection over and doesn't call it here, where the outcome of the removal isn't
      // known.
      onClick: ({ selectedRows, clearSelection }) => remove(selectedRows, clearSelection),
    },
  ];

  // The filter by channel is offered only when `type` is open; beside a fixed channel, a second
  // choice could only repeat or contradict it.
  const list = useModernListPage({
    columns,
    queryConditions: useMemo(
      () => [
        { key: 'search', label: t('common:job.name') },
        ...(type === undefined
          ? [
              {
                key: 'type',
                label: t('tuisongleixing'),
                type: 'select' as const,
                width: 200,
                options: CHANNELS.map((value) => ({ value, label: getPushTypeName(value, t) })),
              },
            ]
          : []),
      ],
      [t, type],
    ),
    storageKey: 'subscription-push-task-visible-columns-v4',
    lockedKeys: ['name'],
    actionColumnWidth: 190,
    dataLayer,
    batchActions,
  });

  // Without the right to add this is false, which React renders as nothing. A chosen channel goes
  // to onCreateTask or, failing that, into the address of the editor.
  const createControl = hasFeature(RIGHTS.add) && (
    <NewMessage onCreate={onCreateTask ?? ((channel) => void navigate(`/push-task-detail?type=${channel}`))} />
  );
  // Gives the create button its one place, toolbar or actions, never both. On a page of its own
  // the list ignores showCreateInTableToolbar.
  const isInToolbar = embedded && props.showCreateInTableToolbar;

  // toolbarExtra follows the spread and so overrides any in layoutProps; list.toolbarExtra is put
  // back inside it, or the list's own tools would be lost.
  return (
    <ModernListLayout
      title={embedded ? undefined : t('tuisongrenwu')}
      variant={embedded ? 'embedded' : 'page'}
      actions={
        <>
          {!embedded && hasFeature(RIGHTS.log) && (
            <Button icon={<HistoryOutlined />} onClick={() => navigate(logPath)}>
              {t('tuisongrizhi')}
            </Button>
          )}
          {!isInToolbar && createControl}
        </>
      }
      {...list.layoutProps}
      toolbarExtra={
        <>
          {isInToolbar && createControl}
          {list.toolbarExtra}
        </>
      }
    >
      <DynamicTable {...list.tableProps} actions={actions} />
    </ModernListLayout>
  );
}

/** The page at /dataspace/subscription/tasks. */
export default function MessagesPage() {
  // Without props the list covers all channels, shows its title and keeps its query in the
  // address.
  return <PushTaskList />;
}
