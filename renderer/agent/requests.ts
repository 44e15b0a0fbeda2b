/**
 * What the rest of the client may ask of the agent page:
 *
 *   navigate(conversationPath('c-7'))                                          // opens a conversation
 *   navigate('/workspace/agent', { state: { newConversation: Date.now() } })   // begins one, at each new value
 */
import { useEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { desktopBridge } from '../shell/core/bridge';

export const conversationPath = (id: string): string => `/workspace/agent?${new URLSearchParams({ conversation: id })}`;

// A click on the desktop notice of a waiting operation leads to its conversation, whatever page is on show.
const bridge = desktopBridge();
if (bridge?.window.kind === 'main') {
  bridge.agent.onOpenConversation(({ conversation_id }) => {
    location.hash = conversationPath(conversation_id);
  });
}

interface Requests {
  isOn: boolean;
  open(conversationId: string): void;
  start(): void;
}

/** Does what the page was asked for, once. */
export function useRequests({ isOn, open, start }: Requests): void {
  const { pathname, search, state } = useLocation();
  const navigate = useNavigate();
  const opened = new URLSearchParams(search).get('conversation');
  const begun = (state as { newConversation?: number } | null)?.newConversation;
  const latest = useRef({ open, start, navigate });
  latest.current = { open, start, navigate };

  useEffect(() => {
    if (!isOn || (!opened && !begun)) return;
    if (opened) latest.current.open(opened);
    else latest.current.start();
    void latest.current.navigate(pathname, { replace: true, state: null });
  }, [isOn, opened, begun, pathname]);
}
