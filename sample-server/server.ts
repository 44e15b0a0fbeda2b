/*
 * Answers HTTP requests from state in memory: page files for GET outside the service paths,
 * registered handlers for the rest. The constructor sets up the clock, the store and then the
 * areas, each of which is handed the server when it registers. A request passes through #answer,
 * which reads the body, records the call and applies any disturbance, then #handle, which finds
 * the route and the account, and last the wrapper made by `route`, which checks rights and writes
 * the log. Logins, ended tokens and made records are shared between these steps.
 */
import { randomUUID } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type AreaControls, areas } from './areas';
import { Control, type Disturbance } from './control';
import type { Account } from './data/company';
import { tables } from './data/tables';
import { RefusedRequest, Reply, readBody, reply, type SampleRequest, type UploadedFile } from './http';
import { servePage } from './pages';
import { AUDITED } from './permissions/audited';
import { NEEDED } from './permissions/features';
import { SampleStore } from './store';
import { EventStream } from './streams';

/** Every other address is a file of the pages. */
const SERVICES = /^\/(api|media|sys|s|external-connections)\//;

/**
 * A plain result is sent as 200, a Reply brings its own status and headers, and a promise of
 * either is awaited.
 */
export type Handler = (request: SampleRequest) => unknown;

interface Route {
  method: string;
  /**
   * The path split at '/', with the empty pieces at both ends: '/api/test/' gives ['', 'api',
   * 'test', '']. A missing final slash therefore makes a different route.
   */
  segments: string[];
  handler: Handler;
  open: boolean;
}

export interface SampleServerOptions {
  /** "demo" fills every area with the company's records; "empty" knows only its people. */
  seed?: 'demo' | 'empty';
  /** The server's clock: sample records are dated relative to it, so that every start gives the same data. */
  now?: Date;
  /** How many work in the larger of the two organisations; 3000 by default. */
  people?: number;
}

export interface Session {
  id: number;
  account: Account;
  organisationId: number;
  kind: 'web' | 'client' | 'mobile';
  device: string;
  address: string;
  /**
   * Milliseconds from the system's clock, not from the server's adjustable one.
   */
  login_time: number;
  last_activity: number;
}

/** A small platform server with its state in memory: for the demo and the tests, never a part of the client. */
export class SampleServer {
  readonly control = new Control();
  readonly #now: () => Date;
  readonly seed: 'demo' | 'empty';
  readonly people: number;
  /** The database with the rows of all areas. */
  readonly store: SampleStore;
  /** What each area offers to tests and to its neighbours. */
  readonly areas: AreaControls;
  readonly #routes: Route[] = [];
  readonly #sessions = new Map<string, Session>();
  /**
   * Ended tokens with the reason that later calls using them are given.
   */
  readonly #expired = new Map<string, string>();
  /** What each account has made, by its address. */
  readonly #made = new Set<string>();
  #lastSession = 0;
  /** While it gives true for a path, the server is closed for it. */
  isClosed: (path: string) => boolean = () => false;
  readonly #http = createServer((request, response) => void this.#answer(request, response));

  constructor({ seed = 'demo', now = new Date(), people = 3000 }: SampleServerOptions = {}) {
    this.seed = seed;
    this.people = people;
    const started = performance.now();
    // Adds the time elapsed since the start to the given date: 2500 ms after a start at 10:00:00
    // it reads 10:00:02.5. performance.now never runs backwards, so a change of the system's clock
    // has no effect here.
    this.#now = () => new Date(now.getTime() + performance.now() - started);
    // These callbacks use `this.areas`, which is assigned only further down, so the store must not
    // call them while it is being built.
    this.store = new SampleStore(this.#now, {
      sheetRights: (sheet, reader) => this.areas.permissions.sheetRights(sheet, reader),
      attributesOf: (reader) => this.areas.organisation.attributesOf(reader),
      maskingRule: (id) => this.areas.maskingRules.rules.find((rule) => String(rule.id) === String(id)),
    });
    // The rows are added before the areas register, so an area can already read them while doing
    // so.
    if (seed === 'demo') for (const table of tables) this.store.addNew(table);
    const controls: Record<string, unknown> = {};
    // This is the same object that the loop fills. An area that looks at its neighbours while
    // registering sees only those listed before it; the others have to be read later, when a
    // request comes in.
    this.areas = controls as unknown as AreaControls;
    const list: Record<string, (server: SampleServer) => unknown> = areas;
    for (const [name, register] of Object.entries(list)) controls[name] = register(this);
  }

  /** Its clock begins where its options say, and runs on. */
  get now(): Date {
    return this.#now();
  }

  get(path: string, handler: Handler, options?: { open?: boolean }): void {
    this.route('GET', path, handler, options);
  }

  post(path: string, handler: Handler, options?: { open?: boolean }): void {
    this.route('POST', path, handler, options);
  }

  /** Adds a route; a path segment ":name" takes any value. `open` routes need no login. */
  route(method: string, path: string, answer: Handler, { open = false } = {}): void {
    // Looked up once, by the pattern as registered, such as 'GET /api/test/:id/', not by the
    // address of a request.
    const needed = NEEDED[`${method} ${path}`];
    const audited = AUDITED[`${method} ${path}`];
    const handler: Handler = async (request) => {
      const rights = typeof needed === 'function' ? needed(request, this) : needed;
      // The result of check is not used, so only an exception from it stops the request.
      if (rights?.length) this.areas.permissions.check(request, ...rights);
      // The note is made before the handler runs, while the state it may describe is still
      // unchanged. It is logged only if the handler neither throws nor replies with 400 or more.
      const note = audited?.(request, this);
      const result = await answer(request);
      const isDone = !(result instanceof Reply) || result.status < 400;
      if (note && isDone) this.areas.organisation.log(request, note);
      return result;
    };
    this.#routes.push({ method, segments: path.split('/'), handler, open });
  }

  /** Logs an account in and returns its token. */
  login(account: Account, organisationId = account.organisations[0] ?? 0): string {
    // A UUID without its hyphens, which leaves 32 hexadecimal digits.
    const token = randomUUID().replaceAll('-', '');
    this.#lastSession += 1;
    const now = Date.now();
    const place = { kind: 'client', device: '', address: '127.0.0.1' } as const;
    this.#sessions.set(token, {
      ...{ id: this.#lastSession, account, organisationId },
      ...{ ...place, login_time: now, last_activity: now },
    });
    return token;
  }

  loginByName(username: string): string {
    const account = this.areas.accounts.everybody.find((entry) => entry.username === username);
    if (!account) throw new Error(`No sample account "${username}"`);
    return this.login(account);
  }

  session(token: string): Session | undefined {
    return this.#sessions.get(token);
  }

  /** All logins that hold, with their tokens. */
  sessions(): [token: string, session: Session][] {
    // A new array, so signOut can delete sessions while it loops over it.
    return [...this.#sessions];
  }

  /** Ends a login, or every login: later calls with it get 401 with this detail. */
  expire(token?: string, detail = 'Token has expired'): void {
    for (const key of token ? [token] : [...this.#sessions.keys()]) {
      this.#sessions.delete(key);
      this.#expired.set(key, detail);
    }
  }

  /** Ends the logins that are meant, and what is open with them. */
  signOut(isMeant: (session: Session) => boolean): void {
    for (const [token, session] of this.sessions()) {
      if (!isMeant(session)) continue;
      this.expire(token);
      // Expiring a token only affects later calls. A stream that is already open has to be closed
      // separately.
      for (const stream of this.control.streams()) if (stream.token === token) stream.close();
    }
  }

  /**
   * Port 0 lets the system choose a free port, and the returned address holds the actual one. If
   * listening fails, for example because the port is taken, the promise is rejected.
   */
  async listen(port = 0, host = '127.0.0.1'): Promise<string> {
    await new Promise<void>((resolve, reject) => {
      this.#http.once('error', reject);
      this.#http.listen(port, host, resolve);
    });
    return this.url;
  }

  get url(): string {
    // address() gives null until the server listens, so this getter may be used only after
    // `listen` has resolved.
    const { address, port } = this.#http.address() as AddressInfo;
    return `http://${address}:${port}`;
  }

  async close(): Promise<void> {
    this.store.close();
    // Without this, the callback of close would wait for connections that are still open, such as
    // event streams.
    this.#http.closeAllConnections();
    await new Promise((resolve) => this.#http.close(resolve));
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const address = new URL(request.url ?? '/', 'http://sample');
    const path = address.pathname;
    try {
      // `return await` keeps a failure of servePage inside this try, so that it is answered below.
      if (request.method === 'GET' && !SERVICES.test(path)) return await servePage(path, response);
      const { body, files } = await readBody(request);
      const query = Object.fromEntries(address.searchParams);
      const method = request.method ?? 'GET';
      const call = { method, path, query, headers: request.headers, body, files, at: Date.now() };
      // Recorded before the closed check and the route lookup, so refused and unknown calls are
      // seen too.
      const disturbance = this.control.record(call);
      await disturbance?.until;
      // `true` cuts the connection before the handler runs. Any other truthy value is acted on
      // after it, so the work is done and only the answer is lost.
      if (disturbance?.drop === true) return void response.destroy();
      if (disturbance?.status) {
        return send(response, reply(disturbance.status, disturbance.body, disturbance.headers));
      }
      if (this.isClosed(path)) return send(response, reply(503, { detail: '服务器正在还原备份，请稍候' }));
      const result = await this.#handle(call, body, files, response);
      if (disturbance?.drop) return void response.destroy();
      // A handler that opened an event stream or wrote to `raw` has already sent its headers, and
      // a second answer would throw.
      if (!response.headersSent && !response.destroyed) send(response, edited(result, disturbance?.edit));
    } catch (error) {
      if (error instanceof RefusedRequest) return send(response, reply(error.status, { detail: error.message }));
      // A SyntaxError, such as JSON.parse throws, is answered with 400 and not logged; other
      // unexpected errors are logged and give 500.
      const broken = error instanceof SyntaxError;
      if (!broken) console.error(`[SampleServer] ${request.method} ${path}:`, error);
      if (!response.headersSent) send(response, reply(broken ? 400 : 500, { detail: String(error) }));
      else response.destroy();
    }
  }

  async #handle(
    call: { method: string; path: string; query: Record<string, string>; headers: IncomingMessage['headers'] },
    body: unknown,
    files: UploadedFile[],
    response: ServerResponse,
  ): Promise<unknown> {
    const segments = call.path.split('/');
    const found = this.#find(call.method, segments);
    // An unknown route gives 404 even without a login, since the account is checked only
    // afterwards.
    if (!found) return reply(404, { detail: `未找到 ${call.method} ${call.path}` });
    const token = /^token (.+)$/.exec(call.headers.authorization ?? '')?.[1] ?? '';
    const session = this.#sessions.get(token);
    const visitor = this.areas.shares.visitor({ ...call, body: body as Record<string, unknown> });
    // A share's visitor takes precedence over the caller's own login, for the account and the
    // organisation alike.
    const { account, organisationId } = visitor ?? session ?? {};
    if (!account && !found.open) {
      const reason = call.query.share_uid ? '链接已失效，请联系分享给您的人。' : '身份认证信息未提供。';
      // The reason remembered for an ended token comes first, then the text for a share link, then
      // the general one.
      return reply(401, { detail: this.#expired.get(token) ?? reason });
    }
    if (session) {
      session.last_activity = Date.now();
      // `||=` fills in the device once; an agent that gives an empty text leaves it open for the
      // next call.
      session.device ||= deviceOf(call.headers['user-agent']);
    }
    const params: Record<string, string> = {};
    found.segments.forEach((segment, index) => {
      // Decoded only after the path was split, so 'a%2Fb' stays one segment and arrives as 'a/b'.
      if (segment.startsWith(':')) params[segment.slice(1)] = decodeURIComponent(segments[index] ?? '');
    });
    if (organisationId) await this.areas.userExtension.renew(organisationId);
    const answer = await found.handler({
      ...call,
      params,
      body: body as Record<string, unknown>,
      files,
      account: account as Account,
      organisationId: organisationId ?? 0,
      token,
      isFromAfar: response.socket?.remoteAddress !== response.socket?.localAddress,
      raw: response,
      // The stream is created only when the handler asks for it, so other routes keep an ordinary
      // response.
      events: () => {
        const stream = new EventStream(call.path, token, response);
        this.control.addStream(stream);
        return stream;
      },
    });
    const { id } = (answer ?? {}) as { id?: unknown };
    // A copy belongs to the list of its original. If account 3 posts to '/api/report/7/copy/' and
    // the answer has id 9, the list is '/api/report/' and the entry is '3 /api/report/9/'.
    const list = call.path.replace(/[^/]+\/copy\/$/, '');
    if (call.method === 'POST' && account && id !== undefined) this.#made.add(`${account.id} ${list}${id}/`);
    return answer;
  }

  /**
   * Compares the request's full path with the recorded address, so it holds for the record's own
   * address and not for paths below it.
   */
  hasMade({ account, path }: SampleRequest): boolean {
    return this.#made.has(`${account.id} ${path}`);
  }

  /** A fixed segment wins over a ":name", so that "/report/new/" is not taken for a report. */
  #find(method: string, segments: string[]): Route | undefined {
    // A ':name' segment needs a value, so '/api/test//' does not fit '/api/test/:id/'.
    const fits = this.#routes.filter(
      (route) =>
        route.method === method &&
        route.segments.length === segments.length &&
        route.segments.every(
          (segment, index) => segment === segments[index] || (segment[0] === ':' && segments[index]),
        ),
    );
    const names = (route: Route) => route.segments.filter((segment) => segment.startsWith(':')).length;
    // The route with the fewest names wins. The sort is stable, so among equals the one registered
    // first is taken, and no fit at all gives undefined.
    return fits.sort((one, other) => names(one) - names(other))[0];
  }
}

/** "Chrome 138 · Linux" */
function deviceOf(agent = ''): string {
  const system = /Windows|Macintosh|Android|iPhone|Linux/.exec(agent)?.[0] ?? '';
  const browser = /Chrome\/(\d+)/.exec(agent);
  // Parts that were not recognised are left out, so no separator stands alone, and an unknown
  // agent gives an empty text.
  return [browser && `Chrome ${browser[1]}`, system].filter(Boolean).join(' · ');
}

/** Only what says something in JSON can be damaged; refusals and files stay. */
function edited(result: unknown, edit: Disturbance['edit']): unknown {
  const { status, body } = result instanceof Reply ? result : reply(200, result);
  if (!edit || status !== 200 || typeof body !== 'object' || Buffer.isBuffer(body)) return result;
  const next = edit(body);
  // An edit may return a Reply to change the status as well; any other value becomes the new body
  // with 200.
  return next instanceof Reply ? next : reply(200, next);
}

function send(response: ServerResponse, result: unknown): void {
  // A handler that returns nothing is answered with {}, so callers can still parse JSON. A Reply
  // without a body is sent empty.
  const answer = result instanceof Reply ? result : reply(200, result ?? {});
  const plain = typeof answer.body === 'string' || Buffer.isBuffer(answer.body);
  // The reply's own headers come last and therefore override the JSON content type.
  response.writeHead(answer.status, {
    ...(answer.body === undefined || plain ? {} : { 'content-type': 'application/json; charset=utf-8' }),
    ...answer.headers,
  });
  response.end(plain || answer.body === undefined ? answer.body : JSON.stringify(answer.body));
}

export function createSampleServer(options?: SampleServerOptions): SampleServer {
  return new SampleServer(options);
}
