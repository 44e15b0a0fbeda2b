/*
 * Runs a chat that is authorised by an access token alone. `EmbedChat` builds the chat
 * configuration from the token and origin, and `EmbedConversation` inside its provider loads the
 * history, sends messages and shows built pages at the side. The history fills the manager with
 * messages and the local state with artifacts. It is read again when an opened artifact has no
 * content yet. Sending stays closed until the first read has ended.
 */
import { FundProjectionScreenOutlined } from '@ant-design/icons';
import { Alert, Spin } from 'antd';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi, type DigitalEmployeeInfo } from '../../services/agent';
import type { DigitalEmployee } from '../../services/agent/people';
import { isOnPhone } from '../../shell/core/mobileRuntime';
import { DigitalEmployeeAvatar, getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { ScenarioCards } from '../chat/ScenarioCards';
import { isRefused } from '../chat/sendMessage';
import { findArtifactToOpen, SideView, useSide } from '../chat/side';
import { prepareStoredMessages } from '../chat/storedTools';
import { ChatInputComposer } from '../composer/ChatInputComposer';
import { ToolButton } from '../composer/parts';
import type { TokenEditorHandle } from '../composer/TokenEditor';
import { attachHtmlBiArtifactsToMessages, mergeConversationHtmlBiArtifacts } from '../core/artifacts';
import { ChatProvider, useChatContext, useChatStream } from '../core/ChatProvider';
import { makeAgentChatConfig } from '../core/chatConfig';
import { normalizeLoadedMessages } from '../core/storedMessages';
import { EMPTY_METADATA } from '../core/toolActivities';
import type { HtmlBiArtifact, Message } from '../core/types';
import { MessageList } from '../views/MessageList';
import '../chat/chatPanel.css';
import './panels.css';

interface EmbedChatProps {
  accessToken: string;
  /** Of the page that embeds the chat. */
  origin?: string;
  employee?: DigitalEmployeeInfo | null;
}

/**
 * All fields are optional, because an unreadable body is replaced by an empty object.
 */
interface EmbedHistory {
  conversation_id?: string;
  messages?: Partial<Message>[];
  html_bi_artifacts?: unknown[];
  output_mode?: string;
  error?: string;
}

/** The chat with a digital employee for whoever holds an access token. */
export function EmbedChat(props: EmbedChatProps) {
  const { accessToken, origin } = props;
  // Memoized, so that the provider gets a new configuration only when the token or origin changes.
  const config = useMemo(() => {
    const headers = { Authorization: `Bearer ${accessToken}` };
    return makeAgentChatConfig({
      sseUrl: agentApi.getAgentUrl('/embed/chat/stream/'),
      sseHeaders: headers,
      serverAuthHeaders: headers,
      scopeKey: `embed:${accessToken}`,
      className: 'ai-agent-chat-sdk',
      // With no origin the spread adds nothing, and the body goes out without that key.
      prepareRequestBody: (body) => ({ ...body, ...(origin && { origin }) }),
      // The history brings all that there is.
      pendingApprovalsUrl: () => '',
      pendingInteractionsUrl: () => '',
    });
  }, [accessToken, origin]);
  return (
    <ChatProvider config={config}>
      <EmbedConversation {...props} />
    </ChatProvider>
  );
}

function EmbedConversation({ accessToken, origin, employee }: EmbedChatProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const { connect, cancelRun, isStreaming } = useChatStream();
  const [outputMode, setOutputMode] = useState<'full' | 'answer_only'>('full');
  const [isLoading, setLoading] = useState(true);
  const [failure, setFailure] = useState('');
  const [artifacts, setArtifacts] = useState<HtmlBiArtifact[]>([]);
  const [activeArtifactId, setActiveArtifactId] = useState<string>();
  const side = useSide();
  // Numbers the user's messages, giving ids such as "embed-user-1" and "embed-user-2" that differ
  // within this mount.
  const messageCount = useRef(0);
  const editor = useRef<TokenEditorHandle>(null);

  // Used for the first load, with a signal that ends it on leaving, and by `openArtifact` without
  // one. It throws with the server's own error text where there is one.
  const readHistory = useCallback(
    async (signal?: AbortSignal): Promise<EmbedHistory> => {
      const query = origin ? `?origin=${encodeURIComponent(origin)}` : '';
      const headers = { Authorization: `Bearer ${accessToken}` };
      const response = await fetch(agentApi.getAgentUrl('/embed/history/') + query, { headers, signal });
      // A body that is not JSON becomes an empty history. After a failed status the user then sees
      // the general message instead of a parse error.
      const history: EmbedHistory = await response.json().catch(() => ({}));
      if (!response.ok) throw new Error(history.error || t('aiAgent.requestFailed'));
      return history;
    },
    [accessToken, origin, t],
  );

  useEffect(() => {
    const left = new AbortController();
    const load = async () => {
      const history = await readHistory(left.signal);
      // An abort while the body is being read is swallowed by the `catch` in `readHistory` and
      // looks like an empty history. This check keeps that from reaching the chat.
      left.signal.throwIfAborted();
      // Anything but "answer_only", also a missing value, shows the full output.
      setOutputMode(history.output_mode === 'answer_only' ? 'answer_only' : 'full');
      // Discarded pages stay in this list, so that messages can still be linked to them. The next
      // merge, without `includeDiscarded`, picks the page to mark in the menu, which is the last
      // one, or none for an empty list.
      const known = mergeConversationHtmlBiArtifacts([], history.html_bi_artifacts, { includeDiscarded: true });
      setArtifacts(known);
      setActiveArtifactId(mergeConversationHtmlBiArtifacts(known, []).at(-1)?.id);
      // The tool catalogue is for logged-in users.
      const messages = normalizeLoadedMessages(prepareStoredMessages(history.messages, EMPTY_METADATA));
      manager.loadConversation(history.conversation_id ?? '', attachHtmlBiArtifactsToMessages(messages, known));
    };
    load()
      .catch((error: unknown) => {
        // After an abort neither the failure nor the loading state is touched, since a newer run
        // of the effect may own them by then.
        if (left.signal.aborted) return;
        setFailure((error instanceof Error && error.message) || t('aiAgent.requestFailed'));
      })
      .finally(() => {
        if (!left.signal.aborted) setLoading(false);
      });
    return () => left.abort();
  }, [readHistory, manager, t]);

  // Refuses blank text, a message during a run, and one sent before the history is in, as
  // `loadConversation` would then replace the list that holds it.
  function send(text: string): boolean {
    const message = text.trim();
    if (!message || isLoading || manager.getSnapshot().isStreaming) return false;
    messageCount.current += 1;
    const sent: Message = {
      id: `embed-user-${messageCount.current}`,
      role: 'user',
      content: message,
      content_type: 'text',
    };
    manager.appendMessage(sent);
    // If the message was refused, its text goes back into the editor, unless the user has typed
    // something new there in the meantime.
    void connect({ message, agentName: employee?.name ?? '' }).then(() => {
      if (isRefused(manager, sent) && !editor.current?.getText().trim()) editor.current?.insertText(message);
    });
    return true;
  }

  // Called with a message from a card in the chat and without one from the header menu. Only a
  // card closes its page on a second click; choosing the open page in the menu leaves it open.
  function openArtifact(artifact: HtmlBiArtifact | undefined, message?: Message) {
    const found = findArtifactToOpen({ message, artifact }, manager.getSnapshot().messages, artifacts);
    if (!found) return;
    setActiveArtifactId(found.id);
    // A second click on a card closes its page.
    if (message && side.side?.kind === 'html_bi' && side.side.artifact.id === found.id) return side.close();
    side.open({ kind: 'html_bi', message, artifact: found });
    // An answer only names the pages that it has built.
    if (found.document || found.html_template) return;
    // The whole history is fetched, but only its artifacts are used, so the running chat is left
    // alone. The updater form merges them into the list as it stands when the answer arrives.
    void readHistory().then(
      ({ html_bi_artifacts }) =>
        setArtifacts((last) => mergeConversationHtmlBiArtifacts(last, html_bi_artifacts, { includeDiscarded: true })),
      () => {}, // it opens again with the next press
    );
  }
  // What the header menu offers and counts, with discarded pages left out. The menu turns the
  // order round, so the last of the list comes first.
  const available = mergeConversationHtmlBiArtifacts(artifacts, []);

  return (
    <div className="chat-sdk-embed">
      <div className="chat-sdk-panel-main">
        <header>
          <DigitalEmployeeAvatar employee={employee} size="small" />
          <h1>{getDigitalEmployeeDisplayName(employee) || t('aiAgent.assistant')}</h1>
          {available.length > 0 && (
            <ChoiceMenu
              menu={{
                selectedKeys: activeArtifactId ? [activeArtifactId] : [],
                items: available.map(({ id, name }) => ({ key: id, label: name || id })).toReversed(),
                onClick: ({ key }) => openArtifact(available.find(({ id }) => id === key)),
              }}
            >
              <ToolButton
                label={t('aiAgent.builtPages')}
                icon={<FundProjectionScreenOutlined />}
                text={available.length}
              />
            </ChoiceMenu>
          )}
        </header>
        {failure && <Alert banner type="error" title={failure} role="alert" />}
        {isLoading ? (
          <Spin className="chat-sdk-right-loading" />
        ) : (
          <MessageList
            outputMode={outputMode}
            hidesTokenUsage
            agentAvatar={employee && <DigitalEmployeeAvatar employee={employee} size="small" />}
            emptyView={<Welcome employee={employee} onChoose={(question) => editor.current?.insertText(question)} />}
            activeArtifactId={side.side?.kind === 'html_bi' ? side.side.artifact.id : null}
            onExpandArtifact={(message, artifact) => openArtifact(artifact, message)}
            onPreviewFile={(file) => side.open({ kind: 'file', file })}
          />
        )}
        <ChatInputComposer
          ref={editor}
          isPhone={isOnPhone()}
          hasVoice={false}
          placeholder={t(isOnPhone() ? 'aiAgent.placeholderOnPhone' : 'aiAgent.placeholder')}
          isStreaming={isStreaming}
          onSend={send}
          onStop={() => void cancelRun()}
        />
      </div>
      <SideView state={side} artifacts={artifacts} />
    </div>
  );
}

interface WelcomeProps {
  employee: EmbedChatProps['employee'];
  /** A question that the employee has proposed. */
  onChoose(question: string): void;
}

function Welcome({ employee, onChoose }: WelcomeProps) {
  const { t } = useTranslation('pages/dataApplication');
  const name = getDigitalEmployeeDisplayName(employee);
  // The given type does not declare these two fields, hence the cast; both may be missing, as may
  // the employee.
  const { welcome_text, suggested_questions } = (employee ?? {}) as Partial<DigitalEmployee>;
  // The greeting is the employee's own text, else one with the name, else a general one. A chosen
  // question goes into the editor and is not sent by itself.
  return (
    <div className="chat-sdk-welcome">
      <div className="chat-sdk-panel-welcome">
        <DigitalEmployeeAvatar employee={employee} />
        <p>{welcome_text || (name ? t('aiAgent.greetingBy', { name }) : t('aiAgent.greeting'))}</p>
      </div>
      <ScenarioCards
        templates={(suggested_questions ?? []).map((title) => ({ id: title, title }))}
        onChoose={({ title }) => onChoose(title)}
      />
    </div>
  );
}
