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

type ProcessedByTask = Record<string, Record<string, ProcessedFile>>;

/** Which files of an automation task's folder have been handed to the server already. */
export class ProcessedFiles {
  constructor(private readonly store: KeyValueStore) {}

  isFileProcessed(taskId: string, filePath: string, size?: number, mtime?: number): boolean {
    return isSame(own(own(this.records(), taskId), filePath), size, mtime);
  }

  /** The files that are new, or have changed since they were handed over. */
  withoutProcessed<File extends FileState>(taskId: string, files: readonly File[]): File[] {
    const processed = own(this.records(), taskId);
    return files.filter(({ path, size, mtime }) => !isSame(own(processed, path), size, mtime));
  }

  markProcessed(taskId: string, files: readonly FileState[], clientRunLogId: string): void {
    if (!files.length) return;
    const records = this.records();
    const handedOver = files.map(({ path, size, mtime }): [string, ProcessedFile] => [
      path,
      { size, mtime, client_run_log_id: clientRunLogId },
    ]);
    const task = Object.fromEntries([...Object.entries(own(records, taskId) ?? {}), ...handedOver]);
    this.store.set('records', Object.fromEntries([...Object.entries(records), [taskId, task]]));
  }

  private records(): ProcessedByTask {
    return (this.store.get('records') as ProcessedByTask | undefined) ?? {};
  }
}

function own<Value>(record: Record<string, Value> | undefined, key: string): Value | undefined {
  return record && Object.hasOwn(record, key) ? record[key] : undefined;
}

function isSame(record: ProcessedFile | undefined, size: unknown, mtime: unknown): boolean {
  return record !== undefined && agree(record.size, size) && agree(record.mtime, mtime);
}

/** A size or time that is missing on either side is not compared. */
function agree(one: unknown, other: unknown): boolean {
  return typeof one !== 'number' || typeof other !== 'number' || one === other;
}
