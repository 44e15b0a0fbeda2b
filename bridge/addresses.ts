/** Where the client's own pages live: a fixed origin, served by the host on a guarded loopback port. */
export const PAGE_ORIGIN = 'http://app.localhost';

/** A page that sends files gives them a name in this header, and hears from the host how much of them has left the machine. */
export const UPLOAD_HEADER = 'x-upload-id';

/** Base paths of the platform server's services. */
export const YBI_BASE = '/api/yqt';
export const AGENT_BASE = '/api/agents';
export const KR_BASE = '/api/kr';
export const ADMIN_BASE = '/api/admin';

const SERVER_PREFIX = '/server/';

/** The path under which the host passes requests on to one server of the list. */
export function serverPath(serverId: string): string {
  return SERVER_PREFIX + encodeURIComponent(serverId);
}

/** Takes "/server/<id>/rest" apart; undefined for every other path. */
export function splitServerPath(path: string): { serverId: string; rest: string } | undefined {
  if (!path.startsWith(SERVER_PREFIX)) return undefined;
  const end = path.indexOf('/', SERVER_PREFIX.length);
  const id = end < 0 ? path.slice(SERVER_PREFIX.length) : path.slice(SERVER_PREFIX.length, end);
  try {
    return id ? { serverId: decodeURIComponent(id), rest: end < 0 ? '/' : path.slice(end) } : undefined;
  } catch {
    return undefined; // broken percent escapes name no server
  }
}

// Uploaded files, on Windows also behind a drive root, as a page loaded from a local file would ask for them.
const SERVER_RESOURCE = /^(?:\/[a-z]:)?(\/media\/.*)$/i;

/** The server's path of an uploaded file that a page asks for as if it were its own; undefined for other paths. */
export function serverResourcePath(path: string): string | undefined {
  return SERVER_RESOURCE.exec(path)?.[1];
}

/** Downloads of the services are no pages of the client either. */
const isServicePath = (path: string) => path.startsWith('/api/');

/**
 * The server's own address of an uploaded file or a download that a page of the client asks for as if it were its own;
 * undefined for every other request.
 */
export function resolvePackagedServerResourceUrl(request: string, server: string | undefined): string | undefined {
  const url = parse(request);
  if (!server || !url || (url.protocol !== 'file:' && url.origin !== PAGE_ORIGIN)) return undefined;
  const path = isServicePath(url.pathname) ? url.pathname : serverResourcePath(url.pathname);
  return path && server.replace(/\/+$/, '') + path + url.search;
}

const FILE_BUSINESS_ROUTE =
  /^\/(?:(?:table-designer|html-bi-designer|ad-hoc-designer|chart-designer|pcAppShow|flows\/workbench|bi)(?:\/|$)|(?:schema|config)\/[^/]+)/;

/**
 * The client's route (path, query and fragment) that an address stands for, or undefined when the address belongs to a
 * server resource, another site or no page at all.
 */
export function resolveInternalRoute(
  address: string,
  current: string,
  rendererAddress?: string,
  trustedOrigins: readonly string[] = [],
): string | undefined {
  const target = parse(address);
  const from = parse(current);
  if (!target || !from) return undefined;
  const tail = target.search + target.hash;
  if (target.protocol === 'file:') return fileRoute(target, from, tail);
  if (target.protocol !== 'http:' && target.protocol !== 'https:') return undefined;
  const origins = [rendererAddress, current, ...trustedOrigins].map((text) => text && parse(text)?.origin);
  if (!origins.includes(target.origin)) return undefined;
  const server = trustedOrigins.map(parse).find((trusted) => trusted?.origin === target.origin);
  const base = server?.pathname.replace(/\/$/, '') ?? '';
  const pathname = target.pathname.startsWith(`${base}/`) ? target.pathname.slice(base.length) : target.pathname;
  if (serverResourcePath(pathname) || splitServerPath(pathname) || isServicePath(pathname)) return undefined;
  // The client's index page carries its route in the fragment, also where a server shows it in a browser.
  if (/^\/(?:index\.html)?$/i.test(pathname) && target.hash.startsWith('#/')) return target.hash.slice(1);
  return (pathname || '/') + tail;
}

/** With these an address logs its reader in. */
export const LOGIN_PARAMETERS = ['token', 'username', 'password', 'org_id'] as const;

/**
 * A route of the client without them. Pages open none with a login: whoever has written the address would choose as whom
 * its reader goes on.
 */
export function withoutLogin(route: string): string {
  const [, path = '', query = '', fragment = ''] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(route) ?? [];
  const cut = (part: string) => {
    const parameters = new URLSearchParams(part.slice(1));
    if (!LOGIN_PARAMETERS.some((name) => parameters.has(name))) return part;
    for (const name of LOGIN_PARAMETERS) parameters.delete(name);
    return parameters.size > 0 ? `${part[0]}${parameters}` : '';
  };
  return path + cut(query) + cut(fragment);
}

function fileRoute(target: URL, from: URL, tail: string): string | undefined {
  const path = target.pathname;
  if (serverResourcePath(path)) return undefined;
  if (/\/index\.html$/i.test(path)) return target.hash.slice(1) || '/';
  const drivePath = /^\/[a-z]:(\/.*)$/i.exec(path)?.[1];
  if (from.protocol === 'file:' && /\/index\.html$/i.test(from.pathname)) {
    const folder = from.pathname.slice(0, from.pathname.lastIndexOf('/'));
    if (path.startsWith(`${folder}/`)) return path.slice(folder.length) + tail;
    if (drivePath && FILE_BUSINESS_ROUTE.test(drivePath)) return drivePath + tail;
  }
  return drivePath === undefined ? (path || '/') + tail : undefined;
}

function parse(text: string): URL | undefined {
  return URL.canParse(text) ? new URL(text) : undefined;
}
