import { FAILURE } from '../../core/ownTexts';
import { getMessageAnswerText } from '../../core/timelineDisplay';
import { _friendlyErrorMessage } from '../../core/transport';
import type { Message } from '../../core/types';

/** A failed message may hold what was written before the failure: that stays the answer, and the notice stands beside it. */
export function answerOf(message: Message): { answer: string; error: string } {
  const answer = getMessageAnswerText(message);
  if (message.content_type !== 'error') return { answer, error: '' };
  const raw = message.metadata?.error_message;
  const hasText = message.timeline?.some((node) => node.kind === 'text' && node.content);
  const isNotice = message.content.startsWith(FAILURE) || (raw && message.content.includes(raw));
  if (!raw || !hasText || isNotice) return { answer: '', error: message.content };
  return { answer, error: _friendlyErrorMessage(raw) };
}
