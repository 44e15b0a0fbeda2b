/*
 * Checks which message carries the stop notice when a run is cancelled, with and without an answer
 * begun.
 */
import { expect, test } from 'vitest';
import { cancelMessages } from './stopping';
import type { Message } from './types';

test('a stopped run says so on its answer, not in the folded work of a sub-agent', () => {
  const messages: Message[] = [
    { id: 'u', role: 'user', content: '问' },
    { id: 'a', role: 'agent', content: '先查', is_streaming: true },
    { id: 'b', role: 'agent', content: '', is_loading: true, parent_step_id: 'a' },
  ];
  expect(cancelMessages(messages, '停')).toMatchObject([
    { id: 'u' },
    { role: 'assistant', is_streaming: false, metadata: { interrupted: true, cancel_reason: '停' } },
    { role: 'agent', is_loading: false },
  ]);
  // With only the user's message there is no answer to mark, so an empty one is appended for the
  // notice.
  expect(cancelMessages(messages.slice(0, 1), '停')[1]).toMatchObject({ content: '', metadata: { interrupted: true } });
});
