import { CloseOutlined, EditOutlined } from '@ant-design/icons';
import { type CSSProperties, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SideView, useSide } from '../chat/side';
import { useDragWidth } from '../chat/useDragWidth';
import { useStreamSettings } from '../chat/useStreamSettings';
import { ChatProvider, useChatContext } from '../core/ChatProvider';
import { makeAgentChatConfig } from '../core/chatConfig';
import type { ToolRecord } from '../core/types';
import { MessageList } from '../views/MessageList';
import { PanelButton } from '../views/SidePanel';
import { AiPanelComposer, type AiPanelComposerProps } from './AiPanelComposer';
import { ConversationSync, resolveInitialConversationId } from './ConversationSync';
import type { EditorUpdate } from './editorUpdates';
import type { PanelResource } from './resources';
import { WelcomeHeader } from './WelcomeHeader';
import './panels.css';

export interface BaseAiPanelProps {
  visible: boolean;
  /** The agent's scope, such as "sql_editor". */
  scope: string;
  /** Each edited object has a conversation of its own under its key. */
  chatScopeKey?: string;
  clientName?: string;
  resources?: readonly PanelResource[];
  /** Asked at each send, in place of `resources`. */
  getResources?(): readonly PanelResource[];
  scopeContext?: unknown;
  /** The language of the editor: "sql", "python" or "json". */
  codeLanguage?: string;
  /** The edited record; it may name the conversation to begin with. */
  editData?: { ai_conversation_id?: unknown } | null;
  /** Given, also empty, it decides the conversation to begin with. */
  initialConversationId?: string | number | null;
  onConversationIdChange?(conversationId: string): void;
  onStreamingChange?(isStreaming: boolean): void;
  /** Gets the last code block of an answer, unless there is an `onEditorUpdate`. */
  onCodeGenerated?(code: string): void;
  onEditorUpdate?(update: EditorUpdate): void;
  /** Gets each tool that has finished in a run. */
  onToolResult?(tool: ToolRecord): void;
  /** Hands each result over as soon as its tool has finished; else all come at the end of the run. */
  liveResults?: boolean;
  /** What stands in the editor; sent with each message. */
  getCurrentCode?(): string | undefined;
  title?: string;
  placeholder?: string;
  /** Offers the upload of a data dictionary. */
  showUploadDict?: boolean;
  fileAccept?: string;
  /** What a message of files alone says. */
  fileOnlyMessage?: string;
  /** What the conversation is about. */
  contextBadge?: string;
  style?: CSSProperties;
  defaultWidth?: number;
  minResizeWidth?: number;
  resizable?: boolean;
  onClose?(): void;
}

/** An assistant beside an editor. */
export function BaseAiPanel(props: BaseAiPanelProps) {
  const { visible, scope, chatScopeKey = `ai-panel:${scope}`, style } = props;
  const { t } = useTranslation('pages/dataApplication');
  const { token, settings } = useStreamSettings();
  const config = useMemo(
    () => makeAgentChatConfig({ ...settings, scopeKey: chatScopeKey, className: 'ai-agent-chat-sdk' }),
    [settings, chatScopeKey, token],
  );
  const { width, handle } = useDragWidth({
    start: props.defaultWidth ?? 420,
    least: props.minResizeWidth ?? 360,
    label: t('aiAgent.sideWidth'),
  });
  // A run goes on while the panel is hidden, and its results still reach the editor.
  const [wasShown, setShown] = useState(visible);
  if (visible && !wasShown) setShown(true);
  const [isLoading, setLoading] = useState(false);
  if (!wasShown) return null;
  return (
    <aside className="chat-sdk-assistant" hidden={!visible} style={{ width, ...style }} aria-label={props.title}>
      {props.resizable !== false && <div {...handle} className="chat-sdk-side-handle" />}
      <ChatProvider key={chatScopeKey} config={config}>
        <ConversationSync
          initialConversationId={resolveInitialConversationId(props.initialConversationId, props.editData)}
          onConversationIdChange={props.onConversationIdChange}
          onLoadingChange={setLoading}
        />
        <PanelBody {...props} isReady={!isLoading} />
      </ChatProvider>
    </aside>
  );
}

function PanelBody(props: AiPanelComposerProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { manager } = useChatContext();
  const side = useSide();
  return (
    <div className="chat-sdk-assistant-body">
      <header>
        <h2>{props.title ?? t('aiAgent.assistant')}</h2>
        {props.contextBadge && <span className="chat-sdk-badge">{props.contextBadge}</span>}
        <span className="chat-sdk-composer-space" />
        <PanelButton
          label={t('aiAgent.newConversation')}
          icon={<EditOutlined />}
          onClick={() => manager.clearMessages()}
        />
        {props.onClose && <PanelButton label={t('common:guanbi')} icon={<CloseOutlined />} onClick={props.onClose} />}
      </header>
      <MessageList
        containerVisible={props.visible}
        emptyView={<WelcomeHeader />}
        activeTool={side.side?.kind === 'tool' ? side.side.tool : null}
        onExpandTool={(tool) => side.open({ kind: 'tool', tool })}
        onPreviewFile={(file) => side.open({ kind: 'file', file })}
      />
      <AiPanelComposer {...props} />
      <SideView state={side} />
    </div>
  );
}
