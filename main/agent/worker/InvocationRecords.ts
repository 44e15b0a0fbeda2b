import type { EncryptedRecordStore } from '../records/EncryptedRecordStore';

/** What this device keeps about invocations. Two servers may give the same id to different ones. */
export class InvocationRecords<Item extends { server_id: string }> {
  constructor(private readonly store: EncryptedRecordStore<Item>) {
    // Earlier clients kept them by the id alone.
    for (const [key, item] of store.entries()) {
      if (key.startsWith(keyOf(item.server_id, ''))) continue;
      store.delete(key);
      this.set(key, item);
    }
  }

  get(serverId: string, invocationId: string): Item | undefined {
    return this.store.get(keyOf(serverId, invocationId));
  }

  set(invocationId: string, item: Item): void {
    this.store.set(keyOf(item.server_id, invocationId), item);
  }

  /** A full disk is no reason to be silent about a call: this run knows the record, and the next change takes it along. */
  keep(invocationId: string, item: Item): void {
    attempt(() => this.set(invocationId, item));
  }

  /** As with `keep`. */
  delete(serverId: string, invocationId: string): void {
    attempt(() => this.store.delete(keyOf(serverId, invocationId)));
  }

  /** Those of one server by their id, in the order in which they came. */
  of(serverId: string): [string, Item][] {
    const start = keyOf(serverId, '');
    return this.store
      .entries()
      .flatMap(([key, item]) => (key.startsWith(start) ? [[key.slice(start.length), item] as [string, Item]] : []));
  }
}

function attempt(change: () => void): void {
  try {
    change();
  } catch (error) {
    console.error(`[LocalToolWorker] Record not saved: ${error}`);
  }
}

const keyOf = (serverId: string, invocationId: string) => `${serverId}:${invocationId}`;
