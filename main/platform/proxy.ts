import http, {
  type ClientRequest,
  type IncomingHttpHeaders,
  type IncomingMessage,
  type OutgoingHttpHeaders,
  type ServerResponse,
} from 'node:http';
import https from 'node:https';
import { type Duplex, Writable } from 'node:stream';

export interface ProxyRoute {
  /** The server's address, without a trailing "/". */
  server: string;
  /** What follows it: path and query. */
  path: string;
  /** The path of the client's pages that stands for the server's address. */
  prefix: string;
  /** It isn't the client's own: its documents don't run as pages of the client, and nothing of it stays on the disk. */
  isPlatform: boolean;
  /** Hears of all bytes of the page's request that have left this machine so far. */
  onSent?(bytes: number): void;
}

// Short, so that a connection is seldom taken up again just when the server closes it.
const IDLE_SOCKET_MS = 1500;
const MAX_REDIRECTS = 5;

const agents = {
  http: new http.Agent({ keepAlive: true, timeout: IDLE_SOCKET_MS }),
  https: new https.Agent({ keepAlive: true, timeout: IDLE_SOCKET_MS }),
};

const CONNECTION_HEADERS = ['connection', 'keep-alive', 'te', 'trailer', 'transfer-encoding', 'upgrade'];
// The pages' own address means nothing to a server, and some refuse it.
const PAGE_HEADERS = ['host', 'origin', 'referer'];
// In an answer these would act on the client's own pages.
const ORIGIN_HEADERS = ['clear-site-data', 'service-worker-allowed', 'set-cookie'];
// All that goes along to another host than the one the page asked: no token, no cookie.
const HARMLESS_HEADERS = ['accept', 'accept-encoding', 'accept-language', 'range', 'user-agent'];

/**
 * Passes a page's request on to a server and streams both bodies. When the page leaves, the server's side is cut too. A server
 * that doesn't answer looks to the page like any failed connection.
 */
export function passOn(request: IncomingMessage, response: ServerResponse, route: ProxyRoute): void {
  const onlyReads = request.method === 'GET' || request.method === 'HEAD';

  const send = (target: URL, method: string | undefined, headers: OutgoingHttpHeaders, redirects = 0): void => {
    const secure = target.protocol === 'https:';
    const options = { method, headers, agent: secure ? agents.https : agents.http };
    const outgoing = (secure ? https : http).request(target, options);
    response.once('close', () => outgoing.destroy());

    outgoing.on('response', (reply) => {
      const location = redirectTarget(reply, target);
      if (location && !isBelow(location.href, route.server) && isFetch(request)) {
        // The browser would take the page's token along, and with 307 and 308 all that it has sent.
        reply.resume();
        const follows = (onlyReads || reply.statusCode! < 307) && redirects < MAX_REDIRECTS;
        const next = onlyReads ? method : 'GET';
        if (follows) send(location, next, pick(request.headers, HARMLESS_HEADERS), redirects + 1);
        else fail(request, response);
        return;
      }
      if (redirects > 0) delete reply.headers['set-cookie']; // another host's, and not for this one
      response.writeHead(reply.statusCode!, replyHeaders(reply.headers, location, route));
      response.write(Buffer.alloc(0)); // sends them now; `flushHeaders` would garble file names in Chinese
      reply.on('error', () => response.destroy());
      reply.pipe(response);
    });

    outgoing.on('error', () => {
      // Perhaps the server closed the idle connection just as it was taken up again. Only reading can be tried twice.
      const again = onlyReads && outgoing.reusedSocket && !response.headersSent && !response.destroyed;
      if (again) send(target, method, headers, redirects);
      else fail(request, response);
    });

    if (onlyReads || redirects > 0) outgoing.end();
    else request.pipe(route.onSent ? counting(outgoing, route.onSent) : outgoing);
  };

  const headers = omit(request.headers, [...CONNECTION_HEADERS, ...PAGE_HEADERS]);
  send(new URL(route.server + route.path), request.method, headers);
}

/**
 * Takes the next piece only when the last one is on its way. The page itself can't count: what it sends to the host arrives at
 * once, however slow the server's line is.
 */
function counting(outgoing: ClientRequest, onSent: (bytes: number) => void): Writable {
  let sent = 0;
  return new Writable({
    write(piece: Buffer, _encoding, done) {
      outgoing.write(piece, (error) => {
        if (!error) {
          sent += piece.length;
          onSent(sent);
        }
        done(); // whoever made the request hears of the failure
      });
    },
    final(done) {
      outgoing.end(done);
    },
  });
}

function redirectTarget({ statusCode = 0, headers: { location } }: IncomingMessage, from: URL): URL | undefined {
  if (statusCode < 300 || statusCode > 399 || !location || !URL.canParse(location, from.href)) return undefined;
  const target = new URL(location, from);
  return /^https?:$/.test(target.protocol) ? target : undefined;
}

/** Joins a web socket of a page with the same one of a server. */
export function joinSocket(request: IncomingMessage, socket: Duplex, server: string): void {
  const headers = omit(request.headers, PAGE_HEADERS);
  const outgoing = http.request(new URL(server + request.url), { headers });
  outgoing.on('upgrade', (reply, other) => {
    const lines = Object.entries(reply.headers).map(([name, value]) => `${name}: ${value}\r\n`);
    socket.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join('')}\r\n`);
    for (const end of [socket, other]) {
      end.on('error', () => {});
      end.on('close', () => (end === socket ? other : socket).destroy());
    }
    socket.pipe(other).pipe(socket);
  });
  outgoing.on('response', () => socket.destroy());
  outgoing.on('error', () => socket.destroy());
  outgoing.end();
}

/** Lets the page see a failed connection. */
function fail(request: IncomingMessage, response: ServerResponse): void {
  // The browser repeats a request whose connection just breaks, and the server may have acted on it already. It takes a
  // redirect to nowhere for a failure, and repeats nothing.
  if (response.headersSent || response.destroyed || request.headers['sec-fetch-dest'] === 'document')
    response.destroy();
  else response.writeHead(303, { location: 'about:blank' }).end();
}

function isBelow(address: string, server: string): boolean {
  return address.startsWith(server) && /^([/?#]|$)/.test(address.slice(server.length));
}

/** A script's own request, which may carry a token. Pictures, frames and the like go wherever the server sends them. */
function isFetch({ headers }: IncomingMessage): boolean {
  const mode = headers['sec-fetch-mode'];
  return mode !== 'navigate' && mode !== 'no-cors';
}

function replyHeaders(headers: IncomingHttpHeaders, location: URL | undefined, route: ProxyRoute): OutgoingHttpHeaders {
  const reply: OutgoingHttpHeaders = omit(headers, [...CONNECTION_HEADERS, ...ORIGIN_HEADERS]);
  for (const name of Object.keys(reply)) if (name.startsWith('access-control-')) delete reply[name];
  if (location) {
    const { href } = location;
    reply.location = isBelow(href, route.server) ? route.prefix + href.slice(route.server.length) : href;
  }
  // Whoever comes next would find it in the browser's cache, also after a sudden end.
  if (route.isPlatform) reply['cache-control'] = 'no-store';
  // Each server gets only its own cookies back.
  const cookies = route.prefix && headers['set-cookie'];
  if (cookies) reply['set-cookie'] = cookies.map((cookie) => moveCookie(cookie, route.prefix));
  // Browsers guess at types that are broken, and may take anything for a page. Only this one would not show in a sandbox.
  if (route.isPlatform && headers['content-type'] !== 'application/pdf') {
    const policies = [headers['content-security-policy'], 'sandbox allow-scripts'];
    reply['content-security-policy'] = policies.filter(Boolean).join(', ');
  }
  return reply;
}

function moveCookie(cookie: string, prefix: string): string {
  const parts = cookie.split(';').map((part) => part.trim());
  const path = parts.find((part) => /^path=\//i.test(part))?.slice('path='.length) ?? '/';
  return [...parts.filter((part) => !/^(path|domain)=/i.test(part)), `Path=${prefix}${path}`].join('; ');
}

function omit(headers: IncomingHttpHeaders, names: string[]): IncomingHttpHeaders {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !names.includes(name)));
}

function pick(headers: IncomingHttpHeaders, names: string[]): IncomingHttpHeaders {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => names.includes(name)));
}
