/** For tests in Node: what a page has around it. */
import { vi } from 'vitest';
import { type BridgeTransport, createDesktopBridge } from '../../../bridge/desktopBridge';

class MemoryStorage {
  #values = new Map<string, string>();
  getItem = (key: string) => this.#values.get(key) ?? null;
  setItem = (key: string, value: string) => void this.#values.set(key, value);
  removeItem = (key: string) => void this.#values.delete(key);
  clear = () => this.#values.clear();
}

vi.stubGlobal('localStorage', new MemoryStorage());
vi.stubGlobal('sessionStorage', new MemoryStorage());
vi.stubGlobal('location', { search: '', hash: '' });

/** Gives the page a host that answers by channel; returns the requests that it gets. */
export function fakeHost(answers: Record<string, (...args: never[]) => unknown> = {}): [string, ...unknown[]][] {
  const requests: [string, ...unknown[]][] = [];
  const transport: BridgeTransport = {
    async invoke(channel, args) {
      requests.push([channel, ...args]);
      return answers[channel]?.(...(args as never[]));
    },
    on: () => () => {},
  };
  vi.stubGlobal('DesktopBridge', createDesktopBridge(transport, { kind: 'main', frameless: true }));
  return requests;
}
