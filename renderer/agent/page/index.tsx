import { Button, Input } from 'antd';
import { type KeyboardEvent, type ReactNode, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSearchParams } from 'react-router';
import { agentApi } from '../../services/agent';
import { ChatProvider, useChatMessages, useChatStream } from '../core/ChatProvider';
import { makeAgentChatConfig } from '../core/chatConfig';
import { attachToolsFromActivities } from '../core/toolActivities';
import type { Message, ToolRecord } from '../core/types';
import { FilePreviewPanel } from '../views/files/FilePreviewPanel';
import { MessageList } from '../views/MessageList';
import { ToolDetailPanel } from '../views/tool/ToolDetailPanel';
import './agentPage.css';

/** Conversations with the platform's agents. */
export default function AgentPage() {
  const config = useMemo(() => makeAgentChatConfig({ scopeKey: 'ai-agent:_default' }), []);
  return (
    <ChatProvider config={config}>
      <Conversation />
    </ChatProvider>
  );
}

function Conversation() {
  const [query] = useSearchParams();
  const opened = query.get('conversation');
  const { loadConversation, conversationId } = useChatMessages();
  const [tool, setTool] = useState<ToolRecord>();
  const [side, setSide] = useState<ReactNode>();

  useEffect(() => {
    if (!opened) return;
    agentApi.getConversation<Message>(opened).then(
      ({ messages }) => loadConversation(opened, attachToolsFromActivities(messages)),
      () => {}, // the shared client has shown the failure
    );
  }, [opened, loadConversation]);

  const close = () => {
    setSide(undefined);
    setTool(undefined);
  };
  return (
    <main className="chat-sdk-page">
      <div>
        <MessageList
          activeTool={tool}
          onExpandTool={(chosen) => {
            setTool(chosen);
            setSide(<ToolDetailPanel tool={chosen} onClose={close} />);
          }}
          onPreviewFile={(file) => {
            setTool(undefined);
            setSide(<FilePreviewPanel file={file} onClose={close} />);
          }}
        />
        <Composer conversationId={conversationId} />
      </div>
      {side && <aside>{side}</aside>}
    </main>
  );
}

function Composer({ conversationId }: { conversationId: string | null }) {
  const { t } = useTranslation('components/agentChat');
  const { connect, cancelRun, isStreaming } = useChatStream();
  const { appendMessage } = useChatMessages();
  const [text, setText] = useState('');

  function send() {
    const message = text.trim();
    if (!message || isStreaming) return;
    setText('');
    appendMessage({ id: `temp-${Date.now()}`, role: 'user', content: message, created_at: new Date().toISOString() });
    void connect({ message, conversationId });
  }
  const sendByEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    send();
  };
  return (
    <div className="chat-sdk-composer">
      <Input.TextArea
        autoFocus
        value={text}
        autoSize={{ minRows: 1, maxRows: 8 }}
        placeholder={t('shuruxiaoxi')}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={sendByEnter}
      />
      {isStreaming ? (
        <Button onClick={() => void cancelRun()}>{t('tingzhi')}</Button>
      ) : (
        <Button type="primary" onClick={send}>
          {t('fasong')}
        </Button>
      )}
    </div>
  );
}
