import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { administrator } from '../../../sample-server/data/company';
import { createSampleServer, type SampleServer } from '../../../sample-server/server';
import { httpFetch } from '../../platform/http';
import type { HttpFetch } from '../contracts';
import { UserEventBus } from './UserEventBus';

const STREAM = '/api/agents/chat/user-events/';
let server: SampleServer;
let active: { id: string; url: string };
let token: string;
let changed: () => void;
let messages: [string, unknown][];
let notices: (() => void)[];
let front: string;
let http: HttpFetch;
let bus: UserEventBus;

beforeEach(async () => {
  server = createSampleServer({ seed: 'empty' });
  active = { id: 'a', url: `${await server.listen()}/` };
  token = server.login(administrator);
  messages = [];
  notices = [];
  front = 'page-1';
  http = httpFetch;
  bus = new UserEventBus({
    servers: {
      getActive: () => active,
      onActiveChanged: (listener) => {
        changed = listener;
        return () => {};
      },
    },
    secrets: { getToken: () => token },
    fetch: (...call) => http(...call),
    broadcast: (channel, payload) => messages.push([channel, payload]),
    isInFront: (page) => page === front,
    bringForward: () => messages.push(['forward', null]),
    notify: ({ onClick }) => notices.push(onClick as () => void),
    log: { warn() {}, error() {} },
  });
});
afterEach(async () => {
  bus.stop();
  await server.close();
});

const events = () =>
  messages.filter(([channel]) => channel === 'agent:userEvent').map(([, event]) => (event as { type: string }).type);
const connected = () => expect.poll(() => server.control.streams(STREAM)).toHaveLength(1);
const awaiting = (invocation: string, conversation = 'c-1') =>
  server.areas.userEvents.publish(administrator.id, {
    type: 'local_invocation_awaiting',
    invocation_id: invocation,
    conversation_id: conversation,
  });
const resolved = (invocation: string, conversation = 'c-1') =>
  server.areas.userEvents.publish(administrator.id, {
    type: 'local_invocation_resolved',
    invocation_id: invocation,
    conversation_id: conversation,
  });

test('a waiting conversation is announced once, unless it is in front, and again after it was settled', async () => {
  bus.setActiveConversation('page-1', 'shown');
  bus.setActiveConversation('page-2', 'behind');
  bus.start();
  await connected();
  awaiting('i-0', 'shown');
  awaiting('i-1');
  awaiting('i-2');
  await expect.poll(() => bus.getSnapshot()?.local_invocations).toHaveLength(3);
  expect(notices).toHaveLength(1);
  resolved('i-1');
  resolved('i-2');
  awaiting('i-3');
  awaiting('i-4', 'behind');
  await expect.poll(() => notices).toHaveLength(3);
  expect(bus.getSnapshot()?.local_invocations.map((item) => item.invocation_id)).toEqual(['i-0', 'i-3', 'i-4']);

  notices[0]?.();
  expect(messages.slice(-2)).toEqual([
    ['forward', null],
    ['agent:openConversation', { conversation_id: 'c-1' }],
  ]);
  active = { ...active, id: 'b' };
  notices[0]?.();
  expect(messages.at(-1)).toEqual(['forward', null]);
});

test('frames may be cut anywhere, and a bad one spoils no other', async () => {
  bus.start();
  await connected();
  const stream = server.control.streams(STREAM)[0]!;
  const bytes = Buffer.from(
    'event: x\r\n\r\ndata: {bad\n\ndata: {"type":"run_status","note":"完成"}\r\n\r\n: comment\n\n',
  );
  for (const byte of bytes) {
    stream.write(Buffer.from([byte]));
    await new Promise((resolve) => setImmediate(resolve));
  }
  await expect.poll(() => events()).toContain('run_status');
  expect(messages.at(-1)).toEqual(['agent:userEvent', { type: 'run_status', note: '完成' }]);
});

test('the stream comes back after a cut and after a switch of server; a stop leaves nothing behind', async () => {
  bus.start();
  await connected();
  server.control.streams(STREAM)[0]?.cut();
  await expect.poll(() => server.control.calls(STREAM)).toHaveLength(2);
  await connected();

  const other = createSampleServer({ seed: 'empty' });
  active = { id: 'b', url: await other.listen() };
  changed();
  await expect.poll(() => other.control.calls(/user-events/).length).toBeGreaterThan(0);
  await expect.poll(() => server.control.streams(STREAM)).toHaveLength(0);
  await other.close();

  let answer = (_snapshot: Response) => {};
  http = () => new Promise((resolve) => (answer = resolve));
  bus.restart();
  bus.stop();
  answer(Response.json({ interactions: [], local_invocations: [] }));
  await new Promise((resolve) => setImmediate(resolve));
  expect(messages.at(-1)).toEqual(['agent:userEventSnapshot', null]);
  expect(bus.getSnapshot()).toBeNull();
});

test('the stream follows the user into another organisation, which has a token of its own', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  bus.start();
  await connected();
  token = server.loginByName('demo');
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  await expect.poll(() => server.control.calls(STREAM)).toHaveLength(2);
  expect(server.control.calls(STREAM)[1]?.headers.authorization).toBe(`token ${token}`);
});
