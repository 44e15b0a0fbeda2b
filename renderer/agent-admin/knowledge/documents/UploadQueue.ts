import { createPendingUploadDoc, type DocumentRow, uploadKeyOf } from './documents';

/** More would wait for each other on the line until they run out of time. */
const AT_A_TIME = 4;

export interface UploadFailure {
  status: 'failed' | 'unknown';
  reason: string;
}

/** Sends files a few at a time. Each is a row until the server has it; one that failed stays as a row. */
export class UploadQueue {
  readonly #rows = new Map<string, DocumentRow>();
  readonly #waiting: File[] = [];
  readonly #inFlight = new Set<string>();
  readonly #listeners = new Set<() => void>();
  #shown: readonly DocumentRow[] = [];

  /** `upload` gives nothing once the server has the file. */
  constructor(private readonly upload: (file: File) => Promise<UploadFailure | undefined>) {}

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
  /** Those that came last stand first. */
  readonly getSnapshot = (): readonly DocumentRow[] => this.#shown;

  /** The rows for the next login, when this one ends: the server may still get what is on its way. */
  leave(reason: string): DocumentRow[] {
    const isOpen = ({ localUploadKey = '' }: DocumentRow) => this.#inFlight.has(localUploadKey);
    return this.#shown.map((row) => (isOpen(row) ? { ...row, status: 'unknown', error_msg: reason } : row));
  }

  takeUp(left: readonly DocumentRow[]): void {
    for (const row of left.toReversed()) this.#setRow(row.localUploadKey ?? '', row);
  }

  /** A file that is on its way already is not sent twice. */
  add(file: File): void {
    const key = uploadKeyOf(file);
    if (this.#inFlight.has(key)) return;
    this.#inFlight.add(key);
    this.#waiting.push(file);
    this.#setRow(key, createPendingUploadDoc(file));
    this.#next();
  }

  dismiss(key: string): void {
    if (!this.#inFlight.has(key)) this.#setRow(key);
  }

  #next(): void {
    const sending = this.#inFlight.size - this.#waiting.length;
    const file = sending < AT_A_TIME ? this.#waiting.shift() : undefined;
    if (file) void this.#send(file);
  }

  async #send(file: File): Promise<void> {
    const key = uploadKeyOf(file);
    const failure = await this.upload(file);
    this.#setRow(key, failure ? createPendingUploadDoc(file, failure.status, failure.reason) : undefined);
    this.#inFlight.delete(key);
    this.#next();
  }

  #setRow(key: string, row?: DocumentRow): void {
    this.#rows.delete(key);
    if (row) this.#rows.set(key, row);
    this.#shown = [...this.#rows.values()].reverse();
    for (const listener of [...this.#listeners]) listener();
  }
}
