import { fetchUserProfile } from '../../shell/core/auth';
import { streamAddress } from '../../shell/core/serverAddress';
import { eventKinds } from './eventKinds';
import { OWN_TEXTS } from './ownTexts';
import { withTextIds } from './textIds';
import type { ChatConfig, ChatStreamEvent } from './types';

type OnEvent = (event: ChatStreamEvent) => void;

interface StreamRequest {
  url: string;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  onEvent: OnEvent;
}

const SEPARATOR = '\n\n';
const DATA = 'data: ';

/** Sends `body` and reads the answer's events up to its end or to "done". */
export async function connectSSE({
  url,
  body,
  headers = {},
  signal,
  onEvent,
}: StreamRequest & { body: unknown }): Promise<void> {
  const sent = new Headers({ 'Content-Type': 'application/json' });
  for (const [name, value] of Object.entries(headers)) sent.set(name, value);
  await readStream(url, { method: 'POST', headers: sent, body: JSON.stringify(body), signal }, onEvent);
}

export async function connectSSEGet({ url, headers = {}, signal, onEvent }: StreamRequest): Promise<void> {
  await readStream(url, { headers, signal }, onEvent);
}

async function readStream(url: string, request: RequestInit, onEvent: OnEvent): Promise<void> {
  const response = await fetch(streamAddress(url), { ...request, credentials: 'include' });
  // The shared HTTP client ends a login that holds no longer, and keeps what is being typed.
  if (response.status === 401) void fetchUserProfile({ force: true });
  if (!response.ok) throw new Error(await response.text());
  await _readSSEStream(response, onEvent);
}

export async function _readSSEStream(response: Pick<Response, 'body'>, onEvent: OnEvent): Promise<void> {
  const decoder = new TextDecoder();
  let buffer = '';
  for await (const bytes of chunksOf(response.body)) {
    // A separator may have come in two pieces, so the search goes one character back.
    let searchFrom = Math.max(0, buffer.length - 1);
    buffer += decoder.decode(bytes, { stream: true });
    let frameStart = 0;
    for (;;) {
      const end = buffer.indexOf(SEPARATOR, searchFrom);
      if (end < 0) break;
      if (deliver(buffer.slice(frameStart, end), onEvent)) return;
      frameStart = searchFrom = end + SEPARATOR.length;
    }
    buffer = buffer.slice(frameStart);
  }
}

/** Hands over the event of one frame, if it has one, and tells whether it was the stream's last. */
function deliver(frame: string, onEvent: OnEvent): boolean {
  const event = parseFrame(frame);
  if (!event || event.type === eventKinds.heartbeat) return false;
  try {
    onEvent(event);
  } catch (error) {
    // One event that can't be shown must not end the answer.
    console.error('[ChatStream]', event.type, error);
  }
  return event.type === eventKinds.done;
}

function parseFrame(frame: string): ChatStreamEvent | undefined {
  const data = frame.split('\n').find((line) => line.startsWith(DATA));
  if (!data) return undefined;
  try {
    const value: unknown = JSON.parse(data.slice(DATA.length));
    const isEvent = typeof value === 'object' && value !== null && 'type' in value && typeof value.type === 'string';
    return isEvent ? withTextIds(value as ChatStreamEvent) : undefined;
  } catch {
    return undefined;
  }
}

async function* chunksOf(body: unknown): AsyncGenerator<Uint8Array> {
  if (body instanceof ReadableStream && !body.locked) {
    const reader = body.getReader();
    try {
      for (;;) {
        const { done, value } = await reader.read();
        if (done) return;
        yield value;
      }
    } finally {
      await reader.cancel().catch(() => {});
      reader.releaseLock();
    }
  } else if (typeof body === 'object' && body !== null && Symbol.asyncIterator in body) {
    yield* body as AsyncIterable<Uint8Array>;
  } else {
    throw new Error('SSE 响应无可读 body 流');
  }
}

const GONE = ['Run 不存在', '已过期', 'run not found'];

/** What the user reads in place of a server's raw error text. */
export function _friendlyErrorMessage(raw?: string | null): string {
  const text = (raw && textMember(raw, 'error')) ?? raw;
  if (!text) return OWN_TEXTS.unknownError;
  return GONE.some((mark) => text.includes(mark)) ? OWN_TEXTS.runGone : text;
}

/** A text member of a text that holds a JSON object. */
export function textMember(json: string, name: string): string | undefined {
  if (!json.trimStart().startsWith('{')) return undefined;
  try {
    const value: Record<string, unknown> = JSON.parse(json);
    const member = value[name];
    return typeof member === 'string' ? member : undefined;
  } catch {
    return undefined;
  }
}

/** The stream settings for the agent service of one server; addresses they lack are the caller's to complete. */
export async function buildAgentSseConfig(
  serverBaseUrl: string,
  agentBase: string,
  token?: string | null,
): Promise<ChatConfig> {
  const authorization: Record<string, string> = token ? { Authorization: `token ${token}` } : {};
  const base = serverBaseUrl.replace(/\/$/, '') + agentBase;
  return {
    sseUrl: `${base}/chat/stream/`,
    resumeUrl: `${base}/chat/resume/`,
    sseHeaders: { ...authorization, 'Content-Type': 'application/json' },
    serverAgentsBase: base,
    serverAuthHeaders: authorization,
  };
}
