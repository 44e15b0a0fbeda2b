import { expect, test, vi } from 'vitest';
import { createDesktopBridge } from '../../../bridge/desktopBridge';
import type { UserEvent, UserEventSnapshot } from '../../../bridge/records';
import { UserEventFeed } from './userEventFeed';
import {
  applyUserEvent,
  applyUserEventSnapshot,
  EMPTY_USER_EVENT_STATE,
  getConversationSignal,
  getResolvedInteractionIds,
  mapConversation,
} from './userEvents';

const event = (type: string, more = {}): UserEvent => ({ type, conversation_id: 'c', ...more });
const after = (events: UserEvent[], state = EMPTY_USER_EVENT_STATE) => events.reduce(applyUserEvent, state);
const signal = (...events: UserEvent[]) => getConversationSignal(after(events), 'c');

test('a conversation shows what waits, else what runs, else that it has news', () => {
  const running = event('run_status', { status: 'running', run_id: 7 });
  const waits = event('interaction_pending', { approval_id: 'p' });
  const call = (id: string) => event('local_invocation_awaiting', { invocation_id: id });
  expect(signal(running, waits, call('1'), call('2'))).toEqual({ type: 'pending', count: 3 });
  expect(signal(running)).toEqual({ type: 'running', count: 0 });
  expect(signal(running, event('run_status', { status: 'failed' }))).toBeUndefined();
  expect(signal(event('run_status', { status: 'completed' }))).toEqual({ type: 'unread', count: 0 });
});

test('an event that changes nothing gives the very same state', () => {
  const state = after([event('conversation_touch')]);
  for (const nothing of [
    event('conversation_touch'),
    event('interaction_resolved', { interaction_id: 'x' }),
    event('interaction_pending'),
    event('something_new'),
    { type: 'conversation_touch' },
  ]) {
    expect(applyUserEvent(state, nothing)).toBe(state);
  }
});

test('a snapshot drops what it no longer lists, but nothing unread', () => {
  const state = after([
    event('conversation_touch'),
    event('interaction_pending', { interaction_id: 'a', kind: 'approval' }),
  ]);
  const next = applyUserEventSnapshot(state, { runs: [], interactions: [], local_invocations: [] });
  expect(getConversationSignal(next, 'c')).toEqual({ type: 'unread', count: 0 });
  expect(next.generatedAt).toBe('');
  const before = state.conversations.get('c')?.interactions;
  expect(getResolvedInteractionIds(before, next.conversations.get('c')?.interactions)).toEqual([
    { interactionId: 'a', kind: 'approval' },
  ]);
});

test('a conversation keeps its employee as it was, with the known picture', () => {
  const known = new Map([['7', { id: 7, name: '新名', avatar: '/a.png', position: '财务' }]]);
  const item = mapConversation(
    { id: 1, digital_employee_info: { id: 7, name: '旧名' } },
    { defaultTitle: '新对话', digitalEmployeesById: known },
  );
  expect(item).toMatchObject({ title: '新对话', preview: '', clientSource: 'server', isPinned: false });
  expect(item.digitalEmployee).toEqual({ id: 7, name: '旧名', avatar: '/a.png', position: '财务' });
});

test('the page follows the host’s feed, and what the user looks at is read', async () => {
  const listeners = new Map<string, (payload: unknown) => void>();
  const asked: unknown[][] = [];
  const readSnapshot = vi.fn(
    async (): Promise<Partial<UserEventSnapshot>> => ({
      interactions: [event('interaction_pending', { interaction_id: 'q' })],
      runs: [event('run_status', { conversation_id: 'd', status: 'running' })],
    }),
  );
  const bridge = createDesktopBridge(
    {
      async invoke(channel, args) {
        asked.push([channel, ...args]);
        return undefined;
      },
      on(channel, callback) {
        listeners.set(channel, callback);
        return () => listeners.delete(channel);
      },
    },
    { kind: 'main', frameless: true },
  );
  const feed = new UserEventFeed(() => bridge.agent, readSnapshot);
  const changed = vi.fn();
  feed.subscribe(changed);
  listeners.get('agent:userEvent')?.(event('run_status', { conversation_id: 'd', status: 'completed' }));
  await vi.waitFor(() => expect(getConversationSignal(feed.getSnapshot(), 'c')).toEqual({ type: 'pending', count: 1 }));
  expect(getConversationSignal(feed.getSnapshot(), 'd')?.type).toBe('unread'); // the event is newer than the snapshot
  expect(readSnapshot).toHaveBeenCalledTimes(1);

  feed.showConversation('d');
  expect(getConversationSignal(feed.getSnapshot(), 'd')).toBeUndefined();
  expect(asked).toContainEqual(['agent:setActiveConversation', 'd']);
  listeners.get('agent:userEventSnapshot')?.(null);
  expect(feed.getSnapshot()).toBe(EMPTY_USER_EVENT_STATE);
});
