import { open, readFile, realpath, stat } from 'node:fs/promises';
import { basename, resolve, sep } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import type { FileBeginning, LocalSpace, LocalSpaceTreeChange, LocalSpaceTreeNode } from '../../bridge/records';
import { findSpaceOf, isInside } from '../agent/policy/paths';
import { ABSENT_FOLDER_RETRY_MS, LOCAL_PREVIEW_BYTES, MAX_PREVIEW_BYTES, TREE_CHANGE_DEBOUNCE_MS } from '../limits';
import { PIECE, readFolder } from './readFolder';
import type { SettingsStore } from './SettingsStore';

/** Lock files and folder settings that other programs leave beside the user's files. */
export const PASSING_NAMES = /^(\.|~\$|Thumbs\.db$|desktop\.ini$)/i;

/** The registered local folders: what is in them, and when that changes. */
export class LocalSpaces {
  private watcher: Worker | undefined;

  constructor(
    private readonly settings: Pick<SettingsStore, 'ensureLocalSpaces'>,
    private readonly onTreeChanged: (change: LocalSpaceTreeChange) => void,
  ) {}

  /** The space that a file or folder lies in. Links are followed first, so that none opens the rest of the disk. */
  async findSpaceForPath(path: string): Promise<{ space: LocalSpace; target: string }> {
    const target = resolve(path);
    const spaces = this.settings.ensureLocalSpaces();
    const space = await findSpaceOf(spaces, target);
    if (space) return { space, target };
    // A registered folder that is gone is no strange one: the system says what is wrong with it.
    for (const { path: root } of spaces) if (isInside(resolve(root), target)) await realpath(root);
    throw new Error('路径不属于已登记的本地空间');
  }

  /** A folder with its entries; those of its sub-folders too, down to the given depth. */
  async listTree(path: string, depth = 0): Promise<LocalSpaceTreeNode> {
    const { target } = await this.findSpaceForPath(path);
    const children = await readTree(target, depth);
    return { name: basename(target) || target, path: target, kind: 'directory', children };
  }

  /** The beginning of a text file, for a look at it; undefined for a file of another kind. */
  async readBeginning(path: string): Promise<FileBeginning | undefined> {
    const { target } = await this.findSpaceForPath(path);
    if (!(await stat(target)).isFile()) return undefined; // to open a pipe may take for ever
    const file = await open(target);
    try {
      const { size } = await file.stat();
      const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(Math.min(size, LOCAL_PREVIEW_BYTES)) });
      const bytes = buffer.subarray(0, bytesRead);
      const isWhole = bytesRead >= size;
      return bytes.includes(0) ? undefined : { text: decodeText(bytes, isWhole), isWhole };
    } finally {
      await file.close();
    }
  }

  async readFile(path: string): Promise<string | undefined> {
    const { target } = await this.findSpaceForPath(path);
    const file = await stat(target);
    return file.isFile() && file.size <= MAX_PREVIEW_BYTES ? readFile(target, 'base64') : undefined;
  }

  /** Brings the watched folders in line with the registered ones. */
  syncLocalSpaceWatchers(): void {
    const roots = this.settings.ensureLocalSpaces().map((space) => resolve(space.path));
    this.watcher ??= this.startWatcher();
    this.watcher.postMessage(roots);
  }

  async stop(): Promise<void> {
    await this.watcher?.terminate();
  }

  // A thread of its own: to watch a large folder means to visit all of it.
  private startWatcher(): Worker {
    const workerData = {
      debounce: TREE_CHANGE_DEBOUNCE_MS,
      retry: ABSENT_FOLDER_RETRY_MS,
      ignored: PASSING_NAMES,
    };
    const watcher = new Worker(new URL('./watchFolders.worker.mjs', import.meta.url), { workerData });
    watcher.unref();
    watcher.on('message', this.onTreeChanged);
    watcher.on('error', (error) => {
      console.error('[LocalSpaces] Watching has ended:', error);
      this.watcher = undefined;
    });
    return watcher;
  }
}

async function readTree(folder: string, depth: number): Promise<LocalSpaceTreeNode[]> {
  const shown = await readFolder(
    folder,
    (entry) => !PASSING_NAMES.test(entry.name) && (entry.isDirectory() || entry.isFile()),
  );
  const prefix = folder.endsWith(sep) ? folder : folder + sep;
  const nodes: LocalSpaceTreeNode[] = [];
  for (const entry of shown) {
    if (nodes.length % PIECE === PIECE - 1) await nextTurn();
    const node = { name: entry.name, path: prefix + entry.name };
    if (entry.isFile()) nodes.push({ ...node, kind: 'file' });
    // One that may not be read, or is gone by now, spoils nothing for the others.
    else if (depth > 0)
      nodes.push({ ...node, kind: 'directory', children: await readTree(node.path, depth - 1).catch(() => []) });
    else nodes.push({ ...node, kind: 'directory' });
  }
  return nodes;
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
