/*
 * Follows the agent's stored state through logout and the next login. Importing the session module
 * registers the steps that the shell then runs; without it they would be missing here.
 */
import { expect, test } from 'vitest';
import { clearAIAgentSession, runSessionSteps } from '../shell/core/session';
import { getChatStreamManager } from './core/managers';
import { getAIAgentCache, getCurrentConversationId, setAIAgentCache, setCurrentConversationId } from './core/pageCache';
import './session';

test('logout leaves nothing of the user, and nothing is written before the next login', async () => {
  getChatStreamManager('a').appendMessage({ id: '1', role: 'user', content: '机密' });
  // Only llmModelId is read back; the unknown member is dropped.
  const page = { llmModelId: 3, somethingElse: 1 };
  setAIAgentCache('x', page);
  setCurrentConversationId('x', 7);
  sessionStorage.setItem('other', 'stays');
  expect([getAIAgentCache('x'), getCurrentConversationId('x')]).toEqual([{ llmModelId: 3 }, '7']);

  await clearAIAgentSession();
  // These late writes must have no effect until the login steps lift the mark set at logout.
  setAIAgentCache('x', page);
  setCurrentConversationId('x', 7);
  expect(getChatStreamManager('a').getSnapshot().messages).toEqual([]);
  expect([getAIAgentCache('x'), getCurrentConversationId('x')]).toEqual([undefined, undefined]);
  expect(sessionStorage.getItem('other')).toBe('stays');

  await runSessionSteps('login');
  setCurrentConversationId(undefined, 8);
  expect(getCurrentConversationId()).toBe('8');
});
