/*
 * Shows the automation tasks in the sidebar, each with a foldable list of its runs. The task list
 * brings a few recent runs along; older ones are fetched page by page and merged behind them
 * without duplicates. The list is read on mounting, when the network is back and after runs, and a
 * failed reading leaves the old one standing. A run with a conversation can be opened, but first
 * the desktop client is asked to pass the task's settings on to that conversation.
 */
import { CaretRightOutlined, ClockCircleOutlined, LoadingOutlined } from '@ant-design/icons';
import { type MouseEvent, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { AutomationRun, AutomationTaskRecord } from '../../../services/agent/automation';
import { appendRunPage, NO_RUNS, type RunPages } from '../../../services/agent/automationRuns';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { desktopBridge } from '../../../shell/core/bridge';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { onBackOnline } from '../../../shell/core/networkStatus';
import { getStoredUserId } from '../../composer/uploads';
import { formatTime } from '../../views/message/time';
import { useRefreshAfterRuns } from '../state/useUserEvents';
import { SidebarSection } from './SidebarSection';

type Task = AutomationTaskRecord & { recent_runs?: AutomationRun[]; run_count?: number };

/** More tasks than these would hide the conversations. */
const FEW = 5;
/** Every page: with a smaller first one, the second would begin behind runs that nobody has read. */
const PAGE_SIZE = 10;

interface AutomationListProps {
  onOpen(conversationId: string): void;
}

/** The user's automation tasks, each with its last runs. */
export function AutomationList({ onOpen }: AutomationListProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [tasks, setTasks] = useState<Task[]>([]);
  // An answer whose `results` is not an array is ignored like a failure, so the rendering can rely
  // on a list.
  const load = () =>
    quietAgentApi.getAutomationSidebar().then(
      ({ results }) => Array.isArray(results) && setTasks(results),
      () => {}, // the section stays as it is
    );
  useEffect(() => {
    void load();
    // What `onBackOnline` returns is handed to React as the effect's cleanup, so the listener goes
    // with the component.
    return onBackOnline(() => void load());
  }, []);
  useRefreshAfterRuns(load);
  // Without tasks, also before the first answer, the section is left out altogether.
  if (!tasks.length) return null;
  return (
    <SidebarSection name="automation" title={t('aiAgent.automation')} isFolded={tasks.length > FEW}>
      <ul className="chat-sdk-rows">
        {tasks.map((task) => (
          <TaskRow key={task.id} task={task} onOpen={onOpen} />
        ))}
      </ul>
    </SidebarSection>
  );
}

function TaskRow({ task, onOpen }: { task: Task } & AutomationListProps) {
  const { t } = useTranslation('pages/dataApplication');
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const [isOpen, setOpen] = useState(false);
  const [paging, setPaging] = useState<RunPages>(NO_RUNS);
  const recent = task.recent_runs ?? [];
  // The fetched pages begin with the newest runs too. With 3 recent runs and a first page of 10
  // that contains them, 10 rows are shown, not 13, and no key occurs twice.
  const isEarlier = ({ id }: AutomationRun) => !recent.some((run) => run.id === id);
  const runs = [...recent, ...paging.runs.filter(isEarlier)];
  // Before the first page is fetched only the total can tell: 12 runs with 3 shown means more.
  // Without a `run_count` the length is compared with itself, so no button appears. Afterwards the
  // paging decides.
  const hasMore = paging.page ? paging.hasMore : (task.run_count ?? runs.length) > runs.length;

  async function handleLoadMoreRuns(event: MouseEvent) {
    event.stopPropagation();
    if (!task.id) return;
    // The button is disabled while this is set, so a second click can't fetch the same page again.
    setPaging((before) => ({ ...before, isLoadingMore: true }));
    try {
      const page = paging.page + 1;
      const answer = await quietAgentApi.getAutomationRunLogs({
        taskId: String(task.id),
        page,
        pageSize: PAGE_SIZE,
      });
      setPaging((before) => appendRunPage(before, { page, size: PAGE_SIZE }, answer));
    } catch (error) {
      // The page number has not moved on, so the next click asks for the same page again.
      console.error(t('aiAgent.loadMoreRunsFailed'), error);
    }
    // Runs after success and failure alike; otherwise the button would stay disabled for good.
    setPaging((before) => ({ ...before, isLoadingMore: false }));
  }

  return (
    <li className="chat-sdk-task">
      <div className="chat-sdk-row">
        <button
          type="button"
          className="chat-sdk-row-main"
          title={t('aiAgent.showRuns', { name: task.name })}
          onClick={() => void navigate(`/workspace/agent/automation?task=${encodeURIComponent(task.id)}`)}
        >
          <ClockCircleOutlined aria-hidden />
          <span className="chat-sdk-row-title">{task.name}</span>
          {task.is_running && (
            <span className="chat-sdk-signal running" role="img" aria-label={t('aiAgent.runStatus.running')} />
          )}
        </button>
        <button
          type="button"
          className="chat-sdk-row-fold"
          aria-expanded={isOpen}
          aria-label={t('aiAgent.recentRuns', { name: task.name })}
          onClick={() => setOpen(!isOpen)}
        >
          <CaretRightOutlined aria-hidden className="chat-sdk-row-caret" rotate={isOpen ? 90 : 0} />
        </button>
      </div>
      {isOpen && (
        <ul className="chat-sdk-runs">
          {runs.map((run) => (
            <li key={run.id}>
              <Run run={run} taskId={task.id} onOpen={onOpen} />
            </li>
          ))}
          {!runs.length && <li className="chat-sdk-run">{t('aiAgent.noRuns')}</li>}
          {hasMore && hasFeature('f_ai_task_log') && (
            <li>
              <button
                type="button"
                className="yqt-load-more"
                disabled={paging.isLoadingMore}
                onClick={(event) => void handleLoadMoreRuns(event)}
              >
                {paging.isLoadingMore ? <LoadingOutlined /> : t('common:jiazaigengduo')}
              </button>
            </li>
          )}
        </ul>
      )}
    </li>
  );
}

/**
 * Each name serves as a CSS class and as the end of a translation key, so a new one needs both.
 */
const KNOWN_STATUSES = ['success', 'failed', 'running', 'pending', 'cancelled'] as const;

function Run({ run, taskId, onOpen }: { run: AutomationRun; taskId: string | number } & AutomationListProps) {
  const { t, i18n } = useTranslation('pages/dataApplication');
  // A status that is not in the list becomes 'other', so no unknown key reaches the translation.
  const status = KNOWN_STATUSES.find((known) => known === run.status) ?? 'other';
  const time = formatTime(String(run.started_at ?? run.create_time ?? ''), i18n.language);
  const conversationId = String(run.conversation_id ?? '');
  const face = (
    <>
      <span className={`chat-sdk-run-dot ${status}`} aria-hidden />
      <span>{t(`aiAgent.runStatus.${status}`)}</span>
      <time>{time}</time>
    </>
  );
  // A run without a conversation has nothing to open, so it is plain text and no button.
  if (!conversationId) return <span className="chat-sdk-run">{face}</span>;

  // The settings are awaited before the conversation opens, so that it doesn't start without them.
  // In a browser without the bridge the whole chain is skipped, and a failure is swallowed: the
  // conversation opens either way.
  async function open() {
    // Whoever goes on with the conversation works in the task's folder, with its rights.
    await desktopBridge()
      ?.agent.inheritAutomationConversationSettings(conversationId, taskId, getStoredUserId())
      .catch(() => {});
    onOpen(conversationId);
  }
  return (
    <button type="button" className="chat-sdk-run" onClick={() => void open()}>
      {face}
    </button>
  );
}
