import type { KeyValueStore } from '../contracts';

export interface FileState {
  path: string;
  size: number;
  /** Modification time in milliseconds. */
  mtime: number;
}

interface ProcessedFile {
  size?: number;
  mtime?: number;
  client_run_log_id: string;
}

/** By the full path of the file. */
type TaskFiles = ReadonlyMap<string, ProcessedFile>;

/** Which files of an automation task's folder have been handed to the server already. */
export class ProcessedFiles {
  /** What the store holds, read once: the folders of all tasks are compared with it every minute. */
  private tasks: ReadonlyMap<string, TaskFiles> | undefined;

  constructor(private readonly store: KeyValueStore) {}

  isFileProcessed(taskId: string, filePath: string, size?: number, mtime?: number): boolean {
    return isSame(this.records().get(taskId)?.get(filePath), size, mtime);
  }

  /** The files that are new, or have changed since they were handed over. */
  withoutProcessed<File extends FileState>(taskId: string, files: readonly File[]): File[] {
    const processed = this.records().get(taskId);
    return files.filter(({ path, size, mtime }) => !isSame(processed?.get(path), size, mtime));
  }

  markProcessed(taskId: string, files: readonly FileState[], clientRunLogId: string): void {
    if (!files.length) return;
    const task = new Map(this.records().get(taskId));
    for (const { path, size, mtime } of files) task.set(path, { size, mtime, client_run_log_id: clientRunLogId });
    const tasks = new Map(this.records()).set(taskId, task);
    const stored = [...tasks].map(([id, records]) => [id, Object.fromEntries(records)]);
    this.store.set('records', Object.fromEntries(stored));
    this.tasks = tasks;
  }

  private records(): ReadonlyMap<string, TaskFiles> {
    this.tasks ??= new Map(
      Object.entries(
        (this.store.get('records') as Record<string, Record<string, ProcessedFile>> | undefined) ?? {},
      ).map(([id, records]) => [id, new Map(Object.entries(records))]),
    );
    return this.tasks;
  }
}

function isSame(record: ProcessedFile | undefined, size: unknown, mtime: unknown): boolean {
  return record !== undefined && agree(record.size, size) && agree(record.mtime, mtime);
}

/** A size or time that is missing on either side is not compared. */
function agree(one: unknown, other: unknown): boolean {
  return typeof one !== 'number' || typeof other !== 'number' || one === other;
}
