import { sha256 } from '../sha256';
import { EncryptedRecordStore, type EncryptedRecordStoreOptions } from './EncryptedRecordStore';

/**
 * Encrypted records that nobody ever removes. A change rewrites a whole file, so they are spread over many: after years
 * of use each is still short.
 */
export class SpreadRecordStore<T> {
  private readonly parts = new Map<string, EncryptedRecordStore<T>>();

  constructor(private readonly options: EncryptedRecordStoreOptions) {}

  set(id: string, value: T): void {
    this.partOf(id).set(id, value);
  }

  get(id: string): T | undefined {
    return this.partOf(id).get(id);
  }

  private partOf(id: string): EncryptedRecordStore<T> {
    const name = `${this.options.name}/${sha256(id).slice(0, 2)}`;
    const part = this.parts.get(name) ?? new EncryptedRecordStore<T>({ ...this.options, name });
    this.parts.set(name, part);
    return part;
  }
}
