import { randomUUID } from 'node:crypto';
import type { FoundFile } from '../../platform/UserFiles';
import type { KeyValueStore } from '../contracts';
import type { FileState, ProcessedFiles } from '../records/ProcessedFiles';

/** The clock of a network drive, by which its files are dated, may differ from ours by less than this. */
const CLOCK_DIFFERENCE_MS = 3600 * 1000;
/** So often a running command is noted as still running. */
const SIGN_OF_LIFE_MS = 15_000;

/** A task whose runs start when files arrive, with the folder in which they do. */
export interface WatchedFolder {
  /** Of the task. */
  key: string;
  root: string;
  patterns: string[];
}

interface Command extends WatchedFolder {
  run_id: string;
  started_at: number;
  /** When it was last known to run. */
  seen_at: number;
  /** The files that lay there before it. */
  before: FileState[];
}

export interface OwnWorkOptions {
  /** Outlives a client that ends while a command runs. */
  store: KeyValueStore;
  processed: ProcessedFiles;
  scan(folder: WatchedFolder): Promise<FoundFile[]>;
}

/**
 * Knows what the commands of a task's runs make in its folder: if their files started a run, it would make the next one
 * start, and each is paid for.
 */
export class OwnWork {
  private readonly running = new Set<string>();

  constructor(private readonly options: OwnWorkOptions) {}

  /**
   * Runs a command. What it makes or changes counts as processed. What users seem to have put there meanwhile goes to the
   * next run, whatever starts that: it was written long before, and is no copy of what lay there.
   */
  async run<Result>(folder: WatchedFolder, runId: string, work: () => Promise<Result>): Promise<Result> {
    const before = (await this.options.scan(folder)).map(({ path, size, mtime }) => ({ path, size, mtime }));
    const id = randomUUID();
    const now = Date.now();
    const command: Command = { ...folder, run_id: runId, started_at: now, seen_at: now, before };
    this.running.add(id);
    this.save(id, command);
    const signs = setInterval(() => {
      try {
        this.save(id, { ...command, seen_at: Date.now() });
      } catch {
        // a full disk: the sign before stays
      }
    }, SIGN_OF_LIFE_MS).unref();
    try {
      return await work();
    } finally {
      clearInterval(signs);
      // A folder that can't be read now is settled before the next look at it.
      await this.settle(id, { ...command, seen_at: Number.POSITIVE_INFINITY }).catch(() => {});
      this.running.delete(id);
    }
  }

  /** The files of a folder that none of the commands there has made. */
  async withoutOwn(folder: WatchedFolder): Promise<FoundFile[]> {
    for (const [id, command] of this.commandsOf(folder.key)) {
      if (!this.running.has(id)) await this.settle(id, command);
    }
    const files = await this.options.scan(folder);
    const running = this.commandsOf(folder.key).map(([, { before }]) => new Set(before.map(fileMark)));
    return files.filter((file) => running.every((before) => before.has(fileMark(file))));
  }

  private async settle(id: string, command: Command): Promise<void> {
    const { processed, scan } = this.options;
    const marks = new Set(command.before.map(fileMark));
    const contents = new Set(command.before.map(contentMark));
    const oldest = command.started_at - CLOCK_DIFFERENCE_MS;
    const newest = command.seen_at + SIGN_OF_LIFE_MS;
    const isBrought = (file: FoundFile) => file.mtime < oldest && !contents.has(contentMark(file));
    // What came after the end of the client is as new as any other file.
    const added = (await scan(command)).filter((file) => !marks.has(fileMark(file)) && file.mtime <= newest);
    processed.markProcessed(
      command.key,
      added.filter((file) => !isBrought(file)),
      command.run_id,
    );
    processed.markProcessed(startlessKey(command.key), added.filter(isBrought), command.run_id);
    this.save(id, undefined);
  }

  private commandsOf(key: string): [id: string, command: Command][] {
    return Object.entries(this.commands()).filter(([, command]) => command.key === key);
  }

  private commands(): Record<string, Command> {
    return (this.options.store.get('commands') as Record<string, Command> | undefined) ?? {};
  }

  private save(id: string, command: Command | undefined): void {
    const { [id]: _before, ...others } = this.commands();
    this.options.store.set('commands', command ? { ...others, [id]: command } : others);
  }
}

/** Under this key stand the files of a task that start no run by themselves. */
export const startlessKey = (key: string) => `${key} startless`;

/** A copy and a file that was moved mostly keep both. */
const contentMark = ({ size, mtime }: FileState) => `${size}\n${mtime}`;
export const fileMark = (file: FileState) => `${file.path}\n${contentMark(file)}`;
