import type { ConversationDetail } from '../../services/agent/conversations';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureStatus } from '../../shell/core/failures';
import type { AskedQuestion } from '../composer/drafts';
import type { Message } from '../core/types';

/** Two clocks may differ by so much. */
const CLOCK_DIFFERENCE_MS = 5 * 60_000;
const NEWEST = 5;

/** How often the server has got these words, as far as the conversation tells. */
export function timesAsked(messages: readonly Partial<Message>[] = [], text: string): number {
  const isLost = (answer?: Partial<Message>) => answer?.content_type === 'error' && !answer.step_id;
  return messages.filter(
    ({ role, content }, index) => role === 'user' && content?.trim() === text && !isLost(messages[index + 1]),
  ).length;
}

/**
 * The conversation in which the server has a question whose answer got lost: it may have taken the question before the
 * connection ended. Undefined when it never came there.
 */
export async function findAsked(
  { text, before, at }: AskedQuestion,
  conversationId: string | null | undefined,
): Promise<ConversationDetail<Message> | undefined> {
  const read = async (id: string | number) => {
    const stored = await quietAgentApi.getConversation<Message>(id);
    return timesAsked(stored.messages, text) > before ? stored : undefined;
  };
  if (conversationId) return read(conversationId);
  const answer = await quietAgentApi.getConversations({ count: NEWEST });
  const list = Array.isArray(answer) ? answer : (answer.results ?? []);
  const earliest = Date.parse(at) - CLOCK_DIFFERENCE_MS;
  for (const { id, create_time } of list) {
    if (begunHere.has(String(id)) || !(Date.parse(create_time ?? '') >= earliest)) continue;
    const found = await read(id);
    if (found) return found;
  }
  return undefined;
}

/**
 * Whether the server has a question that is about to be asked again. While it can't be reached, nobody knows, and nothing
 * goes out; a server that answers without telling gets the question.
 */
export const isTaken = (asked: AskedQuestion, conversationId: string | null | undefined): Promise<boolean> =>
  findAsked(asked, conversationId).then(Boolean, (failure) => {
    if (failureStatus(failure) === undefined) throw failure;
    return false;
  });

/** Conversations of which this page knows what began them: one that began with the same words is no lost one. */
const begunHere = new Set<string>();
export const noteBegun = (conversationId: string): void => void begunHere.add(conversationId);
