import { dirname, resolve, sep } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { LocalSpaceTreeNode } from '../../bridge/records';

export interface FileDetails {
  kind: 'directory' | 'file' | 'other';
  size: number;
  /** Modification time in milliseconds. */
  mtime: number;
}

export interface FoundFile {
  path: string;
  name: string;
  size: number;
  /** Modification time in milliseconds. */
  mtime: number;
}

export interface FileSearch {
  /** Names of files. */
  wanted: RegExp[];
  /** Names of files and folders. */
  ignored: RegExp[];
  /** How many folders down. */
  deepest: number;
}

export interface UserFilesOptions {
  /** The folders that belong together: each gets a thread of its own, and fails alone. */
  roots: () => readonly string[];
  /** How long a folder may give no sign of life. */
  patienceMs: number;
  /** What is said of one that doesn't answer. */
  silenceText: (folder: string) => string;
}

/**
 * Looks at folders that the user has chosen. One may lie on a network drive that has gone: Node's own file calls would wait
 * for it for ever, and hold the few threads that all file calls of the client share. Here each folder has a thread of its
 * own, and while one does not answer, nobody else is let to wait for it.
 */
export class UserFiles {
  private readonly folders = new Map<string, FolderThread>();

  constructor(private readonly options: UserFilesOptions) {}

  realpath(path: string): Promise<string> {
    return this.folderOf(path).ask('realpath', path);
  }

  readlink(path: string): Promise<string> {
    return this.folderOf(path).ask('readlink', path);
  }

  stat(path: string): Promise<FileDetails> {
    return this.folderOf(path).ask('stat', path);
  }

  /** With its missing parents. */
  makeFolder(path: string): Promise<void> {
    return this.folderOf(path).ask('makeFolder', path);
  }

  /** Files and folders by name, and those below them down to a depth. */
  tree(path: string, depth: number, ignored: RegExp): Promise<LocalSpaceTreeNode[]> {
    return this.folderOf(path).ask('tree', path, depth, ignored);
  }

  /** At most so many bytes of a file, with its size; undefined for what is no regular file. The path must have no links. */
  read(path: string, most: number): Promise<{ size: number; bytes: Uint8Array } | undefined> {
    return this.folderOf(path).ask('read', path, most);
  }

  /** A search may take long: it has a thread beside the one that answers the windows. */
  find(folder: string, search: FileSearch): Promise<FoundFile[]> {
    return this.folderOf(folder, 'search').ask('find', folder, search);
  }

  /** Never settles while a folder does not answer. */
  async stop(): Promise<void> {
    await Promise.all([...this.folders.values()].map((folder) => folder.stop()));
  }

  private folderOf(path: string, purpose = ''): FolderThread {
    const target = resolve(path);
    const isIn = (root: string) => target === root || target.startsWith(root.endsWith(sep) ? root : root + sep);
    const root = this.options.roots().find((one) => isIn(resolve(one))) ?? dirname(target);
    const key = `${purpose}\n${root}`;
    const folder = this.folders.get(key) ?? new FolderThread(root, this.options);
    this.folders.set(key, folder);
    return folder;
  }
}

const LAST_LOOK_MS = 50;
/** A file may be chosen in any folder of the disk: their threads don't stay for the whole day. */
const REST_MS = 30_000;

interface Question {
  resolve(value: never): void;
  reject(error: Error): void;
}

type ThreadMessage = { value: unknown } | { error: { message: string; code?: string } } | Record<string, never>;

class FolderThread {
  private thread: Worker | undefined;
  /** In the order in which they were asked, which is that of the answers. */
  private readonly questions: Question[] = [];
  private patience: NodeJS.Timeout | undefined;
  /** The thread has given its first sign. On a busy machine it takes a while to start, which says nothing of the folder. */
  private isReady = false;
  private isSilent = false;

  constructor(
    private readonly root: string,
    private readonly options: Omit<UserFilesOptions, 'roots'>,
  ) {}

  async stop(): Promise<void> {
    await this.thread?.terminate();
  }

  ask<Value>(call: string, ...args: unknown[]): Promise<Value> {
    if (this.isSilent) return Promise.reject(this.silence());
    return new Promise((resolve, reject) => {
      this.questions.push({ resolve, reject });
      this.thread ??= this.startThread();
      this.thread.postMessage({ call, args });
      if (this.questions.length === 1 && this.isReady) this.beginWaiting();
    });
  }

  private startThread(): Worker {
    const thread = new Worker(new URL('./userFiles.worker.mjs', import.meta.url));
    thread.unref();
    thread.on('message', (message: ThreadMessage) => this.receive(message));
    thread.on('error', (error) => {
      this.thread = undefined; // the next question starts a new one
      this.isReady = false;
      for (const question of this.questions.splice(0)) question.reject(error);
      this.beginWaiting();
    });
    return thread;
  }

  private receive(message: ThreadMessage): void {
    this.isReady = true;
    this.isSilent = false;
    if ('value' in message) this.questions.shift()?.resolve(message.value as never);
    else if ('error' in message) this.questions.shift()?.reject(Object.assign(new Error(), message.error));
    this.beginWaiting();
  }

  /** From each sign of life on. What has been given up is still in the list: its answer shows that the folder is back. */
  private beginWaiting(): void {
    clearTimeout(this.patience);
    if (!this.questions.length) {
      this.patience = setTimeout(() => this.rest(), REST_MS).unref();
      return;
    }
    const giveUp = () => {
      this.isSilent = true;
      for (const question of this.questions) question.reject(this.silence());
    };
    // After a sleep of the machine the time is over before what has come meanwhile is read.
    const lookAgain = () => {
      this.patience = setTimeout(giveUp, LAST_LOOK_MS).unref();
    };
    this.patience = setTimeout(lookAgain, this.options.patienceMs).unref();
  }

  /** The next question starts a new thread. */
  private rest(): void {
    if (this.questions.length) return;
    void this.thread?.terminate();
    this.thread = undefined;
    this.isReady = false;
  }

  private silence(): Error {
    return new Error(this.options.silenceText(this.root));
  }
}
