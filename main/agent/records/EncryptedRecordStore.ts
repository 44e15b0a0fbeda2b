import type { KeyValueStore, StringEncryption } from '../contracts';
import { obscure, reveal } from './obscure';

/** Only obscures the file; what protects a record is its own encryption. */
export const DEFAULT_OBSCURING_TEXT = 'local-agent';

const ENCRYPTED = 'safe:';
const PLAIN = 'store:';

export interface EncryptedRecordStoreOptions {
  /** The store's name, also the name of its file. */
  name: string;
  openStore: (name: string) => KeyValueStore;
  encryption: StringEncryption;
  obscuringText?: string;
}

interface StoredRecords {
  order: string[];
  records: Record<string, string>;
}

/**
 * A named, persisted collection of JSON records, each encrypted by the operating system. The records keep the order in
 * which their ids were first stored. A record that can't be read counts as absent and stays in the file.
 */
export class EncryptedRecordStore<T> {
  private readonly file: KeyValueStore;
  private readonly encryption: StringEncryption;
  private readonly secret: string;
  private readonly records: Map<string, string>;

  constructor(options: EncryptedRecordStoreOptions) {
    this.file = options.openStore(options.name);
    this.encryption = options.encryption;
    this.secret = (options.obscuringText ?? DEFAULT_OBSCURING_TEXT) + options.name;
    this.records = this.read();
  }

  set(id: string, value: T): void {
    // Records from a time without encryption are encrypted with the first change.
    for (const [key, text] of this.records) {
      if (text.startsWith(PLAIN)) this.records.set(key, this.encode(text.slice(PLAIN.length)));
    }
    this.records.set(id, this.encode(JSON.stringify(value)));
    this.write();
  }

  get(id: string): T | undefined {
    const text = this.records.get(id);
    return text === undefined ? undefined : this.decode(text);
  }

  has(id: string): boolean {
    return this.get(id) !== undefined;
  }

  entries(): [string, T][] {
    return [...this.records].flatMap(([id, text]) => {
      const value = this.decode(text);
      return value === undefined ? [] : [[id, value] as [string, T]];
    });
  }

  delete(id: string): void {
    if (this.records.delete(id)) this.write();
  }

  clear(): void {
    this.records.clear();
    this.write();
  }

  private encode(json: string): string {
    return ENCRYPTED + this.encryption.encrypt(json);
  }

  private decode(text: string): T | undefined {
    try {
      return JSON.parse(this.plainText(text)) as T;
    } catch {
      return undefined;
    }
  }

  private plainText(text: string): string {
    if (text.startsWith(ENCRYPTED)) return this.encryption.decrypt(text.slice(ENCRYPTED.length));
    if (text.startsWith(PLAIN)) return text.slice(PLAIN.length);
    throw new Error('Unsupported encrypted record format');
  }

  private read(): Map<string, string> {
    const stored = this.file.get('records');
    if (typeof stored !== 'string') return new Map();
    try {
      const { order, records } = JSON.parse(reveal(stored, this.secret)) as StoredRecords;
      return new Map(order.flatMap((id) => (records[id] === undefined ? [] : [[id, records[id]]])));
    } catch {
      // Damaged, or written under another obscuring text: kept aside, since the next change replaces the file's records.
      this.file.set('unreadable', stored);
      return new Map();
    }
  }

  // An object would sort ids such as "12" to the front, so the order stands beside the map.
  private write(): void {
    const stored: StoredRecords = { order: [...this.records.keys()], records: Object.fromEntries(this.records) };
    this.file.set('records', obscure(JSON.stringify(stored), this.secret));
  }
}
