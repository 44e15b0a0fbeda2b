import type { IncomingMessage } from 'node:http';
import type { UploadedFile } from './http';
import type { SentMessage } from './jobs/messages';
import type { EventStream } from './streams';

export interface ReceivedCall {
  method: string;
  path: string;
  query: Record<string, string>;
  headers: IncomingMessage['headers'];
  body: unknown;
  files: UploadedFile[];
  at: number;
}

/** What the next call of a path meets instead of, or before, its usual answer. */
export interface Disturbance {
  method?: string;
  status?: number;
  body?: unknown;
  headers?: Record<string, string>;
  /** Answers once this has come about. */
  until?: Promise<unknown>;
  /** Gives another body in place of the usual one, or the `reply` of a gateway that had no patience. */
  edit?(body: unknown): unknown;
  /** Drops the connection without an answer; "answer" does so only once the server has done what it was asked for. */
  drop?: boolean | 'answer';
  /** For how many calls it holds; 1 when absent. */
  times?: number;
}

type PathTest = string | RegExp;

const matches = (test: PathTest, path: string) => (typeof test === 'string' ? path === test : test.test(path));

/** The hand of a test inside the server. */
export class Control {
  readonly #disturbances: { test: PathTest; what: Disturbance; left: number }[] = [];
  readonly #calls: ReceivedCall[] = [];
  readonly #streams = new Set<EventStream>();
  /** Messages that have left the platform, oldest first. */
  readonly sent: SentMessage[] = [];

  /** Calls received so far, oldest first. */
  calls(test?: PathTest, method?: string): ReceivedCall[] {
    return this.#calls.filter((call) => (!test || matches(test, call.path)) && (!method || call.method === method));
  }

  forgetCalls(): void {
    this.#calls.length = 0;
  }

  /** Disturbs the next call, or the next `times` calls, of a path. */
  next(test: PathTest, what: Disturbance): void {
    this.#disturbances.push({ test, what, left: what.times ?? 1 });
  }

  /** Open event streams, oldest first. */
  streams(test?: PathTest): EventStream[] {
    return [...this.#streams].filter((stream) => !test || matches(test, stream.path));
  }

  /** @internal */
  record(call: ReceivedCall): Disturbance | undefined {
    this.#calls.push(call);
    const found = this.#disturbances.find(
      ({ test, what, left }) => left > 0 && matches(test, call.path) && (!what.method || what.method === call.method),
    );
    if (found) found.left -= 1;
    return found?.what;
  }

  /** @internal */
  addStream(stream: EventStream): void {
    this.#streams.add(stream);
    stream.onClose(() => this.#streams.delete(stream));
  }
}
