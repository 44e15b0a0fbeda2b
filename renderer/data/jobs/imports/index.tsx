/*
 * Shows the import tasks as a list with tabs, counts, filters, row and batch actions, and lets the
 * user bring in a task file or start a new one. Each query of the table goes through request,
 * which asks for the rows and, beside them, for the counts of the tabs. The rows then pass through
 * useJobList, which follows the runs with readStates, and reach the page through
 * useModernListPage. Runs go through start, so that the counts are read again afterwards; a task
 * of type 2 first passes through the workbook dialog.
 */
import { DownOutlined, PlusOutlined, UploadOutlined } from '@ant-design/icons';
import { Button, Upload } from 'antd';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { EtlTaskRecord } from '../../../contracts/jobs';
import type { Id } from '../../../contracts/widget';
import {
  getEtlTask,
  getEtlTaskById,
  getEtlTaskTabCounts,
  getStatus,
  importTask,
  type TabCounts,
} from '../../../services/etlTask';
import { useAddressState } from '../../../shell/core/addressQuery';
import { failureStatus, failureText, isCalledOff } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import type { Query } from '../../../shell/core/service';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { withoutEmpty } from '../parts/query';
import { useTaskActions } from '../parts/useTaskActions';
import { useJobList } from '../useJobList';
import { importActions, useExport } from './actions';
import { importColumns } from './columns';
import { importFilters } from './filters';
import { getTaskTypeName, kindQuery, NEW_KINDS } from './kinds';
import { ManualUpdateExcelModal } from './ManualUpdateExcelModal';

/**
 * The add right is kept apart from RIGHTS because it is checked here, for the buttons above the
 * list, while the other rights go to the task actions.
 */
const { f_etl_add: add, f_etl_run: run, f_etl_enable: enable, f_etl_del: del } = PERMISSIONS.m_etl;
const RIGHTS = { run, enable, del };
const TABS = ['all', 'running', 'success', 'failed'] as const;
const FIXED = { mode: '0,1', exclude_type: 22 };

/** What the server is asked for; the kind may stand for an application. */
const buildQuery = ({ type, ...query }: Query) => withoutEmpty({ ...query, ...kindQuery(type), _t: Date.now() });

/** A task that is gone has no run any more. */
async function readStates(ids: Id[]) {
  // A missing answer or status counts as 0, and so does a 404. Any other failure is thrown on and
  // rejects the whole Promise.all, so one unreadable task fails the reading of the entire batch.
  const read = async (id: Id) => {
    try {
      return { id, status: (await getStatus(id))?.status ?? 0 };
    } catch (failure) {
      if (failureStatus(failure) === 404) return { id, status: 0 };
      throw failure;
    }
  };
  return await Promise.all(ids.map(read));
}

/** The imports into the warehouse. */
export default function EtlTask() {
  const { t } = useTranslation(['pages/dataGovernance', 'pages/datapush', 'common', 'components/task']);
  const message = useMessage();
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const [tab, setTab] = useAddressState('tab', 'all');
  const [counts, setCounts] = useState<TabCounts>();
  // The filters of the newest count request. They are compared by identity, not by content, which
  // makes the object itself the mark of the request.
  const latest = useRef<Query>(undefined);

  // Takes an answer only while its filters are still the latest ones. If the user changes a filter
  // before the first answer arrives, that answer is dropped and cannot overwrite the newer counts.
  const readCounts = useCallback((filters: Query) => {
    latest.current = filters;
    getEtlTaskTabCounts(filters).then(
      (found) => latest.current === filters && setCounts(found),
      () => {}, // the old ones stay
    );
  }, []);
  const request = useCallback(
    (query: Query) => {
      // The counts cover the tabs side by side, so tab, page, size and ordering must not narrow
      // them. What is left has already been through kindQuery: a chosen type of 51 goes out as the
      // application type with app_type 1.
      const { tab: _tab, p: _page, count: _size, ordering: _ordering, ...filters } = buildQuery(query);
      readCounts(filters);
      return getEtlTask(buildQuery(query));
    },
    [readCounts],
  );
  // The tab all is expressed by sending no tab. The fixed parameters are memoized, so they change
  // identity only when the tab does.
  const { dataLayer: read } = useTableData<EtlTaskRecord>({
    request,
    fixedParams: useMemo(() => ({ ...FIXED, ...(tab !== 'all' && { tab }) }), [tab]),
    isInAddress: true,
  });
  const { dataLayer, changeRows, ...runs } = useJobList(read, {
    read: readStates,
    first: 1000,
    startsAs: 2,
    endText: () => t('dataGovernance.renwuzhixingjieshu'),
  });
  // The copy of the latest filters is a new object on purpose: readCounts then treats it as a new
  // request, and a count that was asked for before the run began is dropped even though its
  // filters are the same. If the start fails, the counts are not read.
  const start = useCallback<typeof runs.start>(
    async (...run) => {
      await runs.start(...run);
      readCounts({ ...latest.current }); // one more is under way
    },
    [runs.start, readCounts],
  );
  // Gets the wrapped start and not runs.start, so that runs begun from here renew the counts too.
  const { toggle, run: runTask, batchActions } = useTaskActions({ kind: 'Task', rights: RIGHTS, changeRows, start });
  // The full record of the workbook task that waits for its file; undefined when there is none.
  const [workbookTask, setWorkbookTask] = useState<EtlTaskRecord>();
  const exporting = useExport();
  const [running, once] = useSingleRuns();

  // Without the enable right the columns get no toggle handler at all.
  const list = useModernListPage({
    columns: useMemo(
      () => importColumns({ t, onToggle: hasFeature(enable) ? toggle : undefined }),
      [t, toggle, hasFeature],
    ),
    queryConditions: useMemo(() => importFilters(t), [t]),
    defaultVisibleKeys: ['name', 'type', 'refresh_type', 'last_result', 'status', 'activate', 'last_execute_time'],
    storageKey: 'dataspace-etl-task-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 190,
    dataLayer,
    batchActions: [...batchActions, exporting.batchAction],
  });
  const actions = useMemo(
    () =>
      importActions({
        t,
        navigate,
        async onRun(task) {
          // Type 2 does not run at once: setting the task hands it to the dialog, whose onRun
          // starts it together with the chosen file.
          if (task.type !== 2) return runTask(task);
          setWorkbookTask(await getEtlTaskById(task.id)); // the list has no columns
        },
      }),
    [t, navigate, runTask],
  );

  // A failure is reported and ends here without a refresh. A call that was called off shows no
  // message and goes on to the refresh, as a success does.
  async function importFile(file: File): Promise<void> {
    try {
      await importTask(file);
      message.success(t('dataGovernance.daoruchenggong'));
    } catch (failure) {
      if (!isCalledOff(failure)) {
        const reason = await failureText(failure, '');
        // An empty reason is filtered out, so the message does not end in a lone separator.
        message.error([t('dataGovernance.daorushibai'), reason].filter(Boolean).join(' · '));
        return;
      }
    }
    await read.refresh();
  }

  // A dash stands until the first counts arrive. After that the value is made a whole number: "12"
  // gives 12, 3.7 gives 3, and something that is not a number gives 0.
  const countOf = (key: keyof TabCounts) => (counts ? Math.trunc(Number(counts[key])) || 0 : '-');
  return (
    <ModernListLayout
      title={t('dataGovernance.etlTitle')}
      tabs={TABS.map((key) => ({ key, label: `${t(`dataGovernance.tab.${key}`)} ${countOf(key)}` }))}
      activeTab={tab}
      onTabChange={setTab}
      actions={
        hasFeature(add) && (
          <>
            <Upload
              showUploadList={false}
              beforeUpload={(file) => {
                // The key must match the one in running.has below, which shows the button as
                // loading.
                void once('import', () => importFile(file));
                // Returning false keeps Upload from sending the file itself; importFile does that.
                return false;
              }}
            >
              <Button icon={<UploadOutlined />} loading={running.has('import')}>
                {t('dataGovernance.daoru')}
              </Button>
            </Upload>
            <ChoiceMenu
              menu={{
                items: NEW_KINDS.map(({ type, app_type = '' }) => ({
                  key: `type=${type}&app_type=${app_type}`,
                  label: getTaskTypeName(type, app_type, t),
                })),
                // The key of a menu item is already the query string, so it goes into the address
                // as it is. A kind without an application leaves app_type empty there.
                onClick: ({ key }) => navigate(`/dataspace/etl/new?${key}`),
              }}
            >
              <Button type="primary" icon={<PlusOutlined />}>
                {t('dataGovernance.xinjianrenwu')}
                <DownOutlined />
              </Button>
            </ChoiceMenu>
          </>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <ManualUpdateExcelModal
        task={workbookTask}
        onClose={() => setWorkbookTask(undefined)}
        onRun={async (task, runFile) => {
          // The message waits for the start, so a start that fails is not announced as a success.
          await start([task], runFile);
          message.success(t('dataGovernance.shoudonggengxinyichufa'));
        }}
      />
      {exporting.dialog}
    </ModernListLayout>
  );
}
