import { basename, resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { FileBeginning, LocalSpace, LocalSpaceTreeChange, LocalSpaceTreeNode } from '../../bridge/records';
import { findSpaceOf, isInside } from '../agent/policy/paths';
import { ABSENT_FOLDER_RETRY_MS, LOCAL_PREVIEW_BYTES, MAX_PREVIEW_BYTES, TREE_CHANGE_DEBOUNCE_MS } from '../limits';
import type { UserFiles } from '../platform/UserFiles';
import type { SettingsStore } from './SettingsStore';
import { refusal } from './texts';

/** Lock files and folder settings that other programs leave beside the user's files. */
export const PASSING_NAMES = /^(\.|~\$|Thumbs\.db$|desktop\.ini$)/i;

/** The registered local folders: what is in them, and when that changes. */
export class LocalSpaces {
  private readonly watchers = new Map<string, Worker>();
  private readonly ending = new Set<Promise<unknown>>();

  constructor(
    private readonly settings: Pick<SettingsStore, 'ensureLocalSpaces'>,
    private readonly files: UserFiles,
    private readonly onTreeChanged: (change: LocalSpaceTreeChange) => void,
  ) {}

  /** The space that a file or folder lies in. Links are followed first, so that none opens the rest of the disk. */
  async findSpaceForPath(path: string): Promise<{ space: LocalSpace; target: string; real: string }> {
    const target = resolve(path);
    const spaces = this.settings.ensureLocalSpaces();
    const found = await findSpaceOf(spaces, target, this.files);
    if (found) return { ...found, target };
    // A registered folder that is gone is no strange one: the system says what is wrong with it.
    for (const { path: root } of spaces) if (isInside(resolve(root), target)) await this.files.realpath(root);
    throw refusal('路径不属于已登记的本地空间');
  }

  /** A folder with its entries; those of its sub-folders too, down to the given depth. */
  async listTree(path: string, depth = 0): Promise<LocalSpaceTreeNode> {
    const { target } = await this.findSpaceForPath(path);
    const children = await this.files.tree(target, depth, PASSING_NAMES);
    return { name: basename(target) || target, path: target, kind: 'directory', children };
  }

  /** The beginning of a text file, for a look at it; undefined for a file of another kind. */
  async readBeginning(path: string): Promise<FileBeginning | undefined> {
    const { real } = await this.findSpaceForPath(path);
    const file = await this.files.read(real, LOCAL_PREVIEW_BYTES);
    if (!file || file.bytes.includes(0)) return undefined;
    const isWhole = file.bytes.length >= file.size;
    return { text: decodeText(file.bytes, isWhole), isWhole };
  }

  async readFile(path: string): Promise<string | undefined> {
    const { real } = await this.findSpaceForPath(path);
    if ((await this.files.stat(real)).size > MAX_PREVIEW_BYTES) return undefined;
    const file = await this.files.read(real, MAX_PREVIEW_BYTES);
    return file && Buffer.from(file.bytes.buffer, file.bytes.byteOffset, file.bytes.length).toString('base64');
  }

  /** Brings the watched folders in line with the registered ones. */
  syncLocalSpaceWatchers(): void {
    const roots = this.settings.ensureLocalSpaces().map((space) => resolve(space.path));
    for (const [root, watcher] of this.watchers) {
      if (roots.includes(root)) continue;
      this.watchers.delete(root);
      watcher.off('message', this.onTreeChanged); // it may have more to tell before it has ended
      const end = watcher.terminate().finally(() => this.ending.delete(end));
      this.ending.add(end);
    }
    for (const root of roots) if (!this.watchers.has(root)) this.watchers.set(root, this.startWatcher(root));
  }

  /** Never settles while a watcher waits for a drive that does not answer. */
  async stop(): Promise<void> {
    await Promise.all([...this.ending, ...[...this.watchers.values()].map((watcher) => watcher.terminate())]);
  }

  /** A thread for each folder: to watch a large one means to visit all of it, and the drive of another may not answer. */
  private startWatcher(root: string): Worker {
    const workerData = {
      root,
      debounce: TREE_CHANGE_DEBOUNCE_MS,
      retry: ABSENT_FOLDER_RETRY_MS,
      ignored: PASSING_NAMES,
    };
    const watcher = new Worker(new URL('./watchFolder.worker.mjs', import.meta.url), { workerData });
    watcher.unref();
    watcher.on('message', this.onTreeChanged);
    watcher.on('error', (error) => {
      console.error('[LocalSpaces] Watching has ended:', error);
      if (this.watchers.get(root) === watcher) this.watchers.delete(root);
    });
    return watcher;
  }
}

/** Text files are UTF-8, or older ones in the Chinese encoding. A character that was cut at the end is left out. */
function decodeText(bytes: Uint8Array, isWhole: boolean): string {
  const cut = { stream: !isWhole };
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, cut);
  } catch {
    return new TextDecoder('gb18030').decode(bytes, cut);
  }
}
