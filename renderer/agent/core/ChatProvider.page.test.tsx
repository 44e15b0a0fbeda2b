/*
 * Renders the provider into a real page element and checks what its views show. Messages are put
 * straight into the manager of a scope key, without a server, and the views must follow. Managers
 * are found by key and live outside the React root, so the tests that add messages use scope keys
 * of their own.
 */
import { act, type ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ChatProvider, useChatMessages, useChatStream } from './ChatProvider';
import { getChatStreamManager } from './managers';
import type { ChatConfig } from './types';

let root: Root;
let box: HTMLElement;
beforeEach(() => {
  // React wants this flag set where `act` is used, and warns without it.
  (globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;
  box = document.body.appendChild(document.createElement('div'));
  root = createRoot(box);
});
afterEach(() => {
  act(() => root.unmount());
  box.remove();
});

const show = (view: ReactNode) => act(() => root.render(view));

/**
 * Kept outside the component, so that it counts renders without causing any.
 */
const renders = { composer: 0 };
function Composer() {
  renders.composer += 1;
  const { isStreaming } = useChatStream();
  return <i>{isStreaming ? 'streaming' : 'idle'}</i>;
}

function Conversation() {
  const { messages } = useChatMessages();
  return <p>{messages.map((message) => message.content).join()}</p>;
}

const surface = (config: ChatConfig, views = <Conversation />) => <ChatProvider config={config}>{views}</ChatProvider>;
const paragraphs = () => [...box.querySelectorAll('p')].map((element) => element.textContent);

test('surfaces with one scope key show one conversation', () => {
  show(
    [surface({ scopeKey: 'a' }), surface({ scopeKey: 'a' }), surface({ scopeKey: 'b' })].map((view, key) => (
      <div key={String(key)}>{view}</div>
    )),
  );
  // One append reaches both surfaces of 'a', while 'b' keeps an empty paragraph.
  act(() => getChatStreamManager('a').appendMessage({ id: '1', role: 'user', content: '你好' }));
  expect(paragraphs()).toEqual(['你好', '你好', '']);
});

test('the theme becomes variables of the chat root', () => {
  show(surface({ className: 'ai-agent-chat-sdk', theme: { primary: 'red', '--x': '1px' } }));
  const element = box.querySelector<HTMLElement>('.chat-sdk-root.ai-agent-chat-sdk');
  expect(element?.style.getPropertyValue('--chat-primary')).toBe('red');
  expect(element?.style.getPropertyValue('--x')).toBe('1px');
  // The same element is rendered again, so this also shows that variables of an earlier theme are
  // taken away.
  show(surface({ theme: {} }));
  expect(box.querySelector<HTMLElement>('.chat-sdk-root')?.style).toHaveLength(0);
});

test('a composer doesn’t render again while the conversation grows', () => {
  const config = { scopeKey: 'composer' };
  show(surface(config, <Composer />));
  // Counted after the first render. The twenty messages change the snapshot but not `isStreaming`,
  // the one value the composer reads.
  const before = renders.composer;
  for (let index = 0; index < 20; index += 1) {
    act(() => getChatStreamManager('composer').appendMessage({ id: `${index}`, role: 'agent', content: '字' }));
  }
  expect(renders.composer).toBe(before);
});
