import { figure } from '../../../e2e/kit/bench';
import { EMPTY_CHAT_STATE, sseEventReducer } from './reducer';
import type { ChatState, Message } from './types';

const PIECES = 200_000;

figure('pieces folded into a conversation of 200 messages', {
  measure: () => {
    const messages = Array.from({ length: 200 }, (_, index): Message => {
      const role = index % 2 ? 'agent' : 'user';
      return { id: `m-${index}`, role, content: '一段不长的文字', timeline: [], tools: [] };
    });
    let state: ChatState = { ...EMPTY_CHAT_STATE, messages, isStreaming: true };
    const start = performance.now();
    for (let index = 0; index < PIECES; index += 1) {
      const kind = index % 500 < 100 ? 'reasoning' : 'text';
      state = sseEventReducer(state, { type: 'agent_chunk', step_id: 's-1', kind, content: '回答' });
    }
    const seconds = (performance.now() - start) / 1000;
    const untouched = messages.every((message, index) => state.messages[index] === message);
    return `${Math.round(PIECES / seconds).toLocaleString('en')} a second${untouched ? '' : ', MESSAGES COPIED'}`;
  },
  goal: 'at least 100,000 a second, and the others keep their identity',
});
