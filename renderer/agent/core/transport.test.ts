/*
 * Tests the reading of event streams, partly against a real sample server and partly on bytes and
 * frames made up here. The server starts once before the tests, and its address and login headers
 * are shared, so a test that changes the server has to put it back. Error texts and stream
 * settings are checked at the end without any request.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { writeTortured } from '../../../sample-server/routes/agentChat';
import { createSampleServer, type SampleServer } from '../../../sample-server/server';
import { _friendlyErrorMessage, _readSSEStream, buildAgentSseConfig, connectSSE, connectSSEGet } from './transport';
import type { ChatStreamEvent } from './types';

let server: SampleServer;
let url: string;
let headers: Record<string, string>;
beforeAll(async () => {
  server = createSampleServer();
  server.areas.agentChat.pace = 0;
  url = `${await server.listen()}/api/agents`;
  headers = { Authorization: `token ${server.loginByName('demo')}` };
});
afterAll(() => server.close());

/**
 * Uses fetch directly, so the test gets the raw bytes of the answer before the reader under test
 * has touched them.
 */
const send = (message: string) =>
  fetch(`${url}/chat/stream/`, {
    method: 'POST',
    headers: { ...headers, 'Content-Type': 'application/json' },
    body: JSON.stringify({ message }),
  });

/**
 * Each array is queued as a chunk of its own, which lets a test choose exactly where the stream is
 * divided.
 */
async function read(chunks: Uint8Array<ArrayBuffer>[]): Promise<ChatStreamEvent[]> {
  const events: ChatStreamEvent[] = [];
  const body = new ReadableStream<Uint8Array<ArrayBuffer>>({
    start(controller) {
      for (const chunk of chunks) controller.enqueue(chunk);
      controller.close();
    },
  });
  await _readSSEStream({ body }, (event) => events.push(event));
  return events;
}

test('an answer cut in two at any byte gives the same events', async () => {
  const bytes = new Uint8Array(await (await send('演示')).arrayBuffer());
  const whole = await read([bytes]);
  // Fixes the complete sequence 1 to 16 first. Without it, a reader that lost the same event at
  // each cut would still pass the comparison below.
  expect(whole.map((event) => event.event_id)).toEqual([...Array(16).keys()].map((index) => index + 1));
  // Starts at 1 and ends before the length, so neither part is empty. The cuts are by byte, so
  // they can fall inside a character that takes several bytes, as well as inside a line or between
  // two frames.
  for (let cut = 1; cut < bytes.length; cut += 1) {
    expect(await read([bytes.subarray(0, cut), bytes.subarray(cut)])).toEqual(whole);
  }
});

test('comments, broken frames, second data lines and frames after "done" are left out', async () => {
  const { agentChat } = server.areas;
  const plain = agentChat.write;
  agentChat.write = writeTortured;
  const events: ChatStreamEvent[] = [];
  await connectSSE({
    url: `${url}/chat/stream/`,
    body: { message: '出错' },
    headers,
    onEvent: (event) => events.push(event),
  });
  // Put back before the expectation, so that a mismatch there does not leave the changed writer to
  // the tests that follow.
  agentChat.write = plain;
  expect(events.map(({ type }) => type)).toEqual([
    'session',
    'agent_pending',
    'agent_start',
    'agent_chunk',
    'agent_chunk',
    'error',
    'done',
  ]);
});

test('a handler that fails costs one event, heartbeats none, and a frame needs the blank after "data:"', async () => {
  // The line separator U+2028 is valid inside JSON text and must not be taken for the end of a
  // line.
  const frames = ['{"type":"heartbeat"}', '{"type":"a"}', '{"type":"b\u2028"}', '{"type":"c"}'].map(
    (data) => `data: ${data}`,
  );
  // Three frames here must yield nothing: one lacks the blank after the colon, one has no data,
  // and the last is not closed by a blank line.
  const text = [...frames, 'data:{"type":"d"}', 'event: e', 'data: {"type":"last without its blank line"}'].join(
    '\n\n',
  );
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const seen: string[] = [];
  await _readSSEStream(new Response(text), ({ type }) => {
    // Recorded before the throw, so "a" is in the list, and "b" and "c" after it show that reading
    // went on.
    seen.push(type);
    if (type === 'a') throw new Error('no view');
  });
  log.mockRestore();
  expect(seen).toEqual(['a', 'b\u2028', 'c']);
});

test('a refused stream fails with the answer’s text', async () => {
  const onEvent = () => {};
  const refused = connectSSEGet({ url: `${url}/chat/subscribe/?run_id=gone`, headers, onEvent });
  // Turns the rejection into a value, so that its message can be passed through the function that
  // makes it readable.
  const error = await refused.catch((failure: Error) => failure);
  expect(_friendlyErrorMessage((error as Error).message)).toBe('对话已结束或已在其他窗口打开');
  await expect(connectSSEGet({ url: `${url}/chat/subscribe/`, onEvent })).rejects.toThrow('身份认证信息未提供');
});

// An error text inside JSON is unwrapped and then translated if it is known. An error that is no
// text leaves the raw answer, and plain text passes through unchanged.
test.each([
  ['', '未知错误'],
  [undefined, '未知错误'],
  ['{"error":"Run 不存在"}', '对话已结束或已在其他窗口打开'],
  ['{"error":7}', '{"error":7}'],
  ['余额不足', '余额不足'],
])('error text %j reads %j', (raw, shown) => expect(_friendlyErrorMessage(raw)).toBe(shown));

test('stream settings without a token carry no login', async () => {
  expect((await buildAgentSseConfig('http://server/', '/api/agents', '')).sseHeaders).toEqual({
    'Content-Type': 'application/json',
  });
  // The slash at the end of the server address and the one at the start of the path must become a
  // single slash.
  const { sseUrl, sseHeaders } = await buildAgentSseConfig('http://server/', '/api/agents', 'abc');
  expect([sseUrl, sseHeaders?.Authorization]).toEqual(['http://server/api/agents/chat/stream/', 'token abc']);
});
