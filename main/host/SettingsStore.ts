import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { hostname } from 'node:os';
import { basename, resolve } from 'node:path';
import { type LocalSpace, OWN_LOCAL_SPACE, type Settings } from '../../bridge/records';
import type { KeyValueStore } from '../platform/keyValueStore';
import { refusal } from './texts';

const DEFAULTS: Settings = { theme_dark: false, local_spaces: [], client_device_name: '', workspace_dir: '' };
const DEFAULT_SPACE_NAME = '本地空间';

type Fields = Record<string, unknown>;

/** The client's own settings and the registered local folders. */
export class SettingsStore {
  /** `spaceFolders` are the places for the first local space, the best one first. */
  constructor(
    private readonly store: Pick<KeyValueStore, 'get' | 'set'>,
    private readonly spaceFolders: readonly [string, ...string[]],
  ) {}

  getAll(): Settings {
    return { ...DEFAULTS, ...(this.store.get('settings') as Partial<Settings> | undefined) };
  }

  /** A key may be a path into the settings ("editor.font"). */
  get(key: string): unknown {
    let value: unknown = this.getAll();
    for (const part of key.split('.')) {
      if (!isFields(value) || !Object.hasOwn(value, part)) return undefined;
      value = value[part];
    }
    return value;
  }

  set(key: string, value: unknown): void {
    const parts = key.split('.');
    const last = parts.pop() ?? key;
    const settings: Fields = (this.store.get('settings') as Fields | undefined) ?? {};
    let target = settings;
    for (const part of parts) {
      const inner = Object.hasOwn(target, part) && isFields(target[part]) ? target[part] : {};
      put(target, part, inner);
      target = inner;
    }
    put(target, last, value);
    this.store.set('settings', settings);
  }

  getLocalSpaces(): LocalSpace[] {
    const spaces = this.get('local_spaces');
    return Array.isArray(spaces) ? spaces : [];
  }

  /** Stores the usable entries, each folder once, and answers what it stored. */
  setLocalSpaces(list: readonly Partial<LocalSpace>[]): LocalSpace[] {
    const spaces = new Map<string, LocalSpace>();
    for (const item of list) {
      if (typeof item?.path !== 'string' || !item.path.trim()) continue;
      const path = resolve(item.path);
      if (spaces.has(path)) continue;
      const name = String(item.name ?? '').trim() || basename(path) || path;
      spaces.set(path, { id: String(item.id ?? '') || randomUUID(), name, path });
    }
    const stored = [...spaces.values()];
    this.set('local_spaces', stored);
    return stored;
  }

  /** The local spaces, after making the first one when there is none. */
  ensureLocalSpaces(): LocalSpace[] {
    const spaces = this.getLocalSpaces();
    if (spaces.length) return spaces;
    const workspace = String(this.get('workspace_dir') ?? '').trim();
    if (workspace) {
      const name = basename(workspace) || DEFAULT_SPACE_NAME;
      return this.setLocalSpaces([{ id: 'migrated-workspace-space', name, path: workspace }]);
    }
    const path = this.spaceFolders.find(makeFolder) ?? this.spaceFolders[0];
    return this.setLocalSpaces([{ id: OWN_LOCAL_SPACE, name: DEFAULT_SPACE_NAME, path }]);
  }

  /** The name under which this device appears at the server. */
  getClientDeviceName(): string {
    const stored = String(this.get('client_device_name') ?? '').trim();
    return stored || this.setClientDeviceName(hostname() || 'Movara');
  }

  setClientDeviceName(name: string): string {
    const trimmed = name.trim();
    if (!trimmed) throw refusal('客户端设备名不能为空');
    this.set('client_device_name', trimmed);
    return trimmed;
  }
}

function isFields(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null;
}

// Plain assignment would take the key "__proto__" for the record's prototype.
function put(target: Fields, key: string, value: unknown): void {
  Object.defineProperty(target, key, { value, enumerable: true, configurable: true, writable: true });
}

function makeFolder(path: string): boolean {
  try {
    mkdirSync(path, { recursive: true });
    return true;
  } catch {
    return false;
  }
}
