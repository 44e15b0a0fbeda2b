import {
  closeSync,
  existsSync,
  fsyncSync,
  linkSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { dirname } from 'node:path';

/**
 * Keys and JSON values in one file. A change outlasts this process as soon as `set` returns, and a crash at any moment, even
 * of the whole machine, leaves the old or the new content. Keys keep the order in which they were first set.
 */
export class KeyValueStore {
  /** Each value as its JSON text, so that nobody changes a stored value by changing what `get` returned. */
  private texts: ReadonlyMap<string, string>;
  /** The last content that has surely reached the disk, while a newer one is on its way there. */
  private readonly safeFile: string;

  constructor(private readonly file: string) {
    mkdirSync(dirname(file), { recursive: true });
    this.safeFile = `${file}.old`;
    this.texts = this.read();
    if (existsSync(this.safeFile)) void this.flush(); // the last run ended too early for that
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
      if (existsSync(this.safeFile)) renameSync(this.safeFile, this.file);
      return this.read();
    }
  }

  /** Replaces the file as a whole. */
  private write(texts: ReadonlyMap<string, string>): void {
    const lines = [...texts].map(([key, text]) => `[${JSON.stringify(key)},${text}]`);
    const beside = `${this.file}.new`;
    const canFlushLater = this.keepSafeFile();
    writeOwnFile(beside, `[\n${lines.join(',\n')}\n]\n`, !canFlushLater);
    renameSync(beside, this.file);
    this.texts = texts;
    if (canFlushLater) void this.flush();
  }

  /** Takes the file to the disk while everybody goes on: it may take long. */
  private async flush(): Promise<void> {
    const { texts } = this;
    try {
      const handle = await open(this.file, 'r+');
      await handle.sync().finally(() => handle.close());
      if (texts === this.texts) rmSync(this.safeFile, { force: true });
    } catch {
      // The safe file stays until a later change has reached the disk.
    }
  }

  /** False where a new file must reach the disk before it may take the place of the old one. */
  private keepSafeFile(): boolean {
    if (process.platform === 'win32') return false; // nothing replaces a file there that is still being flushed
    try {
      linkSync(this.file, this.safeFile);
      return true;
    } catch (error) {
      // There is one already, or nothing to keep.
      return ['EEXIST', 'ENOENT'].includes((error as NodeJS.ErrnoException).code ?? '');
    }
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

/** Only its owner can read it. */
function writeOwnFile(file: string, content: string, flush: boolean): void {
  const handle = openSync(file, 'w', 0o600);
  try {
    writeFileSync(handle, content);
    if (flush) fsyncSync(handle);
  } finally {
    closeSync(handle);
  }
}
