/*
 * Lists the schedules and lets the user filter, create, edit, run and enable them or open their
 * log, as far as permissions allow. Rows pass through two layers: `useTableData` reads them, and
 * `useJobList` lays the state of current runs over them. `useTaskActions` gets `changeRows` and
 * `start` from that second layer, so what the user does shows in the same rows that the table
 * draws. The table therefore has to be given the `dataLayer` of `useJobList`, not the one first
 * read.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { EtlTaskRecord } from '../../../contracts/jobs';
import { batchStatus, getEtlTask } from '../../../services/etlTask';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import type { Query } from '../../../shell/core/service';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { scheduleFilter } from '../imports/filters';
import { jobColumns } from '../parts/jobColumns';
import { withoutEmpty } from '../parts/query';
import { useTaskActions } from '../parts/useTaskActions';
import { useJobList } from '../useJobList';

const { f_schedule_add, f_schedule_edit, f_schedule_log } = PERMISSIONS.m_schedule;
const { f_schedule_run: run, f_schedule_enable: enable, f_schedule_del: del } = PERMISSIONS.m_schedule;
/**
 * Kept outside the component, like `FIXED`, so that hooks get the same object on every render.
 */
const RIGHTS = { run, enable, del };
/**
 * Mode 10 is what `scheduleRecord` writes into each schedule it stores, so this filter finds the
 * records made by the editor.
 */
const FIXED = { mode: '10', exclude_type: 22 };

/**
 * The current time makes each query differ from the one before, so that an earlier cached answer
 * doesn't match it.
 */
const request = (query: Query) => getEtlTask(withoutEmpty({ ...query, _t: Date.now() }));

/** Schedules that run several imports one after the other. */
export default function JobSchedule() {
  const { t } = useTranslation(['pages/dataGovernance', 'pages/datapush', 'common', 'components/task']);
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const { dataLayer: read } = useTableData<EtlTaskRecord>({ request, fixedParams: FIXED, isInAddress: true });
  // A started run shows status 1 at once, and its state is first asked for after 1000 ms. If the
  // start fails, the row gets its earlier status back.
  const { dataLayer, changeRows, start } = useJobList(read, {
    read: batchStatus,
    first: 1000,
    startsAs: 1,
    // The count of ended runs is passed in but not used: the text is the same for one run or many.
    endText: () => t('dataGovernance.renwuzhixingjieshu'),
  });
  const {
    toggle,
    run: runTask,
    batchActions,
  } = useTaskActions({ kind: 'Schedule', rights: RIGHTS, changeRows, start });

  const list = useModernListPage({
    columns: useMemo((): DynamicColumn<EtlTaskRecord>[] => {
      // Without the right to enable, no toggle handler is passed to the columns.
      const columns = jobColumns<EtlTaskRecord>({ t, onToggle: hasFeature(enable) ? toggle : undefined });
      // `Object.values` keeps the order in which `jobColumns` defines its columns; the note comes
      // last.
      return [...Object.values(columns), { key: 'note', title: t('common:job.note'), dataIndex: 'note', width: 200 }];
    }, [t, toggle, hasFeature]),
    queryConditions: useMemo(() => [{ key: 'search', label: t('common:job.name') }, scheduleFilter(t)], [t]),
    storageKey: 'dataspace-job-schedule-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 190,
    dataLayer,
    batchActions,
  });
  const actions = useMemo<TableAction<EtlTaskRecord>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_schedule_edit,
        onClick: ({ id }) => navigate(`/dataspace/schedules/${id}`),
      },
      {
        key: 'run',
        label: t('dataGovernance.shoudonggengxin'),
        permission: run,
        // 1 and 2 are the states that `isUnderWay` counts as running. As a start sets 1 at once,
        // the action is disabled before the server has reported anything.
        disabled: ({ status }) => status === 1 || status === 2,
        onClick: runTask,
      },
      {
        key: 'log',
        label: t('dataGovernance.rizhi'),
        permission: f_schedule_log,
        // The name is free text and may hold characters that have a meaning in an address: "A&B"
        // has to travel as "A%26B", or the name would end at the "&".
        onClick: ({ id, name }) => navigate(`/dataspace/run-log?task=${id}&name=${encodeURIComponent(name)}`),
      },
    ],
    [t, navigate, runTask],
  );

  return (
    <ModernListLayout
      title={t('dataGovernance.scheduleTitle')}
      actions={
        hasFeature(f_schedule_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => navigate('/dataspace/schedules/new')}>
            {t('dataGovernance.xinjiandiaodu')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
    </ModernListLayout>
  );
}
