/*
 * Turns the address into a filter for the log and shows the result as a table. `task` becomes a
 * fixed parameter of useTableData. Its data layer goes to useFollowedRows, together with the test
 * for unfinished runs, and to useModernListPage, which returns the props for layout and table.
 * Columns and filters are built from the same translator and dictionaries.
 */
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import type { JobLog } from '../../../contracts/jobs';
import { getListTaskLog } from '../../../services/etlTask';
import type { Query } from '../../../shell/core/service';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { useTaskLogStatusDict, useTaskTypeDict } from '../../parts/taskStatus';
import { useFollowedRows } from '../../parts/useFollowedRows';
import { logFilters, logQuery } from './filters';
import { isLogUnderWay, LOG_KEYS, logColumns } from './logColumns';

/**
 * Stands outside the component, so useTableData gets the same function on each render.
 */
const request = (query: Query) => getListTaskLog(logQuery(query));

/** The runs of imports and their schedules; those of one task with `task` in the address. */
export default function GovernanceLog() {
  const { t } = useTranslation(['pages/dataGovernance', 'common', 'components/task']);
  const navigate = useNavigate();
  const [address] = useSearchParams();
  const task = address.get('task');
  const states = useTaskLogStatusDict();
  const triggers = useTaskTypeDict();
  // An absent or empty `task` gives `{}`, which restricts nothing. The memo keeps one object until
  // `task` changes, instead of a new one per render.
  const { dataLayer } = useTableData<JobLog>({
    request,
    fixedParams: useMemo(() => (task ? { task } : {}), [task]),
  });
  useFollowedRows(dataLayer, isLogUnderWay);
  const list = useModernListPage({
    columns: useMemo(() => logColumns({ t, states, triggers }), [t, states, triggers]),
    queryConditions: useMemo(() => logFilters({ t, states, triggers }), [t, states, triggers]),
    defaultVisibleKeys: LOG_KEYS,
    storageKey: 'dataspace-governance-log-visible-columns-v1',
    dataLayer,
  });
  // Used only together with `task`: `?task=7&name=Sales` adds ` · Sales` to the title, while
  // `name` alone is dropped.
  const name = address.get('name');
  return (
    <ModernListLayout
      title={[t('dataGovernance.logTitle'), task && name].filter(Boolean).join(' · ')}
      actions={
        task && <Button onClick={() => navigate('/dataspace/run-log')}>{t('dataGovernance.quanburizhi')}</Button>
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} />
    </ModernListLayout>
  );
}
