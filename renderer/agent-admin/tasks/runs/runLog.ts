/** The runs of automation tasks as a list that grows at both ends, and what a task is about to do. */

import dayjs from 'dayjs';
import { nextRun } from '../../../kernel/cron';
import type { Say, TextKey } from '../../../locales/texts';
import type { AutomationRun, AutomationTaskRecord } from '../../../services/agent/automation';

export const RUN_LOG_PAGE_SIZE = 20;

export type RunAnswer =
  AutomationRun[] | { results?: AutomationRun[]; count?: number; next?: unknown; next_page?: unknown };

export const runsIn = (answer: RunAnswer): AutomationRun[] =>
  Array.isArray(answer) ? answer : (answer?.results ?? []);

export function hasMoreRuns(answer: RunAnswer, page: number, size = RUN_LOG_PAGE_SIZE): boolean {
  if (!Array.isArray(answer)) {
    if (answer.next_page !== undefined && answer.next_page !== null) return Boolean(answer.next_page);
    if (answer.next) return true;
    if (typeof answer.count === 'number') return page * size < answer.count;
  }
  return runsIn(answer).length >= size;
}

/** Joins two pages. Of a run that is in both, the first counts. */
export function joinRuns(first: readonly AutomationRun[], second: readonly AutomationRun[]): AutomationRun[] {
  const known = new Set<unknown>();
  return [...first, ...second].filter(({ id }) => {
    const isNew = !known.has(id);
    known.add(id);
    return isNew;
  });
}

/** Whether the newest runs reach down to those that are loaded; otherwise some lie between them, on pages not read yet. */
export const reaches = (newest: readonly AutomationRun[], loaded: readonly AutomationRun[]): boolean =>
  newest.some(({ id }) => loaded.some((run) => run.id === id));

export const getRunLogTime = ({ started_at, create_time }: AutomationRun): string | undefined =>
  started_at || create_time;

type Translate = Say<'pages/automation'>;

export function getRunLogGroupLabel(run: AutomationRun, t: Translate, now = dayjs()): string {
  const time = getRunLogTime(run);
  const date = time ? dayjs(time) : undefined;
  if (!date?.isValid()) return t('unknownDate');
  if (date.isSame(now, 'day')) return t('today');
  if (date.isSame(now.subtract(1, 'day'), 'day')) return t('yesterday');
  return t('dateGroup', { date: date.format('YYYY-MM-DD') });
}

/** Runs under the day on which they began, in their order. */
export function groupRuns(runs: readonly AutomationRun[], t: Translate, now = dayjs()) {
  const groups: { label: string; runs: AutomationRun[] }[] = [];
  for (const run of runs) {
    const label = getRunLogGroupLabel(run, t, now);
    const group = groups.find((known) => known.label === label);
    if (group) group.runs.push(run);
    else groups.push({ label, runs: [run] });
  }
  return groups;
}

const RUN_STATUS_TEXTS: Record<string, TextKey<'pages/automation'> | undefined> = {
  pending: 'logPending',
  running: 'logRunning',
  waiting_input: 'waitingInput',
  waiting_approval: 'waitingApproval',
};

/** What a task does now, or when it does something next. `fromNow` is the distance in the reader's language. */
export function getRelativeStartText(
  task: AutomationTaskRecord,
  t: Translate,
  fromNow: (time: string) => string,
  now = Date.now(),
): string {
  const {
    run_status = '',
    is_running,
    schedule_type,
    is_enabled,
    next_run_at,
    run_at,
    execution_target,
    cron_expr,
  } = task;
  const running = RUN_STATUS_TEXTS[run_status] ?? (is_running ? 'logRunning' : undefined);
  if (running) return t(running);
  if (schedule_type === 'manual') return t(is_enabled ? 'manualTrigger' : 'paused');
  if (!is_enabled) return t('paused');
  // The clock of this machine may stand in another zone than the server's.
  const isOwn = execution_target === 'client' && schedule_type === 'cron';
  const own = isOwn ? nextRun(cron_expr ?? '', new Date(now)) : undefined;
  const next = own?.toISOString() || next_run_at || (run_at && Date.parse(run_at) > now ? run_at : undefined);
  // The server may not have come to it yet: nothing runs "9 minutes ago".
  if (next && Date.parse(next) <= now) return t('dueNow');
  return next ? t('startSuffix', { time: fromNow(next) }) : t('waitingSchedule');
}

/** Whether the single time of a task of a computer has passed: it has run by now, or the client was off. */
export const isTimePast = (task: AutomationTaskRecord, now = Date.now()): boolean =>
  task.schedule_type === 'once' &&
  task.execution_target === 'client' &&
  Boolean(task.is_enabled && !task.is_running && !task.run_status) &&
  Date.parse(task.run_at ?? '') <= now;

/** A clock that is a little behind must not make a run look as if it had come before its time. */
const CLOCK_MS = 5 * 60_000;

/** What became of that time, by the runs of the task. */
export const pastTimeText = ({ run_at }: AutomationTaskRecord, runs: readonly AutomationRun[], t: Translate): string =>
  t(
    runs.some((run) => Date.parse(getRunLogTime(run) ?? '') >= Date.parse(run_at ?? '') - CLOCK_MS)
      ? 'hasRun'
      : 'missed',
  );
