import { randomUUID } from 'node:crypto';
import { YBI_BASE } from '../../bridge/addresses';
import type { ConnectionTest, ServerEntry } from '../../bridge/records';
import { SERVER_CHECK_TIMEOUT_MS } from '../limits';
import { httpFetch } from '../platform/http';
import type { KeyValueStore } from '../platform/keyValueStore';

const PING = `${YBI_BASE}/system/ping/`;

/** The platform servers that the user keeps on this device, one of which is active. */
export class ServerManager {
  private readonly listeners = new Set<() => void>();

  /** `announce` tells every window which server the user made active. */
  constructor(
    private readonly store: Pick<KeyValueStore, 'get' | 'set'>,
    private readonly announce: (entry: ServerEntry) => void,
  ) {}

  /** Calls the listener whenever the active server may have changed; returns the function that ends this. */
  onActiveChanged(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  getList(): ServerEntry[] {
    return (this.store.get('servers') as ServerEntry[] | undefined) ?? [];
  }

  add(fields: Pick<ServerEntry, 'name' | 'url'>): ServerEntry {
    const entry = { ...fields, url: normaliseServerUrl(fields.url), id: randomUUID(), lastConnected: null };
    const list = [...this.getList(), entry];
    this.store.set('servers', list);
    if (list.length === 1) {
      this.store.set('activeServerId', entry.id);
      this.reach(entry).catch(() => {}); // so that the login that comes next goes to the right address
    }
    return entry;
  }

  update(id: string, fields: Partial<Omit<ServerEntry, 'id'>>): void {
    const list = this.getList();
    const entry = find(list, id);
    Object.assign(entry, fields, { id, url: fields.url === undefined ? entry.url : normaliseServerUrl(fields.url) });
    this.store.set('servers', list);
    if (id === this.store.get('activeServerId')) this.notify();
  }

  remove(id: string): void {
    this.store.set(
      'servers',
      this.getList().filter((entry) => entry.id !== id),
    );
    if (id !== this.store.get('activeServerId')) return;
    this.store.set('activeServerId', null);
    this.notify();
  }

  setActive(id: string): void {
    const list = this.getList();
    const entry = find(list, id);
    entry.lastConnected = new Date().toISOString();
    this.store.set('servers', list);
    this.store.set('activeServerId', id);
    this.notify();
    this.announce(entry);
  }

  getActive(): ServerEntry | undefined {
    const id = this.store.get('activeServerId');
    return this.getList().find((entry) => entry.id === id);
  }

  async testConnect(address: string): Promise<ConnectionTest> {
    const start = performance.now();
    const latency = () => Math.round(performance.now() - start);
    try {
      await ping(normaliseServerUrl(address));
      return { ok: true, latency: latency() };
    } catch (error) {
      return { ok: false, latency: latency(), error: reasonFor(error as Error) };
    }
  }

  /**
   * Settles when the server answers, whatever it answers. One that sends the client on to its "https:" address is kept
   * under that from then on: redirected, no login would arrive.
   */
  async reach({ id, url }: ServerEntry): Promise<void> {
    const secureUrl = await ping(url);
    const isCurrent = this.getList().some((entry) => entry.id === id && entry.url === url);
    if (!secureUrl || !isCurrent) return;
    try {
      this.update(id, { url: secureUrl });
    } catch (error) {
      console.error(`[Server] New address not saved: ${error}`); // the server was reached all the same
    }
  }

  /** Makes the server at this address the active one, and adds it when the list lacks it. */
  use(url: string): void {
    const secureUrl = url.replace(/^http:/, 'https:'); // a server may have sent the client on to that since
    const known = this.getList().find((entry) => entry.url === url || entry.url === secureUrl);
    const { id } = known ?? this.add({ name: new URL(url).host, url });
    if (id !== this.getActive()?.id) this.setActive(id);
  }

  private notify(): void {
    for (const listener of this.listeners) listener();
  }
}

/** Asks a server for any answer at all. Gives the "https:" address to which it sends the client on, if it does. */
async function ping(serverUrl: string): Promise<string | undefined> {
  const asked = new URL(serverUrl + PING);
  const answer = await httpFetch(asked.href, { timeout: SERVER_CHECK_TIMEOUT_MS, redirect: 'manual' });
  await answer.body?.cancel();
  const location = answer.headers.get('location') ?? '';
  if (asked.protocol === 'https:' || !URL.canParse(location)) return undefined;
  const { protocol, hostname, pathname, origin } = new URL(location);
  const isSecureTwin = protocol === 'https:' && hostname === asked.hostname && pathname === asked.pathname;
  return isSecureTwin ? normaliseServerUrl(origin + pathname.slice(0, -PING.length)) : undefined;
}

/** The base address to which API paths are appended, from what the user typed. */
export function normaliseServerUrl(typed: string): string {
  const text = typed.trim();
  const address = /^[a-z][a-z0-9+.-]*:\/\//i.test(text) ? text : `http://${text}`;
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') throw new Error(`Invalid server address: ${text}`);
  url.search = '';
  url.hash = '';
  return url.href.replace(/\/+$/, '');
}

/** What the user can do about the usual failures; the others speak for themselves. */
function reasonFor({ name, message, cause }: Error): string {
  const { code = '' } = (cause ?? {}) as NodeJS.ErrnoException;
  if (code === 'ENOTFOUND' || code === 'EAI_AGAIN') return '没有这个地址，请检查拼写和网络';
  if (code === 'ECONNREFUSED') return '这个地址上没有服务器，请检查地址和端口';
  if (name === 'TimeoutError' || code === 'ETIMEDOUT' || code === 'EHOSTUNREACH') return '服务器没有回应，请检查网络';
  return message || 'Connection failed';
}

function find(list: ServerEntry[], id: string): ServerEntry {
  const entry = list.find((item) => item.id === id);
  if (!entry) throw new Error('Server not found');
  return entry;
}
