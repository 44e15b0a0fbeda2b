/*
 * Builds the column list of the imports table. The shared job columns come from jobColumns and are
 * put in order here, with the kind, the target table and the note added around them.
 */
import type { EtlTaskRecord } from '../../../contracts/jobs';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { jobColumns, type Translate } from '../parts/jobColumns';
import { kindText } from './kinds';

interface ImportColumns {
  t: Translate;
  onToggle?(task: EtlTaskRecord, activate: boolean): void;
}

export function importColumns({ t, onToggle }: ImportColumns): DynamicColumn<EtlTaskRecord>[] {
  const { name, schedule, result, status, activate, lastRun, runs } = jobColumns<EtlTaskRecord>({
    t,
    onToggle,
    // A schedule is named only if mode is 1 and the task has a schedule name; otherwise the cell
    // shows the plain time text.
    scheduleOf: ({ mode, schedule_task_name: name }, when) =>
      mode === 1 && name ? t('common:job.bySchedule', { name, when }) : when,
  });
  return [
    name,
    {
      key: 'type',
      title: t('common:job.kind'),
      dataIndex: 'type',
      width: 150,
      sorter: true,
      render: (_value, task) => kindText(task, t),
    },
    schedule,
    result,
    status,
    activate,
    lastRun,
    runs,
    { key: 'sheet_name', title: t('dataGovernance.cangkubiaoming'), dataIndex: 'sheet_name', width: 180 },
    { key: 'note', title: t('common:job.note'), dataIndex: 'note', width: 200 },
  ];
}
