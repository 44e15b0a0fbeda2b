import { randomUUID } from 'node:crypto';
import type { ServerEntry } from '../../bridge/records';
import type { KeyValueStore } from '../platform/keyValueStore';
import type { ServerManager } from './ServerManager';

export interface Encryption {
  encrypt(text: string): string;
  decrypt(text: string): string;
}

export interface SecureStoreOptions {
  store: Pick<KeyValueStore, 'get' | 'set' | 'delete'>;
  encryption: Encryption;
  servers: Pick<ServerManager, 'getActive' | 'getList'>;
}

/** What one server gave this device. Another one must never see it, also when it has taken the place in the list. */
interface Given {
  /** Absent in records of earlier clients. */
  origin?: string;
}

interface UserToken extends Given {
  token: string;
  serverId: string | null;
}

interface DeviceCredential extends Given {
  credential: string;
}

/** The secrets of this device: the login's tokens, the device's id and its credentials. Stored encrypted. */
export class SecureStore {
  /** The token of a login that is not to outlast this run; it never reaches the disk. */
  private passing: UserToken | undefined;

  constructor(private readonly options: SecureStoreOptions) {}

  getToken(): string | undefined {
    const stored = this.passing ?? (this.read('token') as UserToken | undefined);
    const server = this.options.servers.getActive();
    return stored && stored.serverId === (server?.id ?? null) && isFrom(server, stored) ? stored.token : undefined;
  }

  setToken(token: string, persist = true): void {
    const server = this.options.servers.getActive();
    this.passing = { token, serverId: server?.id ?? null, origin: originOf(server) };
    if (persist) {
      this.write('token', this.passing); // a disk that refuses leaves the login for this run
      this.passing = undefined;
    } else {
      this.options.store.delete('token');
    }
  }

  /** Whether the stored token outlasts a restart. */
  isTokenPersistent(): boolean {
    return !this.passing && this.getToken() !== undefined;
  }

  removeToken(): void {
    this.passing = undefined;
    this.options.store.delete('token');
  }

  getStaffToken(): string | undefined {
    return this.read('staffToken') as string | undefined;
  }

  setStaffToken(token: string): void {
    this.write('staffToken', token);
  }

  removeStaffToken(): void {
    this.options.store.delete('staffToken');
  }

  /** Made when it is first asked for, and never changed. Stored in clear: it is no secret and must survive a lost key. */
  getDeviceId(): string {
    const stored = this.options.store.get('deviceId');
    if (typeof stored === 'string') return stored;
    const id = randomUUID();
    this.options.store.set('deviceId', id);
    return id;
  }

  getLocalDeviceCredential(serverId: string, deviceId: string): string | undefined {
    const stored = this.read(credentialKey(serverId, deviceId)) as DeviceCredential | string | undefined;
    if (typeof stored !== 'object') return stored; // of an earlier client
    return isFrom(this.server(serverId), stored) ? stored.credential : undefined;
  }

  setLocalDeviceCredential(serverId: string, deviceId: string, credential: string): void {
    const given: DeviceCredential = { credential, origin: originOf(this.server(serverId)) };
    this.write(credentialKey(serverId, deviceId), given);
  }

  removeLocalDeviceCredential(serverId: string, deviceId: string): void {
    this.options.store.delete(credentialKey(serverId, deviceId));
  }

  private server(id: string): ServerEntry | undefined {
    return this.options.servers.getList().find((entry) => entry.id === id);
  }

  private write(key: string, value: unknown): void {
    this.options.store.set(key, this.options.encryption.encrypt(JSON.stringify(value)));
  }

  private read(key: string): unknown {
    const stored = this.options.store.get(key);
    if (typeof stored !== 'string') return undefined;
    try {
      return JSON.parse(this.options.encryption.decrypt(stored));
    } catch {
      return undefined; // encrypted with a key that is gone: the user logs in again
    }
  }
}

function originOf(server: ServerEntry | undefined): string | undefined {
  return server && new URL(server.url).origin;
}

/** Only the step to the "https:" address of the same host takes along what the server gave. */
function isFrom(server: ServerEntry | undefined, { origin }: Given): boolean {
  if (!server || !origin) return true;
  const [now, then] = [new URL(server.url), new URL(origin)];
  const isSecured = now.protocol === 'https:' && then.protocol === 'http:' && now.hostname === then.hostname;
  return now.origin === then.origin || isSecured;
}

function credentialKey(serverId: string, deviceId: string): string {
  return `credential ${serverId} ${deviceId}`;
}
