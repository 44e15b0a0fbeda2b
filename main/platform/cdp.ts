/*
 * Matches the browser's answers to the calls that wait for them, and hands its events to the
 * listeners of the session they name. All sessions share one pair of pipes: a call is found again
 * by its number, an event by its session id. Once either pipe closes or fails, the waiting calls
 * are rejected and later ones fail at once.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

interface Incoming {
  id?: number;
  method: string;
  params: unknown;
  sessionId?: string;
  result: unknown;
  error?: { message: string };
}

interface Call {
  method: string;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const GONE = 'The browser has ended';

/** The browser's debugging protocol over a pair of pipes: JSON messages, each ended by a zero byte. */
export class Cdp {
  private readonly calls = new Map<number, Call>();
  private readonly sessions = new Map<string, EventEmitter>();
  /**
   * The pieces of a message whose zero byte has not arrived yet.
   */
  private parts: Buffer[] = [];
  private lastId = 0;
  private closed = false;

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    input.on('data', (bytes: Buffer) => this.receive(bytes));
    for (const stream of [input, output]) stream.on('close', () => this.close()).on('error', () => this.close());
  }

  /** The connection with one page, or without an id with the browser itself. */
  session(id = ''): Session {
    // Sessions with the same id share one emitter, so closing one of them also cuts off the
    // listeners of the others.
    const events = this.sessions.get(id) ?? new EventEmitter();
    this.sessions.set(id, events);
    return {
      id,
      send: (method, params) => this.send(id, method, params),
      on: (name, listener) => events.on(name, listener),
      close: () => this.sessions.delete(id),
    };
  }

  private send<Method extends keyof Commands>(sessionId: string, method: Method, params?: unknown) {
    return new Promise<Commands[Method]['returnType']>((resolve, reject) => {
      if (this.closed) return reject(new Error(GONE));
      this.lastId += 1;
      this.calls.set(this.lastId, { method, resolve, reject });
      // An empty session id becomes undefined, which JSON leaves out: the command then goes to the
      // browser itself.
      this.output.write(`${JSON.stringify({ id: this.lastId, method, params, sessionId: sessionId || undefined })}\0`);
    });
  }

  private receive(bytes: Buffer): void {
    let start = 0;
    // A chunk may end anywhere. With `{"id":1}`, a zero byte and `{"id"`, the zero is at 8, the
    // first message is handled, and the 5 bytes from 9 on wait for the next chunk.
    for (let end = bytes.indexOf(0); end >= 0; end = bytes.indexOf(0, start)) {
      this.parts.push(bytes.subarray(start, end));
      // Joined before decoding, or a character split between two chunks would be garbled.
      const message = JSON.parse(Buffer.concat(this.parts).toString()) as Incoming;
      this.parts = [];
      start = end + 1;
      this.handle(message);
    }
    if (start < bytes.length) this.parts.push(bytes.subarray(start));
  }

  private handle(message: Incoming): void {
    // Calls count from 1, so a message without an id is an event.
    if (!message.id) {
      this.sessions.get(message.sessionId ?? '')?.emit(message.method, message.params);
      return;
    }
    const call = this.calls.get(message.id);
    this.calls.delete(message.id);
    if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
    else call?.resolve(message.result);
  }

  private close(): void {
    this.closed = true;
    for (const call of this.calls.values()) call.reject(new Error(GONE));
    this.calls.clear();
  }
}

export interface Session {
  readonly id: string;
  send<Method extends keyof Commands>(
    method: Method,
    params?: Commands[Method]['paramsType'][0],
  ): Promise<Commands[Method]['returnType']>;
  on<Name extends keyof Events>(name: Name, listener: (params: Events[Name][0]) => void): void;
  /** Lets go of the listeners. */
  close(): void;
}
