/** What the messages of a run become when it begins and when it is stopped on this side. */
import { OWN_TEXTS } from './ownTexts';
import { freeId, isMessageActive, isOwnAnswer, withoutNotices } from './reducer';
import { cancelTimeline } from './timeline';
import { finalizeToolForCancel, isToolRunning } from './toolRecords';
import type { ChatConfig, ChatState, Message } from './types';

/** Shown from the click until the first word or the first announced agent. */
export function thinkingNotice(messages: readonly Message[], { locale }: ChatConfig): Message {
  return {
    id: freeId(messages, 'thinking', Date.now()).id,
    role: 'agent',
    content: '',
    content_type: 'text',
    is_thinking_notice: true,
    is_loading: true,
    status_text: locale?.running || OWN_TEXTS.thinking,
    created_at: new Date().toISOString(),
  };
}

/** An agent is still at work. */
export function isUnfinished({ messages }: ChatState): boolean {
  return messages.some((message) => isMessageActive(message) || message.tools?.some(isToolRunning));
}

const STOPPED = { is_loading: false, is_streaming: false, is_reasoning: false } as const;

function stopMessage(message: Message): Message {
  return {
    ...message,
    ...STOPPED,
    tools: message.tools?.some(isToolRunning) ? message.tools.map(finalizeToolForCancel) : message.tools,
    timeline: message.timeline?.length ? cancelTimeline(message.timeline) : message.timeline,
  };
}

export function stopMessages(running: readonly Message[]): Message[] {
  return withoutNotices(running).map((message) => (isMessageActive(message) ? stopMessage(message) : message));
}

/** The conversation goes away: what its tools did is of no interest any more. */
export function abortMessages(running: readonly Message[]): Message[] {
  return withoutNotices(running).map((message) => {
    if (!isMessageActive(message)) return message;
    const tools = message.tools?.map((tool) =>
      tool.status === 'running' ? { ...tool, status: 'cancelled' as const } : tool,
    );
    return { ...message, ...STOPPED, tools };
  });
}

/** The messages of a run that the user stopped, with the notice of it on the last answer. */
export function cancelMessages(running: readonly Message[], reason: string): Message[] {
  const messages = withoutNotices(running).map((message) => {
    if (isMessageActive(message)) return { ...stopMessage(message), status_text: reason };
    return message.tools?.some(isToolRunning) ? stopMessage(message) : message;
  });
  const index = messages.findLastIndex((message) => message.role === 'user' || isOwnAnswer(message));
  const answer = messages[index];
  const notice = { interrupted: true, cancel_reason: reason };
  if (answer?.role === 'agent') {
    messages[index] = {
      ...answer,
      role: 'assistant',
      content_type: answer.content_type || 'text',
      metadata: { ...answer.metadata, ...notice },
    };
    return messages;
  }
  const { id } = freeId(messages, 'cancel', Date.now());
  const created_at = new Date().toISOString();
  return [...messages, { id, role: 'assistant', content: '', content_type: 'text', created_at, metadata: notice }];
}
