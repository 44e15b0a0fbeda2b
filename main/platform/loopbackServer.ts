import { randomUUID } from 'node:crypto';
import { createReadStream, readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import http, { type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, sep } from 'node:path';
import type { Duplex } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { PAGE_ORIGIN, serverPath, serverResourcePath, splitServerPath, UPLOAD_HEADER } from '../../bridge/addresses';
import { AUTHOR_PAGE, CONTENT_TYPES, POLICY_FILE } from '../../bridge/pagePolicy';
import type { UploadProgress } from '../../bridge/records';
import { joinSocket, passOn } from './proxy';

export interface LoopbackServerOptions {
  pages: { directory: string } | { address: string };
  /** Image file of the window icon. */
  icon?: string;
  getServerAddress(serverId?: string): string | undefined;
  onUpload?(progress: UploadProgress): void;
}

export interface Body {
  /** Content type. */
  type: string;
  content: Buffer | string;
  /** What the browser lets it do. */
  policy?: string;
}

/** Without an origin, so that it leaves no cookie that the client's own pages would send along. */
export const STRANGE_PAGE =
  'sandbox allow-scripts allow-forms allow-modals allow-downloads allow-popups allow-popups-to-escape-sandbox';

/** Large bridge messages travel under this name, so that six slow requests of the pages don't hold them up. */
export const BODY_ORIGIN = 'http://bridge.app.localhost';

/** A new window opens here, with its id behind it, and is sent on to the page that it is for, if that is known by then. */
export const EMPTY_PAGE = '/window/';

/** Also what a refusal shows: a first window opens before the browser has its keys, and must not end at an error page. */
const EMPTY_DOCUMENT: Body = { type: 'text/html; charset=utf-8', content: '<!doctype html>' };

const PAGE_KEY = 'client-key';
const FRAME_KEY = 'client-frame-key';
const HOST_NAME = /^(?:([a-z0-9-]+)\.)?app\.localhost$/;
const BODY_NAME = 'bridge';
const STREAM_NAME = /^s\d+$/;
const ICON = '/favicon.ico';
const FORGOTTEN_BODY_MS = 60_000;

/**
 * Serves the client's pages to our own browser, which sees this port as `PAGE_ORIGIN`, and passes their requests on to the
 * servers. Everybody else on this machine is turned away.
 */
export class LoopbackServer {
  private readonly server = http.createServer((request, response) => {
    try {
      this.handle(request, response);
    } catch {
      response.writeHead(400).end(); // an address that is none
    }
  });
  private readonly pageKey = randomUUID();
  private readonly frameKey = randomUUID();
  private readonly bodies = new Map<string, Body>();
  private readonly documents = new Map<string, Body>();
  private readonly firstPages = new Map<string, string>();
  private readonly pagePolicy: string;

  constructor(private readonly options: LoopbackServerOptions) {
    const { pages } = options;
    this.pagePolicy = 'directory' in pages ? readFileSync(join(pages.directory, POLICY_FILE), 'utf8') : '';
    this.server.requestTimeout = 0; // an upload may take its time
    this.server.on('upgrade', (request, socket) => this.upgrade(request, socket));
  }

  async listen(): Promise<number> {
    await new Promise<void>((resolve, reject) => {
      this.server.once('error', reject).listen(0, '127.0.0.1', resolve);
    });
    return (this.server.address() as AddressInfo).port;
  }

  /** The keys by which the server knows our browser. */
  getCookies() {
    const common = { domain: '.app.localhost', path: '/', httpOnly: true };
    return [
      { ...common, name: PAGE_KEY, value: this.pageKey, sameSite: 'Strict' as const },
      {
        // Sandboxed frames inside our pages load their pictures and styles with this one: nothing else reaches them.
        ...common,
        name: FRAME_KEY,
        value: this.frameKey,
        sameSite: 'None' as const,
        secure: true,
        partitionKey: { topLevelSite: PAGE_ORIGIN, hasCrossSiteAncestor: true },
      },
    ];
  }

  /** Keeps a large message until the page that is told its name fetches it. */
  putBody(content: string): string {
    const name = randomUUID();
    this.keepBody(name, { type: 'application/json', content: Buffer.from(content) });
    return name;
  }

  /** Gives what a page has left under this name, once. */
  takeBody(name: string): Body {
    const body = this.bodies.get(name);
    if (!body) throw new Error('The message has got lost');
    this.bodies.delete(name);
    return body;
  }

  /** Serves a document under a host name of its own, where it reaches nothing of the client's pages. */
  addDocument(document: Body): string {
    const name = `document-${randomUUID()}`;
    this.documents.set(name, document);
    return `http://${name}.app.localhost/`;
  }

  removeDocument(address: string): void {
    this.documents.delete(new URL(address).hostname.split('.')[0]!);
  }

  /** Where a new window goes as soon as it asks for its empty page. */
  setFirstPage(windowId: string, address: string | undefined): void {
    if (address) this.firstPages.set(windowId, address);
    else this.firstPages.delete(windowId);
  }

  close(): void {
    this.server.close();
    this.server.closeAllConnections();
  }

  private handle(request: IncomingMessage, response: ServerResponse): void {
    const host = HOST_NAME.exec(request.headers.host ?? '');
    const name = host?.[1];
    const isStrangePage = Boolean(name && this.documents.get(name)?.policy);
    // Such a page has no origin, so the browser sends no key along. Nobody else knows its name.
    const isAdmitted = isStrangePage && isReading(request) ? this.takeKeys(request) : this.admit(request, response);
    if (!host || !isAdmitted) refuse(request, response);
    else if (isPreflight(request)) response.writeHead(204).end();
    else if (name === undefined) this.servePage(request, response);
    else if (name === BODY_NAME) void this.exchangeBody(request, response);
    else if (STREAM_NAME.test(name)) this.passToServer(request, response);
    else this.serveDocument(name, request, response);
  }

  /** Whether the request comes from our browser, and from a page that may ask for this. */
  private admit(request: IncomingMessage, response: ServerResponse): boolean {
    const { origin, host } = request.headers;
    const toPages = `http://${host}` === PAGE_ORIGIN;
    const fromPages = origin === PAGE_ORIGIN;
    if (fromPages && !toPages) {
      response.setHeader('access-control-allow-origin', PAGE_ORIGIN);
      response.setHeader('access-control-allow-credentials', 'true');
      response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE');
      response.setHeader('access-control-allow-headers', request.headers['access-control-request-headers'] ?? '');
      if (isPreflight(request)) return true; // it never carries a cookie, and gets nothing but this
    }
    const keys = this.takeKeys(request);
    if (keys.includes(this.pageKey)) return isReading(request) || fromPages;
    return keys.includes(this.frameKey) && isReading(request) && toPages;
  }

  /** Takes our keys out of the request, so that no server sees them. */
  private takeKeys({ headers }: IncomingMessage): string[] {
    const cookies = headers.cookie?.split('; ') ?? [];
    const isKey = (cookie: string) => cookie.startsWith(`${PAGE_KEY}=`) || cookie.startsWith(`${FRAME_KEY}=`);
    headers.cookie = cookies.filter((cookie) => !isKey(cookie)).join('; ');
    if (!headers.cookie) delete headers.cookie;
    return cookies.filter(isKey).map((cookie) => cookie.slice(cookie.indexOf('=') + 1));
  }

  private servePage(request: IncomingMessage, response: ServerResponse): void {
    const url = request.url ?? '/';
    const { pages, icon } = this.options;
    const { pathname } = new URL(url, PAGE_ORIGIN);
    if (splitServerPath(url) || serverResourcePath(url)) this.passToServer(request, response);
    else if (pathname.startsWith(EMPTY_PAGE)) this.openWindow(pathname.slice(EMPTY_PAGE.length), response);
    else if (pathname === AUTHOR_PAGE.path) send(response, AUTHOR_PAGE);
    else if (pathname === ICON && icon) void sendFile(icon, this.pagePolicy, request, response);
    else if ('address' in pages)
      passOn(request, response, { server: trimSlash(pages.address), path: url, prefix: '', isPlatform: false });
    else void sendFile(pageFile(pages.directory, pathname), this.pagePolicy, request, response);
  }

  private openWindow(id: string, response: ServerResponse): void {
    const location = this.firstPages.get(id);
    if (location) response.writeHead(302, { location, 'cache-control': 'no-store' }).end();
    else send(response, EMPTY_DOCUMENT);
  }

  private passToServer(request: IncomingMessage, response: ServerResponse): void {
    const url = request.url ?? '/';
    const target = splitServerPath(url);
    const path = target?.rest ?? serverResourcePath(url);
    const server = path && this.options.getServerAddress(target?.serverId);
    const onSent = this.followUpload(request);
    const prefix = target ? serverPath(target.serverId) : '';
    if (!server) send(response, undefined);
    else passOn(request, response, { server, path, prefix, isPlatform: true, onSent });
  }

  /** Tells of each percent. */
  private followUpload({ headers }: IncomingMessage): ((bytes: number) => void) | undefined {
    const id = headers[UPLOAD_HEADER];
    delete headers[UPLOAD_HEADER];
    const total = Number(headers['content-length']);
    if (typeof id !== 'string' || !total) return undefined;
    let told = 0;
    return (sent) => {
      const percent = Math.floor((100 * sent) / total);
      if (percent > told) this.options.onUpload?.({ id, sent, total });
      told = percent;
    };
  }

  private async exchangeBody(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const name = (request.url ?? '').slice(1);
    if (request.method === 'POST') {
      const content = await buffer(request);
      this.keepBody(name, { type: request.headers['content-type'] ?? '', content });
      response.writeHead(204).end();
    } else {
      send(response, this.bodies.get(name));
      this.bodies.delete(name);
    }
  }

  /** The development server tells its pages over a web socket what has changed. */
  private upgrade(request: IncomingMessage, socket: Duplex): void {
    const { pages } = this.options;
    const admitted = `http://${request.headers.host}` === PAGE_ORIGIN && this.takeKeys(request).includes(this.pageKey);
    if (admitted && 'address' in pages) joinSocket(request, socket, trimSlash(pages.address));
    else socket.destroy();
  }

  private serveDocument(name: string, request: IncomingMessage, response: ServerResponse): void {
    const { url = '/' } = request;
    const document = this.documents.get(name);
    if (url === ICON && this.options.icon) void sendFile(this.options.icon, this.pagePolicy, request, response);
    // An uploaded picture can be seen in the document but not read by its scripts: it comes from another origin.
    else if (serverResourcePath(url) && document?.policy) this.passToServer(request, response);
    else if (serverResourcePath(url)) response.writeHead(302, { location: PAGE_ORIGIN + url }).end();
    else send(response, url === '/' ? document : undefined);
  }

  private keepBody(name: string, body: Body): void {
    this.bodies.set(name, body);
    // A page that was closed or reloaded meanwhile never asks for it.
    setTimeout(() => this.bodies.delete(name), FORGOTTEN_BODY_MS).unref();
  }
}

function trimSlash(address: string): string {
  return address.replace(/\/$/, '');
}

function isReading({ method }: IncomingMessage): boolean {
  return method === 'GET' || method === 'HEAD';
}

function isPreflight({ method, headers }: IncomingMessage): boolean {
  return method === 'OPTIONS' && headers['access-control-request-method'] !== undefined;
}

function refuse({ headers }: IncomingMessage, response: ServerResponse): void {
  const isSentByOthers = headers['sec-fetch-dest'] === 'document' && headers['sec-fetch-site'] === 'cross-site';
  // Another site that sends a window of ours here, as its opener, would leave it empty: so the window keeps its page.
  if (isSentByOthers) response.writeHead(204).end();
  else send(response, EMPTY_DOCUMENT, 403);
}

function send(response: ServerResponse, body: Body | undefined, status = 200): void {
  if (!body) {
    response.writeHead(404).end();
    return;
  }
  const headers = { 'content-type': body.type, 'cache-control': 'no-store' };
  const policy = body.policy && { 'content-security-policy': body.policy };
  response.writeHead(status, { ...headers, ...policy }).end(body.content);
}

function pageFile(directory: string, path: string): string | undefined {
  try {
    const file = join(directory, path === '/' ? 'index.html' : decodeURIComponent(path));
    return file.startsWith(directory + sep) ? file : undefined;
  } catch {
    return undefined; // broken percent escapes
  }
}

async function sendFile(
  file: string | undefined,
  policy: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const found = file ? await stat(file).catch(() => undefined) : undefined;
  if (!file || !found?.isFile()) {
    // A window whose page is missing has to fail its load, and not to show an empty answer.
    if (request.headers['sec-fetch-dest'] === 'document') response.destroy();
    else response.writeHead(404).end();
    return;
  }
  const etag = `"${found.mtimeMs}-${found.size}"`;
  const headers = {
    etag,
    // The build names these after their content, so the browser may keep them, and compiled scripts with them.
    'cache-control': request.url?.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
    'content-type': CONTENT_TYPES[extname(file)] ?? 'application/octet-stream',
    'content-security-policy': policy,
  };
  if (request.headers['if-none-match'] === etag) {
    response.writeHead(304, headers).end();
    return;
  }
  response.writeHead(200, { ...headers, 'content-length': found.size });
  createReadStream(file)
    .on('error', () => response.destroy())
    .pipe(response);
}
