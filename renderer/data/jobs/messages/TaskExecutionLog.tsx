/*
 * Shows the runs of messages as a filterable table, and lets a run that was sent be recalled. The
 * task and channel come from the props or else from the address, and go as fixed parameters to the
 * table's data layer, which fetches through one request function. The page hook joins that layer
 * with the columns and filters, while a second hook follows the rows whose run is still under way.
 * Recalling asks first, then calls the server and reloads the same data layer.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import type { JobLog } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';
import { getListTaskLog, recallPushTaskLog } from '../../../services/pushTask';
import { getTaskPermKeys } from '../../../shell/core/permissions';
import type { Query } from '../../../shell/core/service';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useTaskLogStatusDict, useTaskTypeDict } from '../../parts/taskStatus';
import { useFollowedRows } from '../../parts/useFollowedRows';
import { logFilters, logQuery } from '../log/filters';
import { isLogUnderWay, LOG_KEYS, logColumns } from '../log/logColumns';
import { getPushTypeName, isKnownChannel, MAIL } from './channels';

interface TaskExecutionLogProps {
  /** Only the runs of one message; without it those that the address names. */
  taskId?: Id;
  taskType?: number;
  embedded?: boolean;
  title?: string;
}

/**
 * Kept outside the component so that the data layer gets the same function on each render.
 */
const request = (query: Query) => getListTaskLog(logQuery(query));

/** Which messages were sent, when, and how that ended. */
export default function TaskExecutionLog({ taskId, taskType, embedded, title }: TaskExecutionLogProps) {
  const { t } = useTranslation(['pages/taskLog', 'pages/datapush', 'common', 'components/task']);
  const message = useMessage();
  const [address] = useSearchParams();
  // A prop wins over the address; the last step turns the null of a lacking address parameter into
  // undefined.
  const task = taskId ?? address.get('task') ?? undefined;
  // A number when it comes from the prop, but a string such as "3" when it comes from the address.
  const type = taskType ?? address.get('task_type') ?? undefined;
  const states = useTaskLogStatusDict();
  const triggers = useTaskTypeDict();
  const { dataLayer } = useTableData<JobLog>({
    request,
    fixedParams: useMemo(() => ({ task, task_type: type }), [task, type]),
  });
  const { refresh } = dataLayer;
  useFollowedRows(dataLayer, isLogUnderWay);
  const list = useModernListPage({
    columns: useMemo(() => {
      // The first column is split off so that the channel can stand directly behind it, before the
      // remaining ones.
      const [name, ...others] = logColumns({ t, states, triggers });
      const channel: DynamicColumn<JobLog> = {
        key: 'task_type',
        title: t('pages/datapush:tuisongleixing'),
        dataIndex: 'task_type',
        width: 110,
        // getPushTypeName gives unknown codes the name of channel 3, so they are sorted out first:
        // 4 shows its name, 2 shows a dash.
        render: (code) => (isKnownChannel(code) ? getPushTypeName(code, t) : '-'),
      };
      return [name!, channel, ...others];
    }, [t, states, triggers]),
    queryConditions: useMemo(() => logFilters({ t, states, triggers }), [t, states, triggers]),
    defaultVisibleKeys: ['task_type', ...LOG_KEYS],
    storageKey: 'datapush-task-execution-log-visible-columns-v1',
    actionColumnWidth: 90,
    dataLayer,
  });
  const actions = useMemo<TableAction<JobLog>[]>(
    () => [
      {
        key: 'recall',
        label: t('chehui'),
        permission: getTaskPermKeys().log,
        danger: true,
        // Number() lets a code that arrives as "1" count as mail too.
        hidden: ({ task_type }) => Number(task_type) === MAIL, // it lies with its receivers
        // A run can be recalled in status 0 alone; in another one the action stays visible but
        // cannot be clicked.
        disabled: ({ status }) => status !== 0,
        onClick: ({ id, task_name }) =>
          showConfirm({
            title: t('chehui'),
            okText: t('chehui'),
            content: t('quedingchehui', { name: task_name }),
            type: 'error',
            // The steps wait for one another: when the recall is refused, neither the success
            // message nor the reload happens.
            async onOk() {
              await recallPushTaskLog(id);
              message.success(t('chehuichenggong'));
              await refresh();
            },
          }),
      },
    ],
    [t, message, refresh],
  );
  return (
    <ModernListLayout
      title={embedded ? undefined : (title ?? t('renwuzhixingrizhi'))}
      variant={embedded ? 'embedded' : 'page'}
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
    </ModernListLayout>
  );
}
