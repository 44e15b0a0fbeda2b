/**
 * Addresses of the platform server as a page may use them. Pages reach their server only through the host's proxy, so
 * nobody joins addresses by hand:
 *
 *   serverAddress('/media/logo.png')   → what an <img>, a link or a fetch takes
 *   originalAddress(address)           → the server's own address, before it is copied or opened outside
 *   streamAddress('/api/agents/…')     → for each long-lived stream; fetch it with `credentials: 'include'`
 */
import { PAGE_ORIGIN, serverPath, splitServerPath } from '../../../bridge/addresses';
import type { ServerEntry } from '../../../bridge/records';

type PageServer = Pick<ServerEntry, 'id' | 'url'>;

let server: PageServer | undefined;

/** Which server this page talks to. It stays the same until the page loads again, also when the user switches. */
export function setPageServer(entry: PageServer | undefined): void {
  server = entry;
}

export function getPageServer(): PageServer | undefined {
  return server;
}

/** Empty while no server is known, and in a plain browser, where the server itself delivered the page. */
export function serverBase(): string {
  return server ? PAGE_ORIGIN + serverPath(server.id) : '';
}

/** Relative addresses and those of the page's server become loadable; every other address stays as it is. */
export function serverAddress(address: string): string {
  const own = pathOnServer(address);
  return own === undefined ? address : serverBase() + own;
}

/**
 * Whether a loadable address leads to the page's server, or below another base of its: the user's token goes nowhere
 * else. All servers of the user share the origin of the client's pages, so that the path has to fit too.
 */
export function isOwnServer(address: string, otherBase?: string): boolean {
  if (!URL.canParse(address, location.href)) return false;
  const target = new URL(address, location.href);
  const own = [serverBase(), otherBase, server ? undefined : location.origin];
  return own.some((base) => {
    if (!base) return false;
    const { origin, pathname } = new URL(base, location.href);
    const folder = pathname.replace(/\/+$/, '');
    return target.origin === origin && (target.pathname === folder || target.pathname.startsWith(`${folder}/`));
  });
}

/** The way back: the server's own address, for the clipboard, another program or another machine. */
export function originalAddress(address: string): string {
  const own = pathOnServer(address);
  if (own === undefined) return address;
  return (server ? withoutSlash(server.url) : location.origin) + own;
}

/**
 * A browser holds six connections per host name, for all windows together. Each stream therefore gets a name of its
 * own, and the other requests never wait behind streams.
 */
export function streamAddress(address: string): string {
  const target = serverAddress(address);
  if (!server || !target.startsWith(`${PAGE_ORIGIN}/`)) return target;
  const { protocol, host } = new URL(PAGE_ORIGIN);
  const [number] = crypto.getRandomValues(new Uint32Array(1));
  return `${protocol}//s${number}.${host}${target.slice(PAGE_ORIGIN.length)}`;
}

/** The path, query and fragment on the page's server, or undefined when the address belongs elsewhere. */
function pathOnServer(address: string): string | undefined {
  const text = address.trim();
  if (!text) return undefined;
  if (server) {
    const root = withoutSlash(server.url);
    if (text === root) return '/';
    if (text.startsWith(`${root}/`)) return text.slice(root.length);
  }
  if (text.startsWith('//') || /^[a-z][a-z0-9+.-]*:/i.test(text)) {
    if (!text.startsWith(`${PAGE_ORIGIN}/`)) return undefined;
    const path = text.slice(PAGE_ORIGIN.length);
    return path.startsWith('/media/') ? path : ownPath(path);
  }
  const path = text.startsWith('/') ? text : `/${text}`;
  return splitServerPath(path) ? ownPath(path) : path;
}

function ownPath(path: string): string | undefined {
  const parts = splitServerPath(path);
  return parts && parts.serverId === server?.id ? parts.rest : undefined;
}

function withoutSlash(address: string): string {
  return address.replace(/\/+$/, '');
}
