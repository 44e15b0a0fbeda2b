import { Button, Result, Spin } from 'antd';
import {
  type DragEvent,
  type KeyboardEvent,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationRecord } from '../../services/agent';
import type { ModelNode } from '../../services/agent/models';
import type { PromptTemplate } from '../../services/agent/skills';
import { storage } from '../../shell/core/storage';
import { useDataTrees } from '../../shell/ui/data/useDataTrees';
import { useWayBack } from '../../shell/ui/hooks/useOverlay';
import { useDraft } from '../composer/drafts';
import { getLastUserWorkModes, type WorkModeGroup } from '../composer/workModes';
import { useChatContext, useChatStream } from '../core/ChatProvider';
import type { ChatConfig } from '../core/types';
import { ChatPanelComposer, type ChatPanelComposerHandle } from './ChatPanelComposer';
import { Conversation } from './Conversation';
import { useChatValue, useShownConversation } from './conversationSwitch';
import { ScenarioCards } from './ScenarioCards';
import { type SideState, SideView, useSide } from './side';
import { useConversationArtifacts } from './useConversationArtifacts';
import { useDelivery } from './useDelivery';
import { useKeptFocus } from './useKeptFocus';
import { useLostQuestion } from './useLostQuestion';
import { useUpload } from './useUpload';
import './chatPanel.css';

type Id = string | number | null;

export interface ChatPanelInnerProps {
  /** The host's conversation; without one the panel begins a new one. */
  externalConversationId?: string | null;
  /** Rises when the user asks for the conversation that is on show: it is read again, and he can write at once. */
  conversationRevision?: number;
  /** Called when a conversation begins here. What it returns gets the id, wherever the user is by then. */
  onConversationBegun?(): (conversationId: string) => void;
  /** Gets the server's record of each conversation that is opened. */
  onConversationLoaded?(conversation: ConversationRecord): void;
  agentId?: Id;
  agentName?: string;
  digitalEmployeeId?: Id;
  scope?: string;
  /** Adds what the host knows only when a message goes out. */
  completeSend?: ChatConfig['prepareRequestBody'];
  /** The folder in which local tools of a new conversation work. */
  workspacePath?: string;
  models?: readonly ModelNode[];
  /** Where the models could not be read. */
  onModelsRetry?(): void;
  llmModelId?: Id;
  onModelChange?(id: string | number): void;
  enableFileUpload?: boolean;
  enableDataSelector?: boolean;
  enableKnowledgeBase?: boolean;
  workModeOptions?: readonly WorkModeGroup[];
  workModeValue?: string | readonly string[];
  onWorkModeChange?(value: string[]): void;
  /** For opened conversations whose last message names none. */
  usualWorkModes?: readonly string[];
  templates?: readonly PromptTemplate[];
  initialPrompt?: { key: string; value: string };
  placeholder?: string;
  header?: ReactNode;
  /** Stands above the scenario cards of a new conversation. */
  greeting?: ReactNode;
  composerFooter?: ReactNode;
  agentAvatar?: ReactNode;
  /** Large buttons, what else would open beside the conversation covers it, and no keyboard comes unasked. */
  isPhone?: boolean;
}

const SIDE = 'side';
const THINKING_KEY = 'ai_agent_thinking';
const NO_MODES: readonly WorkModeGroup[] = [];
const NO_CHOICE: readonly string[] = [];
const NO_TEMPLATES: readonly PromptTemplate[] = [];
const NO_PROMPT = { key: '', value: '' };
const NO_MODELS: readonly ModelNode[] = [];

/** A conversation with its composer, and what opens beside it. It needs a `ChatProvider` around it. */
export function ChatPanelInner({
  externalConversationId: target = null,
  conversationRevision,
  onConversationBegun,
  onConversationLoaded,
  agentId,
  agentName,
  digitalEmployeeId,
  scope,
  completeSend,
  workspacePath,
  models = NO_MODELS,
  onModelsRetry,
  llmModelId,
  onModelChange,
  enableFileUpload = true,
  enableDataSelector = true,
  enableKnowledgeBase = true,
  workModeOptions = NO_MODES,
  workModeValue,
  onWorkModeChange,
  usualWorkModes = NO_CHOICE,
  templates = NO_TEMPLATES,
  initialPrompt,
  placeholder,
  header,
  greeting,
  composerFooter,
  agentAvatar,
  isPhone = false,
}: ChatPanelInnerProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager, config } = useChatContext();
  const { cancelRun, isStreaming } = useChatStream();
  const conversationId = useChatValue((state) => state.conversationId);
  const panel = useRef<HTMLDivElement>(null);
  const composer = useRef<ChatPanelComposerHandle>(null);
  const focusComposer = useCallback(() => {
    if (!isPhone) composer.current?.focus();
  }, [isPhone]);
  const shown = useShownConversation({
    target,
    hostRevision: conversationRevision,
    onLoaded: onConversationLoaded,
  });
  const draft = useDraft(config.scopeKey, shown);
  const returns = useSyncExternalStore(draft.attachments.subscribe, () => draft.returns);
  const side = useSide();
  const dataTrees = useDataTrees();
  const { artifacts, byMessage } = useConversationArtifacts();
  const [isThinking, setThinking] = useState(() => storage.get(THINKING_KEY) === 'true');
  const modes = useMemo(() => [workModeValue ?? []].flat(), [workModeValue]);

  const deliver = useDelivery({
    draft,
    isPending: shown.isPending,
    workModes: { modes, workModeOptions },
    choices: { agentId: agentId ?? digitalEmployeeId, agentName, llmModelId, thinkingEnabled: isThinking, scope },
    completeSend,
    onConversationBegun,
  });
  useLostQuestion(draft);
  const choices = { llmModelId, digitalEmployeeId, scope };
  const upload = useUpload({ draft, shownId: shown.id, choices, workspacePath });

  // What the host decides may change at any time; the effects below call the latest.
  const latest = useRef({ onConversationBegun, onWorkModeChange, deliver });
  latest.current = { onConversationBegun, onWorkModeChange, deliver };

  // A file can begin a conversation, too. One that was left just now for a new one doesn't.
  useEffect(() => {
    const isOnShow = manager.getSnapshot().conversationId === conversationId;
    if (conversationId && !target && isOnShow) latest.current.onConversationBegun?.()(conversationId);
  }, [manager, conversationId, target]);

  // Before anything is painted: the choices of the last conversation are none of this one.
  useLayoutEffect(() => side.close(), [shown.readings]);
  useLayoutEffect(() => {
    if (!draft.content.workModes && !shown.readings) return; // the host knows them from before
    const lastModes = target ? getLastUserWorkModes(manager.getSnapshot().messages) : [];
    const modes = lastModes.length || !target ? lastModes : [...usualWorkModes];
    latest.current.onWorkModeChange?.(draft.content.workModes ?? modes);
  }, [shown.readings, usualWorkModes.join()]);

  useEffect(
    () => manager.setInteractionMessageSender((text) => latest.current.deliver(composer.current?.compose(text))),
    [manager],
  );

  useKeptFocus(panel, focusComposer);
  useEffect(() => {
    if (conversationRevision) focusComposer();
  }, [conversationRevision, focusComposer]);

  /** Files may be dropped anywhere; elsewhere the browser would open them in place of the page. */
  function takeDrop(event: DragEvent) {
    if (event.defaultPrevented || !event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    composer.current?.addFiles(Array.from(event.dataTransfer.files));
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only leads the keys to where they belong
    <div
      ref={panel}
      className={`chat-sdk-panel ${isPhone ? 'phone' : ''}`}
      onKeyDown={(event) => isMeantForComposer(event) && focusComposer()}
      onDragOver={(event) => event.dataTransfer.types.includes('Files') && event.preventDefault()}
      onDrop={takeDrop}
    >
      <div className={`chat-sdk-panel-main ${shown.isPending ? 'pending' : ''}`} inert={side.isMaximized}>
        {header}
        {shown.hasFailed ? (
          <Result
            className="chat-sdk-panel-failure"
            status="warning"
            title={t('aiAgent.openFailed')}
            extra={
              <Button autoFocus onClick={shown.reload}>
                {t('common:chongshi')}
              </Button>
            }
          />
        ) : (
          <>
            <Conversation
              side={side}
              artifacts={artifacts}
              artifactsByMessage={byMessage}
              agentAvatar={agentAvatar}
              onShortened={shown.reload}
              onDialogClosed={focusComposer}
              emptyView={
                <div className="chat-sdk-welcome">
                  {shown.isPending ? (
                    <Spin delay={400} />
                  ) : (
                    <>
                      {greeting}
                      <ScenarioCards
                        templates={templates}
                        onChoose={(template) => void composer.current?.applyTemplate(template)}
                      />
                    </>
                  )}
                </div>
              }
            />
            <ChatPanelComposer
              key={`${shown.number}-${returns}`}
              ref={composer}
              draft={draft}
              hasHistory={!shown.isPending}
              isPhone={isPhone}
              placeholder={placeholder ?? t(isPhone ? 'aiAgent.placeholderOnPhone' : 'aiAgent.placeholder')}
              initialPrompt={shown.id ? undefined : (initialPrompt ?? NO_PROMPT)}
              isStreaming={isStreaming}
              upload={enableFileUpload ? upload : undefined}
              enableDataSelector={enableDataSelector}
              enableKnowledgeBase={enableKnowledgeBase}
              dataTrees={dataTrees}
              templates={templates}
              workModeOptions={workModeOptions}
              workModeValue={shown.isPending ? (draft.content.workModes ?? NO_CHOICE) : modes}
              onWorkModeChange={onWorkModeChange}
              models={models}
              onModelsRetry={onModelsRetry}
              modelId={llmModelId}
              onModelChange={onModelChange}
              isThinking={isThinking}
              onThinkingChange={(next) => {
                setThinking(next);
                storage.set(THINKING_KEY, String(next));
              }}
              footer={composerFooter}
              onSend={deliver}
              onStop={() => {
                draft.stop();
                void cancelRun();
              }}
            />
          </>
        )}
      </div>
      <SideView state={side} artifacts={artifacts} isPhone={isPhone} />
      {isPhone && <SideStep side={side} />}
    </div>
  );
}

/** Whoever begins to write, or pastes something, means the composer, wherever the focus is. */
function isMeantForComposer({ key, target, currentTarget, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  // Dialogs and menus only seem to be inside.
  if (!(target instanceof Element) || !currentTarget.contains(target)) return false;
  const isWriting = target.closest('input, textarea, [contenteditable]');
  const hasCommand = ctrlKey || metaKey;
  const isMeant = hasCommand ? key.toLowerCase() === 'v' : key.length === 1 && key !== ' ';
  return isMeant && !altKey && !isWriting;
}

/** The way back leads from what covers the conversation to the conversation. */
function SideStep({ side }: { side: SideState }) {
  useWayBack(side.side !== undefined, side.close, SIDE);
  return null;
}
