/*
 * Shows a task's plan in an editor beside the conversation that corrects it. Plan builds one
 * PlanSession per task and draws from its snapshots; edits, buttons and chat events go back into
 * the session, which talks to the server and publishes a new state. Changes to the task itself
 * travel up through onTaskChanged. While the session is locked, by loading, a running action, a
 * preview or an answer under way, the editor is read-only and the buttons are disabled.
 */
import { Alert, Button, Empty, Spin } from 'antd';
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { ChatPanel, useChatMessages, useChatStream } from '../../agent';
import type { ConversationRecord } from '../../services/agent';
import type { AutomationTaskRecord } from '../../services/agent/automation';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { CodeEditor } from '../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useUnsavedChanges } from '../../shell/ui/hooks/useUnsavedChanges';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { useLeftValues } from '../../shell/ui/saving/useLeftForm';
import { isEditable, isLocked, PlanSession, shouldAutoStartTaskSkillConfirmation } from './PlanSession';
import './tasks.css';

/**
 * One constant for the chat panel, the first message and the prefix of the config's key, so that
 * the three agree.
 */
const SCOPE = 'task_skill';

interface PlanDialogProps {
  open: boolean;
  task?: AutomationTaskRecord;
  onTaskChanged(task: AutomationTaskRecord): void;
  onClose(): void;
}

/** The plan by which a task works, and the conversation in which the user corrects it. */
export function PlanDialog({ open, task, onTaskChanged, onClose }: PlanDialogProps) {
  const { t } = useTranslation('pages/automation');
  // The modal's cancel sits out here, but unsaved text is known inside Plan. Plan puts its own
  // function in this ref; until then closing goes straight through.
  const leave = useRef<(go: () => void) => void>((go) => go());
  return (
    <BasicModal
      open={open}
      title={t('planOf', { name: task?.name })}
      width="min(1240px, 94vw)"
      showFooter={false}
      onCancel={() => leave.current(onClose)}
      bodyStyle={{ padding: 0 }}
    >
      {task && <Plan key={task.id} task={task} onTaskChanged={onTaskChanged} leave={leave} />}
    </BasicModal>
  );
}

interface PlanProps extends Pick<PlanDialogProps, 'onTaskChanged'> {
  task: AutomationTaskRecord;
  leave: { current: (go: () => void) => void };
}

/** Lives as long as the dialog is open. */
function Plan({ task, onTaskChanged, leave }: PlanProps) {
  const { t } = useTranslation(['pages/automation', 'common']);
  const message = useMessage();
  // The session is built once and would keep the words and callbacks of the first render. Its host
  // reads them from this ref at the time of the call.
  const latest = useRef({ t, message, onTaskChanged });
  latest.current = { t, message, onTaskChanged };
  // The initializer runs on the first render alone. A newer record of the same task does not reach
  // the session, which keeps its own copy; another task gets a new session through the key on
  // Plan.
  const [plan] = useState(
    () =>
      new PlanSession(task, {
        calls: quietAgentApi,
        // The session calls this before it publishes and before a chat message goes out. It learns
        // from its own write callback whether the text was stored: if write is not called, it
        // takes it that the colleague's text stays.
        store: ({ known, text, read, write }) =>
          saveChanges<{ plan?: string }>({
            record: `plan of task ${task.id}`,
            // What nobody has changed here is published, too: then it must still be what the server has.
            known: { plan: known === text ? undefined : known },
            value: { plan: text },
            // The plan is one text, wrapped as a record with the single part "plan" to match
            // known, value and nameOf.
            read: async () => ({ plan: await read() }),
            partsOf: (latest) => latest,
            write,
            nameOf: { plan: latest.current.t('plan') },
          }),
        say: async (text, failure) => {
          const words = latest.current.t(text);
          return failure === undefined ? words : failureText(failure, words);
        },
        tell: (kind, text) => void latest.current.message[kind](text),
        // Can also be called after the dialog has closed, since the session reports a task change
        // whenever the server has made it.
        onTask: (changed) => latest.current.onTaskChanged(changed),
      }),
  );
  // Closing is final: a closed session ignores every further state change, so answers that come in
  // late leave no trace in the view.
  useEffect(() => {
    void plan.load();
    return () => plan.close();
  }, [plan]);

  // The session replaces its state object on a change and otherwise returns the same one.
  // useSyncExternalStore needs that, as a fresh object on each read would make it render without
  // end.
  const state = useSyncExternalStore(plan.subscribe, plan.getSnapshot);
  const { version, text, storedText, status, error, preview, busy, conversationId } = state;
  const locked = isLocked(state);
  const canEdit = isEditable(version);
  // During a preview the text differs from storedText because the agent is writing, not the user,
  // so it does not count as unsaved. A published plan cannot be edited and never counts either.
  const isChanged = canEdit && !preview && text !== storedText;
  const unsaved = useUnsavedChanges(isChanged);
  // The key carries the version's id and so changes with the draft. It is false for a plan that
  // cannot be edited and during a preview.
  useLeftValues(canEdit && !preview && `plan ${version?.id}`, {
    isChanged,
    read: () => ({ text }),
    fill: (left) => plan.edit(String(left.text)),
  });
  // Set anew on each render, so that cancel asks with the present state of the unsaved text.
  leave.current = (go) => void unsaved.leave(go);
  // Read from the session's task, not from the snapshot. It is still current here, because the
  // session changes the task first and its state right after, which causes the render.
  const hasDraft = plan.draftId !== undefined && plan.draftId !== null;

  const chatConfig = useMemo(
    () => ({
      scopeKey: `${SCOPE}:${task.id}`,
      onMessage: (event: object) => void plan.handle(event),
      onStreamStart: () => plan.setTalking(true),
      // The end of the stream also unlocks the plan. If a preview is still being generated then,
      // the session reads the stored plan back.
      onStreamEnd: () => plan.setTalking(false),
      async prepareRequestBody(body: Record<string, unknown>) {
        // Rejects when the user's text was not stored, for instance because a colleague's version
        // was kept. The body is then not returned, and the agent does not work on a text other
        // than the one in the editor.
        await plan.storeText();
        return body;
      },
    }),
    [plan, task.id],
  );
  // Becomes true when the panel has loaded a conversation with an empty message list. A
  // conversation without a list does not count as new.
  const [isNewConversation, setNewConversation] = useState(false);
  // Both must hold, so that reopening a begun conversation does not send the first message again.
  // A draft without a parent version qualifies; one with a parent needs the update code or must be
  // the draft in autoStartId.
  const startsItself =
    isNewConversation &&
    shouldAutoStartTaskSkillConfirmation({
      taskSkill: version,
      currentDraftVersionId: plan.draftId,
      confirmationAutoStartVersionId: state.autoStartId,
    });

  const confirmDelete = () =>
    showConfirm({
      title: t('taskSkillDeleteConfirmTitle'),
      content: t('taskSkillDeleteConfirmDesc'),
      okText: t('taskSkillDeleteConfirmAction'),
      type: 'error',
      onOk: () => plan.deleteDraft(),
    });
  const confirmAnew = () =>
    showConfirm({
      title: t('recreateTitle'),
      content: t('recreateContent'),
      okText: t('recreateDraft'),
      type: 'error',
      // The session also marks the replacing draft as autoStartId, so the agent begins to speak
      // about it even though it may have a parent version.
      onOk: () => plan.createDraft({ replaceCurrent: true }),
    });

  return (
    <div className="yqt-plan">
      <section aria-label={t('plan')}>
        <header>
          {version && (
            <StatusTag type={canEdit ? 'info' : 'success'}>
              {t(`versions.${version.status}`, { defaultValue: String(version.status) })}
            </StatusTag>
          )}
          <span aria-live="polite">{preview && t(`preview.${preview}`)}</span>
          {hasDraft ? (
            <>
              <Button size="small" type="text" disabled={locked} onClick={confirmAnew}>
                {t('recreateDraft')}
              </Button>
              <Button size="small" type="text" danger disabled={locked} onClick={confirmDelete}>
                {t('deleteDraft')}
              </Button>
              <Button
                size="small"
                type="primary"
                loading={busy === 'publishing'}
                disabled={locked || !canEdit || !text.trim()}
                onClick={() => void plan.publish()}
              >
                {t('publish')}
              </Button>
            </>
          ) : (
            <Button
              size="small"
              type="primary"
              loading={busy === 'draft'}
              disabled={locked}
              onClick={() => void plan.createDraft()}
            >
              {t(version ? 'changePlan' : 'makePlan')}
            </Button>
          )}
        </header>
        {error && (
          <Alert
            showIcon
            type="error"
            title={error}
            action={status === 'error' && <Button onClick={() => void plan.load()}>{t('common:chongshi')}</Button>}
          />
        )}
        {version || preview ? (
          <CodeEditor
            value={text}
            language="markdown"
            readOnly={!canEdit || locked}
            height="100%"
            onChange={(next) => plan.edit(next)}
          />
        ) : (
          <div className="yqt-plan-empty">
            {status === 'preparing' && <Spin />}
            {status !== 'preparing' && status !== 'error' && (
              <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noPlan')} />
            )}
          </div>
        )}
      </section>
      {conversationId && (
        <aside aria-label={t('planTalk')}>
          <ChatPanel
            key={conversationId}
            chatConfig={chatConfig}
            externalConversationId={conversationId}
            onConversationLoaded={(conversation: ConversationRecord & { messages?: unknown[] }) =>
              setNewConversation(conversation.messages?.length === 0)
            }
            scope={SCOPE}
            enableFileUpload={false}
            enableDataSelector={false}
            enableKnowledgeBase={false}
            placeholder={t('planPlaceholder')}
            header={startsItself && <FirstWord conversationId={conversationId} text={t('firstWord')} />}
            greeting={<p className="yqt-admin-note">{t('planGreeting')}</p>}
          />
        </aside>
      )}
    </div>
  );
}

/** Begins the conversation about a new draft, as if the user had asked for it. */
function FirstWord({ conversationId, text }: { conversationId: string; text: string }) {
  const { connect } = useChatStream();
  const { appendMessage } = useChatMessages();
  // StrictMode runs effects twice in development. The ref keeps its value between the two runs, so
  // one message is sent.
  const hasBegun = useRef(false);
  useEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    // Puts the message into the list under a temporary id; connect then takes the same text.
    appendMessage({
      id: `temp-${Date.now()}`,
      role: 'user',
      content: text,
      content_type: 'text',
      created_at: new Date().toISOString(),
      turn_id: '',
    });
    void connect({ message: text, conversationId, scope: SCOPE });
  }, []);
  // Draws nothing: being mounted in the panel's header is what sets it off.
  return null;
}
