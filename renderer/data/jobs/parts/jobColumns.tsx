/*
 * Defines the table columns that lists of jobs share, and the tags and dots that show how a job
 * stands and how its last run went. The column builder takes the translation and two optional
 * callbacks, and its cells pass raw record values to the small helpers above it. Those map known
 * codes to a colour and a text, and fall back to something neutral for codes they don't know.
 * Nothing is stored here: switching a job is left to the caller.
 */
import { Switch, Tooltip } from 'antd';
import type { Job } from '../../../contracts/jobs';
import { scheduleText } from '../../../kernel/schedule';
import type { NamedText, Say } from '../../../locales/texts';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { StatusDot, StatusTag } from '../../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../../shell/ui/table/columns';

export type Translate = Say<['common', 'pages/dataGovernance']>;

/**
 * Results come as a code or as a Chinese word, so both spellings lead to the same tag: '0' and 成功
 * each give the green success.
 */
const RESULTS: Record<string, { type: string; text: NamedText<'common'> }> = {
  '0': { type: 'success', text: 'common:chenggong' },
  成功: { type: 'success', text: 'common:chenggong' },
  '-1': { type: 'error', text: 'common:shibai' },
  失败: { type: 'error', text: 'common:shibai' },
  完成: { type: 'success', text: 'common:job.finished' },
  未完成: { type: 'error', text: 'common:job.unfinished' },
  部分完成: { type: 'warning', text: 'common:job.partly' },
};

/** How a last run has ended. */
export function resultTag(result: unknown, t: Translate) {
  // Null and undefined become an empty text and show as a dash, while the number 0 becomes '0' and
  // counts as a success.
  const text = String(result ?? '');
  if (!text) return '-';
  // Looks at own keys only, so a result such as "constructor" isn't found on the prototype of the
  // object. An unknown result is shown as it came, without a type.
  const known = Object.hasOwn(RESULTS, text) ? RESULTS[text] : undefined;
  return <StatusTag type={known?.type}>{known ? t(known.text) : text}</StatusTag>;
}

const STATES: Record<string, [type: string, text: NamedText<'components/task'>]> = {
  1: ['running', 'components/task:yunxingzhong'],
  2: ['warning', 'components/task:dengdaizhong'],
};

export function stateDot(status: unknown, t: Translate) {
  // The number 1 and the text '1' find the same entry. A status without an entry, such as 0, 3 or
  // null, shows as idle, which is why messages test for 3 before they come here.
  const [type, text] = STATES[String(status)] ?? ['idle', 'components/task:kongxian'];
  return <StatusDot type={type}>{t(text)}</StatusDot>;
}

/** Messages have a state more: 3 has failed. */
export const messageStateDot = (status: unknown, t: Translate) =>
  Number(status) === 3 ? <StatusDot type="error">{t('common:shibai')}</StatusDot> : stateDot(status, t);

interface JobColumns<Row extends Job> {
  t: Translate;
  /** Absent for users who may not switch jobs on and off. */
  onToggle?(job: Row, activate: boolean): void;
  /** Around the schedule's text, such as the name of what runs the job. */
  scheduleOf?(job: Row, text: string): string;
}

/** The columns that all jobs have, by key. */
export function jobColumns<Row extends Job>({ t, onToggle, scheduleOf }: JobColumns<Row>) {
  return {
    name: { key: 'name', title: t('common:job.name'), dataIndex: 'name', width: 200, sorter: true },
    schedule: {
      key: 'refresh_type',
      title: t('common:job.schedule'),
      dataIndex: 'refresh_type',
      width: 180,
      render(_value, job) {
        const text = scheduleText(job, t, 'list').trim();
        // The cell shows the short text and the tooltip the longer summary; without scheduleOf the
        // short text stands alone.
        return <Tooltip title={scheduleText(job, t, 'summary')}>{scheduleOf?.(job, text) ?? text}</Tooltip>;
      },
    },
    status: {
      key: 'status',
      title: t('common:job.status'),
      dataIndex: 'status',
      width: 100,
      render: (status) => stateDot(status, t),
    },
    result: {
      key: 'last_result',
      title: t('common:job.lastResult'),
      dataIndex: 'last_result',
      width: 100,
      render: (result) => resultTag(result, t),
    },
    activate: {
      key: 'activate',
      title: t('common:job.enabled'),
      dataIndex: 'activate',
      width: 80,
      // The switch follows the record, so a click only reports the wanted state. It moves once the
      // caller has changed the row, and stays put when the user cancels.
      render: (_value, job) => (
        <Switch
          size="small"
          checked={Boolean(job.activate)}
          disabled={!onToggle}
          aria-label={t('common:job.enabled')}
          onClick={(next) => onToggle?.(job, next)}
        />
      ),
    },
    lastRun: {
      key: 'last_execute_time',
      title: t('common:job.lastRun'),
      dataIndex: 'last_execute_time',
      width: 140,
      sorter: true,
      render: (time) => formatTime(time as string),
    },
    runs: {
      key: 'execute_count',
      title: t('common:job.runs'),
      dataIndex: 'execute_count',
      width: 90,
      sorter: true,
      align: 'right',
    },
  } satisfies Record<string, DynamicColumn<Row>>;
}
