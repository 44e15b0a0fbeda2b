import { randomUUID } from 'node:crypto';
import type { KeyValueStore } from '../platform/keyValueStore';

export interface Encryption {
  encrypt(text: string): string;
  decrypt(text: string): string;
}

export interface SecureStoreOptions {
  store: Pick<KeyValueStore, 'get' | 'set' | 'delete'>;
  encryption: Encryption;
  getActiveServerId: () => string | undefined;
}

interface UserToken {
  token: string;
  /** The server that gave the token. Another one must never see it. */
  serverId: string | null;
}

/** The secrets of this device: the login's tokens, the device's id and its credentials. Stored encrypted. */
export class SecureStore {
  /** The token of a login that is not to outlast this run; it never reaches the disk. */
  private passing: UserToken | undefined;

  constructor(private readonly options: SecureStoreOptions) {}

  getToken(): string | undefined {
    const stored = this.passing ?? (this.read('token') as UserToken | undefined);
    return stored && stored.serverId === this.activeServerId() ? stored.token : undefined;
  }

  setToken(token: string, persist = true): void {
    this.passing = { token, serverId: this.activeServerId() };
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
    return this.read(credentialKey(serverId, deviceId)) as string | undefined;
  }

  setLocalDeviceCredential(serverId: string, deviceId: string, credential: string): void {
    this.write(credentialKey(serverId, deviceId), credential);
  }

  removeLocalDeviceCredential(serverId: string, deviceId: string): void {
    this.options.store.delete(credentialKey(serverId, deviceId));
  }

  private activeServerId(): string | null {
    return this.options.getActiveServerId() ?? null;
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

function credentialKey(serverId: string, deviceId: string): string {
  return `credential ${serverId} ${deviceId}`;
}
