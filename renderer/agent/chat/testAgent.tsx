/** For page tests: an agent service that answers as told, and the agent pages on top of it. */
import { afterEach, vi } from 'vitest';
import { runSessionSteps } from '../../shell/core/session';
import type { ChatStreamEvent } from '../core/types';
import '../session';

export interface AgentCall {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Headers;
  /** JSON, or the parts of a form. */
  body: Record<string, unknown>;
}

type Answer = (call: AgentCall) => unknown;

const CONVERSATIONS = { count: 1, results: [{ id: 'c-1', title: '回款情况' }], next_page: null };

/** What every page asks for; a test replaces what it is about. */
const DEFAULTS: Record<string, Answer> = {
  'GET /conversations/': () => CONVERSATIONS,
  'GET /conversations/c-1/': () => ({
    ...CONVERSATIONS.results[0],
    update_time: '2025-01-01T00:00:00Z',
    messages: [
      { id: 'u-1', role: 'user', content: '回款怎么样？', turn_id: 1 },
      { id: 'm-1', role: 'assistant', content: '完成 90%。', turn_id: 1 },
    ],
  }),
  'GET /conversations/c-1/authorization/': () => ({ mode: 'default', version: 1 }),
  'GET /agent-configs/selectable/': () => [{ id: 'agent-1', name: 'Lumo', agent_mode: 'agentic', is_system: true }],
};

afterEach(() => runSessionSteps('organisation'));

/** A stream of events; it ends after them, or goes on when `isOpen`. */
export function streamOf(events: readonly ChatStreamEvent[], isOpen = false): Response {
  const text = events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join('');
  const body = new ReadableStream({
    start(controller) {
      controller.enqueue(new TextEncoder().encode(text));
      if (!isOpen) controller.close();
    },
  });
  return new Response(body);
}

export const refusal = (status: number, body: object = {}) => Response.json(body, { status });

/** Answers by "GET /conversations/"; lists that nobody has told are empty. Returns the calls as they come. */
export function fakeAgentService(answers: Record<string, Answer> = {}): AgentCall[] {
  const calls: AgentCall[] = [];
  const load = globalThis.fetch;
  vi.stubGlobal('fetch', async (target: RequestInfo | URL, options?: RequestInit) => {
    const request = new Request(target, options);
    const { pathname, searchParams } = new URL(request.url);
    if (!pathname.startsWith('/api/')) return load(target, options);
    const isForm = request.headers.get('content-type')?.startsWith('multipart');
    const text = isForm ? '' : await request.text();
    const call: AgentCall = {
      method: request.method,
      path: pathname.replace('/api/agents', ''),
      query: Object.fromEntries(searchParams),
      headers: request.headers,
      body: isForm ? Object.fromEntries(await request.formData()) : text ? JSON.parse(text) : {},
    };
    calls.push(call);
    const name = `${call.method} ${call.path}`;
    const answer = await (answers[name] ?? DEFAULTS[name] ?? (() => []))(call);
    return answer instanceof Response ? answer : Response.json(answer ?? {});
  });
  return calls;
}
