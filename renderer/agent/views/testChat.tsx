/** For page tests: a conversation as the agent pages show it. */
import { type ReactNode, Suspense } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, vi } from 'vitest';
import { ThemeProvider } from '../../shell/core/theme';
import { i18n, translationsReady } from '../../shell/core/translations';
import { ChatProvider } from '../core/ChatProvider';
import type { ChatStreamManager } from '../core/ChatStreamManager';
import { getChatStreamManager } from '../core/managers';
import type { ChatConfig, ChatStreamEvent, Message } from '../core/types';
import '../../index.css';

let root: Root | undefined;
/**
 * Counted up so that a chat gets a scope key of its own and does not ask for the manager of an
 * earlier test, unless `config` brings a key.
 */
let scopes = 0;

beforeEach(async () => {
  await translationsReady;
  await i18n.changeLanguage('zh');
});
afterEach(() => {
  // The view goes first, so that what it does while unmounting still meets the mocks.
  closeView();
  vi.restoreAllMocks();
});

function closeView(): void {
  root?.unmount();
  root = undefined;
  // Unmounting leaves the box in the page; this removes it, along with anything that was added to
  // the body beside it.
  document.body.replaceChildren();
}

/** Shows a view in a window-high box, in place of the one before. */
export function showView(view: ReactNode): void {
  closeView();
  const box = document.body.appendChild(document.createElement('div'));
  box.style.height = '600px';
  root = createRoot(box);
  // React draws later, not within this call, so a test has to wait for what it looks for.
  root.render(
    <ThemeProvider>
      <Suspense>{view}</Suspense>
    </ThemeProvider>,
  );
}

/** What waits comes with the conversation, as from the server. */
interface ChatOptions {
  config?: ChatConfig;
  approvals?: unknown[];
  interactions?: unknown[];
}

/**
 * A data URL lets the real `fetch` deliver JSON without a server. The encoding keeps characters
 * such as "#" from cutting the address short.
 */
const answer = (value: unknown) => `data:application/json,${encodeURIComponent(JSON.stringify(value))}`;

export function showChat(
  view: ReactNode,
  messages: readonly Partial<Message>[] = [],
  { config, approvals = [], interactions = [] }: ChatOptions = {},
): ChatStreamManager {
  scopes += 1;
  // `config` is spread last, so a test can replace the key and both addresses. The same object
  // goes to the manager and to the provider, which keeps them on one scope.
  const complete: ChatConfig = {
    scopeKey: `test-${scopes}`,
    pendingApprovalsUrl: () => answer(approvals),
    pendingInteractionsUrl: () => answer(interactions),
    ...config,
  };
  const manager = getChatStreamManager(complete.scopeKey!);
  manager.configure(complete);
  manager.loadConversation('c-1', messages);
  showView(<ChatProvider config={complete}>{view}</ChatProvider>);
  return manager;
}

/** Sends a message; the function returned lets an event of the answer arrive. */
export function startAnswer(manager: ChatStreamManager, message = '问题'): (event: ChatStreamEvent) => void {
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
  const writer = writable.getWriter();
  // Kept before the spy takes its place: requests other than the stream, such as those to data
  // URLs, still go through it.
  const load = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation((target, options) =>
    String(target).endsWith('/stream') ? Promise.resolve(new Response(readable)) : load(target, options),
  );
  manager.appendMessage({ id: crypto.randomUUID(), role: 'user', content: message });
  // Not awaited, because the events arrive only later, through the function returned here.
  void manager.connect({ message }, { sseUrl: '/stream' });
  const encoder = new TextEncoder();
  // The blank line ends one server-sent event; without it the reader would keep waiting for more.
  // Nothing here closes the stream.
  return (event) => void writer.write(encoder.encode(`data: ${JSON.stringify(event)}\n\n`));
}
