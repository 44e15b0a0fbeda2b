import { completed } from '../../kernel/records';
import { AGENT_BASE, type Client, pathOf } from '../../shell/core/service';

/** What the agent service's calls need of the shared client. */
export type AgentHttp = Pick<Client, 'get' | 'post' | 'put' | 'patch' | 'delete' | 'defaults'>;

export type Id = string | number;

/** A server record that is only handed on: the areas that show it know its fields. */
export type ServerRecord = Record<string, unknown>;

export interface Page<Item> {
  results: Item[];
  count?: number;
  next_page?: number | null;
}

/** agentPath('conversations', id, 'artifacts') → "/api/agents/conversations/<id>/artifacts/" */
export function agentPath(...pieces: Id[]): string {
  return `${AGENT_BASE + pieces.map((piece) => pathOf`/${piece}`).join('')}/`;
}

/** Query or body members, without those that are missing or empty. */
export function given(members: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(Object.entries(members).filter(([, value]) => Boolean(value)));
}

/** What its records lack is absent, in whichever way the server says so. */
export function withCompleteRecords(http: AgentHttp): AgentHttp {
  type Call = (...request: never[]) => Promise<unknown>;
  const complete = <Method extends Call>(call: Method) =>
    (async (...request: Parameters<Method>) => completed(await call(...request))) as Method;
  const { get, post, put, patch } = http;
  return { ...http, get: complete(get), post: complete(post), put: complete(put), patch: complete(patch) };
}

/** A list, or the `results` of a page; any other answer as it is. */
export function unwrapList<Item>(answer: Item[] | Page<Item>): Item[] {
  return Array.isArray(answer) ? answer : (answer?.results ?? (answer as unknown as Item[]));
}

/** The record of this id in a list. */
export function found<Item extends { id: Id }>(list: readonly Item[], id: Id): Item {
  const item = list.find((one) => String(one.id) === String(id));
  if (!item) throw new Error(`No record ${id}`);
  return item;
}

/** A multipart body with its parts in the order given. Missing ones are left out. */
export function formOf(parts: [name: string, value: unknown][]): FormData {
  const form = new FormData();
  for (const [name, value] of parts) {
    if (value === undefined || value === null) continue;
    if (value instanceof File) form.append(name, value, value.name);
    else if (value instanceof Blob) form.append(name, value);
    else form.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
  }
  return form;
}
