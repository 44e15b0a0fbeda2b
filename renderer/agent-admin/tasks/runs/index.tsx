/*
 * Shows the user's automation tasks beside the log of their runs, and offers to start, pause, edit
 * or delete them as far as the user's rights allow. The chosen task lives in the `task` query
 * parameter and narrows the log to its runs. A client task is started through the desktop host,
 * any other through the server. Afterwards, and whenever the running conversations change, tasks
 * and runs are read again, so the marks set here in the meantime are provisional. The list and the
 * log get their loaded state from the page and report back through callbacks.
 */
import {
  CheckCircleOutlined,
  ClockCircleOutlined,
  CloseCircleOutlined,
  EllipsisOutlined,
  FieldTimeOutlined,
  HourglassOutlined,
  LoadingOutlined,
  PauseCircleOutlined,
  PlayCircleOutlined,
  PlusOutlined,
  ScheduleOutlined,
} from '@ant-design/icons';
import { Button, Empty, Spin, Tag } from 'antd';
import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useSearchParams } from 'react-router';
import type { AutomationTask } from '../../../../bridge/records';
import { conversationPath, runningConversations, userEventFeed } from '../../../agent';
import type { TextKey } from '../../../locales/texts';
import { agentApi } from '../../../services/agent';
import type { AutomationRun, AutomationTaskRecord, ScheduleType } from '../../../services/agent/automation';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { desktopBridge } from '../../../shell/core/bridge';
import { failureStatus, failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { MoreMenu } from '../../../shell/ui/menu/MoreMenu';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { useTold } from '../../parts/useTold';
import { TaskDialog } from '../TaskDialog';
import { getRelativeStartText, getRunLogTime, groupRuns, isTimePast, pastTimeText, runsIn } from './runLog';
import { useRunLogs } from './useRunLogs';
import '../../../shell/ui/plainButtons.css';
import '../tasks.css';

// Adds `fromNow` to dayjs, which StartText calls; it has to be in place before the first render.
dayjs.extend(relativeTime);

const { f_ai_task_add, f_ai_task_edit, f_ai_task_delete, f_ai_task_run, f_ai_task_log } = PERMISSIONS.m_ai_task;
/**
 * Pause between a change in the running conversations and the reload that follows it, in
 * milliseconds.
 */
const AFTER_RUN_MS = 300;

/** What the agents do by themselves for the user, and how it went. */
export default function AutomationView() {
  const { t } = useTranslation(['pages/automation', 'common']);
  const message = useMessage();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const [query, setQuery] = useSearchParams();
  // Text from the URL, while a task's id may be a number; hence the `String(id)` in the
  // comparisons with it.
  const chosenId = query.get('task') ?? undefined;
  // Whether a list is already shown. The loader reads this ref when it is called: the first read
  // goes through `agentApi`, later ones through `quietAgentApi`.
  const hasTasks = useRef(false);
  const tasks = useLoaded('tasks', () => (hasTasks.current ? quietAgentApi : agentApi).getAutomationTasks());
  hasTasks.current = tasks.value !== undefined;
  const logs = useRunLogs(chosenId, hasFeature(f_ai_task_log));
  // Tasks that this page has asked the host to start and whose call is still pending. They count
  // as busy even if their record doesn't say so yet.
  const [localRunning, setLocalRunning] = useState<ReadonlySet<Id>>(new Set());
  // Three states: undefined is closed, an empty object opens the dialog for a new task, and one
  // with `task` edits that task.
  const [editor, setEditor] = useState<{ task?: AutomationTaskRecord }>();
  const { reload, update } = tasks;

  const loadAll = useCallback(() => Promise.all([reload(), logs.refresh()]), [reload, logs.refresh]);
  useRunsChanged(loadAll);
  useEffect(() => onBackOnline(() => void logs.refresh()), [logs.refresh]);

  // Changes the shown list alone, so that the row reacts at once; the next reload replaces it with
  // what the server says.
  const setRunStatus = (id: Id, run_status: string) =>
    update((shown) => shown.map((task) => (task.id === id ? { ...task, run_status } : task)));

  async function runOnDevice(task: AutomationTaskRecord): Promise<void> {
    const automation = desktopBridge()?.automation;
    // Without a bridge, or with a host that has no `runTask`, the user is told so and nothing is
    // marked as running.
    if (!automation?.runTask) return void message.info(t('clientOnlyRun'));
    // A new set each time, because React compares state by identity. The updater form keeps the
    // marks of other tasks started in the meantime.
    setLocalRunning((running) => new Set([...running, task.id]));
    await told(
      async () => {
        const outcome = await automation.runTask(String(task.id), task as AutomationTask);
        // The host reports a refusal as a value. Throwing it sends it the same way as a rejected
        // call, with the host's own text where there is one.
        if (!outcome.ok) throw { message: outcome.error || t('localRunFailed') };
        message[outcome.summary.is_waiting ? 'info' : 'success'](
          t(outcome.summary.is_waiting ? 'taskWaits' : 'taskTriggered'),
        );
      },
      { failure: t('operationFailed') },
    );
    // Takes out this task only: if 3 and 7 are running and 3 is done, 7 stays marked.
    setLocalRunning((running) => new Set([...running].filter((id) => id !== task.id)));
    await loadAll();
  }

  async function runOnServer({ id }: AutomationTaskRecord): Promise<void> {
    // Set before the request: any non-empty status makes the row busy, which disables its button
    // against a second click.
    setRunStatus(id, 'pending');
    try {
      const run = await quietAgentApi.runAutomationTask(id);
      // The answer may lack a status; the task then stays pending until the reload below.
      setRunStatus(id, run?.status || 'pending');
      message.success(t('taskTriggered'));
    } catch (failure) {
      // An empty status frees the row again.
      setRunStatus(id, '');
      // 409 is the HTTP status for a conflict, here a task that is running already, so it gets a
      // warning instead of an error.
      if (failureStatus(failure) === 409) message.warning(t('taskAlreadyRunning'));
      else message.error(await failureText(failure, t('operationFailed')));
    }
    await loadAll(); // after a refusal too: the true state shows
  }

  const toggle = (task: AutomationTaskRecord) =>
    showConfirm({
      title: t(task.is_enabled ? 'pauseTitle' : 'resumeTitle', { name: task.name }),
      type: task.is_enabled ? 'error' : 'warning',
      okText: t(task.is_enabled ? 'pause' : 'resume'),
      async onOk() {
        await told(() => quietAgentApi.toggleAutomationTask(task.id), { failure: t('operationFailed') });
        // Pausing or resuming changes the task and not its past runs, so the log isn't read again.
        await reload();
      },
    });
  const remove = (task: AutomationTaskRecord) =>
    showDeleteConfirm({
      itemName: task.name,
      async onOk() {
        await told(() => quietAgentApi.deleteAutomationTask(task.id), { success: t('common:shanchuchenggong') });
        // The URL must not go on pointing at the deleted task. Replacing the history entry keeps
        // the back button from returning to it.
        if (String(task.id) === chosenId) setQuery({}, { replace: true });
        await loadAll();
      },
    });

  // Undefined while the tasks load, when none is chosen, or when the URL names an unknown one. The
  // log then shows the task name that each run carries.
  const chosen = tasks.value?.find(({ id }) => String(id) === chosenId);
  return (
    <PageContainer
      title={t('title')}
      actions={
        hasFeature(f_ai_task_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditor({})}>
            {t('newTask')}
          </Button>
        )
      }
    >
      <div className="yqt-runs yqt-plain-buttons">
        <nav aria-label={t('tasks')}>
          <TaskList
            tasks={tasks}
            chosenId={chosenId}
            isRunning={({ id }) => localRunning.has(id)}
            onChoose={(id) => setQuery(id === undefined ? {} : { task: String(id) }, { replace: true })}
            onRun={
              hasFeature(f_ai_task_run)
                ? (task) => void (task.execution_target === 'client' ? runOnDevice(task) : runOnServer(task))
                : undefined
            }
            menuOf={(task) => [
              ...(hasFeature(f_ai_task_edit)
                ? [
                    { key: 'edit', label: t('common:bianji'), onClick: () => setEditor({ task }) },
                    { key: 'toggle', label: t(task.is_enabled ? 'pause' : 'resume'), onClick: () => toggle(task) },
                  ]
                : []),
              ...(hasFeature(f_ai_task_delete)
                ? [
                    {
                      key: 'delete',
                      label: t('common:shanchu'),
                      danger: true,
                      disabled: task.is_enabled,
                      // Reached for a paused task only, since the entry is disabled while the task
                      // is enabled.
                      onClick: () => remove(task),
                    },
                  ]
                : []),
            ]}
          />
        </nav>
        <section aria-label={t('runs')}>
          {hasFeature(f_ai_task_log) && <RunList logs={logs} title={chosen?.name} onChanged={reload} />}
        </section>
      </div>
      <TaskDialog
        open={editor !== undefined}
        task={editor?.task}
        onSaved={reload}
        onClose={() => setEditor(undefined)}
      />
    </PageContainer>
  );
}

/** Reads again when a run has begun or ended, whoever started it. */
function useRunsChanged(refresh: () => unknown): void {
  // Holds the callback of the latest render, so that the effect below can depend on `running`
  // alone and a new callback doesn't set off a reload.
  const latest = useRef(refresh);
  latest.current = refresh;
  // React compares snapshots with `Object.is`, so `runningConversations` has to give the same
  // value as long as nothing has changed; a fresh object on each call would render without end.
  const running = useSyncExternalStore(userEventFeed.subscribe, () =>
    runningConversations(userEventFeed.getSnapshot()),
  );
  const isFirst = useRef(true);
  useEffect(() => {
    // Effects also run on mount, when nothing has begun or ended yet; that first pass is skipped.
    if (isFirst.current) {
      isFirst.current = false;
      return;
    }
    // A further change within the pause cancels this timer and starts another: changes at 0 and
    // 200 ms lead to one reload, at 500 ms. Unmounting cancels it too.
    const timer = setTimeout(() => void latest.current(), AFTER_RUN_MS);
    return () => clearTimeout(timer);
  }, [running]);
}

interface TaskListProps {
  /**
   * The whole loaded state rather than just the array, because the list tells failed, loading and
   * empty apart.
   */
  tasks: ReturnType<typeof useLoaded<AutomationTaskRecord[]>>;
  chosenId?: string;
  /** The host has been asked to start it. */
  isRunning(task: AutomationTaskRecord): boolean;
  /**
   * Undefined stands for all tasks and clears the choice.
   */
  onChoose(id: Id | undefined): void;
  /**
   * Absent without the right to run tasks; the start button is then left out.
   */
  onRun?(task: AutomationTaskRecord): void;
  menuOf(task: AutomationTaskRecord): NonNullable<ReturnType<Parameters<typeof MoreMenu>[0]['items']>>;
}

function TaskList({ tasks, chosenId, isRunning, onChoose, onRun, menuOf }: TaskListProps) {
  const { t } = useTranslation(['pages/automation', 'common']);
  // Undefined until the host has answered, and where there is no bridge. No task counts as being
  // elsewhere then.
  const { value: device } = useLoaded('device', async () => desktopBridge()?.automation.getStatus());
  /** Only its own computer can start it. */
  const isElsewhere = ({ execution_target, device_id }: AutomationTaskRecord) =>
    execution_target === 'client' && Boolean(device && device_id) && device_id !== device?.deviceId;
  // Failure is looked at before the missing value; otherwise a failed first read would show the
  // spinner with no way to retry.
  if (tasks.hasFailed) return <LoadFailed title={t('loadFailed')} onRetry={tasks.reload} />;
  if (!tasks.value) return <Spin />;
  if (!tasks.value.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noTasks')} />;
  return (
    <ul>
      <li className="yqt-runs-task" aria-current={chosenId === undefined || undefined}>
        <button type="button" onClick={() => onChoose(undefined)}>
          {t('allTasks')}
        </button>
      </li>
      {tasks.value.map((task) => {
        // Three sources, any of which is enough: a start requested here, a status on the record,
        // or the server's running flag.
        const isBusy = isRunning(task) || Boolean(task.run_status) || Boolean(task.is_running);
        // Lays the local start over the record, so that StartText says "running" instead of the
        // next start, and a single time that is past isn't judged while its run is under way.
        const shown = isRunning(task) ? { ...task, run_status: 'running' } : task;
        return (
          <li key={task.id} className="yqt-runs-task" aria-current={String(task.id) === chosenId || undefined}>
            <button type="button" title={task.name} onClick={() => onChoose(task.id)}>
              <span>
                <StatusDot status={isBusy ? 'running' : task.is_enabled ? '' : 'paused'} enabled={task.is_enabled} />
                {task.name}
              </span>
              <small>
                <ScheduleTypeIcon type={task.schedule_type} /> <StartText task={shown} />
                {' · '}
                {isElsewhere(task)
                  ? task.device_name || t('otherComputer')
                  : t(`targets.${task.execution_target === 'client' ? 'client' : 'server'}`)}
              </small>
            </button>
            {task.needs_reconfiguration && <Tag color="warning">{t('planOutdated')}</Tag>}
            {onRun && !isElsewhere(task) && (
              <Button
                type="text"
                size="small"
                icon={isBusy ? <LoadingOutlined /> : <PlayCircleOutlined />}
                disabled={isBusy}
                aria-label={t('runNow', { name: task.name })}
                title={t('runNow', { name: task.name })}
                onClick={() => onRun(task)}
              />
            )}
            {menuOf(task).length > 0 && (
              <MoreMenu
                label={`${t('common:gengduo')}: ${task.name}`}
                icon={<EllipsisOutlined />}
                items={() => menuOf(task)}
              />
            )}
          </li>
        );
      })}
    </ul>
  );
}

/** What a task does now, when it does something next, or what became of its single time. */
function StartText({ task }: { task: AutomationTaskRecord }) {
  const { t } = useTranslation('pages/automation');
  // True only for an enabled client task of type `once` that isn't running and whose time has
  // come.
  const isPast = isTimePast(task);
  // The runs are needed only to judge a past time, so there is no key otherwise. With `run_at` in
  // it, moving the time gives a new key, and the old answer isn't used for the new time.
  const { value: runs } = useLoaded(isPast ? `${task.id} ${task.run_at}` : undefined, async () =>
    runsIn(await quietAgentApi.getAutomationRunLogs({ taskId: task.id })),
  );
  // Until the runs are there, the ordinary text below shows. The comparison allows five minutes:
  // for a time of 09:00, a run begun at 08:56 counts as its run, while one at 08:50 leaves it
  // missed.
  if (isPast && runs) return pastTimeText(task, runs, t);
  return getRelativeStartText(task, t, (time) => dayjs(time).fromNow());
}

/** How a task stands at a glance. */
function StatusDot({ status, enabled = true }: { status?: string; enabled?: boolean }) {
  if (status === 'paused') return <PauseCircleOutlined style={{ marginInlineEnd: 6 }} />;
  // Any other status, the empty one included, gets no look of its own: the dot then shows only
  // whether the task is enabled.
  const isKnown = status === 'failed' || status === 'success' || status === 'running';
  return <i className="yqt-runs-dot" data-look={isKnown ? status : enabled ? 'scheduled' : 'muted'} />;
}

/**
 * Types without an entry, such as `cron` and `manual`, fall back to the general schedule icon.
 */
const SCHEDULE_ICONS: Partial<Record<ScheduleType, ReactNode>> = {
  interval: <FieldTimeOutlined />,
  once: <ClockCircleOutlined />,
};

/**
 * A task without a type is treated as a cron task.
 */
const ScheduleTypeIcon = ({ type }: { type?: ScheduleType }) => SCHEDULE_ICONS[type ?? 'cron'] ?? <ScheduleOutlined />;

/**
 * Keyed by plain string, so the type promises an entry for every status although a lookup may find
 * none; RunList therefore reads it with `?.`.
 */
const STATUS_META: Record<string, { tone?: string; icon: ReactNode; label: TextKey<'pages/automation'> }> = {
  success: { tone: 'success', icon: <CheckCircleOutlined />, label: 'logSuccess' },
  failed: { tone: 'error', icon: <CloseCircleOutlined />, label: 'logFailed' },
  running: { tone: 'info', icon: <LoadingOutlined />, label: 'logRunning' },
  pending: { icon: <HourglassOutlined />, label: 'logPending' },
  cancelled: { icon: <PauseCircleOutlined />, label: 'logCancelled' },
};

/**
 * Empty for a run with neither a start nor a creation time, so that callers can drop it.
 */
function runTime(run: AutomationRun, format: string): string {
  const time = getRunLogTime(run);
  return time ? dayjs(time).format(format) : '';
}

interface RunListProps {
  logs: ReturnType<typeof useRunLogs>;
  /** The name of the task whose runs these are; absent for all. */
  title?: string;
  /** A task whose run was cancelled is free again. */
  onChanged(): Promise<unknown>;
}

function RunList({ logs, title, onChanged }: RunListProps) {
  const { t } = useTranslation(['pages/automation', 'common']);
  const navigate = useNavigate();
  const told = useTold();
  // Equal labels are merged into one group, which is why the label can serve as the React key
  // below.
  const groups = useMemo(() => groupRuns(logs.runs, t), [logs.runs, t]);

  /** Whoever goes on with the conversation works in the task's folder, with its rights. */
  async function open({ conversation_id, task }: AutomationRun): Promise<void> {
    const id = String(conversation_id);
    // A run that names no task has no settings to pass on; its conversation is just opened.
    if (task !== undefined) {
      // Awaited before navigating, so that the settings are handed over before the conversation
      // opens. A failure is swallowed, because the conversation can be read without them; without
      // a bridge the whole chain is skipped.
      await desktopBridge()
        ?.agent.inheritAutomationConversationSettings(id, task)
        .catch(() => {});
    }
    await navigate(conversationPath(id));
  }
  const { filterActions } = useFeaturePermission();
  // Wraps a call into a click handler: run it, report a failure, then read the log and the tasks
  // again. Both are needed, since cancelling a run also changes how its task stands.
  const change = (call: () => Promise<unknown>) => async () => {
    await told(call, { failure: t('operationFailed') });
    await Promise.all([logs.reload(), onChanged()]);
  };
  // A run offers one action at most: cancel while it is pending or running, delete once it is
  // over. `filterActions` drops it if the user lacks the right, and `permission` is then stripped
  // because the menu has no use for it.
  const menuOf = (run: AutomationRun) =>
    filterActions([
      run.status === 'running' || run.status === 'pending'
        ? {
            key: 'cancel',
            label: t('cancelRun'),
            permission: f_ai_task_run,
            onClick: change(() => quietAgentApi.cancelAutomationRun(run.id)),
          }
        : {
            key: 'delete',
            label: t('deleteRun'),
            permission: f_ai_task_delete,
            danger: true,
            // Deleting asks first and names the run by task and start, such as "Report ·
            // 2025-03-04 09:15"; an empty part is dropped together with its separator.
            onClick: () =>
              showDeleteConfirm({
                itemName: [title ?? run.task_name, runTime(run, 'YYYY-MM-DD HH:mm')].filter(Boolean).join(' · '),
                onOk: change(() => quietAgentApi.deleteAutomationRunLog(run.id)),
              }),
          },
    ]).map(({ permission: _held, ...item }) => item);

  if (logs.hasFailed) return <LoadFailed title={t('loadFailed')} onRetry={logs.reload} />;
  // Has to come before the check for emptiness, or "no runs" would flash up while the first page
  // is loading.
  if (!logs.isLoaded) return <Spin />;
  if (!logs.runs.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noRuns')} />;
  return (
    <>
      {groups.map(({ label, runs }) => (
        <div key={label}>
          <h3>{label}</h3>
          <ul className="yqt-runs-log">
            {runs.map((run) => {
              // For a status without an entry, the tag shows the raw status with neither icon nor
              // tone.
              const meta = STATUS_META[run.status];
              return (
                <li key={run.id}>
                  <StatusTag type={meta?.tone}>
                    {meta?.icon} {meta ? t(meta.label) : run.status}
                  </StatusTag>
                  <div>
                    <span>{title ?? run.task_name}</span>
                    {run.error_message && (
                      <small className="yqt-admin-error" title={run.error_message}>
                        {run.error_message}
                      </small>
                    )}
                  </div>
                  <time>{runTime(run, 'HH:mm')}</time>
                  <Button type="link" size="small" disabled={!run.conversation_id} onClick={() => void open(run)}>
                    {t('openRun')}
                  </Button>
                  {menuOf(run).length > 0 && (
                    <MoreMenu label={t('common:gengduo')} icon={<EllipsisOutlined />} items={() => menuOf(run)} />
                  )}
                </li>
              );
            })}
          </ul>
        </div>
      ))}
      {logs.hasMore && (
        <Button className="yqt-runs-more" loading={logs.isLoadingMore} onClick={() => void logs.loadMore()}>
          {t('loadMore')}
        </Button>
      )}
    </>
  );
}
