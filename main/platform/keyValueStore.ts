import { closeSync, fsyncSync, mkdirSync, openSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * Keys and JSON values in one file. A change has reached the disk when `set` returns, and a crash at any moment leaves
 * the file with its old or its new content. Keys keep the order in which they were first set.
 */
export class KeyValueStore {
  /** Each value as its JSON text, so that nobody changes a stored value by changing what `get` returned. */
  private texts: ReadonlyMap<string, string>;

  constructor(private readonly file: string) {
    mkdirSync(dirname(file), { recursive: true });
    this.texts = this.read();
  }

  get(key: string): unknown {
    const text = this.texts.get(key);
    return text === undefined ? undefined : JSON.parse(text);
  }

  set(key: string, value: unknown): void {
    const text = JSON.stringify(value);
    if (text === undefined) this.delete(key);
    else if (text !== this.texts.get(key)) this.write(new Map(this.texts).set(key, text));
  }

  /** What is to be forgotten is forgotten in this run even when the disk refuses; the next change takes it along. */
  delete(key: string): void {
    if (!this.texts.has(key)) return;
    const texts = new Map(this.texts);
    texts.delete(key);
    this.texts = texts;
    this.write(texts);
  }

  private read(): Map<string, string> {
    const content = readIfPresent(this.file);
    if (content === undefined) return new Map();
    try {
      return new Map((JSON.parse(content) as [string, unknown][]).map(([key, value]) => [key, JSON.stringify(value)]));
    } catch {
      const aside = `${this.file}.damaged-${Date.now()}`;
      renameSync(this.file, aside);
      console.error(`[Store] Damaged file set aside: ${aside}`);
      return new Map();
    }
  }

  private write(texts: ReadonlyMap<string, string>): void {
    const lines = [...texts].map(([key, text]) => `[${JSON.stringify(key)},${text}]`);
    writeFileSafely(this.file, `[\n${lines.join(',\n')}\n]\n`);
    this.texts = texts;
  }
}

// Only a missing file means an empty store: one that can't be read now must not be replaced by the next change.
function readIfPresent(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** Replaces a file as a whole: write beside, flush, rename. Only its owner can read it. */
function writeFileSafely(file: string, content: string | Uint8Array): void {
  const beside = `${file}.new`;
  const handle = openSync(beside, 'w', 0o600);
  try {
    writeFileSync(handle, content);
    fsyncSync(handle);
  } finally {
    closeSync(handle);
  }
  renameSync(beside, file);
}
