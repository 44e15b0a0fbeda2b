/*
 * Lists the user's automation tasks and, below an opened one, its runs page by page. The tasks are
 * loaded once for the page, while the runs of a task are requested only after it is opened. A run
 * that belongs to a conversation links to the chat tab, which receives the conversation in its
 * query.
 */
import { RightOutlined } from '@ant-design/icons';
import { Empty } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { TextIn } from '../../../locales/texts';
import { agentApi } from '../../../services/agent';
import type { AutomationRun, AutomationTaskRecord } from '../../../services/agent/automation';
import { appendRunPage, NO_RUNS, type RunPages } from '../../../services/agent/automationRuns';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { LoadMore } from '../../../shell/ui/list/LoadMore';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import { PhoneHeader } from '../PhoneHeader';

/**
 * Used both for the request and for appending the answer; the two must agree.
 */
const PAGE_SIZE = 20;

/** What agents do by themselves for the user, each task with its runs. */
export default function AutomationPage() {
  const { t } = useTranslation('pages/mobile');
  // Until there is a value, either the failure or the loading page shows; the empty notice needs a
  // list that has really arrived.
  const tasks = useLoaded('tasks', () => agentApi.getAutomationTasks());
  return (
    <>
      <PhoneHeader title={t('pages.automation')} />
      <div className="yqt-phone-body">
        {!tasks.value && (tasks.hasFailed ? <LoadFailed onRetry={tasks.reload} /> : <LoadingPage />)}
        {tasks.value?.length === 0 && <Empty className="yqt-phone-empty" description={t('meiyourenwu')} />}
        <ul className="yqt-phone-list">
          {tasks.value?.map((task) => (
            <Task key={task.id} task={task} />
          ))}
        </ul>
      </div>
    </>
  );
}

function Task({ task }: { task: AutomationTaskRecord }) {
  const { t } = useTranslation('pages/mobile');
  // Closing a task unmounts its runs, so opening it again starts from the first page.
  const [isOpen, setOpen] = useState(false);
  return (
    <li>
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span className="yqt-phone-arrow">
          <RightOutlined aria-hidden />
        </span>
        <span>{task.name}</span>
        {!task.is_enabled && <small>{t('yitingyong')}</small>}
      </button>
      {isOpen && <Runs task={String(task.id)} />}
    </li>
  );
}

/** The next page comes as soon as the end is in view; one that fails waits for a touch. */
function Runs({ task }: { task: string }) {
  const { t } = useTranslation('pages/mobile');
  // Nothing is loaded yet, but "hasMore" must start as true, or the first page would never be
  // asked for.
  const [logs, setLogs] = useState<RunPages>({ ...NO_RUNS, hasMore: true });

  async function load() {
    // The page number advances only when an answer is appended, so after a failure the next
    // attempt asks for the same page.
    const page = logs.page + 1;
    setLogs((before) => ({ ...before, isLoadingMore: true }));
    try {
      const answer = await quietAgentApi.getAutomationRunLogs({ taskId: task, page, pageSize: PAGE_SIZE });
      setLogs((before) => appendRunPage(before, { page, size: PAGE_SIZE }, answer));
    } catch (failure) {
      console.error('Runs of a task', failure);
    }
    // Reached after success and failure alike, because the catch does not throw again; otherwise
    // the list would stay in its loading state.
    setLogs((before) => ({ ...before, isLoadingMore: false }));
  }
  // The notice that there are no runs waits for the first answer, when the page is above 0, so it
  // does not flash while loading.
  return (
    <ul>
      {logs.runs.map((run) => (
        <li key={run.id}>
          <Run run={run} />
        </li>
      ))}
      {logs.page > 0 && !logs.runs.length && <li className="yqt-phone-note">{t('meiyouzhixing')}</li>}
      <li>
        <LoadMore
          loaded={logs.runs.length}
          hasMore={logs.hasMore}
          isLoading={logs.isLoadingMore}
          onLoad={() => void load()}
        />
      </li>
    </ul>
  );
}

/**
 * A cancelled run has no entry and so gets no dot type, though it does have a text of its own.
 */
const DOTS: Record<string, string> = { success: 'success', failed: 'error', running: 'running', pending: 'info' };

function Run({ run }: { run: AutomationRun }) {
  const { t } = useTranslation('pages/dataApplication');
  const { status, started_at, create_time, conversation_id: conversation } = run;
  // A status that this client does not know gets the text for "other" instead of a missing
  // translation.
  const known = status in DOTS || status === 'cancelled';
  // A run that has not started yet shows the time of its creation.
  const face = (
    <>
      <StatusDot type={DOTS[status]}>
        {t(`aiAgent.runStatus.${known ? (status as TextIn<'pages/dataApplication', 'aiAgent.runStatus'>) : 'other'}`)}
      </StatusDot>
      <time>{formatTime(started_at ?? create_time)}</time>
    </>
  );
  if (!conversation) return <div className="yqt-phone-note">{face}</div>;
  // The query becomes the place of the chat tab, even if that tab is already mounted with another
  // conversation.
  return <Link to={`/mobile/chat?${new URLSearchParams({ conversation: String(conversation) })}`}>{face}</Link>;
}
