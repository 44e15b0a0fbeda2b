/*
 * Keeps JSON values as files named by the hash of their key, and a list of entries in the index
 * that says which files count, how large they are and when they were used. Lookups start from that
 * list, with the read times still in memory laid over it, and changes end in save, which writes
 * the list and forgets those times. The owner has to call close before the process ends, or the
 * latest reads may be lost.
 */
import { createHash, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { CacheStats } from '../../bridge/records';
import { CACHE_AGE_LIMIT_MS, CACHE_SIZE_LIMIT } from '../limits';
import type { KeyValueStore } from '../platform/keyValueStore';

/**
 * The first unsaved read starts this delay and later reads join it without extending it, so steady
 * reading still gets saved.
 */
const READS_SAVED_AFTER_MS = 1000;

interface CacheEntry {
  key: string;
  /** Names the entry's file. */
  hash: string;
  /**
   * Bytes of the JSON text in UTF-8, not characters: "月" with its quotes counts 5.
   */
  size: number;
  accessedAt: number;
  createdAt: number;
}

/** JSON values that pages want to keep between runs, one file each. The least recently read ones make room. */
export class CacheManager {
  /** When entries were read since the index was last saved: a read alone is not worth a wait for the disk. */
  private readonly reads = new Map<string, number>();
  private saveTimer: NodeJS.Timeout | undefined;

  constructor(
    private readonly index: Pick<KeyValueStore, 'get' | 'set'>,
    private readonly folder: string,
    private readonly now: () => number = Date.now,
  ) {
    mkdirSync(folder, { recursive: true });
  }

  /**
   * Gives null for an unknown key, a file that can't be read or parsed, and a stored null alike.
   */
  async get(key: string): Promise<unknown> {
    const hash = hashOf(key);
    const entry = this.entries().find((item) => item.hash === hash);
    if (!entry) return null;
    try {
      const text = await readFile(this.file(entry), 'utf8');
      this.reads.set(entry.hash, this.now());
      // The timer alone does not keep the process alive.
      this.saveTimer ??= setTimeout(() => this.close(), READS_SAVED_AFTER_MS).unref();
      return JSON.parse(text);
    } catch {
      // Just a file that is really gone costs the entry its place. The list is fetched anew,
      // because another call may have changed it during the wait for the file.
      if (!existsSync(this.file(entry))) this.tidy(this.entries().filter((item) => item.hash !== hash));
      return null;
    }
  }

  /**
   * The slow write goes to a file of its own first. From there to the saved index nothing waits,
   * so no other call can change the list in between and have its change overwritten.
   */
  async set(key: string, value: unknown): Promise<void> {
    // JSON.stringify gives no text for undefined, so null takes its place.
    const text = JSON.stringify(value ?? null);
    const size = Buffer.byteLength(text);
    const hash = hashOf(key);
    const written = join(this.folder, `${randomUUID()}.new`);
    try {
      await writeFile(written, text, { mode: 0o600 });
    } catch (error) {
      rmSync(written, { force: true });
      throw error;
    }
    const others = this.entries().filter((entry) => entry.hash !== hash);
    // The difference is negative for a value above the limit; then the others all go and the value
    // is still stored.
    const kept = this.evictIfNeeded(others, this.limit() - size);
    const time = this.now();
    const entry = { key, hash, size, accessedAt: time, createdAt: time };
    // Replaces an older file of the same key in one step, so a reader finds the old text or the
    // new one, not half of either.
    renameSync(written, this.file(entry));
    this.save([...kept, entry]);
  }

  remove(key: string): void {
    const hash = hashOf(key);
    // The index comes first: if saving it throws, the entry still has its file.
    this.save(this.entries().filter((entry) => entry.hash !== hash));
    this.deleteFile({ hash });
  }

  clear(): void {
    this.save([]);
    rmSync(this.folder, { recursive: true, force: true });
    mkdirSync(this.folder, { recursive: true });
  }

  /** Forgets what is too old, and what an earlier run had only begun to write. */
  prune(): void {
    // Call this before the first set of a run. A write still under way would lose its file here,
    // and its rename would fail.
    for (const name of readdirSync(this.folder)) {
      if (name.endsWith('.new')) rmSync(join(this.folder, name), { force: true });
    }
    const limit = this.now() - CACHE_AGE_LIMIT_MS;
    const entries = this.entries();
    for (const entry of entries) if (entry.createdAt < limit) this.deleteFile(entry);
    this.tidy(entries.filter((entry) => entry.createdAt >= limit));
  }

  getStats(): CacheStats {
    const entries = this.entries();
    return { totalSize: totalSize(entries), entryCount: entries.length, maxSize: this.limit() };
  }

  /** Saves what is not saved yet. */
  close(): void {
    if (this.reads.size) this.tidy(this.entries());
  }

  /**
   * Deletes files but leaves the index to the caller, who must save the returned list. With three
   * entries of 10 and a limit of 20, the one read longest ago goes and the other two stay.
   */
  private evictIfNeeded(entries: CacheEntry[], limit: number): CacheEntry[] {
    let total = totalSize(entries);
    if (total <= limit) return entries;
    return entries
      .sort((a, b) => a.accessedAt - b.accessedAt)
      .filter((entry) => {
        if (total <= limit) return true;
        total -= entry.size;
        this.deleteFile(entry);
        return false;
      });
  }

  /**
   * Returns copies with the newest read times, so a list saved from here already contains what
   * save then clears from memory.
   */
  private entries(): CacheEntry[] {
    const entries = (this.index.get('entries') as CacheEntry[] | undefined) ?? [];
    return entries.map((entry) => ({ ...entry, accessedAt: this.reads.get(entry.hash) ?? entry.accessedAt }));
  }

  /** Nobody has asked for this, so a full disk is no failure. */
  private tidy(entries: CacheEntry[]): void {
    try {
      this.save(entries);
    } catch (error) {
      console.error(`[Cache] Index not saved: ${error}`);
    }
  }

  private save(entries: CacheEntry[]): void {
    this.index.set('entries', entries);
    this.reads.clear();
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
  }

  private limit(): number {
    return (this.index.get('maxSizeBytes') as number | undefined) ?? CACHE_SIZE_LIMIT;
  }

  /**
   * A hash as the name keeps keys such as "../x" inside the folder.
   */
  private file({ hash }: Pick<CacheEntry, 'hash'>): string {
    return join(this.folder, `${hash}.json`);
  }

  private deleteFile(entry: Pick<CacheEntry, 'hash'>): void {
    try {
      rmSync(this.file(entry), { force: true });
    } catch {
      // The next `get` or `clear` deals with a file that can't be deleted now.
    }
  }
}

function hashOf(key: string): string {
  return createHash('sha256').update(key).digest('hex');
}

function totalSize(entries: readonly CacheEntry[]): number {
  return entries.reduce((total, entry) => total + entry.size, 0);
}
