/**
 * The states of a conversation: `?state=answer&theme=dark&lang=en`, with `&width=600` for a narrow one and `&side=pdf` for
 * something beside it.
 */
import '../../../renderer/index.css';
import './agent.css';
import { Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import { createDesktopBridge } from '../../../bridge/desktopBridge';
import { ChatProvider } from '../../../renderer/agent/core/ChatProvider';
import { getChatStreamManager } from '../../../renderer/agent/core/managers';
import type { ChatConfig } from '../../../renderer/agent/core/types';
import { FilePreviewPanel } from '../../../renderer/agent/views/files/FilePreviewPanel';
import { MessageList } from '../../../renderer/agent/views/MessageList';
import { ToolDetailPanel } from '../../../renderer/agent/views/tool/ToolDetailPanel';
import { ThemeProvider } from '../../../renderer/shell/core/theme';
import { i18n, translationsReady } from '../../../renderer/shell/core/translations';
import { files, tools } from './files';
import { samples } from './states';

const query = new URLSearchParams(location.search);
/**
 * Without a state the page shows `answer`; an unknown state gives an empty conversation. The
 * defaults let a sample leave out what it does not need.
 */
const { messages, approvals = [], interactions = [] } = samples[query.get('state') ?? 'answer'] ?? { messages: [] };

// What waits on the device comes from the host.
const pending = [
  {
    invocation_id: 'i-1',
    conversation_id: 'sample',
    run_id: 'r-1',
    tool_name: 'Write',
    arguments: { path: '汇总.csv', content: '月份,金额\n1月,120' },
    expires_at: new Date(Date.now() + 300_000).toISOString(),
    version: 1,
    status: 'pending',
  },
];
// Takes the place of the real host and has to be set before anything is rendered. Subscribing
// gives back a function that does nothing, so cleaning up still works.
window.DesktopBridge = createDesktopBridge(
  {
    // Just the channel for pending confirmations gets a result, and then only when the sample has
    // approvals of its own; any other call gets null.
    invoke: async (channel) => (channel.endsWith('PendingLocalToolConfirmations') && approvals.length ? pending : null),
    on: () => () => {},
  },
  { kind: 'main', frameless: true },
);

/**
 * A URL that holds its own JSON answer, so the chat can fetch it as usual without a server.
 */
const answer = (value: unknown) => `data:application/json,${encodeURIComponent(JSON.stringify(value))}`;
const config: ChatConfig = {
  scopeKey: 'gallery',
  pendingApprovalsUrl: () => answer(approvals),
  pendingInteractionsUrl: () => answer(interactions),
};

// Stored as the text "true" or "false" before ThemeProvider is rendered.
localStorage.setItem('theme_dark', String(query.get('theme') === 'dark'));
// The awaits hold back the rendering below until the language is set, so no text appears in
// another one first.
await translationsReady;
await i18n.changeLanguage(query.get('lang') ?? 'zh');

/**
 * The provider below gets the same config, and with it the same scopeKey, so the conversation is
 * filled in before the first render.
 */
const manager = getChatStreamManager(config.scopeKey!);
manager.configure(config);
/**
 * A finished conversation is loaded in one go, like history. One with a streaming message starts
 * empty and gets its messages appended in order, as they would arrive live.
 */
const isLive = messages.some((message) => message.is_streaming);
manager.loadConversation('sample', isLive ? [] : messages);
if (isLive) for (const message of messages) manager.appendMessage(message);

const nothing = () => {};
/**
 * Without `side` the lookup uses an empty name, which neither record has, so no panel is shown.
 */
const file = files[query.get('side') ?? ''];
const tool = tools[query.get('side') ?? ''];
const side = file ? (
  <FilePreviewPanel file={file} onClose={nothing} onToggleMaximize={nothing} />
) : (
  tool && <ToolDetailPanel tool={tool} onClose={nothing} onToggleMaximize={nothing} />
);

// A missing width becomes 0 and a word becomes NaN; both turn into undefined, which leaves the
// width to the stylesheet.
createRoot(document.getElementById('root')!).render(
  <ThemeProvider>
    <Suspense>
      <ChatProvider config={config}>
        <main style={{ width: Number(query.get('width')) || undefined }}>
          <MessageList
            onExpandTool={nothing}
            onPreviewFile={nothing}
            onExpandArtifact={nothing}
            onPreviewDocument={nothing}
            onEditHistory={nothing}
          />
          {side && <aside>{side}</aside>}
        </main>
      </ChatProvider>
    </Suspense>
  </ThemeProvider>,
);
