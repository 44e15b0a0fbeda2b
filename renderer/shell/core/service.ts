/**
 * The one way to the platform server. It adds the user's token, unwraps the reply body and meets failures in one place:
 *
 *   http.get<Page<PushTask>>(`${YBI_BASE}/push_task/`, query);       // short form: path, query or body
 *   service.post<Report>(path, body, { timeout: 60_000, skipErrorMessage: true });
 *   requestWithCacheRetry(() => service.post(path, withStableCacheRid(body), { skipErrorMessage: true }));
 *
 * Paths that hold a value are written with `pathOf`: pathOf`${YBI_BASE}/report/${id}/`.
 */
import { ADMIN_BASE, AGENT_BASE, KR_BASE, YBI_BASE } from '../../../bridge/addresses';
import { completed, isGiven, isMissing, isRecord } from '../../kernel/records';
import { responseText } from '../../platform/responseText';
import { desktopBridge } from './bridge';
import { CALLED_OFF, createOnce, findSent, searchText, sentRecord } from './createOnce';
import { handleFailure } from './failures';
import { sendFollowed } from './sendFollowed';
import { serverBase, setPageServer } from './serverAddress';
import { getShareUID } from './shareIdentity';
import { storage } from './storage';
import { i18n } from './translations';

export { ADMIN_BASE, AGENT_BASE, KR_BASE, YBI_BASE };

export type Query = Record<string, unknown>;

export interface RequestOptions {
  method?: 'get' | 'post' | 'put' | 'patch' | 'delete';
  params?: Query;
  data?: unknown;
  /** An `Authorization` given here replaces the user's token. */
  headers?: Record<string, string>;
  /** Milliseconds; 0 waits for ever. By default a minute, and longer for files. */
  timeout?: number;
  signal?: AbortSignal;
  /** Keeps every message and dialog of the failure handling quiet. */
  skipErrorMessage?: boolean;
  /** Sends no token: for the calls before a login. */
  anonymous?: boolean;
  /** How the reply body is read; by default JSON, else text. */
  responseType?: 'json' | 'text' | 'blob' | 'arraybuffer';
  /** Hears in whole percent how much of the body has gone to the server. */
  onSent?(percent: number): void;
  /** Whether a body is what was asked for; the call fails with any other. A GET wants JSON that is more than null. */
  isAnswer?(body: unknown): boolean;
  /**
   * For a POST that makes a record: where the server lists such records. When its answer is lost, the next one looks there
   * first, and asks before it makes a second record. Long lists are searched: see `searchedAt`.
   */
  listedAt?: string | readonly string[];
}

/** For a GET that may rightly find nothing. */
export const orNothing = { isAnswer: () => true };

/** For a POST that reads, which like a GET wants more than null. */
export const reading = { isAnswer: isGiven };

export type Request = RequestOptions & { url: string };

export interface Reply {
  status: number;
  data: unknown;
  /** Names in lower case. */
  headers: Record<string, string>;
}

/** What a failed call rejects with, unless it rejects with the reply's own body (see `handleFailure`). */
export class RequestFailure extends Error {
  override name = 'RequestFailure';
  code?: string;
  /** Set once the request was sent. */
  request?: { url: string };
  response?: Reply;
  /** On a pending 202: the time that the server asks to wait. */
  retryAfterMs?: number;
  /** The `Authorization` with which the request went out. */
  authorization?: string;

  constructor(
    message: string,
    readonly config: Request,
  ) {
    super(message);
  }
}

const DEFAULT_TIMEOUT = 60_000;
/** A large file on a slow line takes its time. */
const UPLOAD_TIMEOUT = 20 * 60_000;

export interface Client {
  <Body = unknown>(request: Request): Promise<Body>;
  get<Body = unknown>(url: string, options?: RequestOptions): Promise<Body>;
  delete<Body = unknown>(url: string, options?: RequestOptions): Promise<Body>;
  post<Body = unknown>(url: string, data?: unknown, options?: RequestOptions): Promise<Body>;
  put<Body = unknown>(url: string, data?: unknown, options?: RequestOptions): Promise<Body>;
  patch<Body = unknown>(url: string, data?: unknown, options?: RequestOptions): Promise<Body>;
  defaults: { baseURL: string };
}

function createClient(): Client {
  const defaults = { baseURL: '' };
  const call = <Body>(request: Request) => send(request, defaults.baseURL).catch(handleFailure) as Promise<Body>;
  async function make<Body>(request: Request & { listedAt: string | readonly string[] }): Promise<Body> {
    const { url, listedAt, skipErrorMessage } = request;
    const made = await createOnce<unknown, Body>(url, sentRecord(request.data), {
      send: () => call<Body>(request),
      async find(sent) {
        const name = encodeURIComponent(searchText(sent) ?? '');
        const lists = [listedAt].flat().map((path) => (path.endsWith('=') ? path + name : path));
        const answers = await Promise.all(lists.map((path) => call({ url: path, skipErrorMessage })));
        return findSent(answers, sent) as Body | undefined;
      },
    });
    if (made !== CALLED_OFF) return made;
    // No failure of a request: pages that tell why nothing was made say this.
    throw Object.assign(new Error(i18n.t('common:savedBefore.title')), { code: 'ERR_CANCELED' });
  }
  return Object.assign(call, {
    defaults,
    get: <Body>(url: string, options?: RequestOptions) => call<Body>({ ...options, url, method: 'get' }),
    delete: <Body>(url: string, options?: RequestOptions) => call<Body>({ ...options, url, method: 'delete' }),
    post: <Body>(url: string, data?: unknown, { listedAt, ...options }: RequestOptions = {}) => {
      const request: Request = { ...options, url, data, method: 'post' };
      return listedAt === undefined ? call<Body>(request) : make<Body>({ ...request, listedAt });
    },
    put: <Body>(url: string, data?: unknown, options?: RequestOptions) =>
      call<Body>({ ...options, url, data, method: 'put' }),
    patch: <Body>(url: string, data?: unknown, options?: RequestOptions) =>
      call<Body>({ ...options, url, data, method: 'patch' }),
  });
}

export const service = createClient();

/** For the paths under `ADMIN_BASE`. */
export const serviceAdmin = createClient();

/** `service` in its short form: the second argument of `get` is the query itself. */
export const http = {
  get: <Body = unknown>(url: string, params?: Query) => service.get<Body>(url, { params }),
  /** `get` for records: what the server has written as null is absent, so that defaults hold. */
  records: async <Body = unknown>(url: string, params?: Query) => completed(await service.get<Body>(url, { params })),
  post: <Body = unknown>(url: string, data?: unknown, options?: Pick<RequestOptions, 'listedAt'>) =>
    service.post<Body>(url, data, options),
  put: <Body = unknown>(url: string, data?: unknown) => service.put<Body>(url, data),
  patch: <Body = unknown>(url: string, data?: unknown) => service.patch<Body>(url, data),
  delete: <Body = unknown>(url: string, options?: RequestOptions) => service.delete<Body>(url, options),
};

export function updateServiceBaseUrl(address: string): void {
  service.defaults.baseURL = address;
}

export function updateAdminBaseUrl(address: string): void {
  serviceAdmin.defaults.baseURL = address;
}

/** The record after a change. A server that answers with nothing has changed it, and tells when it is asked. */
export async function changedRecord<Stored>(change: Promise<Stored>, read: () => Promise<Stored>): Promise<Stored> {
  const answer = await change;
  return isMissing(answer) ? read() : answer;
}

/** For `listedAt`: a list that comes in pages, and finds names. */
export const searchedAt = (path: string): string => `${path}${path.includes('?') ? '&' : '?'}p=1&count=50&search=`;

export const httpConfig = {
  /** Points the clients at the active server; once, at the start of a page. */
  async init(): Promise<void> {
    const active = await desktopBridge()?.server.getActive();
    if (!active) return;
    setPageServer(active);
    updateServiceBaseUrl(serverBase());
    updateAdminBaseUrl(serverBase());
  },
  getBaseUrl: () => service.defaults.baseURL,
};

const BASES = new Set<string | number>([YBI_BASE, AGENT_BASE, KR_BASE, ADMIN_BASE]);

/** Each value stands in the path as one piece, so that no id can lead to another address. */
export function pathOf(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  const pieces = values.map((value) => (BASES.has(value) ? value : pathPiece(String(value))));
  return String.raw({ raw: texts }, ...pieces);
}

function pathPiece(value: string): string {
  // Browsers resolve "." and ".." even when they are escaped, and an empty piece would address the list.
  if (/^\.{0,2}$/.test(value)) throw new Error(`"${value}" can't be part of an address`);
  return encodeURIComponent(value);
}

const refusals = new Set<() => void>();

/** Called whenever the server has refused the user something. */
export function onRefusal(listener: () => void): () => void {
  refusals.add(listener);
  return () => void refusals.delete(listener);
}

async function send(request: Request, base: string): Promise<unknown> {
  const { signal, responseType = 'json' } = request;
  const { timeout = request.data instanceof FormData ? UPLOAD_TIMEOUT : DEFAULT_TIMEOUT } = request;
  const late = timeout > 0 ? AbortSignal.timeout(timeout) : undefined;
  const failure = new RequestFailure('', request);
  let response: Response;
  let answer: unknown;
  try {
    const ready = prepare(request, base, [signal, late]);
    failure.authorization = ready.headers.get('Authorization') ?? undefined;
    failure.request = { url: ready.url };
    response = await (request.onSent ? sendFollowed(ready, request.onSent) : fetch(ready));
    answer = await readBody(response, responseType);
  } catch (error) {
    failure.message = error instanceof Error ? error.message : String(error);
    if (signal?.aborted) Object.assign(failure, { name: 'CanceledError', code: 'ERR_CANCELED' });
    else if (late?.aborted) failure.code = 'ECONNABORTED';
    throw failure;
  }
  const pending = response.status === 202 && (answer as { status?: unknown } | undefined)?.status === 'pending';
  // Of a proxy, a network that wants a sign-in, or a server that doesn't know the address: never what was asked for.
  const isPage = responseType === 'json' && response.headers.get('content-type')?.startsWith('text/html');
  const { method = 'get', isAnswer = method === 'get' && responseType === 'json' ? isGiven : undefined } = request;
  // Whoever took nothing for an answer would show an empty list, or a sum of 0.
  const isOther = isPage || (response.ok && !pending && isAnswer?.(answer) === false);
  if (response.ok && !pending && !isOther) return answer;
  const found = isPage ? 'a web page and ' : isOther ? 'another answer and ' : '';
  failure.message = `Request failed with ${found}status code ${response.status}`;
  const headers = Object.fromEntries(response.headers);
  failure.response = { status: response.status, data: isOther ? undefined : answer, headers };
  if (response.status === 403 && failure.authorization) for (const listener of refusals) listener();
  throw failure;
}

function prepare(request: Request, base: string, signals: (AbortSignal | undefined)[]): globalThis.Request {
  const { url, method = 'get', params, data, anonymous } = request;
  const headers = new Headers({ Accept: 'application/json, text/plain, */*' });
  const token = storage.get('token');
  if (token && !anonymous) headers.set('Authorization', `token ${token}`);
  // Whoever has opened a public link without a login is known by that alone.
  const share_uid = token || anonymous ? undefined : getShareUID() || undefined;
  const ready = data instanceof FormData || data instanceof Blob || typeof data === 'string' || data === undefined;
  if (!ready) headers.set('Content-Type', 'application/json');
  // The user may have chosen another language than the system's.
  const language = globalThis.document?.documentElement.lang;
  if (language) headers.set('Accept-Language', language);
  for (const [name, value] of Object.entries(request.headers ?? {})) headers.set(name, value);
  return new globalThis.Request(
    new URL(base + url + queryText({ share_uid, ...params }, url), globalThis.location?.href),
    {
      method: method.toUpperCase(),
      headers,
      body: ready ? data : JSON.stringify(data),
      signal: AbortSignal.any(signals.filter((signal) => signal !== undefined)),
    },
  );
}

async function readBody(response: Response, type: NonNullable<RequestOptions['responseType']>): Promise<unknown> {
  if (response.ok && response.status !== 202) {
    if (type === 'blob') return response.blob();
    if (type === 'arraybuffer') return response.arrayBuffer();
    if (type === 'text') return response.text();
  }
  const text = await responseText(response);
  try {
    return text === '' ? undefined : withoutGaps(JSON.parse(text));
  } catch {
    return text;
  }
}

/** What authors have made: there a place in a list may mean something, and each kind has a reader of its own. */
const DOCUMENTS = new Set(['setting', 'config', 'content', 'option']);

/**
 * Some servers leave null in a list of records, and a single one would take down the page that shows the others. Rows and
 * lists of values keep theirs: there it is a value.
 */
function withoutGaps(answer: unknown): unknown {
  if (Array.isArray(answer)) {
    if (!answer.every((entry) => entry === null || isRecord(entry))) return answer;
    const records = answer.includes(null) ? answer.filter(isRecord) : answer;
    for (const record of records) withoutGaps(record);
    return records;
  }
  if (!isRecord(answer)) return answer;
  for (const key in answer) {
    const member = answer[key];
    if (typeof member === 'object' && member !== null && !DOCUMENTS.has(key)) answer[key] = withoutGaps(member);
  }
  return answer;
}

/** Lists repeat their name; missing values are left out. */
function queryText(params: Query | undefined, url: string): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(params ?? {})) {
    for (const single of Array.isArray(value) ? value : [value]) {
      if (single === undefined || single === null) continue;
      query.append(name, typeof single === 'object' ? JSON.stringify(single) : String(single));
    }
  }
  const text = query.toString();
  return text && (url.includes('?') ? '&' : '?') + text;
}
