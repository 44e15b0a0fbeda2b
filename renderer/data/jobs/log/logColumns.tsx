/*
 * Describes how a run appears as a table row, from column titles and widths to the text of each
 * cell. The caller supplies the translations and two dictionaries; a code they don't hold is shown
 * as it is, so it stays visible.
 */
import type { JobLog } from '../../../contracts/jobs';
import type { Say } from '../../../locales/texts';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { isUnderWay } from '../useRunStates';

/**
 * Holds the key of each column in logColumns, in the same order. The log page takes it as its
 * default columns, so a new column needs its key here to be among them.
 */
export const LOG_KEYS = ['task_name', 'start_time', 'end_time', 'duration', 'count', 'type', 'status', 'note'];
/**
 * Keyed by text because the status cell looks up `String(status)`; a status outside the map leaves
 * the dot without a type.
 */
const STATES: Record<string, string> = { '-1': 'error', '0': 'success', '1': 'running', '2': 'warning' };

export const isLogUnderWay = ({ status }: JobLog): boolean => isUnderWay(status);

interface LogColumns {
  t: Say<'common'>;
  states: Record<string, string>;
  triggers: Record<string, string>;
}

/** One run in a log, whatever has run. */
export function logColumns({ t, states, triggers }: LogColumns): DynamicColumn<JobLog>[] {
  const time = (value: unknown) => formatTime(value as string);
  return [
    { key: 'task_name', title: t('common:job.task'), dataIndex: 'task_name', width: 180, sorter: true },
    {
      key: 'start_time',
      title: t('common:job.start'),
      dataIndex: 'start_time',
      width: 140,
      sorter: true,
      render: time,
    },
    { key: 'end_time', title: t('common:job.end'), dataIndex: 'end_time', width: 140, sorter: true, render: time },
    {
      key: 'duration',
      title: t('common:job.duration'),
      dataIndex: 'duration',
      width: 90,
      sorter: true,
      align: 'right',
      render: (seconds) => durationText(seconds),
    },
    { key: 'count', title: t('common:job.count'), dataIndex: 'count', width: 90, sorter: true, align: 'right' },
    {
      key: 'type',
      title: t('common:job.trigger'),
      dataIndex: 'type',
      width: 90,
      render: (type) => triggers[String(type)] ?? String(type ?? ''),
    },
    {
      key: 'status',
      title: t('common:job.status'),
      dataIndex: 'status',
      width: 100,
      // A status of null finds no word and ends as an empty text, not as `null`.
      render: (status) => (
        <StatusDot type={STATES[String(status)]}>{states[String(status)] ?? String(status ?? '')}</StatusDot>
      ),
    },
    { key: 'note', title: t('common:job.note'), dataIndex: 'note', width: 240 },
  ];
}

/** "1:05:30", "4:07"; a text of the server's own stays. */
export function durationText(seconds: unknown): string {
  // Zero passes this test, being a real duration, and gives `0:00`.
  if (seconds === undefined || seconds === null || seconds === '') return '';
  // Rounding comes before the split into units, so 59.6 becomes 60 and reads `1:00`, not `0:60`.
  const total = Math.round(Number(seconds));
  if (!Number.isFinite(total)) return String(seconds);
  const two = (value: number) => String(value).padStart(2, '0');
  // 3930 gives 1 hour, 65 % 60 = 5 minutes and 30 seconds: `1:05:30`. For 247 the hours are 0 and
  // left out, and the minutes stay unpadded: `4:07`.
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor(total / 60) % 60;
  return `${hours ? `${hours}:${two(minutes)}` : minutes}:${two(total % 60)}`;
}
