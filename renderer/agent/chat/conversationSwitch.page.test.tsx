/*
 * Sends run events as if from another window to a panel that already shows the conversation. The
 * first half expects the panel to read the conversation again and follow the run; in the second
 * the conversation is gone, and the failed reading must stay silent.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import { fakeHost, show } from '../../shell/ui/testUi';
import { ChatPanel } from './ChatPanel';
import { fakeAgentService, refusal, streamOf } from './testAgent';

test('what another window asks shows at once, the answer as it is written, and no error when it deletes all', async () => {
  const host = fakeHost({});
  const messages = [
    { id: 'u-1', role: 'user', content: '回款怎么样？' },
    { id: 'm-1', role: 'assistant', content: '完成 90%。' },
  ];
  let isDeleted = false;
  const calls = fakeAgentService({
    'GET /conversations/c-1/': () => ({ id: 'c-1', messages: [...messages] }),
    'GET /conversations/c-2/': () =>
      isDeleted ? refusal(404) : { id: 'c-2', messages: [{ id: 'm-3', content: '停机 7 次。' }] },
    'GET /chat/subscribe/': () =>
      streamOf(
        [
          { type: 'agent_start', step_id: 's-2', event_id: 1, run_id: 'r-2' },
          { type: 'agent_chunk', step_id: 's-2', kind: 'text', content: '西南完成', event_id: 2, run_id: 'r-2' },
        ],
        true,
      ),
  });
  show(<ChatPanel chatConfig={{ scopeKey: 'elsewhere' }} externalConversationId="c-1" />);
  await expect.element(page.getByText('完成 90%。')).toBeVisible();

  // Stored before the event goes out, because the event is what makes the panel read again.
  messages.push({ id: 'u-2', role: 'user', content: '西南呢？' });
  host.send('agent:userEvent', { type: 'run_status', conversation_id: 'c-1', run_id: 'r-2', status: 'running' });
  await expect.element(page.getByText('西南呢？')).toBeVisible();
  await expect.element(page.getByText('西南完成')).toBeVisible();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  // The page has seen nothing of this run, so it follows it from event 0.
  expect(calls.find(({ path }) => path === '/chat/subscribe/')?.query).toEqual({ run_id: 'r-2', last_event_id: '0' });

  show(<ChatPanel chatConfig={{ scopeKey: 'deleted' }} externalConversationId="c-2" />);
  await expect.element(page.getByText('停机 7 次。')).toBeVisible();
  isDeleted = true;
  const readings = () => calls.filter(({ path }) => path === '/conversations/c-2/').length;
  host.send('agent:userEvent', { type: 'run_status', conversation_id: 'c-2', run_id: 'r-3', status: 'running' });
  // One reading when the panel opened, one after the event.
  await expect.poll(readings).toBe(2);
  // A notice would come only after the refusal has been handled; checking sooner could pass for
  // want of waiting.
  await untilIdle();
  expect(document.querySelector('.ant-message-notice')).toBeNull();
});
